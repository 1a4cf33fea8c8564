// The installed program, used from outside, against a program that only shows an empty Qt window.
#include <fmt/format.h>

#include <thread>

#include <QElapsedTimer>

#include "benchmarks/shell/desk.h"
#include "benchmarks/shell/load.h"
#include "benchmarks/shell/virtual_desktop.h"
#include "benchmarks/support/ratio.h"
#include "core/process_values.h"
#include "core/settings/theme.h"
#include "platform/gui/paint/canvas.h"
#include "platform/os/clock.h"
#include "platform/os/files/folder.h"
#include "support/core/core_home.h"
#include "support/shell/login_user.h"
#include "support/sim/test_simulator.h"
#include "views/pages/page_file.h"

namespace vexa {
namespace {

using namespace std::chrono;

// The quickest of this many starts counts on each side, so one start that was slowed by something
// else does not spoil the figure.
constexpr int kStarts = 5;
constexpr seconds kWatchTime{3};
constexpr minutes kFloodTime{10};
// Handed to the empty window as its argument and then looked for on the screen, so nothing else on
// the desktop may show a patch of it.
constexpr char kEmptyWindowColor[] = "#c000c0";
// Under the price line, in the default theme.
constexpr char kTrendAreaColor[] = "#16233a";

// What one run cost: the time until the program was ready, and the most memory it had held by the
// end of the watch.
struct Cost {
  double milliseconds;
  double peak_megabytes;
};

QString BuiltProgram(const char* name) { return (ProgramFile().Folder() / name).Resolve(); }

// Only a quote from the server makes a cell flash; those kept from the last run do not.
QColor LiveRowColor() { return ToQColor(ThemeColors[ThemeColor::kFlashBackground]); }

// A home in which the terminal has run once, with its server and a desktop.
class Installation {
 public:
  // The first run takes place here, with the account typed in, so that later ones log in with two
  // presses of Return. The server list has to be written and the walk started before it, because
  // LogIn waits for a live row.
  Installation() {
    if (!QFile::copy(BuiltProgram("vexa"), program_)) qFatal("The terminal was not installed.");
    WritePublicServers({simulator_.host()});
    simulator_.StartWalk();
    Program terminal = desktop_.Start(program_);
    LogIn({"a", "Return", "b", "Return"});
    Quit(terminal);
  }

  TestSimulator& simulator() { return simulator_; }
  const VirtualDesktop& desktop() const { return desktop_; }

  // Runs `use` from the moment at which the first live row shows.
  void Run(const std::function<void(const Program&)>& use) {
    Program terminal = desktop_.Start(program_);
    LogIn({"Return", "Return"});
    use(terminal);
    Quit(terminal);
  }

  // The clock starts before the program does, so the time covers the log-in too, up to the first
  // live row.
  Cost CostOfTerminal(seconds watch_time) {
    Cost cost;
    QElapsedTimer timer;
    timer.start();
    Run([&](const Program& terminal) { cost = Watch(terminal, timer, watch_time); });
    return cost;
  }

  Cost CostOfEmptyWindow(seconds watch_time) {
    // The window of an earlier call may still be on the screen. Without this wait its colour would
    // end the next one at once, and the start would seem to take no time.
    desktop_.AwaitColor(kEmptyWindowColor, false);
    QElapsedTimer timer;
    timer.start();
    const Program window = desktop_.Start(BuiltProgram("empty-window"), {kEmptyWindowColor});
    desktop_.AwaitColor(kEmptyWindowColor);
    return Watch(window, timer, watch_time);
  }

 private:
  static Cost Watch(const Program& program, const QElapsedTimer& since_start, seconds time) {
    // Read before the sleep, so that the watch does not count as start-up. Dividing by 1.0ms gives
    // a fraction: 1500000 ns becomes 1.5.
    const double start_time = nanoseconds(since_start.nsecsElapsed()) / 1.0ms;
    std::this_thread::sleep_for(time);
    return {start_time, program.PeakResidentMegabytes()};
  }

  void LogIn(const QStringList& keys) {
    desktop_.AwaitFocus("连接至服务器");
    desktop_.PressKeys(keys);
    desktop_.AwaitColor(LiveRowColor());
  }

