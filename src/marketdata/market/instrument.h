// What is known of an instrument before it trades.
#pragma once

#include <cstdint>

#include "platform/os/gbk.h"

namespace vexa {

using StockCode = FixedGbk<21>;
// The exchange's own code for a contract, such as "cu2701".
using StockExtName = FixedGbk<21>;

#pragma pack(push, 1)

// A record of the name table. The server sends all but the last two fields.
struct IDS {
  double ToPrice(int32_t stored) const {
    return divisor ? static_cast<double>(stored) / divisor : 0;
  }
  int VolumeUnit() const { return volume_unit ? volume_unit : 1; }

  // An index into the market's stock types.
  uint8_t type = 0;
  uint8_t decimals = 0;
  StockCode code;
  FixedGbk<21> name;
  // Every stored price is the true one times this.
  uint32_t divisor = 0;
  uint16_t trade_unit = 0;
  uint16_t volume_unit = 0;
  uint8_t market = 0;
  uint16_t index = 0;
};
static_assert(sizeof(IDS) == 55);

// A listed company's figures, as the server sends them.
struct FinanceFigures {
  float net_assets_per_share = 0;
  float earnings_per_share = 0;
  float expected_earnings_per_share = 0;
  // These count in ten thousands.
  float net_profit = 0;
  float total_shares = 0;
  float float_shares = 0;
  float total_assets = 0;
  float total_liabilities = 0;
};

struct FinanceRecord {
  FinanceFigures figures;
  // The share in the CSI 300, as a fraction.
  float index_weight = 0;
};
static_assert(sizeof(FinanceRecord) == 36);

#pragma pack(pop)

}  // namespace vexa
