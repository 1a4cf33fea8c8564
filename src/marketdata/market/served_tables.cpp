#include "marketdata/market/served_tables.h"

#include <map>

#include "core/settings/shared_settings.h"
#include "marketdata/codes/virtual_contracts.h"
#include "marketdata/history/files/stale_history.h"
#include "marketdata/market/data_limits.h"
#include "marketdata/market/market_table.h"
#include "platform/os/files/file.h"

namespace vexa {
namespace {

template <size_t N>
void TrimEnd(FixedGbk<N>& field) {
  const std::string_view bytes = field.view().bytes();
  field = GbkView::FromBytes(bytes.substr(0, bytes.find_last_not_of(' ') + 1));
}

// Those of the last run, for browsing offline.
std::vector<QuoteRecord> SavedQuotes(const TMarketData& market) {
  const Bytes content = ReadWholeFile(market.FilePath(MarketFile::kQuotes)).value_or(Bytes());
  if (content.size() % sizeof(QuoteRecord) != 0) return {};
  return ByteView(content).ReadUpTo<QuoteRecord>();
}

// All that a market holds by position, while its names change.
class HeldByPosition {
 public:
  explicit HeldByPosition(TMarketData& market)
      : quotes_(market.quotes().begin(), market.quotes().end()),
        trades_(market.recent_trades().begin(), market.recent_trades().end()),
        finance_(market.finance().begin(), market.finance().end()),
        ext_names_(market.ext_names().begin(), market.ext_names().end()),
        saved_quotes_(SavedQuotes(market)) {
    for (const IDS& record : market.instruments()) {
      places_.try_emplace(record.code.view(), record.index);
    }
  }

  void ReturnExtNamesTo(TMarketData& market) const {
    std::vector<StockExtName> ext_names(market.ext_names().size());
    Follow(ext_names_, market, std::span(ext_names));
    for (size_t i = 0; i < ext_names.size(); ++i) {
      market.SetExtName(market.instruments()[i].code, ext_names[i]);
    }
  }

  // Lets go of the codes that have left the market, or that the exchange has given to another
  // contract, and returns them. A virtual contract is called as the one that it mirrors.
  std::set<Gbk> ForgetLostCodes(const TMarketData& market) {
    std::map<Gbk, uint16_t> lost = places_;
    for (const Gbk& code : VirtualCodesOf(market)) lost.erase(code);
    for (const IDS& record : market.instruments()) {
      const auto place = lost.find(record.code.view());
      if (place != lost.end() && !IsRenamed(place->second, market, record)) lost.erase(place);
    }
    std::set<Gbk> codes;
    for (const auto& [code, place] : lost) codes.insert(code);
    std::erase_if(places_, [&](const auto& held) { return codes.contains(held.first); });
    return codes;
  }

  void ReturnTo(TMarketData& market) const {
    Follow(quotes_, market, market.quotes());
    Follow(trades_, market, market.recent_trades());
    Follow(finance_, market, market.finance());
  }

  std::vector<QuoteRecord> SavedQuotesFor(const TMarketData& market) const {
    std::vector<QuoteRecord> quotes(market.stock_count());
    Follow(saved_quotes_, market, std::span(quotes));
    return quotes;
  }

 private:
  // Not every server knows all the names.
  bool IsRenamed(uint16_t place, const TMarketData& market, const IDS& record) const {
    if (!market.HasExtNames() || place >= ext_names_.size()) return false;
    const GbkView before = ext_names_[place];
    const GbkView now = market.ext_names()[record.index];
    return !before.empty() && !now.empty() && !EqualsIgnoringCase(before, now);
  }

  template <typename T>
  void Follow(const std::vector<T>& former, const TMarketData& market, std::span<T> now) const {
    for (size_t i = 0; i < now.size(); ++i) {
      const auto place = places_.find(market.instruments()[i].code.view());
      const bool held = place != places_.end() && place->second < former.size();
      now[i] = held ? former[place->second] : T();
    }
  }

  // The first of equal codes counts.
  std::map<Gbk, uint16_t> places_;
  std::vector<QuoteRecord> quotes_;
  std::vector<RecentTrades> trades_;
  std::vector<FinanceRecord> finance_;
  std::vector<StockExtName> ext_names_;
  std::vector<QuoteRecord> saved_quotes_;
};

bool Save(const TMarketData& market, MarketFile file, ByteView content) {
  return SaveFile(market.FilePath(file), content, {.flush = false});
}

}  // namespace

bool WantsNewNames(const TMarketData& market) {
  return !market.IsStockExchange() || setting::kUpdateCodes.Get() == 1;
}

size_t RoomIn(const TMarketData& market) {
  size_t elsewhere = 0;
  for (const auto& other : MarketTable()) {
    if (other->index() != market.index()) elsewhere += other->stock_count();
  }
  return std::min<size_t>(market.info().capacity,
                          kMostInstruments - std::min(kMostInstruments, elsewhere));
}

void TidyNames(std::span<IDS> names, const TMarketData& market) {
  const size_t last_type = std::max<size_t>(market.types().size(), 1) - 1;
  for (size_t i = 0; i < names.size(); ++i) {
    IDS& record = names[i];
    record.type = static_cast<uint8_t>(std::min<size_t>(record.type, last_type));
    record.market = market.index();
    record.index = static_cast<uint16_t>(i);
    TrimEnd(record.code);
    TrimEnd(record.name);
  }
}

// The file has the names as they were sent, and the market may show shorter ones.
bool Holds(const TMarketData& market, const ServedTables& tables) {
  const auto holds_name = [&](const ExtendedNameRecord& listed) {
    const IDS* record = market.HasExtNames() ? market.FindStockByCode(listed.code) : nullptr;
    return !record || market.ext_names()[record->index].view() == listed.name.view();
  };
  std::vector<IDS> names = tables.names;
  names.resize(std::min<size_t>(names.size(), RoomIn(market)));
  TidyNames(names, market);
  const auto saved = ReadWholeFile(market.FilePath(MarketFile::kNames));
  return names.empty() || (saved == ByteView::OfAll(names).ToBytes() &&
                           std::ranges::all_of(tables.ext_names, holds_name));
}

void AdoptTables(TMarketData& market, const ServedTables& tables) {
  if (tables.names.empty()) return;
  HeldByPosition held(market);
  // The head vouches for the rest, so it goes first and comes last. The other two must never stand
  // beside names that are not theirs.
  for (const MarketFile file : {MarketFile::kNameHead, MarketFile::kQuotes, MarketFile::kFinance}) {
    RemoveFile(market.FilePath(file));
  }

  market.ReplaceNames(tables.names);
  held.ReturnExtNamesTo(market);
  for (const auto& listed : tables.ext_names) market.SetExtName(listed.code, listed.name);
  DeleteHistoryOf(market, held.ForgetLostCodes(market));
  held.ReturnTo(market);
  for (const FinanceEntry& entry : tables.finance) {
    if (entry.stock_index < market.finance().size()) {
      market.finance()[entry.stock_index].figures = entry.figures;
    }
  }
  std::ignore = market.SaveNameTable() && (!market.HasExtNames() || market.SaveExtNames()) &&
                Save(market, MarketFile::kQuotes, ByteView::OfAll(held.SavedQuotesFor(market))) &&
                (!market.IsStockExchange() ||
                 Save(market, MarketFile::kFinance, ByteView::OfAll(market.finance()))) &&
                Save(market, MarketFile::kNameHead, tables.version);
  market.ApplyShortNames();
  market.SetNeedNameDownload(false);
}

}  // namespace vexa
