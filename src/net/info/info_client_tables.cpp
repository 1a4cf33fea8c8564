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

std::optional<int> TNormalClnt::QueryMarketStates(bool loading) {
  const auto reply = Exchange(MarketStatesRequest());
  std::vector<MarketStateRecord> states;
  for (ByteView body : reply.fragments()) {
    while (const auto state = body.Read<MarketStateRecord>()) states.push_back(*state);
  }
  if (reply.link_failed() || (reply.complete() && states.empty())) return std::nullopt;
  if (loading) {
    ApplyMarketStates(states);
  } else {
    PostTask([states] { CatchUpMarkets(states); });
  }
  return static_cast<int>(states.size());
}

// Without an answer every market counts as stale, and its download tells how the link is.
void TNormalClnt::QueryMarketStates() { std::ignore = QueryMarketStates(true); }

std::optional<TNormalClnt::NameTable> TNormalClnt::FetchNames(const TMarketData& market) {
  const uint16_t capacity = market.info().capacity;
  ReplyHeadNameTable request{
      .stamp = StampToOffer(market), .market_code = market.code(), .count = capacity};
  NameTable table;
  while (true) {
    const auto reply = Exchange(request);
    if (reply.server_text()) {
      SetErrorText(*reply.server_text());
      return NameTable();
    }
    if (reply.link_failed()) return std::nullopt;
    if (!table.Add(reply, market.index())) return NameTable();
    if (table.records.size() >= std::min<size_t>(table.head.total, capacity)) return table;

    const size_t next = table.head.first + table.head.count;
    if (next <= request.first || next != table.records.size()) return NameTable();
    request.stamp = table.head.stamp;
    request.first = static_cast<uint16_t>(next);
  }
}

bool TNormalClnt::DownloadNameTable(uint8_t market_index, ServedTables& tables) {
  const TMarketData* market = FindMarketByIndex(market_index);
  auto table = market ? FetchNames(*market) : std::nullopt;
  if (!table || table->records.empty()) return table.has_value();
  if (market->HasExtNames()) {
    const auto reply = Exchange(ExtendedNamesHead{market->code()});
    if (reply.link_failed() || reply.outcome() == WholeReply::Outcome::kDamaged) return false;
    for (ByteView body : reply.fragments()) ReadExtendedNames(body, *market, tables);
  }
  tables.names = std::move(table->records);
  tables.version = ByteView::Of(table->head).ToBytes();
  return true;
}

bool TNormalClnt::DownloadFinanceData(uint8_t market_index, ServedTables& tables) {
  const TMarketData* market = FindMarketByIndex(market_index);
  if (!market) return false;
  const auto reply = Exchange(FinanceHead{.market_code = market->code(),
                                          .market_clock = market->clock().ToPacked().value()});
  size_t head_size = sizeof(FinanceHead);
  for (ByteView body : reply.fragments()) {
    if (!body.Skip(std::exchange(head_size, 0))) break;
    while (const auto entry = body.Read<FinanceEntry>()) tables.finance.push_back(*entry);
  }
  return !reply.link_failed();
}

void TNormalClnt::DownloadBondValues(uint16_t market_code) {
  if (!BondsEnabled()) return;
  const auto reply = Exchange(BondValuesHead{.market_code = market_code});
  if (!reply.link_failed()) StoreBondValues(reply);
}

}  // namespace vexa
