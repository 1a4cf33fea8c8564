// What the price ladder shows: a row for each tick from the upper limit down, with the book, the
// working orders and the positions at it. Prices are counted in whole ticks, so they compare.
#pragma once

#include <array>
#include <map>
#include <optional>

#include "tradesession/book/trade_book.h"
#include "tradesession/contracts/contract_info.h"

namespace vexa {

enum LadderColumn {
  kLadderLongs,
  kLadderBuyOrders,
  kLadderBids,
  kLadderPrices,
  kLadderAsks,
  kLadderSellOrders,
  kLadderShorts,
  kLadderColumnCount,
};

enum LadderRow { kLadderHeaderRow, kLadderSummaryRow, kLadderFixedRows };

using Ticks = int64_t;

// The rows of a ladder, as the grid numbers them.
struct LadderScale {
  // Limits further apart are cut back around the market.
  static constexpr int kMostRows = 200'000;

  // Without limits it reaches one percent either way, and a screenful at least. Without a tick or
  // a price it has no rows.
  static LadderScale Of(const CContractInfo& contract);
  // Reaching to these prices as well, unless that takes too many rows.
  LadderScale With(Ticks lowest, Ticks highest) const;

  bool operator==(const LadderScale&) const = default;

  // To the nearest.
  Ticks TicksOf(double price) const;
  bool IsPriceRow(int row) const { return row >= kLadderFixedRows && row < RowCount(); }
  Ticks TicksOfRow(int row) const { return top - (row - kLadderFixedRows); }
  // 0 for any other row.
  double PriceOfRow(int row) const { return IsPriceRow(row) ? TicksOfRow(row) * tick : 0; }
  // The first or the last for a price beyond them.
  int RowOfPrice(double price) const;
  int RowCount() const { return kLadderFixedRows + price_rows; }
  Ticks Bottom() const { return top - price_rows + 1; }

  double tick = 0;
  Ticks top = 0;
  int price_rows = 0;
};

// The buying half of the ladder, with the bids and the long position, or the selling half.
struct LadderSide {
  struct Level {
    Ticks price = 0;
    int64_t volume = 0;
  };

  // 0 is the best.
  std::optional<int> BookLevelOfPrice(Ticks price) const;
  int PendingAt(Ticks price) const;

  std::array<Level, 10> levels;
  int64_t book_volume = 0;

  std::map<Ticks, int> pending;
  int pending_volume = 0;

  int held = 0;
  int closable = 0;
  double open_price = 0;
};

class LadderModel {
 public:
  // Of a contract, or of none. The first costs nothing that grows with the orders.
  void TakeQuote(const CContractInfo* contract);
  void TakeBook(const CContractInfo* contract, const TradeBook* book, HedgeFlag hedge);
  // The rows change only here.
  void SetScale(const LadderScale& scale) { scale_ = scale; }
  // Of the contract, with all rows that there are already and one for each working order.
  LadderScale GrownScale(const CContractInfo& contract) const;

  const LadderScale& scale() const { return scale_; }
  const LadderSide& side(TradeDirection direction) const { return sides_[IndexOf(direction)]; }
  // The last price, or else the previous close.
  double current_price() const { return current_price_; }
  double reference_price() const { return reference_price_; }
  int decimals() const { return decimals_; }

  // Of the position that orders of this direction open. Nothing without a price.
  std::optional<double> FloatingProfit(TradeDirection direction) const;
  // For the summary row, all of the side's.
  int PendingInRow(TradeDirection direction, int row) const;
  bool HoldsInRow(TradeDirection direction, int row) const;

 private:
  static size_t IndexOf(TradeDirection direction) { return direction == TradeDirection::kSell; }

  LadderScale scale_;
  std::array<LadderSide, 2> sides_;
  double current_price_ = 0;
  double reference_price_ = 0;
  int decimals_ = 0;
  int volume_multiple_ = 0;
};

// The price column belongs to neither half, and counts as the selling one.
constexpr TradeDirection SideOfLadderColumn(int column) {
  return column < kLadderPrices ? TradeDirection::kBuy : TradeDirection::kSell;
}

}  // namespace vexa
