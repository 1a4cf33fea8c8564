// The whole terminal with an intraday chart in its active pane.
#pragma once

#include <gmock/gmock.h>

#include "marketdata/market/lookups.h"
#include "net/info/request_queue.h"
#include "sim/market/history.h"
#include "support/platform/waiting.h"
#include "support/shell/terminal.h"
#include "support/sim/stored_quotes.h"
#include "support/ui/user.h"
#include "trend/trend_chart.h"
#include "views/panes/view_switching.h"

namespace vexa {

class TrendJourney : public testing::Test {
 protected:
  explicit TrendJourney(const SimOptions& options = {}) : terminal_(options) {}
  void SetUp() override { ASSERT_TRUE(terminal_.Start()); }

  TRendForm& chart() { return dynamic_cast<TRendForm&>(terminal_.active_view()); }
  const TrendPlot& plot() { return chart().scene().plot(); }
  const TrendPoint& LastPoint() { return *plot().At(plot().LastSlot()); }

  // Until the server has answered, and the chart's line ends at the simulator's last price.
  [[nodiscard]] bool WaitForLine(const SimStock& stock) {
    return WaitUntil([&] {
      DrainEvents();
      if (terminal_.active_view().type() != ViewType::kTrend) return false;
      constexpr FrameType kReplies[] = {FrameType::kTrend, FrameType::kTicks};
      return std::ranges::none_of(kReplies, FindPendingRequest) &&
             StoreHasQuote(simulator_, stock) && plot().stock == StoredStock(stock) &&
             !plot().empty() && plot().reference != 0 &&
             LastPoint().price == simulator_.Quote(stock).last;
    });
  }

  // As the search does it.
  [[nodiscard]] bool Open(const SimStock& stock) {
    ShowFoundStock(terminal_.page(), StoredStock(stock));
    return WaitForLine(stock);
  }

  static void Press(Qt::Key key, Qt::KeyboardModifiers modifiers = Qt::NoModifier) {
    PressKey(key, modifiers);
    DrainEvents();
  }

  // So many trading days before today.
  SimDay DayOf(const SimStock& stock, int days_back = 0) {
    return simulator_.With([&](Simulator& simulator) {
      SimMarket& market = *simulator.world().FindMarket(stock.market_code);
      SimDate day = market.day();
      for (int i = 0; i < days_back; ++i) day = market.calendar().DayBefore(day);
      return SimHistory(market, market.Live(*market.Find(stock.code))).Day(day).value();
    });
  }

  // After the auction, whose volume the simulator counts into the first minute.
  static void ExpectMinutes(const TrendRun& run, const SimDay& day) {
    ASSERT_EQ(run.points.size(), day.minutes.size() + 1);
    for (size_t i = 1; i < day.minutes.size(); ++i) {
      SCOPED_TRACE(i);
      ASSERT_EQ(run.points[i + 1].price, day.minutes[i].close);
      ASSERT_EQ(run.points[i + 1].volume, day.minutes[i].volume);
      ASSERT_EQ(run.points[i + 1].open_interest, day.minutes[i].open_interest);
    }
  }

  Terminal terminal_;
  TestSimulator& simulator_ = terminal_.simulator();
};

}  // namespace vexa
