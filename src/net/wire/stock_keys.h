// From our handles to the names by which the servers know instruments.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "marketdata/market/stk_ptr.h"
#include "net/wire/realtime_frames.h"
#include "net/wire/requests.h"

namespace vexa {

std::vector<WireStock> ToWireStockList(std::span<const STKPTR> stocks);
// Nothing when there is no such instrument.
std::optional<STK_INFO> GetWireStockKey(STKMS stock);

}  // namespace vexa
