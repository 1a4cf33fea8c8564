#include "tradesession/book/position.h"

#include "platform/os/format.h"

namespace vexa {

void LogPositionStops(const TradeLog& log, std::span<const InvestorPosition_Lite> positions) {
  for (const InvestorPosition_Lite& position : positions) {
    for (const StopOrder& entry : position.stops.entries) {
      log.WriteTradeLog(TradeLogCode::kStops,
                        FormatGbk("%s|%c|%c|%i|%.4f|%.4f|%.4f|%.4f|%i", position.instrument_id,
                                  CodeOf(position.direction), CodeOf(position.hedge), entry.volume,
                                  entry.stop_price, entry.float_step, entry.take_profit_price,
                                  entry.float_base, entry.expiry_day));
    }
  }
  log.WriteTradeLog(TradeLogCode::kStops, {});
}

}  // namespace vexa
