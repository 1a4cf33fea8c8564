/*
 * Puts market depth, working orders and positions on one grid of whole ticks, so that a row and a
 * price are matched by comparing integers. LadderScale works out which ticks have rows, and
 * LadderModel fills one LadderSide for each direction, from the quote in TakeQuote and from the
 * account in TakeBook. GrownScale only proposes rows: the row queries go by the scale last given
 * to SetScale. A price of 0 means that there is none, so rows start at 1 tick.
 */
#include "orderentry/ladder/ladder_model.h"

#include "core/no_value.h"
#include "core/percent.h"
#include "marketdata/market/lookups.h"
#include "platform/os/numbers.h"
#include "tradesession/context/trade_numbers.h"
#include "tradesession/orders/order_price.h"

namespace vexa {
namespace {

// More ticks than a screen has rows, so that rows can be added without moving those that show.
constexpr int kLeastReach = 100;

// Sums and differences of such counts cannot overflow.
constexpr double kMostTicks = 1e15;

// The tolerance lifts a quotient that rounding left just short of a whole number, which floor
// alone would take one tick down. Negative counts become 0.
Ticks WholeTicks(double count) {
  return SaturateCast<Ticks>(std::clamp(std::floor(count + kPriceTolerance), 0.0, kMostTicks));
}

double FirstPriceSet(std::initializer_list<double> prices) {
  const auto* found = std::ranges::find_if(prices, IsPriceSet);
  return found == prices.end() ? 0 : *found;
}

// Adds to book_volume, so the caller clears it first, and reads a level for each place in the
// side, so the span must hold at least 10.
void TakeLevels(LadderSide& side, std::span<const DepthLevel> levels, const IDS& name,
                const LadderScale& scale) {
  for (size_t i = 0; i < side.levels.size(); ++i) {
    side.levels[i] = {scale.TicksOf(name.ToPrice(ValueOrZero(levels[i].price))), levels[i].volume};
    side.book_volume += levels[i].volume;
  }
}

}  // namespace

LadderScale LadderScale::Of(const CContractInfo& contract) {
  const IDS* name = contract.NameRecord();
  const QuoteRecord* record = name ? GetQuoteRecord(contract.stock) : nullptr;
  const double tick = contract.price_tick;
  if (!record || !IsPriceSet(tick)) return {};

  const QuotePrices quote = QuotePrices::Of(contract);
  const double settled = name->ToPrice(ValueOrZero(record->prev_settlement));
  // With a last price both ends start from it, otherwise from ask and bid. At 4000 with a tick of
  // 1 and no limits, 100 ticks outweigh the 40 of one percent, and the rows run from 4100 down to
  // 3900.
  const double high = FirstPriceSet({quote.last, quote.ask, settled});
  const double low = FirstPriceSet({quote.last, quote.bid, settled, high});
  const double reach = high > 0 ? std::max(high * kOnePercent, kLeastReach * tick) : 0;
  Ticks top = WholeTicks(FirstPriceSet({quote.limit_up, high + reach}) / tick);
  const Ticks bottom = WholeTicks(FirstPriceSet({quote.limit_down, low - reach}) / tick);

  // By the settlement price where there is one, so that the rows stay put all day.
  const Ticks middle = WholeTicks(FirstPriceSet({settled, high}) / tick);
  if (top - bottom >= kMostRows) {
    // With ticks 1 to 1000000 and the middle at 500000, top becomes 600000 and the rows end at
    // 400001. The lower bound keeps a middle near the bottom from pushing rows below it.
    top = std::clamp(middle + kMostRows / 2, bottom + kMostRows - 1, top);
  }
  const Ticks rows = top - std::max<Ticks>(bottom, 1) + 1;
  return {tick, top, static_cast<int>(std::clamp<Ticks>(rows, 0, kMostRows))};
}

LadderScale LadderScale::With(Ticks lowest, Ticks highest) const {
  lowest = std::clamp<Ticks>(lowest, 1, Bottom());
  highest = std::max(highest, top);
  const Ticks rows = highest - lowest + 1;
  // All or nothing: 3900 to 4100 widened to 3890 makes 211 rows, but a price too far off leaves
  // the scale as it was.
  if (price_rows == 0 || rows > kMostRows) return *this;
  return {tick, highest, static_cast<int>(rows)};
}

Ticks LadderScale::TicksOf(double price) const {
  return tick > 0 ? WholeTicks(price / tick + 0.5) : 0;
}

int LadderScale::RowOfPrice(double price) const {
  // A price above the top gives a negative distance, which ends as the first price row. Without
  // price rows the result is kLadderFixedRows too, which IsPriceRow then rejects.
  const Ticks below_top = std::min<Ticks>(top - TicksOf(price), price_rows - 1);
  return kLadderFixedRows + static_cast<int>(std::max<Ticks>(below_top, 0));
}

std::optional<int> LadderSide::BookLevelOfPrice(Ticks price) const {
  const auto* found = std::ranges::find(levels, price, &Level::price);
  return found == levels.end() ? std::nullopt : std::optional<int>(found - levels.begin());
}

int LadderSide::PendingAt(Ticks price) const {
  const auto found = pending.find(price);
  return found == pending.end() ? 0 : found->second;
}

void LadderModel::TakeQuote(const CContractInfo* contract) {
  // Cleared before the checks, so that without a quote no price or depth of the previous one
  // stays.
  current_price_ = reference_price_ = 0;
  for (LadderSide& side : sides_) {
    side.levels = {};
    side.book_volume = 0;
  }
  const IDS* name = contract ? contract->NameRecord() : nullptr;
  const QuoteRecord* record = name ? GetQuoteRecord(contract->stock) : nullptr;
  if (!record) return;

  const QuotePrices quote = QuotePrices::Of(*contract);
  current_price_ = FirstPriceSet({quote.last, quote.prev_close});
  reference_price_ = name->ToPrice(ValueOrZero(GetRefPrice(name)));
  decimals_ = contract->GetPriceDecimals();
  volume_multiple_ = contract->volume_multiple;
  TakeLevels(sides_[IndexOf(TradeDirection::kBuy)], record->bids, *name, {contract->price_tick});
  TakeLevels(sides_[IndexOf(TradeDirection::kSell)], record->asks, *name, {contract->price_tick});
}

void LadderModel::TakeBook(const CContractInfo* contract, const TradeBook* book, HedgeFlag hedge) {
  // Keeps what TakeQuote has filled and resets the rest, so that neither call undoes the other.
  for (LadderSide& side : sides_) side = {.levels = side.levels, .book_volume = side.book_volume};
  if (!contract || !book) return;

  const LadderScale grid{contract->price_tick};
  const OrderFilter filter{.instrument_id = contract->instrument_id, .hedge = hedge};
  for (const CVexaOrderField& order : book->orders()) {
    if (!filter.Picks(order)) continue;
    LadderSide& side = sides_[IndexOf(order.direction)];
    // An order with a price of 0 is counted at 0 ticks: no row shows it, but the summary row
    // includes it.
    int& at_price = side.pending[grid.TicksOf(order.limit_price)];
    at_price = AddLots(at_price, PendingVolume(order));
    side.pending_volume = AddLots(side.pending_volume, PendingVolume(order));
  }
  for (const TradeDirection direction : {TradeDirection::kBuy, TradeDirection::kSell}) {
    const auto* position =
        book->FindPosition({contract->instrument_id, SideOpenedBy(direction), hedge});
    if (!position) continue;
    LadderSide& side = sides_[IndexOf(direction)];
    side.held = position->volume;
    side.closable = position->ClosableVolume();
    side.open_price = position->open_price;
  }
}

// Rows that went again would move the others under the pointer.
LadderScale LadderModel::GrownScale(const CContractInfo& contract) const {
  LadderScale scale = LadderScale::Of(contract);
  if (scale_.price_rows > 0) {
    // scale_ must be of the same contract, as its ticks are taken over unconverted. While the
    // contract gives no rows, the old ones stay.
    scale = scale.price_rows > 0 ? scale.With(scale_.Bottom(), scale_.top) : scale_;
  }
  for (const LadderSide& side : sides_) {
    // An order at the market has no row.
    const auto lowest = side.pending.lower_bound(1);
    if (lowest != side.pending.end())
      scale = scale.With(lowest->first, side.pending.rbegin()->first);
  }
  return scale;
}

std::optional<double> LadderModel::FloatingProfit(TradeDirection direction) const {
  if (current_price_ == 0) return std::nullopt;
  const LadderSide& held = side(direction);
  // Two lots bought at 4000 make 200 at a price of 4010 with a multiple of 10.
  return SignOf(direction) * (current_price_ - held.open_price) * held.held * volume_multiple_;
}

int LadderModel::PendingInRow(TradeDirection direction, int row) const {
  if (row == kLadderSummaryRow) return side(direction).pending_volume;
  return scale_.IsPriceRow(row) ? side(direction).PendingAt(scale_.TicksOfRow(row)) : 0;
}

bool LadderModel::HoldsInRow(TradeDirection direction, int row) const {
  const LadderSide& position = side(direction);
  // Without this test, a side that holds nothing would still count as holding in the summary row.
  if (position.held <= 0) return false;
  return row == kLadderSummaryRow ||
         (scale_.IsPriceRow(row) && scale_.TicksOfRow(row) == scale_.TicksOf(position.open_price));
}

}  // namespace vexa
