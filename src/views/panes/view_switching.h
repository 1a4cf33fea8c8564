// What a pane shows next: another kind of view, or an instrument chosen elsewhere.
#pragma once

#include <span>

#include "core/time/packed_time.h"
#include "views/panes/multi_view_child.h"

namespace vexa {

// These leave any but a trend view alone. The second goes by 闪电图优先.
void EnsureTickMode(TMultiViewChild& view, bool on);
void FollowTickPreference(TMultiViewChild& view);
// For a view that has just been made: it keeps its minutes whatever is preferred.
void LeaveTicksUnlessPreferred(TMultiViewChild& view);

// The chart that an instrument opens as, by 走势图优先.
VIEW_ATTR_15 PreferredChartOf(STKPTR stock, BlockId block, StockList list = {});
StockList StockListOf(std::span<const BLKSTKPTR> items, int current);

// For a view of that type in its place. K-lines, and the minutes that they have followed, are as
// the user left them, and any other view looks as the pane's last one of its kind did.
VIEW_ATTR_15 NextAttr(const TMultiViewChild& view, ViewType type);

// For Msg::kShowQuoteTable and its like. The new view takes over the instrument and the block, and
// looks as the pane's last view of that kind did.
void ChangeContent(TMultiViewChild& view, Msg command);

// True when the last of the linked views is a chart. If another view is zoomed, the first of them
// will be.
bool ShowStockInLinkedViews(TMultiViewMain& page, const VIEW_ATTR_15& attr);

// Answers an OpenViewRequest.
void OpenView(TMultiViewMain& page, const VIEW_ATTR_15& attr);

// On a page with a zoomed view, this one takes its place.
void TurnTo(TMultiViewChild& view);

// Turns to the linked view of the record's type, which takes over the instrument and keeps its own
// period. If there is none, the active pane gets such a view.
TMultiViewChild& ShowInLinkedView(TMultiViewMain& page, const VIEW_ATTR_15& attr);

// The same, and all the other linked views show the instrument, too.
void ShowInViewOfItsType(TMultiViewMain& page, const VIEW_ATTR_15& attr);

// For an instrument that the user has searched for: in the active view if that shows one, else in
// a chart.
void ShowFoundStock(TMultiViewMain& page, STKPTR stock);

// Sent to a trend view.
struct TrendDayWanted {
  static constexpr Msg kId = Msg::kShowTrendChart;
  PackedDateTime trading_date;
};
// Has the view's pane turn to the minutes of that day, once control is back in the event loop.
void ShowTrendOfDay(TMultiViewChild& view, PackedDateTime trading_date);

// Strikes the key that moves a chart by one step.
void StepInChart(TMultiViewChild& view, bool right);

}  // namespace vexa
