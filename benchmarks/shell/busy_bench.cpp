// How long a stop waits for its order while the terminal is busy with something else.
#include <fmt/format.h>

#include <semaphore>
#include <thread>

#include <QAbstractEventDispatcher>
#include <QEventLoop>
#include <QGuiApplication>
#include <QTimer>

#include "benchmarks/shell/desk.h"
#include "benchmarks/shell/quote_table_bench.h"
#include "benchmarks/shell/virtual_desktop.h"
#include "benchmarks/support/ratio.h"
#include "chart/chart_view.h"
#include "platform/gui/notice_window.h"
#include "shell/pages/page_commands.h"
#include "sim/broker/broker.h"
#include "support/gui/modal_script.h"
#include "support/platform/waiting.h"
#include "support/shell/trade_user.h"
#include "support/tradesession/trade_rig.h"
#include "support/ui/user.h"

namespace vexa {
namespace {

using namespace std::chrono;
using Clock = steady_clock;

constexpr QSize kScreen{1920, 1080};
constexpr seconds kSlowAnswer{3};
constexpr seconds kPatience{60};

// Has the simulator trade at one stop after another at a steady pace, whether or not the terminal
// keeps up with it.
class StopBeat : public QObject {
 public:
  // The terminal must have started and have its page open by now, since TradeAtDesk logs in
  // through its window.
  explicit StopBeat(Terminal& terminal) : terminal_(terminal), codes_(TradeAtDesk(terminal)) {}

  // The longest time of twenty stops. `deed` begins with the first, and ends before the last.
  nanoseconds WorstDuring(const std::function<void()>& deed, milliseconds length) {
    std::vector<double> prices;
    // New stops are armed for each call, as the previous call has used some up. `prices` runs
    // parallel to `codes_`.
    for (const Gbk& code : codes_) prices.push_back(ArmDeskStops(terminal_, code));
    // instance() gives the dispatcher of the calling thread, so the connection has to be made
    // inside WithBroker. Without a receiver the lambda runs directly in the thread that emits the
    // signal.
    const auto watch = terminal_.simulator().WithBroker([this](SimBroker& broker) {
      // The list and `seen_`, an index into it, are reset together. Otherwise orders of this round
      // would be skipped or old ones counted again.
      broker.requests().clear();
      seen_ = 0;
      return connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::aboutToBlock,
                     [this, &broker] { LookForOrders(broker); });
    });
    QEventLoop loop;
    {
      const std::jthread market([&] {
        // The deed is queued to this object's thread, where it runs inside loop.exec() and may
        // hold up the terminal. The quit is queued after the last order has been seen, and the
        // jthread is joined at the end of the block.
        QMetaObject::invokeMethod(this, deed, Qt::QueuedConnection);
        TouchStops(prices, length);
        QMetaObject::invokeMethod(&loop, &QEventLoop::quit, Qt::QueuedConnection);
      });
      loop.exec();
    }
    // The watch is taken off by way of the simulator, so that LookForOrders is done with `worst_`
    // before it is read and set back to zero for the next call.
    terminal_.simulator().With([&](Simulator&) { disconnect(watch); });
    return std::exchange(worst_, {});
  }

 private:
  void TouchStops(const std::vector<double>& prices, milliseconds length) {
    const Clock::time_point start = Clock::now();
    for (size_t i = 0; i < codes_.size(); ++i) {
      // The times are counted from the start, so a late stop doesn't delay those after it. With
      // twenty stops in 3 s, one comes every 150 ms, the first at 0 and the last at 2,850 ms.
      std::this_thread::sleep_until(start + i * length / codes_.size());
      terminal_.simulator().WithBroker([&](SimBroker& broker) {
        // The usual price is read before the trade at the stop, which may change it. The second
        // trade goes back to it.
        const double usual_price = broker.Contract(codes_[i]).MarkPrice();
        touched_[codes_[i]] = Clock::now();
        broker.TradeAt(codes_[i], prices[i]);
        TradeWithDeepBook(broker, codes_[i], usual_price);
      });
    }
    // One permit is taken for each stop. The patience holds for each wait anew, not for all of
    // them together.
    for (size_t i = 0; i < codes_.size(); ++i) {
      if (!ordered_.try_acquire_for(kPatience)) qFatal("Not every stop led to an order.");
    }
  }

  void LookForOrders(SimBroker& broker) {
    const std::vector<OrderRequest> orders = InsertsAt(broker);
    // Several orders may have come since the last look, so the search goes on from `seen_`. Stops
    // close positions that are held, so an order that opens one isn't theirs, but it still counts
    // as seen.
    for (; seen_ < orders.size(); ++seen_) {
      if (orders[seen_].offset == OffsetFlag::kOpen) continue;
      worst_ = std::max(worst_, Clock::now() - touched_[orders[seen_].instrument_id.view()]);
      ordered_.release();
    }
  }

  Terminal& terminal_;
  const std::vector<Gbk> codes_;
  // These belong to the simulator's thread.
  std::map<Gbk, Clock::time_point> touched_;
  size_t seen_ = 0;
  nanoseconds worst_{};
  std::counting_semaphore<> ordered_{0};
};

class BusyTerminal : public Terminal {
 public:
  // The stops come last, since building a StopBeat logs in and needs the terminal started and its
  // page open. That is why they are held in an optional.
  BusyTerminal() {
    if (!Start()) qFatal("The terminal did not start.");
    OpenDeskPage(*this);
    frame().showMaximized();
    stops_.emplace(*this);
  }

