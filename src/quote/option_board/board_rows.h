// The rows of an option board: the strikes of one series in their shown order, and the selection.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "quote/table/report_rows.h"
#include "views/records/view_attr.h"

namespace vexa {

// The settings hold the numbers.
enum class BoardSide { kCall = 0, kPut = 1, kStrike = 2 };

inline constexpr BoardSide kContractSides[] = {BoardSide::kCall, BoardSide::kPut};

// A contract's place. Rows count from 0; the title row is not one of them.
struct BoardPlace {
  bool operator==(const BoardPlace&) const = default;

  int row = 0;
  BoardSide side = BoardSide::kCall;
};

// One strike. It has a call, a put or both, as indexes into BoardRows::contracts().
struct TStlStk {
  std::optional<int> Of(BoardSide side) const { return side == BoardSide::kCall ? call : put; }

  // Before the strike divisor.
  int32_t strike = 0;
  std::optional<int> call;
  std::optional<int> put;
};

class BoardRows {
 public:
  // By ascending strike, with `current` selected, or else the first contract. Of two options with
  // one side and strike the later counts.
  void Assign(std::span<const STKPTR> options, STKPTR current);

  int count() const { return static_cast<int>(row_order_.size()); }
  bool empty() const { return row_order_.empty(); }
  bool Has(int row) const { return row >= 0 && row < count(); }

  // Ascending, whatever order shows.
  std::span<const TStlStk> strikes() const { return strikes_; }
  // `order` has the index of each row's strike. The selected contract stays so. True when it moves
  // a row.
  bool SetOrder(std::vector<int> order);

  // In the order of the series' list, with the marks by which they flash.
  ReportRows& contracts() { return contracts_; }
  const ReportRows& contracts() const { return contracts_; }
  std::optional<int> ContractAt(BoardPlace place) const;
  // No instrument where there is no contract.
  STKPTR Stock(BoardPlace place) const { return contracts_.Stock(ContractAt(place).value_or(-1)); }
  // Of the row's call, or else of its put.
  STKPTR AnyStock(int row) const;
  double StrikePrice(int row) const;
  // Among the rows in [begin, end).
  std::optional<BoardPlace> Find(STKPTR stock, int begin = 0, int end = kMaxBlockItems) const;
  // Call, then put, row by row. It stands on `current`, or else at its start.
  StockList GetContractList(STKPTR current) const;

  // Nothing only while there is no row.
  std::optional<BoardPlace> selection() const { return selection_; }
  // kStrike keeps the side. Where the row lacks that side, the other is taken.
  void Select(BoardPlace wanted);

 private:
  ReportRows contracts_;
  std::vector<TStlStk> strikes_;
  std::vector<int> row_order_;
  std::optional<BoardPlace> selection_;
};

}  // namespace vexa
