/*
 * Brings the broker's position lists and the fills between them into the book, and gives new lots
 * their stops. Until the first list, fills are queued or counted; that list then loads the saved
 * stops and arms what was waiting. From then on `listed_` stays set and pushed fills change the
 * positions directly. Average prices are worked out from an old part and the openings that the
 * book knows. After a close they are flagged, and a timed query fetches the broker's own figures.
 */
#include "tradesession/stops/position_keeper.h"

#include <ranges>

#include "marketdata/market/lookups.h"
#include "tradesession/book/trade_texts.h"
#include "tradesession/stops/default_stops.h"
#include "tradesession/stops/trigger_prices.h"

namespace vexa {
namespace {

constexpr int kSecondsBetweenRequeries = 3;

// The average of `volume` lots, of which `today` are known and the others cost `old_price`.
double AverageOfAllLots(int volume, OpenCost today, double old_price) {
  // With 5 lots, 2 of them at 110 and an old price of 100, this is (3 * 100 + 2 * 110) / 5 = 104.
  // `volume` must not be 0.
  return ((volume - today.volume) * old_price + today.volume * today.price) / volume;
}

// The other way round.
double AverageOfOldLots(int volume, OpenCost today, double average) {
  // With no old lots the division below would be by 0 or less, so the overall average stands in
  // for their price.
  if (today.volume >= volume) return average;
  return (volume * average - today.volume * today.price) / (volume - today.volume);
}

std::optional<OrderStops> AutomaticStops(const Trade_Lite& fill, const CContractInfo& contract) {
  const bool loss = HasDefaultStopLoss(fill.direction, contract);
  const bool profit = HasDefaultTakeProfit(fill.direction, contract);
  if (!loss && !profit) return std::nullopt;
  return OrderStops{loss ? DefaultStopLossPrice(fill.direction, fill.price, contract) : 0,
                    DefaultTrailingDistance(fill.direction, contract),
                    profit ? DefaultTakeProfitPrice(fill.direction, fill.price, contract) : 0};
}

}  // namespace

InvestorPosition_Lite PositionKeeper::FromPosted(const PostedPositionRecord& posted) {
  InvestorPosition_Lite position{{posted.instrument_id, posted.direction, posted.hedge}};
  position.volume = posted.volume;
  const CContractInfo* contract = contracts_.FindTradableContract(posted.instrument_id);
  if (!contract) {
    lacked_contracts_.insert(posted.instrument_id.view());
    return position;
  }
  position.stock = contract->stock;
  if (contract->volume_multiple < 1) return position;
  // A posted cost covers all lots and units: 3 lots with a multiple of 10 and a cost of 3000 come
  // to a price of 100. ReplacePositions skips records without lots, which would divide by 0 here.
  const double units = 1.0 * posted.volume * contract->volume_multiple;
  position.open_price = posted.open_cost / units;
  position.holding_price = posted.position_cost / units;
  const OpenCost today = book_.CalcOpenCostFromTrades(position, posted.volume);
  position.old_open_price = AverageOfOldLots(posted.volume, today, position.open_price);
  position.old_holding_price = AverageOfOldLots(posted.volume, today, position.holding_price);
  return position;
}

LotCounts PositionKeeper::ReplacePositions(std::span<const PostedPositionRecord> posted) {
  const std::vector before(book_.positions().begin(), book_.positions().end());
  std::vector<InvestorPosition_Lite> positions;
  for (const PostedPositionRecord& record : posted) {
    if (record.volume < 1) continue;
    InvestorPosition_Lite& position = positions.emplace_back(FromPosted(record));
    if (const auto* known = book_.FindPosition(position)) position.stops = known->stops;
  }
  book_.ReplacePositions(std::move(positions));
  const LotCounts closed = std::exchange(closed_, {});
  if (std::exchange(listed_, true)) {
    stops_.FitToNewPositions(before, closed);
  } else {
    // Loading comes first, because ArmMissedFills counts the lots that the position's stops cover
    // already.
    stops_.LoadStopOrders(closed);
    ArmMissedFills();
    ArmEarlyFills();
    stops_.BeginState();
  }
  return closed;
}

void PositionKeeper::OnFillsListed(std::span<const Trade_Lite> fills) {
  std::map<PositionKey, size_t> seen;
  for (size_t place = 0; place < fills.size(); ++place) {
    const Trade_Lite& fill = fills[place];
    const PositionKey key = PositionKey::AffectedBy(fill);
    if (!listed_ && !seen.contains(key)) seen[key] = stops_.FillsSeenBefore(key);
    // `seen` holds a place in the whole list, not a count of the position's own fills: with 10,
    // places 0 to 9 are passed over.
    if (!listed_ && place < seen[key]) continue;
    const bool is_known = book_.HasFill(fill);
    if (!IsClosing(fill.offset)) {
      // An opening that the book has already was queued when it came, and taking it again would
      // arm it twice.
      if (!listed_ && !is_known) missed_fills_.push_back(fill);
    } else if (!listed_ || !is_known) {
      AddLots(closed_, key, fill.volume);
    }
  }
}

void PositionKeeper::ArmEarlyFills() {
  for (const Trade_Lite& fill : std::exchange(early_fills_, {})) {
    InvestorPosition_Lite* position = book_.FindPosition(PositionKey::AffectedBy(fill));
    if (position && fill.offset == OffsetFlag::kOpen) Arm(*position, fill);
  }
}

// Automatic stops are for the fills that the program sees, so the user is told of the others. Those
// of an order were promised with it.
void PositionKeeper::ArmMissedFills() {
  LotCounts bare;
  LotCounts uncovered;
  const auto is_promised = [this](const Trade_Lite& fill) {
    return order_stops_.Read(fill.order_number).IsSet();
  };
  // What is still held was opened last, and a promise goes first.
  std::vector<Trade_Lite> fills = std::exchange(missed_fills_, {});
  std::ranges::reverse(fills);
  // `others` is where the fills without a promise begin. The partition is stable, so both groups
  // stay newest first.
  const auto others = std::ranges::stable_partition(fills, is_promised).begin();
  for (auto fill = fills.begin(); fill != fills.end(); ++fill) {
    InvestorPosition_Lite* position = book_.FindPosition(PositionKey::AffectedBy(*fill));
    const CContractInfo* contract = contracts_.FindTradableContract(fill->instrument_id);
    const std::optional<size_t> place = book_.PlaceOf(*fill);
    if (!position || !contract || !place) continue;
    if (fill >= others && !AutomaticStops(*fill, *contract)) continue;
    // The program may have died right after arming it.
    const StopOrderPointer& stops = position->stops;
    // Totals of 3 and 5 are taken as 5 covered lots, since adding them would count a lot with both
    // kinds of stop twice.
    const int covered = std::max(stops.StopLossVolume(), stops.TakeProfitVolume());
    // Set by a position's first fill alone. Later fills use the running rest, so stops armed in
    // this loop are not subtracted twice.
    int& left = uncovered.try_emplace(*position, position->volume - covered).first->second;
    // With a fill of 6, 4 lots left uncovered and 3 from FewestHeldSince, 3 are taken. The fill's
    // copy is cut so that Arm makes a stop for just those.
    fill->volume = std::min({fill->volume, left, book_.FewestHeldSince(*place + 1, *position)});
    if (fill->volume < 1) continue;
    left -= fill->volume;
    fill < others ? void(Arm(*position, *fill)) : AddLots(bare, *position, fill->volume);
  }
  stops_.NameBareLots("以下持仓是在程序未登录时成交的，没有自动止损止盈，请检查：", bare);
}

bool PositionKeeper::RefreshPositionsAndStops(const Trade_Lite& fill) {
  const CContractInfo* contract = contracts_.FindTradableContract(fill.instrument_id);
  const bool waits_for_list = !listed_ || !contract;
  // A close that cannot be applied now is counted for the next ReplacePositions, which hands the
  // count to the stops.
  if (waits_for_list && IsClosing(fill.offset)) {
    AddLots(closed_, PositionKey::AffectedBy(fill), fill.volume);
  }
  if (!listed_) {
    early_fills_.push_back(fill);
    return true;
  }
  if (!contract) return false;
  if (fill.offset == OffsetFlag::kOpen) {
    AddLotsOf(fill, *contract);
  } else if (IsClosing(fill.offset)) {
    TakeLotsOf(fill);
  }
  return true;
}

void PositionKeeper::AddLotsOf(const Trade_Lite& fill, const CContractInfo& contract) {
  const PositionKey key = PositionKey::AffectedBy(fill);
  InvestorPosition_Lite* position = book_.FindPosition(key);
  const bool is_new = !position;
  if (is_new) {
    InvestorPosition_Lite fresh{key};
    fresh.old_open_price = fresh.old_holding_price = fill.price;
    fresh.stock = contract.stock;
    position = &book_.AddPosition(fresh);
  }
  // The averages below need the total with the new lots in it: 2 at 100 and 1 at 106 make 3 at
  // 102.
  position->volume = AddLots(position->volume, fill.volume);
  const OpenCost added{fill.volume, fill.price};
  position->open_price = AverageOfAllLots(position->volume, added, position->open_price);
  position->holding_price = AverageOfAllLots(position->volume, added, position->holding_price);
  context_.events.Tell(&TradeObserver::OnPositionChanged, key,
                       is_new ? RowChange::kAdded : RowChange::kChanged);
  const std::optional<StopOrder> armed = Arm(*position, fill);
  stops_.SyncEditWithPosition(key, armed ? &*armed : nullptr);
}

void PositionKeeper::TakeLotsOf(const Trade_Lite& fill) {
  const PositionKey key = PositionKey::AffectedBy(fill);
  InvestorPosition_Lite* position = book_.FindPosition(key);
  if (!position) return;
  const int rest = position->volume - fill.volume;
  if (rest > 0) {
    // The averages are rebuilt from the old price and the book's openings, since a close may take
    // lots that cost more or less than the average. With 4 lots left, 3 old at 100 and 1 at 110,
    // they become 102.5. This is an estimate, so `needs_refresh` has the broker asked.
    const OpenCost today = book_.CalcOpenCostFromTrades(key, rest);
    book_.TakeLots(*position, fill.volume);
    position->open_price = AverageOfAllLots(rest, today, position->old_open_price);
    position->holding_price = AverageOfAllLots(rest, today, position->old_holding_price);
    position->needs_refresh = true;
    stops_.TrimStopOrders(*position);
  } else {
    stops_.DropStopOrders(*position);
    book_.RemovePosition(key);
  }
  context_.events.Tell(&TradeObserver::OnPositionChanged, key,
                       rest > 0 ? RowChange::kChanged : RowChange::kRemoved);
  stops_.SyncEditWithPosition(key, nullptr);
}

std::optional<StopOrder> PositionKeeper::Arm(InvestorPosition_Lite& position,
                                             const Trade_Lite& fill) {
  const CContractInfo* contract = contracts_.FindTradableContract(fill.instrument_id);
  if (!contract) return std::nullopt;
  // An order's own stops replace the automatic ones entirely; the two are not mixed.
  const OrderStops of_order = order_stops_.Read(fill.order_number);
  const auto wanted = of_order.IsSet() ? of_order : AutomaticStops(fill, *contract);
  if (!wanted) return std::nullopt;
  context_.log.WriteTradeLog(TradeLogCode::kStopEvent, of_order.IsSet() ? "0|条件单" : "0|自动");
  // A buy filled one tick above 0 gets an automatic stop at 0 or below, which cannot be set. The
  // user is warned, and a take-profit can still be armed.
  if (!of_order.IsSet() && HasDefaultStopLoss(fill.direction, *contract) &&
      !IsPriceSet(wanted->stop_loss)) {
    context_.events.Notify(
        HeldLotsText(position, fill.volume) + "没有止损：按自动止损的设置，止损价不大于 0。  ",
        "警告", PromptIcon::kWarning);
  }

  StopOrder entry{.volume = fill.volume, .expiry_day = stops_.DefaultExpiryDay()};
  if (IsPriceSet(wanted->take_profit)) entry.take_profit_price = wanted->take_profit;
  if (IsPriceSet(wanted->stop_loss)) {
    entry.stop_price = wanted->stop_loss;
    entry.float_step = IsPriceSet(wanted->trailing_distance) ? wanted->trailing_distance : 0;
  }
  if (entry.HasStopLoss() || of_order.IsSet()) entry.float_base = fill.price;
  if (!entry.IsValid()) return std::nullopt;
  // An old quote must not pass for the price at the fill, so null is given unless the quotes are
  // live.
  NoteLastAtFill(
      entry, context_.quotes.IsLive(contract->stock) ? GetQuoteRecord(contract->stock) : nullptr);
  stops_.AddStopOrder(position, entry);
  return entry;
}

void PositionKeeper::RequeryFlaggedPositions() {
  if (!context_.state.armed()) return;
  // Counts 1, 2, 0, so every third call may ask. A new round also waits until the queries of the
  // last one have ended.
  seconds_ = (seconds_ + 1) % kSecondsBetweenRequeries;
  if (seconds_ != 0 || requeries_running_ > 0) return;
  for (const InvestorPosition_Lite& position : book_.positions()) {
    if (!position.needs_refresh) continue;
    const TradeResult result = context_.gateway.TradeQuerySinglePosition(
        {position.instrument_id, position.direction, position.hedge}, Queued(QueryTag::kNone));
    if (result == TradeResult::kOk) ++requeries_running_;
  }
}

void PositionKeeper::OnPositionDetail(const TradeReply& reply) {
  const auto* posted = reply.As<PostedPositionRecord>();
  if (posted && !reply.failed) return ApplyPositionDetail(*posted);
  // A reply without a record, or a failed one, ends a query. The floor of 0 holds when more
  // endings come than were counted.
  requeries_running_ = std::max(requeries_running_ - 1, 0);
}

void PositionKeeper::ApplyPositionDetail(const PostedPositionRecord& posted) {
  const PositionKey key{posted.instrument_id, posted.direction, posted.hedge};
  InvestorPosition_Lite* position = book_.FindPosition(key);
  // With other lots it tells of another moment than the book.
  if (!position || position->volume != posted.volume) return;
  // Without the contract FromPosted would give no prices, so the old figures stay.
  if (!contracts_.FindTradableContract(posted.instrument_id)) return;
  InvestorPosition_Lite fresh = FromPosted(posted);
  // FromPosted fills in none of these, and the whole object is replaced below, so they have to be
  // carried over.
  fresh.frozen_volume = position->frozen_volume;
  fresh.closing_volume = position->closing_volume;
  fresh.stops = std::move(position->stops);
  *position = std::move(fresh);
  context_.events.Tell(&TradeObserver::OnPositionChanged, key, RowChange::kChanged);
  context_.events.Tell(&TradeObserver::OnMarksChanged);
}

bool PositionKeeper::Rebind() {
  std::vector positions(book_.positions().begin(), book_.positions().end());
  for (InvestorPosition_Lite& position : positions) {
    position.stock = contracts_.StockOf(position.instrument_id);
  }
  book_.ReplacePositions(std::move(positions));
  // A code is erased once the table has it, so it makes the result true a single time unless
  // FromPosted misses it again.
  return std::erase_if(lacked_contracts_, [this](const Gbk& code) {
           return contracts_.FindTradableContract(code) != nullptr;
         }) > 0;
}

}  // namespace vexa
