// The least chart that the base can carry, on a page of its own.
#pragma once

#include "chart/chart_view.h"
#include "support/views/test_page.h"
#include "views/panes/view_switching.h"

namespace vexa {

// Notes each reason for which the base asks for a load, and draws nothing. Tests read the reasons
// from loads, and set price_pane to choose what the base is told of the pane.
class ProbeChart : public TDrawView {
 public:
  using TDrawView::TDrawView;

  static ViewFactory Factory() {
    ViewFactory factory;
    factory.Register<ProbeChart>(ViewType::kTrend);
    return factory;
  }

  static ProbeChart& Open(TestPage& page, STKPTR stock, StockList list = {}) {
    VIEW_ATTR_15 attr = DefaultViewAttr(ViewType::kTrend);
    attr.stock = stock;
    attr.stock_list = std::move(list);
    // The cast needs a page whose factory makes a ProbeChart for kTrend, as Factory() does.
    return static_cast<ProbeChart&>(page.Show(attr));
  }

  std::vector<ChartLoad> loads;
  std::optional<PricePane> price_pane;

 private:
  std::optional<PricePane> GetPricePane() const override { return price_pane; }
  void LoadChart(ChartLoad why) override { loads.push_back(why); }
  void RenderChart(QImage&) override {}
};

}  // namespace vexa
