/*
 * Holds the instruments that lie over the minute chart and turns the minutes of their agents into
 * runs on one shared axis. Add tests an instrument before it stores anything, and Widen joins the
 * sessions of those held. Runs expects an axis that has been through Widen, because it moves
 * points from each overlay's own axis onto that one.
 */
#include "trend/model/trend_overlays.h"

#include <algorithm>

#include "core/no_value.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/market_data.h"
#include "marketdata/market/market_table.h"
#include "trend/model/minute_points.h"

namespace vexa {

OverlayAnswer TrendOverlays::Add(STKPTR stock, const TrendAxis& axis) {
  const auto same = [stock](const Overlay& overlay) { return overlay.stock.SameInstrument(stock); };
  if (std::ranges::any_of(overlays_, same)) return OverlayAnswer::kAlreadyShown;
  if (full()) return OverlayAnswer::kFull;
  // Measured against the axis as the present overlays already widen it, so an instrument that
  // would fit alone can still be refused.
  if (!Widen(axis).JoinedWith(TrendAxis::Present(stock, axis.trading_date()))) {
    return OverlayAnswer::kAxisTooLong;
  }
  if (const IDS* name = GetNameRecord(stock)) Append(*name);
  return OverlayAnswer::kAdded;
}

void TrendOverlays::FindAgain() {
  // The list is emptied before the loop starts, because Append pushes onto overlays_ while the old
  // entries are still being read.
  for (const Overlay& old : std::exchange(overlays_, {})) {
    if (const IDS* name = FindStockByCode(old.code, old.stock.market)) Append(*name);
  }
}

void TrendOverlays::Append(const IDS& name) {
  const STKPTR stock = STKPTR::FromNameRecord(&name);
  overlays_.push_back({stock, Gbk(name.code.view()), {stock, {AgentKind::kTrend}, window_}});
}

std::vector<STKPTR> TrendOverlays::Stocks() const {
  std::vector<STKPTR> stocks;
  std::ranges::transform(overlays_, std::back_inserter(stocks), &Overlay::stock);
  return stocks;
}

TrendAxis TrendOverlays::Widen(TrendAxis axis) const {
  for (const Overlay& overlay : overlays_) {
    // An overlay that cannot be joined leaves the axis as it was.
    axis = axis.JoinedWith(TrendAxis::Present(overlay.stock, axis.trading_date())).value_or(axis);
  }
  return axis;
}

std::vector<OverlayRun> TrendOverlays::Runs(const TrendAxis& widened) const {
  const DateTimeFields& date = widened.trading_date();
  std::vector<OverlayRun> runs;
  for (const Overlay& overlay : overlays_) {
    const IDS* name = GetNameRecord(overlay.stock);
    // Added before the tests below, so that runs match overlays_ in number and order; the colours
    // go by that index.
    OverlayRun& run = runs.emplace_back(OverlayRun{overlay.stock, ValueOrZero(GetRefPrice(name))});
    const TrendAxis own = TrendAxis::Present(overlay.stock, date);
    // Summer time may have moved it out of reach since it was added.
    if (!name || run.reference == 0 || !widened.JoinedWith(own)) continue;
    if (!GetMarket(name->market)->GetTradingDayDate().SameDate(date)) continue;
    const auto minutes = WithinAxis(overlay.trend->KnownMinutes(), own);
    run.run = OnJoinedAxis(MinuteRun(minutes, *name, {}), own, widened);
  }
  return runs;
}

}  // namespace vexa
