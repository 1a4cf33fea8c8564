/*
 * Lists the products of a contract table, changes their defaults, and turns automatic stops into
 * the numbers a user edits and back. A change works on a copy of the defaults, which returns to
 * the table through a single SetProductDefaults call.
 */
#include "tradesession/sheets/product_sheet.h"

#include <cmath>
#include <set>

#include "core/percent.h"
#include "core/settings/int_setting.h"

namespace vexa {
namespace {

constexpr IntSetting kOnlySpeculationDefaults{ConfigFile::kUserSetting, "Trade", "OnlySpeculation",
                                              0};

// NaN is caught first because std::clamp would pass it through, and turning it into an integer is
// undefined.
double LimitedDistance(double distance, double most) {
  return std::isnan(distance) ? 0 : std::clamp(distance, 0.0, most);
}

uint32_t LimitedTicks(double ticks) {
  // The fraction is dropped, so 12.7 becomes 12. Limiting comes before the cast, which keeps the
  // value within the type.
  return static_cast<uint32_t>(LimitedDistance(ticks, kLargestProductDefault));
}

// To the two decimals that are stored. A price cannot fall by more than all of it.
double LimitedPercent(double percent, bool is_fall) {
  constexpr double kStepsInOne = 100;
  const double limited = LimitedDistance(percent, is_fall ? kPercent : kLargestProductDefault);
  // For example, 12.346 becomes 1234.6, rounds to 1235 and gives 12.35.
  return std::round(limited * kStepsInOne) / kStepsInOne;
}

}  // namespace

std::vector<Gbk> ListProductCodes(const ContractTable& table) {
  std::vector<Gbk> codes;
  std::set<Gbk> listed;
  for (const CContractInfo& contract : table.all()) {
    Gbk code = contract.GetProductCode();
    // Comparing with the last code spares a lookup in a run of one product, and the set catches a
    // product that returns later: A, A, B, A gives A, B.
    const bool continues = !codes.empty() && codes.back() == code;
    if (!continues && listed.insert(code).second) codes.push_back(std::move(code));
  }
  return codes;
}

const TradeProduct* FindProduct(const ContractTable& table, const Gbk& code) {
  const auto found = table.products().find(code);
  return found != table.products().end() ? &found->second : nullptr;
}

bool ChangeProduct(ContractTable& table, const Gbk& code, const ProductChange& change) {
  const TradeProduct* product = FindProduct(table, code);
  if (!product) return true;
  ProductDefaults changed = product->defaults;
  change(changed);
  // Defaults that come out the same are not saved, and that counts as success.
  return changed == product->defaults || table.SetProductDefaults({{code, changed}});
}

bool ChangeAllProducts(ContractTable& table, const ProductChange& change) {
  std::map<Gbk, ProductDefaults> changed;
  for (const auto& [code, product] : table.products()) change(changed[code] = product.defaults);
  return table.SetProductDefaults(changed);
}

int CountHedgeChoices(GbkView product) {
  // This setting overrules the list of products below.
  if (kOnlySpeculationDefaults.IsOn()) return 1;
  const bool arbitrage = ConfigureMgr::GetInstance().StringListContains(
      ConfigFile::kTrading, "Business", "AllowArbitrageFlag", "IF,IH,IC,TF,T", product);
  return arbitrage ? 3 : 2;
}

AutoStopNumbers AutoStopNumbers::Of(const TradeProduct& product, size_t side) {
  // A side that is out of range throws here.
  const AutoStop& stop = product.defaults.auto_stops.at(side);
  return {product.is_option ? stop.stop_loss_percent : stop.stop_loss_ticks,
          product.is_option ? stop.take_profit_percent : stop.take_profit_ticks,
          static_cast<double>(stop.trailing_ticks)};
}

AutoStop AutoStopNumbers::Limited(bool is_option, size_t side) const {
  if (!is_option) {
    return {LimitedTicks(stop_loss), LimitedTicks(take_profit), LimitedTicks(trailing)};
  }
  // A long position loses by a fall and a short one gains by it. So the long stop-loss and the
  // short take-profit are capped at kPercent, and the other two at kLargestProductDefault. The
  // trailing distance stays in ticks even for an option.
  const bool is_long = side == ProductDefaults::kLong;
  return {.trailing_ticks = LimitedTicks(trailing),
          .stop_loss_percent = LimitedPercent(stop_loss, is_long),
          .take_profit_percent = LimitedPercent(take_profit, !is_long)};
}

}  // namespace vexa
