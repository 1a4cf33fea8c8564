#include "net/info/replies/table_replies.h"

#include "marketdata/market/market_table.h"
#include "net/info/info_events.h"
#include "net/info/local_files.h"
#include "platform/os/files/folder.h"
#include "platform/os/messages.h"

namespace vexa {
namespace {

static_assert(offsetof(IDS, market) == kNameRecordSize);

void AnnounceNewNames(const TMarketData& market) {
  if (market.WantsBondValues()) {
    Post(FrameHandle(), BondValuesWanted{market.index()});
  } else if (market.HasExtNames()) {
    Post(FrameHandle(), ExtendedNamesWanted{market.index()});
  } else {
    Post(FrameHandle(), MarketNamesChanged{market.index()});
  }
}

// A table with records missing, after a failed write for one, must not replace a whole one.
void FinishCodeUpdate(TMarketData& market, size_t total) {
  const Path collected = market.FilePath(MarketFile::kCodeUpdate);
  const auto content = ReadWholeFile(collected);
  RemoveFile(collected);
  if (!content || content->size() / sizeof(IDS) < total) return;
  market.ReplaceNames(ByteView(*content).ReadUpTo<IDS>());
  std::ignore = market.SaveNameTable();  // Unsaved, it is fetched again at the next login.
  market.ApplyShortNames();
  AnnounceNewNames(market);
}

}  // namespace

void ReadNameRecords(ByteView records, uint8_t market_index, std::vector<IDS>& table) {
  while (const auto wire = records.Take(kNameRecordSize)) {
    IDS record{.market = market_index};
    std::memcpy(static_cast<void*>(&record), wire->data(), kNameRecordSize);
    table.push_back(record);
  }
}

void ApplyExtendedNames(TMarketData& market, ByteView records) {
  while (const auto record = records.Read<ExtendedNameRecord>()) {
    market.SetExtName(record->code, record->name);
  }
}

void OnNameTableReply(const PacketHead& head, ByteView body) {
  const auto range = body.Read<ReplyHeadNameTable>();
  TMarketData* market = range ? FindMarketByCode(range->market_code) : nullptr;
  if (!market) return;
  std::vector<IDS> records;
  ReadNameRecords(body, market->index(), records);
  // Without records the table is current, or asking for the rest would never end.
  if (records.empty() && (range->count == 0 || head.IsFirstFragment())) return;
  if (!CreateFolders(market->DataFolder())) return;
  if (!AppendToFile(market->FilePath(MarketFile::kCodeUpdate), ByteView::OfAll(records))) return;
  if (!head.IsLastFragment()) return;
  if (range->first + range->count >= range->total) return FinishCodeUpdate(*market, range->total);
  Post(FrameHandle(), MoreNamesWanted{market->index(), *range});
}

void OnExtendedNamesReply(const PacketHead& head, ByteView body) {
  const auto names = body.Read<ExtendedNamesHead>();
  TMarketData* market = names ? FindMarketByCode(names->market_code) : nullptr;
  if (!market || !market->HasExtNames()) return;
  ApplyExtendedNames(*market, body);
  if (!head.IsLastFragment()) return;
  std::ignore = market->SaveExtNames();
  Post(FrameHandle(), MarketNamesChanged{market->index()});
}

void OnBondInfoReply(const PacketHead& head, ByteView body) {
  if (!body.Skip(sizeof(BondInfoHead))) return;
  StoreBondRecords(kBondInfoPath, kBondInfoRecordSize, body);
  if (head.IsLastFragment()) Post(FrameHandle(), BondInfoArrived{});
}

void OnBondValuesReply(const PacketHead& head, ByteView body) {
  const auto values = body.Read<BondValuesHead>();
  const TMarketData* market = values ? FindMarketByCode(values->market_code) : nullptr;
  if (!market) return;
  StoreBondRecords(kBondValuePath, kBondValueRecordSize, body);
  if (!head.IsLastFragment()) return;
  if (market->kind() == MarketKind::kDomesticFutures) {
    Post(FrameHandle(), ExtendedNamesWanted{market->index()});
  } else {
    Post(FrameHandle(), MarketNamesChanged{market->index()});
  }
}

}  // namespace vexa
