// The records of one instrument that its columns are computed from. Look them up once for a row.
#pragma once

#include <optional>

#include "marketdata/market/market_data.h"

namespace vexa {

struct ColumnSource {
  // Nothing for an instrument that the loaded tables do not hold.
  static std::optional<ColumnSource> Of(STKPTR stock);

  // Futures and spot markets keep open interest.
  bool HasOpenInterest() const;
  // A stored price as a true one; the no-value mark gives 0.
  double Price(int32_t stored) const;

  STKPTR stock;
  const TMarketData& market;
  const StockTypeInfo& type;
  const IDS& record;
  const QuoteRecord& quote;
  // What changes are measured against, as stored.
  int32_t reference;
};

}  // namespace vexa
