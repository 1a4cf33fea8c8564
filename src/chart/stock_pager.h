// The instruments that a chart steps through.
#pragma once

#include <optional>

#include "marketdata/market/stk_ptr.h"

namespace vexa {

struct VIEW_ATTR_15;

// The next instrument (+1) or the one before (-1): of the record's list, else of its block, else of
// the market. Nothing when the list is empty. The place in the list moves along.
std::optional<STKPTR> StepThroughStocks(VIEW_ATTR_15& attr, int step);

}  // namespace vexa