  nanoseconds WorstDuring(const std::function<void()>& deed, milliseconds length) {
    return stops_->WorstDuring(deed, length);
  }

  // Of some rounds the median, where the deed can be repeated.
  nanoseconds UsualDuring(const std::function<void()>& deed, milliseconds length) {
    constexpr size_t kRounds = 9;
    std::vector<nanoseconds> worst;
    for (size_t round = 0; round < kRounds; ++round) worst.push_back(WorstDuring(deed, length));
    // Of nine rounds this puts the fifth smallest at index 4, with four on either side, so a few
    // disturbed rounds don't decide the result.
    std::ranges::nth_element(worst, worst.begin() + kRounds / 2);
    return worst[kRounds / 2];
  }

 private:
  std::optional<StopBeat> stops_;
};

// The broker holds back its answer to an order until the timer releases it after 3 s. The stops
// are spread over the same 3 s, so they fall into the time of waiting.
nanoseconds WhileAnOrderWaits(BusyTerminal& terminal) {
  terminal.simulator().WithBroker([](SimBroker& broker) {
    broker.faults().Add<gateway::InsertOrder>({.mishap = BrokerMishap::kAnswerLate});
  });
  const auto order = [&] {
    QTimer::singleShot(kSlowAnswer, [&] {
      terminal.simulator().WithBroker([](SimBroker& broker) { broker.links().ReleaseAnswers(); });
    });
    const OrderTicket ticket{
        .instrument_id = GbkView("rb2605"), .price = OrderPrice::Market(), .volume = 1};
    if (!AccountOf(terminal).orders().SendOrder(ticket)) qFatal("The order did not leave.");
  };
  return terminal.WorstDuring(order, kSlowAnswer);
}

nanoseconds WhileANoticeOpens(BusyTerminal& terminal) {
  // It lives outside the deed, so a notice stays open while stops are touched. The next round's
  // emplace destroys it before it makes a new one.
  std::optional<NoticeWindow> notices;
  return terminal.UsualDuring(
      [&] {
        notices.emplace();
        ShowUnasked("通知");
      },
      200ms);
}

nanoseconds WhileAChartIsPrinted(BusyTerminal& terminal) {
  // It has the whole screen.
  terminal.frame().pages().OpenPageAt(0);
  TradeDockOf(terminal).SetShown(false);
  // There is no chart to open until the table has its rows.
  const auto turns_to = [&](ViewType type, Qt::Key key) {
    return WaitUntil([&] {
      if (terminal.active_view().type() == type) return true;
      PressKey(key);
      DrainEvents();
      return false;
    });
  };
  if (!turns_to(ViewType::kTrend, Qt::Key_Return) || !turns_to(ViewType::kKLine, Qt::Key_F5)) {
    qFatal("The chart did not open.");
  }
  auto& chart = dynamic_cast<TDrawView&>(terminal.active_view());
  return terminal.UsualDuring(
      [&] {
        ModalScript script;
        // The script has to be ready before Print(), which doesn't return while its dialog is
        // open.
        script.OnPrintDialog(Path("chart.pdf").Resolve());
        chart.Print();
      },
      1s);
}

nanoseconds WhileTheFirstWebPageLoads(BusyTerminal& terminal) {
  // This is run once and not as a median, because a page loads for the first time only once.
  return terminal.WorstDuring([&] { terminal.active_view().PostToPage(Msg::kShowNews); }, 2s);
}

// On a display of its own, as the window system's answers take their time, too. The program starts
// itself anew for that, and then only says how many nanoseconds it took.
Measurement OnDesktop(const char* name, nanoseconds (*measure)(BusyTerminal&)) {
  // The same function serves both processes. Under xcb it measures, prints the number and leaves.
  // Otherwise it starts the program on the virtual desktop, with the name that the Ratio below
  // also bears, and reads that number back.
  return [=] {
    if (QGuiApplication::platformName() == "xcb") {
      BusyTerminal terminal;
      fmt::print("{}\n", measure(terminal).count());
      // _Exit neither flushes the streams nor runs destructors, so without this the number could
      // be lost in the buffer.
      std::fflush(stdout);
      std::_Exit(EXIT_SUCCESS);
    }
    const VirtualDesktop desktop(kScreen);
    Program itself =
        desktop.Start(QCoreApplication::applicationFilePath(), {"-platform", "xcb", name});
    const double wait = itself.ReadLine().toDouble();
    // The division turns the count into milliseconds: 2,500,000 is printed as 2.5. What is
    // returned stays in nanoseconds.
    fmt::print(stderr, "{}: {:.1f} ms\n", name, nanoseconds(1) * wait / 1.0ms);
    return wait;
  };
}

nanoseconds WhileAnOrderWaitsOrANoticeOpens(BusyTerminal& terminal) {
  return std::max(WhileAnOrderWaits(terminal), WhileANoticeOpens(terminal));
}

const Ratio kStopWhileBusy("stop-while-busy", 3,
                           OnDesktop("stop-while-busy", WhileAnOrderWaitsOrANoticeOpens),
                           TimeReferenceRepaint);
const Ratio kStopWhilePrinting("stop-while-printing", 5,
                               OnDesktop("stop-while-printing", WhileAChartIsPrinted),
                               TimeReferenceRepaint);
const Ratio kStopWhileBrowsing("stop-while-browsing", 20,
                               OnDesktop("stop-while-browsing", WhileTheFirstWebPageLoads),
                               TimeReferenceRepaint);

}  // namespace
}  // namespace vexa
