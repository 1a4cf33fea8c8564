#include "dialogs/search/smart_search.h"

#include <algorithm>

#include "core/keys/hot_keys.h"
#include "formula/catalogue.h"
#include "marketdata/market/lookups.h"
#include "platform/os/ascii.h"
#include "platform/os/clock.h"
#include "platform/os/format.h"
#include "views/pages/page_list.h"

namespace vexa {
namespace {

constexpr size_t kMaxHits = 1024;
constexpr size_t kMaxStocks = 512;

// The last digits of a share's code stand for the codes with these beginnings.
constexpr struct {
  size_t digits;
  GbkView prefix;
} kDigitShortcuts[] = {{3, "600"}, {3, "000"}, {4, "00"}, {4, "60"}};

bool IsDigits(std::string_view text) {
  return !text.empty() && std::ranges::all_of(text, IsAsciiDigit);
}

bool IsLetters(std::string_view text) { return std::ranges::all_of(text, IsAsciiLetter); }

// Zhengzhou writes SR705 for the contract that the tables call SR2705. Empty for any other text.
Gbk WithDecade(GbkView typed) {
  constexpr size_t kProductLength = 2;
  constexpr size_t kLongest = 5;
  const GbkView product = typed.Left(kProductLength);
  const GbkView digits = typed.Mid(product.size());
  if (typed.size() > kLongest || !IsLetters(product.bytes()) || !IsDigits(digits.bytes()))
    return {};
  return FormatGbk("%s%d%s", product, ChinaNow().year % 100 / 10, digits);
}

const IDS* FindShare(GbkView code) {
  for (uint16_t exchange : {market_code::kShse, market_code::kSzse}) {
    const TMarketData* market = FindMarketByCode(exchange);
    if (const IDS* record = market ? market->FindStockByCode(code) : nullptr) return record;
  }
  return nullptr;
}

bool IsFutures(const TMarketData& market) { return market.kind() == MarketKind::kDomesticFutures; }

}  // namespace

SmartSearch::SmartSearch() {
  hits_.reserve(kMaxHits);
  stocks_.reserve(kMaxStocks);
}

const std::vector<SmartHit>& SmartSearch::Search(GbkView typed) {
  hits_.clear();
  if (typed.empty()) return hits_;
  MatchCommands(typed);
  MatchFormulas(typed);
  MatchPages(typed);
  MatchStocks(typed);
  return hits_;
}

void SmartSearch::MatchCommands(GbkView typed) {
  for (const HotKeyEntry& entry : HotKeyTable()) {
    if (entry.key.flags == HotKey::kEnter && PrefixMatchNoCase(typed, Gbk(entry.key.characters))) {
      hits_.emplace_back(CommandHit{entry.command});
    }
  }
}

void SmartSearch::MatchFormulas(GbkView typed) {
  for (int number = 1; number <= ZqCalc_GetIndexCount(); ++number) {
    const FormulaDescriptor& formula = *ZqCalc_GetIndexByNo(number);
    if (formula.type != FormulaType::kIndicator || formula.hidden) continue;
    if (PrefixMatchNoCase(typed, formula.initials) || PrefixMatchNoCase(typed, formula.name)) {
      hits_.emplace_back(FormulaHit{number});
    }
  }
}

void SmartSearch::MatchPages(GbkView typed) {
  for (int position = 0; position < std::ssize(PageTable()); ++position) {
    if (PrefixMatchNoCase(typed, FormatGbk(".%d", position))) hits_.emplace_back(PageHit{position});
  }
}

void SmartSearch::MatchStocks(GbkView typed) {
  stocks_.clear();
  exact_count_ = 0;
  MatchDigitShortcut(typed);
  const Gbk with_decade = WithDecade(typed);
  for (const bool futures : {true, false}) {
    for (const auto& market : MarketTable()) {
      if (IsFutures(*market) == futures) MatchMarket(*market, typed, with_decade);
    }
  }
  for (const IDS* record : stocks_) hits_.emplace_back(*record);
}

void SmartSearch::MatchDigitShortcut(GbkView typed) {
  if (!IsDigits(typed.bytes())) return;
  for (const auto& [digits, prefix] : kDigitShortcuts) {
    const IDS* share = typed.size() == digits ? FindShare(prefix + typed) : nullptr;
    if (share) stocks_.push_back(share);
  }
}

void SmartSearch::MatchMarket(const TMarketData& market, GbkView typed, GbkView with_decade) {
  for (const IDS& record : market.instruments()) {
    if (stocks_.size() >= kMaxStocks) return;
    const GbkView ext_name =
        market.HasExtNames() ? market.ext_names()[record.index].view() : GbkView();
    if (EqualsIgnoringCase(typed, record.code) || EqualsIgnoringCase(typed, ext_name)) {
      stocks_.insert(stocks_.begin() + (IsFutures(market) ? 0 : exact_count_), &record);
      ++exact_count_;
    } else if (MatchesStock(typed, record, ext_name, pinyin_) ||
               (!with_decade.empty() && PrefixMatchNoCase(with_decade, ext_name))) {
      stocks_.push_back(&record);
    }
  }
}

}  // namespace vexa
