// How long a key waits for its repaint, and a stop for its order, in a flood of quotes.
#include <fmt/format.h>

#include <random>
#include <semaphore>
#include <thread>

#include <QAbstractEventDispatcher>
#include <QEventLoop>

#include "benchmarks/shell/desk.h"
#include "benchmarks/shell/load.h"
#include "benchmarks/shell/quote_table_bench.h"
#include "benchmarks/support/ratio.h"
#include "quote/grid/table_grid.h"
#include "quote/table/quote_table.h"
#include "shell/pages/page_commands.h"
#include "sim/broker/broker.h"
#include "support/platform/waiting.h"
#include "support/shell/terminal.h"
#include "support/sim/stored_quotes.h"
#include "support/tradesession/trade_rig.h"
#include "support/ui/user.h"

namespace vexa {
namespace {

using namespace std::chrono;
using Clock = steady_clock;

constexpr QSize kFrameSize{1920, 1080};
constexpr size_t kTables = 4;
constexpr size_t kKeys = 1000;
constexpr size_t kStops = 500;
constexpr size_t kPercentile = 99;
// Pauses are random, so that keys fall into every phase of the simulator's beat.
constexpr microseconds kLongestPause = 20ms;
constexpr seconds kPatience{60};
constexpr double kLeastShareOfFlood = 0.95;

using Latencies = std::vector<nanoseconds>;

// The event loop runs meanwhile.
void RunAside(const std::function<void()>& job) {
  QEventLoop loop;
  const std::jthread aside([&] {
    job();
    QMetaObject::invokeMethod(&loop, &QEventLoop::quit);
  });
  loop.exec();
}

void PauseAtRandom(std::mt19937& random) {
  // The pause is 0 to 19,999 microseconds. The generators are made with the default seed, so the
  // sequence of pauses is the same in each run.
  std::this_thread::sleep_for(microseconds(random() % kLongestPause.count()));
}

// Presses Down and Up in turn. Each key's time starts on another thread, so that it includes the
// wait for a busy event loop, and ends with the window's repaint that shows the new selection.
class Typist : public QObject {
 public:
  explicit Typist(TableGrid& grid) : grid_(grid) {
    grid.window()->installEventFilter(this);
    // A row counts as shown if it is drawn while it is both awaited and selected. A quote may
    // repaint the awaited row before the selection has moved there, and that must not end the
    // key's time. The flag stays set until the window's repaint is over.
    connect(&grid, &TDrawGrid::OnDrawCell, this,
            [this](Canvas&, int, int row) { shown_ |= row == awaited_row_ && row == grid_.Row(); });
  }

  Latencies Type() {
    RunAside([this] { StrikeKeys(); });
    return latencies_;
  }

 private:
  void StrikeKeys() {
    std::mt19937 random;
    // The next key waits for the answer to the last one, so `struck_` isn't overwritten while it
    // is in use and one permit is enough. Down and Up alternate, so the selection moves between
    // two neighbouring rows and ends where it began.
    for (size_t i = 0; i < kKeys; ++i) {
      PauseAtRandom(random);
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

  // The repaint is carried out here, so that the clock can be read right after it. True is
  // returned to keep Qt from delivering the event a second time. A repaint without the awaited
  // row, such as one for quotes alone, leaves the key waiting.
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
  Latencies latencies_;
};

// Has the simulator trade at one stop after another. A stop's time ends when the simulator's thread
// is next idle with the order in hand, which is somewhat after its arrival.
class StopHunter : public QObject {
 public:
  StopHunter(Terminal& terminal, std::vector<Gbk> codes)
      : terminal_(terminal), codes_(std::move(codes)) {}

  // The watch is connected inside WithBroker because instance() gives the dispatcher of the
  // calling thread. It is disconnected by way of the simulator as well, so that `latencies_` is no
  // longer written to when it is returned.
  Latencies Hunt() {
    const auto watch = terminal_.simulator().WithBroker([this](SimBroker& broker) {
      return connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::aboutToBlock,
                     [this, &broker] { LookForOrder(broker); });
    });
    RunAside([this] { TouchStops(); });
    terminal_.simulator().With([&](Simulator&) { disconnect(watch); });
    return latencies_;
  }

 private:
  void TouchStops() {
    std::mt19937 random;
    for (size_t i = 0; i < kStops; ++i) {
      // With twenty contracts, 500 stops make 25 for each. The stops are armed anew before each
      // touch, so there is always one at `price`.
      const Gbk& code = codes_[i % codes_.size()];
      double price = 0;
      // Arming belongs to the terminal's thread, which is free for it because RunAside runs its
      // event loop. The call blocks until `price` is set; from that same thread it would wait for
      // itself forever.
      QMetaObject::invokeMethod(
          this, [&] { price = ArmDeskStops(terminal_, code); }, Qt::BlockingQueuedConnection);
      PauseAtRandom(random);
      terminal_.simulator().WithBroker([&](SimBroker& broker) { Touch(broker, code, price); });
      if (!ordered_.try_acquire_for(kPatience)) qFatal("Stop %zu led to no order.", i);
    }
  }

  void Touch(SimBroker& broker, const Gbk& code, double price) {
    const double usual_price = broker.Contract(code).MarkPrice();
    // Old requests are cleared first, so an insert that is found later can be taken for this
    // stop's. The clock starts just before the trade that touches it.
    broker.requests().clear();
    touched_ = Clock::now();
    broker.TradeAt(code, price);
    TradeWithDeepBook(broker, code, usual_price);
  }

  void LookForOrder(SimBroker& broker) {
    // Most calls find nothing, as the simulator goes idle many times between stops. Taking
    // `touched_` out makes sure that a stop is counted once, though its order stays in the list.
    if (!touched_ || InsertsAt(broker).empty()) return;
    latencies_.push_back(Clock::now() - *std::exchange(touched_, {}));
    ordered_.release();
  }

  Terminal& terminal_;
  const std::vector<Gbk> codes_;
  std::optional<Clock::time_point> touched_;
  std::binary_semaphore ordered_{0};
  Latencies latencies_;
};

class FloodedTerminal : public Terminal {
 public:
  FloodedTerminal() : Terminal({.instrument_count = kLoadInstruments}) {
    if (!Start()) qFatal("The terminal did not start.");
    frame().showNormal();
    frame().resize(kFrameSize);
    frame().hooks().quote.Add(QuoteStage::kLast, [this](const QuoteUpdate& update) {
      // A continuous contract only repeats another's quote, and greeks come on top of an option's.
      if (update.changes.testFlag(QuoteChange::kTaggedValues)) return;
      if (!update.name.code.view().EndsWith("20")) ++quotes_;
    });
  }

