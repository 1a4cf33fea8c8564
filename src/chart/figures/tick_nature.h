// What a trade did to the positions of its two parties, going by the change of open interest.
#pragma once

#include <optional>

#include <QStringView>

#include "marketdata/history/data_agent.h"

namespace vexa {

enum class TickNature {
  kLongSwap,    // 多换
  kShortSwap,   // 空换
  kBothOpen,    // 双开
  kBothClose,   // 双平
  kLongOpen,    // 多开
  kShortOpen,   // 空开
  kShortClose,  // 空平
  kLongClose,   // 多平
};

inline constexpr int kTickNatureCount = 8;

TickNature NatureOfTick(TickSide side, double lots, double interest_change);
// A spot market orders and transfers where a futures market opens and closes.
QStringView TickNatureName(TickNature nature, MarketKind market);

// Of one of a tick agent's records. Nothing when the trade before it is not known.
std::optional<double> InterestChangeAt(const CDataAgent& agent, size_t index,
                                       const QuoteRecord& quote);

}  // namespace vexa
