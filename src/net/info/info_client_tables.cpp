// The downloads that the market loader waits for.
#include "core/settings/configure_mgr.h"
#include "marketdata/market/market_table.h"
#include "net/info/info_client.h"
#include "net/info/local_files.h"
#include "net/info/replies/market_list.h"
#include "net/info/replies/table_replies.h"

namespace vexa {
namespace {

// Zero asks for the table whatever its version.
NameTableStamp StampToOffer(const TMarketData& market) {
  const bool always =
      ConfigureMgr::GetInstance().GetInt(ConfigFile::kSetting, "Parameter", "DownEach", 0) != 0;
  if (always || !PathExists(market.FilePath(MarketFile::kNames))) return {};
  const auto head = ReadFileStart<ReplyHeadNameTable>(market.FilePath(MarketFile::kNameHead));
  return head ? head->stamp : NameTableStamp();
}

void ApplyFinance(TMarketData& market, ByteView entries) {
  const auto finance = market.finance();
  while (const auto entry = entries.Read<FinanceEntry>()) {
    if (entry->stock_index < finance.size()) finance[entry->stock_index].figures = entry->figures;
  }
}

}  // namespace

// No records: the server has none for us, or no whole table.
struct TNormalClnt::NameTable {
  // False when the reply is not a part of a name table.
  bool Add(const WholeReply& reply, uint8_t market_index) {
    for (ByteView body : reply.fragments()) {
      const auto range = body.Read<ReplyHeadNameTable>();
      if (!range || (!records.empty() && range->stamp != head.stamp)) return false;
      head = *range;
      ReadNameRecords(body, market_index, records);
    }
    return reply.complete();
  }

  ReplyHeadNameTable head;
  std::vector<IDS> records;
};

std::optional<int> TNormalClnt::QueryMarketStates(bool compare_names) {
  const auto reply = Exchange({.kind = RequestKind::kMarketStates}, FrameType::kMarketStates);
  std::vector<MarketStateRecord> states;
  for (ByteView body : reply.fragments()) {
    while (const auto state = body.Read<MarketStateRecord>()) states.push_back(*state);
  }
  if (reply.link_failed() || (reply.complete() && states.empty())) return std::nullopt;
  if (compare_names || IsUiThread()) {
    ApplyMarketStates(states, compare_names);
  } else {
    PostTask([states] { ApplyMarketStates(states, false); });
  }
  return static_cast<int>(states.size());
}

// Without an answer every market counts as stale, and its download tells how the link is.
void TNormalClnt::QueryMarketStates() { std::ignore = QueryMarketStates(true); }

std::optional<TNormalClnt::NameTable> TNormalClnt::FetchNames(const TMarketData& market) {
  const uint16_t capacity = market.info().capacity;
  InfoRequest request{.kind = RequestKind::kNameTable,
                      .market = market.index(),
                      .names = {.stamp = StampToOffer(market), .count = capacity}};
  NameTable table;
  while (true) {
    const auto reply = Exchange(request, FrameType::kNameTable);
    if (reply.server_text()) {
      SetErrorText(*reply.server_text());
      return NameTable();
    }
    if (reply.link_failed()) return std::nullopt;
    if (!table.Add(reply, market.index())) return NameTable();
    if (table.records.size() >= std::min<size_t>(table.head.total, capacity)) return table;

    const size_t next = table.head.first + table.head.count;
    if (next <= request.names.first || next != table.records.size()) return NameTable();
    request.names.stamp = table.head.stamp;
    request.names.first = static_cast<uint16_t>(next);
  }
}

bool TNormalClnt::DownloadNameTable(uint8_t market_index) {
  TMarketData* market = FindMarketByIndex(market_index);
  if (!market) return false;
  market->ReplaceNames({});
  const auto table = FetchNames(*market);
  if (!table || table->records.empty()) return table.has_value();

  std::vector<Bytes> extended_names;
  if (market->HasExtNames()) {
    const auto reply = Exchange({.kind = RequestKind::kExtendedNames, .market = market_index},
                                FrameType::kExtendedNames);
    if (reply.link_failed() || reply.outcome() == WholeReply::Outcome::kDamaged) return false;
    extended_names = reply.fragments();
  }

  market->ReplaceNames(table->records);
  for (ByteView body : extended_names) {
    if (body.Skip(sizeof(ExtendedNamesHead))) ApplyExtendedNames(*market, body);
  }
  // The head vouches for the other two, so it comes last. Without it they are fetched again.
  std::ignore = market->SaveNameTable() && (!market->HasExtNames() || market->SaveExtNames()) &&
                SaveFile(market->FilePath(MarketFile::kNameHead), ByteView::Of(table->head),
                         {.flush = false});
  market->ApplyShortNames();
  return true;
}

bool TNormalClnt::DownloadFinanceData(uint8_t market_index) {
  TMarketData* market = FindMarketByIndex(market_index);
  if (!market) return false;
  const auto reply =
      Exchange({.kind = RequestKind::kFinance, .market = market_index}, FrameType::kFinance);
  size_t head_size = sizeof(FinanceHead);
  for (ByteView body : reply.fragments()) {
    if (!body.Skip(std::exchange(head_size, 0))) break;
    ApplyFinance(*market, body);
  }
  return !reply.link_failed();
}

void TNormalClnt::DownloadBondValues(uint16_t market_code) {
  if (!BondsEnabled()) return;
  const auto reply = Exchange({.kind = RequestKind::kBondValues,
                               .subtype = static_cast<uint16_t>(BondMarketBy::kCode),
                               .market = market_code},
                              FrameType::kBondValues);
  if (reply.link_failed()) return;
  for (ByteView body : reply.fragments()) {
    if (!body.Skip(sizeof(BondValuesHead))) break;
    StoreBondRecords(kBondValuePath, kBondValueRecordSize, body);
  }
}

}  // namespace vexa
