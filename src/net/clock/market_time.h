// Brings a market's status and clock to what a server says, while the terminal is using the market.
// The main frame hears of a new day.
#pragma once

namespace vexa {

enum class MarketStatus : uint8_t;
struct DateTimeFields;
class TMarketData;

void ChangeMarketStatus(TMarketData& market, MarketStatus status);
void MoveMarketClock(TMarketData& market, const DateTimeFields& time);

}  // namespace vexa
