// Replies that bring a market's tables, one fragment at a time.
#pragma once

#include <vector>

#include "net/wire/replies.h"

namespace vexa {

class TMarketData;

// For the downloads of a login and for the handlers below.
void ReadNameRecords(ByteView records, uint8_t market_index, std::vector<IDS>& table);
void ApplyExtendedNames(TMarketData& market, ByteView records);

// Each posts what has changed, or what to ask for next, on its reply's last fragment.
void OnNameTableReply(const PacketHead& head, ByteView body);
void OnExtendedNamesReply(const PacketHead& head, ByteView body);
void OnBondInfoReply(const PacketHead& head, ByteView body);
void OnBondValuesReply(const PacketHead& head, ByteView body);

}  // namespace vexa
