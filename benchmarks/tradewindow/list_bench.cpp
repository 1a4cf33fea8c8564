// How the cost of the trade lists grows with the day's orders and fills.
#include "benchmarks/support/ratio.h"
#include "support/tradewindow/list_rig.h"

namespace vexa {
namespace {

constexpr GbkView kListedContract = "rb2605";
constexpr double kListedPrice = 3200;

// Feeds the session pushes of orders of two lots, and of their fills.
class BusyDay : public ListRig {
 public:
  BusyDay() {
    PresetTradeSetting("UI", "LayOut1", "2");
    PresetTradeSetting("UI", "OrderTag", "0");
    if (!LogIn()) qFatal("no login");
    Trade(kListedContract, kListedPrice);
  }

  // A new number each time makes this another order and not an update of the last one.
  void PushOrder() {
    ++order_.order_number;
    session().HandleTradeReply({.code = ReplyCode::kOrderPush, .data = order_});
  }
  // Belongs to the order pushed last, so an order must be pushed first. Its own trade id keeps it
  // apart from earlier fills, and as it takes one of the order's two lots, an order has room for
  // two.
  void PushFill() {
    session().HandleTradeReply(
        {.code = ReplyCode::kFillPush,
         .data = Trade_Lite{.instrument_id = kListedContract,
                            .trade_id = Gbk(QString::number(++fill_count_)).view(),
                            .trade_time = order_.insert_time,
                            .order_number = order_.order_number,
                            .volume = 1,
                            .price = kListedPrice}});
  }

 private:
  CVexaOrderField order_{.instrument_id = kListedContract,
                         .insert_time = GbkView("09:30:15"),
                         .submit_status = SubmitStatus::kAccepted,
                         .status = OrderStatus::kNoTradeQueueing,
                         .volume = 2,
                         .limit_price = kListedPrice};
  int fill_count_ = 0;
};

// Each fill stays in the list, so only a few are timed: the median of them.
Measurement FillUntilPainted(int records) {
  // The whole day is built when the measurement runs, not when the ratio is declared.
  return [records] {
    constexpr int kTimedFills = 31;
    BusyDay day;
    for (int i = 0; i < records; ++i) {
      day.PushOrder();
      day.PushFill();
    }
    std::vector<double> seconds;
    for (int i = 0; i < kTimedFills; ++i) {
      // The order is pushed and its events are handled before the clock starts, so the time covers
      // the fill alone.
      day.PushOrder();
      DrainEvents();
      const auto start = std::chrono::steady_clock::now();
      day.PushFill();
      DrainEvents();
      seconds.push_back(
          std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    std::ranges::sort(seconds);
    // The sixteenth smallest of 31.
    return seconds[kTimedFills / 2];
  };
}

Measurement SumByOrder(int fills) {
  return [fills] {
    BusyDay day;
    for (int i = 0; i < fills; ++i) {
      // Every second fill opens a new order, so each order gets its two lots filled: 10'000 fills
      // make 5000 orders.
      if (i % 2 == 0) day.PushOrder();
      day.PushFill();
    }
    // Called on the spot, because the benchmark refers to `day`, which ends with this function.
    return Timed([&day](benchmark::State& state) {
      for (auto _ : state) {
        Press(day.window(), "XPRadioButton4");
        // The other button is pressed off the clock, so that every timed press has a real change
        // to make.
        state.PauseTiming();
        Press(day.window(), "XPRadioButton5");
        state.ResumeTiming();
      }
    })();
  };
}

const Ratio kTradeLists("trade-lists", 3, FillUntilPainted(2000), FillUntilPainted(100));
const Ratio kFillSummary("fill-summary", 15, SumByOrder(10'000), SumByOrder(1000));

}  // namespace
}  // namespace vexa
