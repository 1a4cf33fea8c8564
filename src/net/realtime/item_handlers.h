// Applies the real-time link's items to the market store, and tells the main frame. A handler
// ignores an item that is too short for its layout, or names an unknown market or instrument.
//
// The frame may run a modal box under a notice, and the store may be reloaded meanwhile: across a
// notice, a handler holds only handles.
#pragma once

#include "net/wire/realtime_items.h"
#include "platform/os/bytes.h"

namespace vexa {

// Does nothing for an unknown type.
void ApplyItem(RtItemType type, ByteView body);

void OnQuote1(ByteView body);
void OnQuote3(ByteView body);
void OnQuote5(ByteView body);
void OnQuote10(ByteView body);
void OnQuoteSettle1(ByteView body);
void OnQuoteSettle5(ByteView body);
void OnQuoteSettle10(ByteView body);
void OnTradeItem(ByteView body);

void OnStaticItem(ByteView body);
void OnTaggedItem(ByteView body);

void OnMarketTimeItem(ByteView body);
void OnMarketStatusItem(ByteView body);

}  // namespace vexa
