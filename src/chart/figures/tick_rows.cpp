/*
 * Turns a tick agent's records into display rows, optionally keeping just the big trades. Update
 * brings the count and the list of big ticks up to date, and At then formats a single row on
 * demand from the agent's current buffer. Because rows are stored as indices and not as copies,
 * they hold good only while the buffer keeps its order.
 */
#include "chart/figures/tick_rows.h"

#include <cmath>

#include "chart/figures/tick_nature.h"
#include "core/settings/theme.h"
#include "marketdata/calendar/display_zone.h"
#include "marketdata/market/lookups.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

ThemeColor TickSideColor(TickSide side) {
  if (side == TickSide::kBuyer) return ThemeColor::kRising;
  return side == TickSide::kSeller ? ThemeColor::kFalling : ThemeColor::kLevel;
}

}  // namespace

bool ListsTickNature(const LoadedStock& stock) {
  const bool has_positions = stock.InFuturesMarket() || stock.market.kind() == MarketKind::kSpot;
  return has_positions && !stock.market.IsIndexType(stock.name.type);
}

void TickRows::SetFilter(int big_volume) {
  big_volume_ = big_volume;
  Restart();
}

void TickRows::Restart() {
  count_ = 0;
  examined_ = 0;
  big_ticks_.clear();
}

bool TickRows::Update(AgentId agent) {
  const TickSeries* series = CDataAgent::At(agent).ticks();
  const IDS* name = GetNameRecord(CDataAgent::At(agent).stock());
  const bool slides = CDataAgent::At(agent).series().kind == AgentKind::kRecentTicks;
  // Stored indices survive only for the same agent and the same load. Recent ticks are rescanned
  // on each call, as an index there may come to mean another tick.
  const bool kept =
      series && name && agent == agent_ && series->load_count() == load_count_ && !slides;
  if (!kept) Restart();
  if (!series || !name) return false;
  agent_ = agent;
  load_count_ = series->load_count();

  const std::span<const TickRecord> ticks = series->records();
  // The threshold is in lots but the records are not: 50 lots at a unit of 100 make 5000.
  const double least = static_cast<double>(big_volume_) * name->VolumeUnit();
  // examined_ carries over between calls, so a growing series is scanned once.
  for (; filtered() && examined_ < ticks.size(); ++examined_) {
    if (ticks[examined_].volume >= least) big_ticks_.push_back(examined_);
  }
  count_ = static_cast<int>(filtered() ? big_ticks_.size() : ticks.size());
  return kept;
}

std::optional<TickRow> TickRows::At(int position, const PriceDisplay& display) const {
  const CDataAgent& agent = CDataAgent::At(agent_);
  const std::span<const TickRecord> ticks = agent.GetBuffer<TickRecord>();
  const auto stock = LoadedStock::Of(agent.stock());
  // The position is checked before IndexOf, which would otherwise read past big_ticks_.
  if (!stock || position < 0 || position >= count_ || IndexOf(position) >= ticks.size()) return {};

  const TickRecord& tick = ticks[IndexOf(position)];
  const PackedTickTime time = tick.time;
  // This is the row listed before, not the tick before, so the minute mark stays right in a
  // filtered list.
  const auto minute_before = [&] { return PackedTickTime(ticks[IndexOf(position - 1)].time); };
  TickRow row{
      .hour = CReferMgr::GetInstance().ExchangeHourToDisplay(stock->stock.market, time.hour()),
      .minute = time.minute(),
      .second = time.second(),
      .new_minute = position == 0 || minute_before().MinuteOfDay() != time.MinuteOfDay(),
      .price = display.Text(stock->name, tick.price),
      .price_color = PriceColorIndex(tick.price, GetRefPrice(&stock->name)),
      .side_color = TickSideColor(tick.side)};

  const double lots = tick.volume / stock->name.VolumeUnit();
  const bool has_volume = tick.volume != 0 && !stock->market.IsIndexType(stock->name.type);
  if (has_volume) row.volume = Format("%.0f", lots);
  if (!ListsTickNature(*stock)) return row;
  // The index is that of the full buffer, so the change is taken from the trade just before, even
  // if the filter hides it.
  if (const auto change = InterestChangeAt(agent, IndexOf(position), stock->quote)) {
    row.interest_change = Format("%+.0f", *change);
    // NatureOfTick compares for equality, so a fraction of a lot is dropped: 10.5 lots with a
    // change of +10 still count as both open.
    row.nature =
        TickNatureName(NatureOfTick(tick.side, std::trunc(lots), *change), stock->market.kind());
  }
  return row;
}

}  // namespace vexa
