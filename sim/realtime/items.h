// The real-time items that tell of an instrument or a market, each appended with its head.
#pragma once

#include "platform/os/bytes.h"
#include "sim/market/market.h"

namespace vexa {

void AppendItem(Bytes& items, RtItemType type, ByteView body = {});

void AppendStatics(Bytes& items, const SimInstrument& instrument);
// In the form that fits the instrument's depth and kind.
void AppendQuote(Bytes& items, const SimInstrument& instrument, SimClock clock);
// Nothing for an instrument without tagged values.
void AppendTaggedValues(Bytes& items, const SimInstrument& instrument);

void AppendMarketTime(Bytes& items, const SimMarket& market);
void AppendMarketStatus(Bytes& items, const SimMarket& market);

}  // namespace vexa
