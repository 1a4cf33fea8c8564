// The lines of orders and positions add little to a chart's paint.
#include "benchmarks/chart/share_chart.h"
#include "benchmarks/support/ratio.h"
#include "chart/trade/chart_trading.h"

namespace vexa {
namespace {

// Gives the chart the marks made in the constructor, whatever the stock. Requests to change an
// order do nothing, so the marks stay the same throughout a run.
class FixedMarks : public ChartTrading {
 public:
  // They are spread evenly over the pane.
  FixedMarks(const PricePane& pane, int orders, int positions) {
    const auto price = [&](int place) {
      // 20 orders and 2 positions give 23 gaps: the first mark lies 1/23 up the range and the last
      // 22/23, so none sits on an edge.
      return pane.range.min + pane.range.Span() * (place + 1) / (orders + positions + 1);
    };
    for (int i = 0; i < orders; ++i) {
      marks_.orders.push_back({.number = i, .buys = i % 2 == 0, .volume = 3, .price = price(i)});
    }
    for (int i = 0; i < positions; ++i) {
      marks_.positions.push_back({i % 2 == 0, 5, price(orders + i), 10});
    }
  }

  TradeMarks MarksOf(STKPTR) const override { return marks_; }
  bool TakesOrders() const override { return true; }
  bool CheckNewPrice(int, double) override { return false; }
  void ModifyOrder(int, double) override {}
  std::unique_ptr<ChartOrderPanel> MakeEmbeddedPanel(QWidget&, Handle) override { return nullptr; }

 private:
  TradeMarks marks_;
};

Measurement ScrollingWith(int orders, int positions) {
  return Timed([=](benchmark::State& state) {
    // Declared before `share`, so it is destroyed after the chart that it is attached to.
    std::optional<FixedMarks> trading;
    ShareChart share(ShareChart::kLongHistory, ShareChart::kUsualZoom);
    // The view is pinned and rescaled first, because the marks take their prices from the pane's
    // range at the moment they are made.
    share.model().viewport().PinAt(share.FirstBarAt(0));
    share.model().Rescale();
    share.chart().AttachTrading(
        trading.emplace(share.chart().GetPricePane().value(), orders, positions));
    share.chart().ReloadOrderLines();
    share.ScrollAndPaint(state);
  });
}

// Both sides attach a FixedMarks, so the difference is the 22 marks alone.
const Ratio kOrderLines("order-lines", 1.2, ScrollingWith(20, 2), ScrollingWith(0, 0));

}  // namespace
}  // namespace vexa
