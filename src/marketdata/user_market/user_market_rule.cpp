/*
 * Reads a rule from its XML attributes and applies it to the loaded tables. Matches tests one
 * instrument and CollectStocks scans a whole market, and both decide through Accepts. Rules name
 * their market and group by code, and these are looked up at each call, so a rule stays usable
 * when the tables are reloaded.
 */
#include "marketdata/user_market/user_market_rule.h"

#include "core/wildcard.h"
#include "marketdata/market/late_names.h"
#include "marketdata/market/lookups.h"

namespace vexa {
namespace {

using Kind = CUserMarketRule::Kind;

// For a record of the rule's market, in which its group is the stock type `group`.
bool Accepts(const CUserMarketRule& rule, int group, const IDS& record) {
  if (rule.kind == Kind::kGroup) return record.type == group;
  if (rule.kind == Kind::kWildcards) return WildcardMatch(record.code, rule.pattern);
  // Only a market rule takes whatever is left; kRegex and kUnset end here with false.
  return rule.kind == Kind::kMarket;
}

}  // namespace

std::optional<CUserMarketRule> CUserMarketRule::FromAttributes(const XmlAttributes& attributes) {
  const auto get = [&](const char* name) { return CommonParser::GetAttribute(attributes, name); };
  const Gbk category = get("Category");
  const auto market = static_cast<uint16_t>(get("MarketID").view().ToInt());
  if (category == "Market") return CUserMarketRule{Kind::kMarket, market};
  if (category == "MarketAndGroup") return CUserMarketRule{Kind::kGroup, market, get("GroupCode")};
  // Takes nothing until its <Code> states the kind of pattern.
  if (category == "MarketAndCode") return CUserMarketRule{Kind::kUnset, market};
  return std::nullopt;
}

// Any other category leaves the kind alone, so a code rule stays kUnset.
void CUserMarketRule::SetKindFromCode(const XmlAttributes& attributes) {
  const Gbk category = CommonParser::GetAttribute(attributes, "Category");
  if (category == "Wildcards") kind = Kind::kWildcards;
  if (category == "Regex") kind = Kind::kRegex;
}

bool CUserMarketRule::Matches(STKPTR stock) const {
  const IDS* record = GetNameRecord(stock);
  // The market is compared before Accepts is asked, since a group's type index means something
  // only within its own market.
  return record && stock.market == FindMarketIndexByCode(market_code) &&
         Accepts(*this, FindStockTypeByGroupCode(stock.market, group_code), *record);
}

bool CUserMarketRule::IsWaiting() const {
  const TMarketData* market = FindMarketByCode(market_code);
  // A market that is not listed does not count as waiting.
  return market && LacksNames(market);
}

std::vector<STKPTR> CUserMarketRule::CollectStocks() const {
  const TMarketData* market = FindMarketByCode(market_code);
  if (!market) return {};
  // The group is the same for all records of the market, so it is looked up once, ahead of the
  // scan.
  const int group = FindStockTypeByGroupCode(market->index(), group_code);
  std::vector<STKPTR> stocks;
  for (const IDS& record : market->instruments()) {
    if (Accepts(*this, group, record)) stocks.push_back(STKPTR::FromNameRecord(&record));
  }
  return stocks;
}

}  // namespace vexa
