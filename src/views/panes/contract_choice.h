// The contract that the user has chosen, in a view or in the order entry.
//
// An index or a share empties the order entry, and is only a look: once it ends, he has chosen
// again what he had before it, or before the first of several.
#pragma once

#include <functional>
#include <optional>

#include "views/panes/back_history.h"
#include "views/records/stored_names.h"

namespace vexa {

class ContractChoice {
 public:
  // What it holds: no instrument while it is empty, and nothing before the trade login.
  using OrderEntry = std::function<std::optional<STKPTR>()>;
  void Follow(OrderEntry order_entry) { order_entry_ = std::move(order_entry); }
  bool HasOrderEntry() const { return order_entry_ && order_entry_(); }

  // By the user, in a view or in the order entry.
  void TurnTo(STKPTR stock) {
    // Also what he has only typed there.
    if (Held().IsValid()) chosen_ = StockTextOf(Held());
    turned_to_ = StockTextOf(stock);
    if (!IsOnlyWatched(stock)) chosen_ = turned_to_;
  }
  bool IsLook() const { return turned_to_ != chosen_ && !Held().IsValid(); }
  // Gives what he has chosen again.
  STKPTR EndLook() {
    turned_to_ = chosen_;
    return Get();
  }

  // What the order entry holds, or else what he has turned to last.
  STKPTR Get() const {
    return Held().IsValid() ? Held() : FindStockByText(turned_to_).value_or(STKPTR());
  }
  // The same, but nothing before the trade login.
  STKPTR Traded() const { return HasOrderEntry() ? Get() : STKPTR(); }

 private:
  STKPTR Held() const { return HasOrderEntry() ? *order_entry_() : STKPTR(); }

  OrderEntry order_entry_;
  // By name, as a new name table changes the handles.
  StockText turned_to_;
  // What he has turned to last but for looks.
  StockText chosen_;
};

}  // namespace vexa
