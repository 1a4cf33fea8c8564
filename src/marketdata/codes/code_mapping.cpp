#include "marketdata/codes/code_mapping.h"

#include <algorithm>

#include "core/settings/configure_mgr.h"
#include "marketdata/market/market_table.h"
#include "platform/os/ascii.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr size_t kMaxCodeLength = 31;

OptionTextSource option_texts;

// Whether `longer` is `shorter` with `count` more characters at `position`.
bool MatchesWithout(GbkView shorter, GbkView longer, size_t position, size_t count) {
  const auto head = [position](GbkView text) {
    return GbkView::FromBytes(text.bytes().substr(0, position));
  };
  return EqualsIgnoringCase(head(shorter), head(longer)) &&
         EqualsIgnoringCase(shorter.Mid(position), longer.Mid(position + count));
}

bool MatchCodeByRule(GbkView candidate, GbkView code, CodeRule rule) {
  switch (rule) {
    case CodeRule::kExact:
      return candidate.size() == code.size() && EqualsIgnoringCase(candidate, code);
    case CodeRule::kDropFirstDigit:
      return MatchCodeDropAtDigits(candidate, code, 1);
    case CodeRule::kDropFirstTwoDigits:
      return MatchCodeDropAtDigits(candidate, code, 2);
    case CodeRule::kDropFourthFromLast:
      return MatchCodeDropBeforeTail(candidate, code, 4, 3);
    case CodeRule::kDropFourthAndThirdFromLast:
      return MatchCodeDropBeforeTail(candidate, code, 4, 2);
  }
  return false;
}

Gbk CodeToSearch(GbkView code) {
  const Gbk replacement =
      ConfigureMgr::GetInstance().GetString(ConfigFile::kTrading, "CodeMapping", code);
  return (replacement.empty() ? code : replacement.view()).Left(kMaxCodeLength);
}

// Zhengzhou writes the year of a contract with one digit.
std::vector<CodeRule> RulesOf(const TMarketData& market) {
  const bool short_years =
      market.code() == market_code::kCzce || market.code() == market_code::kCzceSecond;
  std::vector<CodeRule> rules;
  for (const int rule : ConfigureMgr::GetInstance().GetIntList(
           ConfigFile::kTrading, "MarketCodeMapRule", FormatGbk("%d", market.code()),
           short_years ? GbkView("0,1") : GbkView("0"))) {
    rules.push_back(CodeRule{rule});
  }
  return rules;
}

bool MapsOwnCodes(const TMarketData& market) {
  const std::vector<int> codes =
      ConfigureMgr::GetInstance().GetIntList(ConfigFile::kTrading, "Option", "ContractMapByVXCode");
  return std::ranges::count(codes, market.code()) > 0;
}

}  // namespace

const IDS* ResolveMappedCode(GbkView code, uint8_t market_index) {
  const TMarketData* market = FindMarketByIndex(market_index);
  if (code.empty() || !market || !market->HasExtNames()) return nullptr;

  const Gbk wanted = CodeToSearch(code);
  const std::vector<CodeRule> rules = RulesOf(*market);
  const bool maps_own_codes = MapsOwnCodes(*market);
  const auto matches = [&](GbkView text) { return MatchCodeByRules(text, wanted, rules); };
  for (const IDS& record : market->instruments()) {
    const auto texts = option_texts ? option_texts(STKPTR::FromNameRecord(&record)) : std::nullopt;
    const bool named =
        texts ? std::ranges::any_of(*texts, matches) : matches(market->ext_names()[record.index]);
    if (named || (maps_own_codes && matches(record.code))) return &record;
  }
  return nullptr;
}

bool MatchCodeByRules(GbkView candidate, GbkView code, std::span<const CodeRule> rules) {
  return std::ranges::any_of(rules,
                             [&](CodeRule rule) { return MatchCodeByRule(candidate, code, rule); });
}

bool MatchCodeDropAtDigits(GbkView a, GbkView b, size_t count) {
  if (a.size() > b.size()) std::swap(a, b);
  return a.size() + count == b.size() && FindFirstDigit(a) == FindFirstDigit(b) &&
         MatchesWithout(a, b, FindFirstDigit(a), count);
}

bool MatchCodeDropBeforeTail(GbkView a, GbkView b, size_t span, size_t tail) {
  if (a.size() > b.size()) std::swap(a, b);
  const size_t count = span - tail;
  return a.size() + count == b.size() && b.size() >= span &&
         MatchesWithout(a, b, b.size() - span, count);
}

void SetOptionTextSource(OptionTextSource source) { option_texts = std::move(source); }

}  // namespace vexa
