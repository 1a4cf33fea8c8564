// How long a key waits for its repaint while four tables are flooded with quotes.
#include <fmt/format.h>

#include <random>
#include <semaphore>
#include <thread>

#include <QEventLoop>

#include "benchmarks/shell/load.h"
#include "benchmarks/shell/quote_table_bench.h"
#include "benchmarks/support/ratio.h"
#include "quote/grid/table_grid.h"
#include "quote/table/quote_table.h"
#include "shell/pages/page_commands.h"
#include "support/platform/waiting.h"
#include "support/shell/terminal.h"
#include "support/sim/stored_quotes.h"
#include "support/ui/user.h"

namespace vexa {
namespace {

using namespace std::chrono;
using Clock = steady_clock;

constexpr QSize kFrameSize{1920, 1080};
constexpr size_t kTables = 4;
constexpr size_t kKeys = 1000;
constexpr size_t kPercentile = 99;
// Pauses are random, so that keys fall into every phase of the simulator's beat.
constexpr microseconds kLongestPause = 20ms;
constexpr seconds kPatience{60};
constexpr double kLeastShareOfFlood = 0.95;

// Presses Down and Up in turn. Each key's time starts on another thread, so that it includes the
// wait for a busy event loop, and ends with the window's repaint that shows the new selection.
class Typist : public QObject {
 public:
  explicit Typist(TableGrid& grid) : grid_(grid) {
    grid.window()->installEventFilter(this);
    connect(&grid, &TDrawGrid::OnDrawCell, this,
            [this](Canvas&, int, int row) { shown_ |= row == awaited_row_ && row == grid_.Row(); });
  }

  std::vector<nanoseconds> Type() {
    QEventLoop loop;
    const std::jthread hands([&] {
      StrikeKeys();
      QMetaObject::invokeMethod(&loop, &QEventLoop::quit);
    });
    loop.exec();
    return latencies_;
  }

 private:
  void StrikeKeys() {
    std::mt19937 random;
    for (size_t i = 0; i < kKeys; ++i) {
      std::this_thread::sleep_for(microseconds(random() % kLongestPause.count()));
      const Qt::Key key = i % 2 == 0 ? Qt::Key_Down : Qt::Key_Up;
      struck_ = Clock::now();
      QMetaObject::invokeMethod(this, [this, key] { Deliver(key); });
      if (!answered_.try_acquire_for(kPatience)) qFatal("A key led to no repaint.");
    }
  }

  // The repaint may come before PressKey returns.
  void Deliver(Qt::Key key) {
    awaited_row_ = grid_.Row() + (key == Qt::Key_Down ? 1 : -1);
    PressKey(key);
  }

  bool eventFilter(QObject* window, QEvent* event) override {
    if (event->type() != QEvent::UpdateRequest) return false;
    window->event(event);
    if (std::exchange(shown_, false)) {
      latencies_.push_back(Clock::now() - struck_);
      awaited_row_.reset();
      answered_.release();
    }
    return true;
  }

  TableGrid& grid_;
  Clock::time_point struck_;
  std::optional<int> awaited_row_;
  bool shown_ = false;
  std::binary_semaphore answered_{0};
  std::vector<nanoseconds> latencies_;
};

void OpenFourTables(Terminal& terminal) {
  terminal.frame().showNormal();
  terminal.frame().resize(kFrameSize);
  terminal.frame().pages().OpenPageAt(kFourTablesPage);
  DrainEvents();
  if (terminal.page().views().size() != kTables) qFatal("The four tables did not open.");
}

void RequireStoreToCatchUp(TestSimulator& simulator) {
  for (const SimStock& stock : simulator.Subscriptions()) {
    if (WaitUntil([&] { return StoreHasQuote(simulator, stock); })) continue;
    qFatal("After the flood: %s", StoreHasQuote(simulator, stock).message());
  }
}

double KeyLatencyInFlood() {
  size_t quotes = 0;
  Terminal terminal({.instrument_count = kLoadInstruments});
  if (!terminal.Start()) qFatal("The terminal did not start.");
  OpenFourTables(terminal);
  terminal.frame().hooks().quote.Add(QuoteStage::kLast, [&](const QuoteUpdate& update) {
    // A continuous contract only repeats another's quote.
    if (!update.name.code.view().EndsWith("20")) ++quotes;
  });
  terminal.simulator().StartWalk(kFloodQuotesPerSecond);
  if (!WaitUntil([&] { return quotes > kFloodQuotesPerSecond; })) qFatal("No flood came.");

  quotes = 0;
  const Clock::time_point start = Clock::now();
  std::vector<nanoseconds> latencies =
      Typist(static_cast<TReport&>(terminal.active_view()).grid()).Type();
  const double rate = quotes / duration<double>(Clock::now() - start).count();
  terminal.simulator().PauseWalk();
  RequireStoreToCatchUp(terminal.simulator());

  std::ranges::sort(latencies);
  const nanoseconds slow = latencies[kKeys * kPercentile / 100];
  fmt::print(stderr, "flood-latency: {:.1f} ms (median {:.1f}) at {:.0f} quotes a second\n",
             slow / 1.0ms, latencies[kKeys / 2] / 1.0ms, rate);
  if (rate < kLeastShareOfFlood * kFloodQuotesPerSecond) qFatal("The flood fell short.");
  return slow / 1.0ns;
}

const Ratio kFloodLatency("flood-latency", 1, KeyLatencyInFlood, TimeReferenceRepaint);

}  // namespace
}  // namespace vexa
