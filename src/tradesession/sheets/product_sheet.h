// Changing an account's defaults product by product. A product is held by its code, as a new name
// table may take it away; a change of one that is gone does nothing.
#pragma once

#include <functional>

#include "tradesession/contracts/contract_table.h"

namespace vexa {

inline constexpr int kLargestProductDefault = 32'767;

// Each once, in the order of their first contracts.
std::vector<Gbk> ListProductCodes(const ContractTable& table);
const TradeProduct* FindProduct(const ContractTable& table, const Gbk& code);

// Both save once. False when that failed, though the values are in force.
using ProductChange = std::function<void(ProductDefaults&)>;
[[nodiscard]] bool ChangeProduct(ContractTable& table, const Gbk& code,
                                 const ProductChange& change);
[[nodiscard]] bool ChangeAllProducts(ContractTable& table, const ProductChange& change);

// How many of 投机, 保值 and 套利, from the first on, the product may have as its default.
int CountHedgeChoices(GbkView product);

// The distances of an automatic stop as the user sees them: the first two in ticks, or for an
// option in per cent.
struct AutoStopNumbers {
  bool operator==(const AutoStopNumbers&) const = default;

  static AutoStopNumbers Of(const TradeProduct& product, size_t side);
  // Within what that side can lose or gain.
  AutoStop Limited(bool is_option, size_t side) const;

  double stop_loss = 0;
  double take_profit = 0;
  double trailing = 0;
};

}  // namespace vexa
