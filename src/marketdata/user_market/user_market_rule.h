// A rule that picks instruments of one market. User markets and trading sessions are described by
// such rules, in the same XML.
#pragma once

#include <optional>
#include <vector>

#include "core/xml_parser.h"
#include "marketdata/market/stk_ptr.h"

namespace vexa {

struct CUserMarketRule {
  // The last two take no instrument. kUnset is a code rule whose kind of pattern was never stated.
  enum class Kind : uint8_t { kMarket, kGroup, kWildcards, kRegex, kUnset };

  // From the attributes of a <Rule>; nothing for an unknown category.
  static std::optional<CUserMarketRule> FromAttributes(const XmlAttributes& attributes);
  // From the attributes of its <Code>, whose text is the pattern.
  void SetKindFromCode(const XmlAttributes& attributes);

  bool Matches(STKPTR stock) const;
  // Its market is listed, but lacks its names.
  bool IsWaiting() const;
  // In table order.
  std::vector<STKPTR> CollectStocks() const;

  Kind kind = Kind::kUnset;
  uint16_t market_code = 0;
  Gbk group_code = {};
  Gbk pattern = {};
};

}  // namespace vexa