  void Quit(Program& terminal) {
    desktop_.AwaitFocus("韦萨期货");
    desktop_.PressKeys({"alt+F4"});
    desktop_.AwaitFocus("确认");
    desktop_.PressKeys({"alt+y"});
    terminal.AwaitEnd();
    // Rows left on the screen would be taken for those of the next run and stop its clock too
    // early.
    desktop_.AwaitColor(LiveRowColor(), false);
  }

  // Made in this order and destroyed in reverse: program_ needs the root of home_, and the desktop
  // with its programs goes while the home and the simulator still stand.
  CoreHome home_{TempHome::Content::kShipped};
  QString program_ = (home_.root() / "Vexa/bin/vexa").Resolve();
  TestSimulator simulator_{
      {.start = LatestOpenMorning(floor<seconds>(UtcNow())), .instrument_count = kLoadInstruments}};
  VirtualDesktop desktop_;
};

double StartUp() {
  Installation installation;
  double ours = std::numeric_limits<double>::infinity();
  double reference = ours;
  // The two sides take turns, so that a slow spell of the machine falls on both.
  for (int i = 0; i < kStarts; ++i) {
    ours = std::min(ours, installation.CostOfTerminal(0s).milliseconds);
    reference = std::min(reference, installation.CostOfEmptyWindow(0s).milliseconds);
  }
  // Notes go to stderr, because stdout carries the lines of results.
  fmt::print(stderr, "start-up: {:.0f} ms against {:.0f}\n", ours, reference);
  return ours / reference;
}

double MemoryOf(Installation& installation, const char* name) {
  const double ours = installation.CostOfTerminal(kWatchTime).peak_megabytes;
  const double reference = installation.CostOfEmptyWindow(kWatchTime).peak_megabytes;
  fmt::print(stderr, "{}: {:.1f} MB against {:.1f}\n", name, ours, reference);
  return ours / reference;
}

double Memory() {
  Installation installation;
  return MemoryOf(installation, "memory");
}

// Builds the page in a terminal inside this process, which is gone again when the bytes are
// returned. MemoryAtDesk calls it before it makes its Installation, so the two do not overlap.
Bytes DeskPageFile() {
  Terminal terminal;
  if (!terminal.Start()) qFatal("The terminal did not start.");
  OpenDeskPage(terminal);
  return EncodePage({}, terminal.page().DescribePage());
}

double MemoryAtDesk() {
  const Bytes page = DeskPageFile();
  Installation installation;
  WriteBytes(UserPagePath(0), page);
  if (!SaveLastPageFile(UserPagePath(0))) qFatal("The page was not chosen.");
  // An unmeasured run that shows that the terminal really opens the chosen page; it ends the
  // benchmark if the trend area does not appear.
  installation.Run([&](const Program&) { installation.desktop().AwaitColor(kTrendAreaColor); });
  return MemoryOf(installation, "desk-memory");
}

// Compares the largest sample with the one after the first minute, when start-up is over. Samples
// of 100, 101 and 103 MB give 1.03. The result is at least 1, since the first sample is among
// those compared.
double MemoryGrowthInFlood() {
  Installation installation;
  if (!SaveLastPageFile(SystemPagePath(kFourTablesPage))) qFatal("The page was not chosen.");
  installation.simulator().StartWalk(kFloodQuotesPerSecond);
  std::vector<double> sizes;
  installation.Run([&](const Program& terminal) {
    for (minutes passed = 1min; passed <= kFloodTime; ++passed) {
      std::this_thread::sleep_for(1min);
      // Without a client there is no flood to take in, and a steady size would prove nothing.
      if (installation.simulator().ClientCount(Port::kRealtime) == 0) qFatal("The link was lost.");
      sizes.push_back(terminal.ResidentMegabytes());
      fmt::print(stderr, "flood-memory: {:.1f} MB after {} min\n", sizes.back(), passed.count());
    }
  });
  return std::ranges::max(sizes) / sizes.front();
}

const Ratio kStartUp("start-up", 10, StartUp);
const Ratio kMemory("memory", 3, Memory);
const Ratio kDeskMemory("desk-memory", 4, MemoryAtDesk);
// Takes more than ten minutes, so it runs only when it is asked for by name.
const Ratio kFloodMemory("flood-memory", 1.02, MemoryGrowthInFlood, Ratio::Runs::kWhenNamed);

}  // namespace
}  // namespace vexa
