#include "net/info/replies/table_replies.h"

#include "marketdata/market/market_table.h"
#include "net/info/info_events.h"
#include "net/info/local_files.h"
#include "platform/os/files/folder.h"
#include "platform/os/messages.h"

namespace vexa {
namespace {

static_assert(offsetof(IDS, market) == kNameRecordSize);

// The market whose tables of this kind were asked for, if they were.
template <typename Head>
const TMarketData* AskedOf(const InfoRequest& request) {
  const auto* asked = std::get_if<Head>(&request);
  return asked ? FindMarketByCode(asked->market_code) : nullptr;
}

}  // namespace

void ReadNameRecords(ByteView records, uint8_t market_index, std::vector<IDS>& table) {
  while (const auto wire = records.Take(kNameRecordSize)) {
    IDS record{.market = market_index};
    std::memcpy(static_cast<void*>(&record), wire->data(), kNameRecordSize);
    table.push_back(record);
  }
}

void ReadExtendedNames(ByteView body, const TMarketData& market, ServedTables& tables) {
  if (!body.Skip(sizeof(ExtendedNamesHead))) return;
  while (tables.ext_names.size() < market.info().capacity) {
    const auto record = body.Read<ExtendedNameRecord>();
    if (!record) return;
    tables.ext_names.push_back(*record);
  }
}

void StoreBondValues(const WholeReply& reply) {
  Bytes records;
  for (ByteView part : reply.fragments()) {
    if (!part.Skip(sizeof(BondValuesHead))) break;
    while (const auto record = part.Take(kBondValueRecordSize)) Append(records, *record);
  }
  StoreBondRecords(kBondValuePath, kBondValueRecordSize, records);
}

void TableReplies::Restart(const TMarketData& market) {
  RemoveFile(market.FilePath(MarketFile::kCodeUpdate));
  incoming_.erase(market.index());
}

void TableReplies::OnNames(const PacketHead& head, ByteView body) {
  const auto range = body.Read<ReplyHeadNameTable>();
  TMarketData* market = range ? FindMarketByCode(range->market_code) : nullptr;
  if (!market) return;
  ServedTables& tables = incoming_[market->index()];
  const auto begun = ByteView(tables.version).Read<ReplyHeadNameTable>();
  if (begun && begun->stamp != range->stamp) {
    market->SetNeedNameDownload(true);  // The table has changed since the first reply.
    return Restart(*market);
  }
  tables.version = ByteView::Of(*range).ToBytes();

  std::vector<IDS> records;
  ReadNameRecords(body, market->index(), records);
  // Without records the table is current, or asking for the rest would never end.
  const bool ended = records.empty() && (range->count == 0 || head.IsFirstFragment());
  const Path collected = market->FilePath(MarketFile::kCodeUpdate);
  if (ended || !CreateFolders(market->DataFolder()) ||
      !AppendToFile(collected, ByteView::OfAll(records)) ||
      std::cmp_greater(StatusOf(collected)->size, range->total * sizeof(IDS))) {
    return Restart(*market);
  }
  if (!head.IsLastFragment()) return;
  if (range->first + range->count >= range->total) return TakeNames(*market, range->total);
  Post(FrameHandle(), MoreNamesWanted{market->index(), *range});
}

// A table with records missing must not replace a whole one.
void TableReplies::TakeNames(const TMarketData& market, size_t total) {
  const Path collected = market.FilePath(MarketFile::kCodeUpdate);
  const Bytes content = ReadWholeFile(collected).value_or(Bytes());
  if (content.size() / sizeof(IDS) < total) return Restart(market);
  RemoveFile(collected);
  incoming_[market.index()].names = ByteView(content).ReadUpTo<IDS>();
  AfterNames(market);
}

void TableReplies::AfterNames(const TMarketData& market) {
  if (market.WantsBondValues()) {
    Post(FrameHandle(), BondValuesWanted{market.index()});
  } else if (market.HasExtNames()) {
    Post(FrameHandle(), ExtendedNamesWanted{market.index()});
  } else {
    Finish(market);
  }
}

void TableReplies::OnBondValues(const PacketHead& head, ByteView body) {
  const auto values = body.Peek<BondValuesHead>();
  const TMarketData* market = values ? FindMarketByCode(values->market_code) : nullptr;
  if (!market) return;
  const auto reply = bond_values_.Add(head, body);
  if (!reply) return;
  StoreBondValues(*reply);
  AfterBondValues(*market);
}

void TableReplies::AfterBondValues(const TMarketData& market) {
  if (market.HasExtNames()) {
    Post(FrameHandle(), ExtendedNamesWanted{market.index()});
  } else {
    Finish(market);
  }
}

void TableReplies::OnExtendedNames(const PacketHead& head, ByteView body) {
  const auto names = body.Peek<ExtendedNamesHead>();
  const TMarketData* market = names ? FindMarketByCode(names->market_code) : nullptr;
  if (!market) return;
  ReadExtendedNames(body, *market, incoming_[market->index()]);
  if (head.IsLastFragment()) Finish(*market);
}

void TableReplies::Finish(const TMarketData& market) {
  auto update = incoming_.extract(market.index());
  if (update.empty() || update.mapped().names.empty()) return;
  Post(FrameHandle(), MarketTablesArrived{market.index(), std::move(update.mapped())});
}

void TableReplies::OnNoData(const InfoRequest& request) {
  if (const TMarketData* market = AskedOf<ReplyHeadNameTable>(request)) Restart(*market);
  if (const TMarketData* market = AskedOf<BondValuesHead>(request)) AfterBondValues(*market);
  if (const TMarketData* market = AskedOf<ExtendedNamesHead>(request)) Finish(*market);
}

void OnBondInfoReply(const PacketHead& head, ByteView body) {
  if (!body.Skip(sizeof(BondInfoHead))) return;
  StoreBondRecords(kBondInfoPath, kBondInfoRecordSize, body);
  if (head.IsLastFragment()) Post(FrameHandle(), BondInfoArrived{});
}

}  // namespace vexa
