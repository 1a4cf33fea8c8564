// Instruments that the settings single out.
#pragma once

#include <vector>

#include "marketdata/market/instrument.h"
#include "marketdata/market/stk_ptr.h"

namespace vexa {

// The special indices listed in spconfig.ini.
void LoadLxIndexSet();
bool IsLxIndexStock(uint8_t market_index, GbkView code);

// The instrument that a chart lays over a futures variety by default, such as the index over its
// future. A variety is the first four characters of its contracts' codes.
const IDS* FindFastOverlapStock(GbkView variety);
const IDS* FindFastOverlapForStock(STKPTR stock);
// An expiring index future does, which is finer than its own prices. Until then the server sends an
// estimate of that.
bool SettlesAtIndexAverage(STKPTR stock, int32_t settlement);
// The numbers that follow the instrument in the variety's setting.
std::vector<uint16_t> GetFastOverlapSetting(GbkView variety);

}  // namespace vexa
