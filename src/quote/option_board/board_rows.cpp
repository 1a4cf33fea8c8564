/*
 * Turns a list of options into rows by strike and keeps the shown order apart from the data. A row
 * leads through row_order_ to a strike, and from there to a contract's index, so sorting replaces
 * row_order_ and leaves strikes_ and contracts_ alone. Assign fills all three; SetOrder then moves
 * the selection along with its strike.
 */
#include "quote/option_board/board_rows.h"

#include <map>
#include <numeric>

#include "calc/calc_center.h"
#include "calc/options/options_calculator.h"

namespace vexa {

void BoardRows::Assign(std::span<const STKPTR> options, STKPTR current) {
  const auto& calculator = CalcCenter::Get<OptionsCalculator>();
  std::map<int32_t, TStlStk> by_strike;
  contracts_.items().clear();
  for (const STKPTR option : options) {
    const CallPut side = calculator.GetCallPutSign(option);
    if (side == CallPut::kUnknown) continue;
    const int32_t strike = calculator.GetStrikeRaw(option);
    // Call and put of one strike meet in one entry, and count() is the index that the contract is
    // about to get. Call 3000, put 3000, call 2900 become contracts 0, 1, 2 and the strikes 2900
    // {call 2} and 3000 {call 0, put 1}.
    TStlStk& entry = by_strike[strike];
    entry.strike = strike;
    (side == CallPut::kCall ? entry.call : entry.put) = contracts_.count();
    contracts_.items().push_back(ReportRow::FromStkPtr(option, contracts_.count()));
  }

  strikes_.clear();
  for (const auto& [strike, entry] : by_strike) strikes_.push_back(entry);
  row_order_.resize(strikes_.size());
  std::iota(row_order_.begin(), row_order_.end(), 0);
  // Select does nothing without a row, so an empty board would otherwise keep the old selection.
  selection_.reset();
  Select(Find(current).value_or(BoardPlace()));
}

bool BoardRows::SetOrder(std::vector<int> order) {
  if (order == row_order_) return false;
  const std::vector<int> before = std::exchange(row_order_, std::move(order));
  if (selection_) {
    // `order` must hold each strike index once, or the selected strike may not be found. With {0,
    // 1, 2} turned into {2, 1, 0}, a selection in row 0 moves to row 2.
    const auto place = std::ranges::find(row_order_, before[selection_->row]);
    selection_->row = static_cast<int>(place - row_order_.begin());
  }
  return true;
}

std::optional<int> BoardRows::ContractAt(BoardPlace place) const {
  return Has(place.row) ? strikes_[row_order_[place.row]].Of(place.side) : std::nullopt;
}

STKPTR BoardRows::AnyStock(int row) const {
  const BoardSide side = ContractAt({row, BoardSide::kCall}) ? BoardSide::kCall : BoardSide::kPut;
  return Stock({row, side});
}

double BoardRows::StrikePrice(int row) const {
  return CalcCenter::Get<OptionsCalculator>().GetStrikePrice(AnyStock(row));
}

std::optional<BoardPlace> BoardRows::Find(STKPTR stock, int begin, int end) const {
  for (int row = begin; row < std::min(end, count()); ++row) {
    for (const BoardSide side : kContractSides) {
      const BoardPlace place{row, side};
      // The ContractAt test keeps a missing side from being compared as if it were a contract.
      if (ContractAt(place) && Stock(place).SameInstrument(stock)) return place;
    }
  }
  return std::nullopt;
}

StockList BoardRows::GetContractList(STKPTR current) const {
  if (empty()) return {};
  auto stocks = std::make_shared<std::vector<STKPTR>>();
  int position = 0;
  for (int row = 0; row < count(); ++row) {
    for (const BoardSide side : kContractSides) {
      if (!ContractAt({row, side})) continue;
      // The size before the push is the index that this contract gets.
      if (Stock({row, side}).SameInstrument(current)) position = static_cast<int>(stocks->size());
      stocks->push_back(Stock({row, side}));
    }
  }
  return {std::move(stocks), position};
}

void BoardRows::Select(BoardPlace wanted) {
  using enum BoardSide;
  if (!Has(wanted.row)) return;
  if (wanted.side == kStrike) wanted.side = selection_ ? selection_->side : kCall;
  if (!ContractAt(wanted)) wanted.side = wanted.side == kCall ? kPut : kCall;
  selection_ = wanted;
}

}  // namespace vexa
