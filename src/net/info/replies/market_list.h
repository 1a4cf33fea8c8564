// The list of markets and their states, from the wire into the file and the store.
#pragma once

#include <optional>
#include <span>

#include "net/wire/replies.h"

namespace vexa {

MarketListStamp HeldMarketList();

// The content of the list's file. Nothing when `data` is cut short of `count` markets. One whose
// folder would lie outside the data folder is left out.
std::optional<Bytes> BuildMarketListImage(MarketListStamp stamp, size_t count, ByteView data);

enum class MarketListUpdate { kCurrent, kSaved, kNotReceived, kNotSaved };

// Takes the bodies of a reply joined together. After a failure the file is as it was.
[[nodiscard]] MarketListUpdate SaveMarketList(ByteView reply);

// Sets the markets' status and clock, and notes whose name tables are stale.
void ApplyMarketStates(std::span<const MarketStateRecord> states);
// The same after a re-login, while the views use the markets.
void CatchUpMarkets(std::span<const MarketStateRecord> states);

}  // namespace vexa
