// A view that only wants its instrument's quotes, and remembers what the frame tells it.
#pragma once

#include <vector>

#include "support/platform/waiting.h"
#include "support/shell/terminal.h"
#include "support/sim/stored_quotes.h"

namespace vexa {

class WatchView : public TMultiViewChild {
 public:
  static constexpr ViewType kType = ViewType::kTrend;

  using TMultiViewChild::TMultiViewChild;

  static VIEW_ATTR_15 Of(const SimStock& stock) {
    VIEW_ATTR_15 attr = DefaultViewAttr(kType);
    attr.stock = StoredStock(stock);
    return attr;
  }

  // Makes it the terminal's only pane. The kind must have been registered.
  static WatchView& Show(Terminal& terminal, const SimStock& stock) {
    terminal.page().ShowPage({.pane = PaneRecords{Of(stock), MVCDATA_17::ForNewPane()}}, {});
    DrainEvents();
    return dynamic_cast<WatchView&>(terminal.active_view());
  }

  void InitView() override { Post(FrameHandle(), Msg::kRefreshSubscriptions); }
  void CollectStocks(std::set<STKMS>& stocks) const override {
    stocks.insert(STKMS::FromStkPtr(attr().stock));
  }
  void Notify(const ViewNotice& notice) override { notices.push_back(notice); }

  size_t CountPulses(TimerPulse pulse) const {
    return std::ranges::count_if(notices, [=](const ViewNotice& notice) {
      return notice.code == NoticeCode::kTimer && notice.pulse == pulse;
    });
  }

  std::vector<ViewNotice> notices;
};

}  // namespace vexa
