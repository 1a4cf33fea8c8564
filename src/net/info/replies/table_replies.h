// Replies that bring a market's tables, one fragment at a time.
#pragma once

#include <map>

#include "net/info/info_request.h"
#include "net/info/replies/whole_reply.h"
#include "net/wire/replies.h"

namespace vexa {

class TMarketData;

// For the downloads of a login and for the class below.
void ReadNameRecords(ByteView records, uint8_t market_index, std::vector<IDS>& table);
// Takes the body of a reply, and no more names than the market has room for.
void ReadExtendedNames(ByteView body, const TMarketData& market, ServedTables& tables);

// All at once, as the whole file is written each time.
void StoreBondValues(const WholeReply& reply);

// The tables that a running terminal fetches anew. Each reply's last fragment posts what to ask for
// next; the market gets its tables only when all have come.
class TableReplies {
 public:
  // Forgets what has come of the market's last update.
  void Restart(const TMarketData& market);

  void OnNames(const PacketHead& head, ByteView body);
  void OnBondValues(const PacketHead& head, ByteView body);
  void OnExtendedNames(const PacketHead& head, ByteView body);
  // The server has nothing of what was asked for, so the update does without it.
  void OnNoData(const InfoRequest& request);

 private:
  void TakeNames(const TMarketData& market, size_t total);
  void AfterNames(const TMarketData& market);
  void AfterBondValues(const TMarketData& market);
  void Finish(const TMarketData& market);

  // By market index. The names are collected in a file.
  std::map<uint8_t, ServedTables> incoming_;
  ReplyCollector bond_values_{FrameType::kBondValues};
};

// Posts the news on its last fragment.
void OnBondInfoReply(const PacketHead& head, ByteView body);

}  // namespace vexa
