// Prints "NAME RATIO TARGET" for the ratios named on the command line, or for all but the long
// ones.
#include "benchmarks/support/ratio.h"

#include <fmt/format.h>

#include <algorithm>
#include <limits>
#include <vector>

#include <QApplication>

namespace vexa {
namespace {

constexpr int kRuns = 5;
// The least time for each of the repetitions, so one measurement takes about a second or more.
constexpr double kSecondsPerRun = 0.2;

// The list is made on first use, because the ratios of other files add themselves before main, in
// no fixed order between files.
std::vector<const Ratio*>& Ratios() {
  static std::vector<const Ratio*> ratios;
  return ratios;
}

class BestTime : public benchmark::BenchmarkReporter {
 public:
  bool ReportContext(const Context&) override { return true; }

  void ReportRuns(const std::vector<Run>& runs) override {
    for (const Run& run : runs) {
      // Repetitions also yield aggregates such as the mean and the median; only the real runs may
      // compete for the best time.
      if (run.run_type == Run::RT_Iteration) best_ = std::min(best_, run.GetAdjustedRealTime());
    }
  }

  double best() const { return best_; }

 private:
  double best_ = std::numeric_limits<double>::infinity();
};

}  // namespace

Measurement Timed(std::function<void(benchmark::State&)> body) {
  return [body = std::move(body)] {
    // Otherwise the benchmarks of earlier measurements would run again and mix their times into
    // this one.
    benchmark::ClearRegisteredBenchmarks();
    benchmark::RegisterBenchmark("timed", body)->MinTime(kSecondsPerRun)->Repetitions(kRuns);
    BestTime reporter;
    benchmark::RunSpecifiedBenchmarks(&reporter);
    return reporter.best();
  };
}

Ratio::Ratio(const char* name, double target, Measurement ours, Measurement reference)
    : Ratio(name, target, [ours = std::move(ours), reference = std::move(reference)] {
        // A statement of its own fixes the order: ours is measured first, where a plain quotient
        // would leave it open.
        const double our_cost = ours();
        return our_cost / reference();
      }) {}

Ratio::Ratio(const char* name, double target, Measurement quotient, Runs runs)
    : name(name), target(target), quotient(std::move(quotient)), runs(runs) {
  // Keeps the address, so a ratio must outlive the loop in main, as those at namespace scope do.
  Ratios().push_back(this);
}

}  // namespace vexa

int main(int argc, char** argv) {
  // Has to be set before the application is made, which is when Qt chooses its platform.
  qputenv("QT_QPA_PLATFORM", "offscreen");
  const QApplication application(argc, argv);
  const QStringList wanted = QApplication::arguments().mid(1);
  for (const vexa::Ratio* ratio : vexa::Ratios()) {
    // With no names given, the ratios marked kAlways run; with names, just those named, whatever
    // their mark.
    const bool by_default = wanted.isEmpty() && ratio->runs == vexa::Ratio::Runs::kAlways;
    if (!by_default && !wanted.contains(ratio->name)) continue;
    fmt::print("{} {:.2f} {}\n", ratio->name, ratio->quotient(), ratio->target);
    // Shows each result as soon as it is there, even when the output goes to a file or a pipe.
    std::fflush(stdout);
  }
}