  // The 99th percentile, in nanoseconds.
  double Measure(const char* name, const std::function<Latencies()>& play) {
    simulator().StartWalk(kFloodQuotesPerSecond);
    // More than 100,000 quotes have to arrive first, about a second's worth at full pace. The
    // count then starts again at zero, so the rate covers just the time of `play`.
    if (!WaitUntil([this] { return quotes_ > kFloodQuotesPerSecond; })) qFatal("No flood came.");

    quotes_ = 0;
    const Clock::time_point start = Clock::now();
    Latencies latencies = play();
    const double rate = quotes_ / duration<double>(Clock::now() - start).count();
    simulator().PauseWalk();
    // Latencies mean little if the terminal falls behind with its quotes, so the store must come
    // to hold the simulator's quote for every subscribed stock.
    RequireStoreToCatchUp();

    std::ranges::sort(latencies);
    // Of 1,000 sorted latencies this takes index 990, which leaves nine slower ones; of 500 it
    // takes index 495, which leaves four.
    const nanoseconds slow = latencies[latencies.size() * kPercentile / 100];
    fmt::print(stderr, "{}: {:.1f} ms (median {:.1f}) at {:.0f} quotes a second\n", name,
               slow / 1.0ms, latencies[latencies.size() / 2] / 1.0ms, rate);
    // Below 95,000 quotes a second the result is refused, since the latencies would belong to a
    // lighter load.
    if (rate < kLeastShareOfFlood * kFloodQuotesPerSecond) qFatal("The flood fell short.");
    return slow / 1.0ns;
  }

  double MeasureKeys(const char* name) {
    auto& table = dynamic_cast<TReport&>(*page().views().front());
    // The table is activated and given the focus, so that the keys go to the grid that the Typist
    // watches.
    table.Activate();
    table.grid().setFocus();
    return Measure(name, [&] { return Typist(table.grid()).Type(); });
  }

 private:
  void RequireStoreToCatchUp() {
    for (const SimStock& stock : simulator().Subscriptions()) {
      // After a wait in vain the check is made once more, to get the message that says what
      // differs.
      if (WaitUntil([&] { return StoreHasQuote(simulator(), stock); })) continue;
      qFatal("After the flood: %s", StoreHasQuote(simulator(), stock).message());
    }
  }

  size_t quotes_ = 0;
};

double KeyLatencyInFourTables() {
  FloodedTerminal terminal;
  terminal.frame().pages().OpenPageAt(kFourTablesPage);
  DrainEvents();
  if (terminal.page().views().size() != kTables) qFatal("The four tables did not open.");
  return terminal.MeasureKeys("flood-latency");
}

double KeyLatencyAtDesk() {
  FloodedTerminal terminal;
  OpenDeskPage(terminal);
  TradeAtDesk(terminal);
  return terminal.MeasureKeys("desk-latency");
}

double StopLatencyAtDesk() {
  FloodedTerminal terminal;
  OpenDeskPage(terminal);
  // The page has to be open before TradeAtDesk, which logs in and gives the hunter contracts that
  // already hold positions.
  StopHunter hunter(terminal, TradeAtDesk(terminal));
  return terminal.Measure("desk-stop", [&] { return hunter.Hunt(); });
}

const Ratio kFloodLatency("flood-latency", 1, KeyLatencyInFourTables, TimeReferenceRepaint);
const Ratio kDeskLatency("desk-latency", 1, KeyLatencyAtDesk, TimeReferenceRepaint);
const Ratio kDeskStop("desk-stop", 1, StopLatencyAtDesk, TimeReferenceRepaint);

}  // namespace
}  // namespace vexa
