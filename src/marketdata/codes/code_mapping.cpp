/*
 * Indexes every text of a market's instruments under each spelling that the market's rules make of
 * it, so that a search looks up a few keys instead of comparing every name. The constructor reads
 * rules, replaced codes and names once. ResolveMappedCode then spells the wanted code by the same
 * rules, and MatchCodeByRules confirms each hit against the original text. The records are held by
 * pointer and must outlive the map.
 */
#include "marketdata/codes/code_mapping.h"

#include <algorithm>

#include "core/settings/configure_mgr.h"
#include "marketdata/market/market_table.h"
#include "platform/os/ascii.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr size_t kMaxCodeLength = 31;
// YYMM.
constexpr size_t kTailSpan = 4;
constexpr GbkView kReplacementSection = "CodeMapping";

// Read only while a map is being made, so a map made before the source is set lacks the option
// texts.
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
      return MatchCodeDropBeforeTail(candidate, code, kTailSpan, 3);
    case CodeRule::kDropFourthAndThirdFromLast:
      return MatchCodeDropBeforeTail(candidate, code, kTailSpan, 2);
  }
  return false;
}

std::string LowerBytes(GbkView text) {
  std::string lower(text.bytes());
  std::ranges::transform(lower, lower.begin(), AsciiLower);
  return lower;
}

// The text itself, and what each rule leaves of it. Two texts that match share one of these.
std::vector<std::string> SpellingsOf(GbkView text, std::span<const CodeRule> rules) {
  // The unshortened text stays at the front, and each rule cuts from that, not from an earlier
  // cut.
  std::vector spellings{LowerBytes(text)};
  const auto add_without = [&](size_t position, size_t count) {
    spellings.push_back(std::string(spellings.front()).erase(position, count));
  };
  // For SR2501 this is 2, so one character less leaves sr501 and two less leave sr01. A text
  // shorter than the tail gives 0.
  const size_t before_tail = text.size() - std::min(text.size(), kTailSpan);
  for (const CodeRule rule : rules) {
    if (rule == CodeRule::kDropFirstDigit) add_without(FindFirstDigit(text), 1);
    if (rule == CodeRule::kDropFirstTwoDigits) add_without(FindFirstDigit(text), 2);
    if (rule == CodeRule::kDropFourthFromLast) add_without(before_tail, 1);
    if (rule == CodeRule::kDropFourthAndThirdFromLast) add_without(before_tail, 2);
  }
  return spellings;
}

// Zhengzhou writes the year of a contract with one digit.
std::vector<CodeRule> RulesOf(const TMarketData& market) {
  const bool short_years =
      market.code() == market_code::kCzce || market.code() == market_code::kCzceSecond;
  std::vector<CodeRule> rules;
  for (const int rule : ConfigureMgr::GetInstance().GetIntList(
           ConfigFile::kTrading, "MarketCodeMapRule", FormatGbk("%d", market.code()),
           short_years ? GbkView("0,1") : GbkView("0"))) {
    // A number outside the enum adds no spelling and matches nothing.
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

MarketCodeMap::MarketCodeMap(const TMarketData& market) {
  // The map stays empty, and every search in it returns null.
  if (!market.HasExtNames()) return;
  rules_ = RulesOf(market);
  for (const Gbk& code :
       ConfigureMgr::GetInstance().GetSectionKeys(ConfigFile::kTrading, kReplacementSection)) {
    replaced_.insert(LowerBytes(code));
  }
  const bool maps_own_codes = MapsOwnCodes(market);
  for (const IDS& record : market.instruments()) {
    // An option with an empty list gets no text here and does not fall back to its extended name;
    // only nullopt leads there.
    const auto texts = option_texts ? option_texts(STKPTR::FromNameRecord(&record)) : std::nullopt;
    if (texts) {
      for (const Gbk& text : *texts) Add(text, record);
    } else {
      Add(market.ext_names()[record.index], record);
    }
    if (maps_own_codes) Add(record.code, record);
  }
}

void MarketCodeMap::Add(GbkView text, const IDS& record) {
  for (std::string& spelling : SpellingsOf(text, rules_)) {
    // The key is lower case and perhaps shortened, so the text is kept whole beside it for the
    // final comparison.
    names_.emplace(std::move(spelling), Name{text, &record});
  }
}

Gbk MarketCodeMap::CodeToSearch(GbkView code) const {
  // The set spares codes without a replacement a question to the settings. An empty replacement
  // leaves the code as it is.
  const Gbk replacement =
      replaced_.contains(LowerBytes(code))
          ? ConfigureMgr::GetInstance().GetString(ConfigFile::kTrading, kReplacementSection, code)
          : Gbk();
  return (replacement.empty() ? code : replacement.view()).Left(kMaxCodeLength);
}

const IDS* MarketCodeMap::ResolveMappedCode(GbkView code) const {
  if (code.empty()) return nullptr;
  const Gbk wanted = CodeToSearch(code);
  const IDS* first = nullptr;
  // A shared spelling is not yet a match. With rules 0 and 1, SR2501 and SR1501 both leave sr501,
  // yet they have equal length and differ, so MatchCodeByRules refuses the pair.
  for (const std::string& spelling : SpellingsOf(wanted, rules_)) {
    for (auto [next, end] = names_.equal_range(spelling); next != end; ++next) {
      const auto& [text, record] = next->second;
      // The multimap has no useful order, so the lowest index decides which instrument is first.
      // Testing it before the text also saves comparisons.
      const bool earlier = !first || record->index < first->index;
      if (earlier && MatchCodeByRules(text, wanted, rules_)) first = record;
    }
  }
  return first;
}

bool MatchCodeByRules(GbkView candidate, GbkView code, std::span<const CodeRule> rules) {
  return std::ranges::any_of(rules,
                             [&](CodeRule rule) { return MatchCodeByRule(candidate, code, rule); });
}

bool MatchCodeDropAtDigits(GbkView a, GbkView b, size_t count) {
  // With the shorter text in front, the result does not depend on the order of the arguments.
  if (a.size() > b.size()) std::swap(a, b);
  // SR501 and SR2501 both have their first digit at 2, and dropping one character there makes them
  // equal.
  return a.size() + count == b.size() && FindFirstDigit(a) == FindFirstDigit(b) &&
         MatchesWithout(a, b, FindFirstDigit(a), count);
}

bool MatchCodeDropBeforeTail(GbkView a, GbkView b, size_t span, size_t tail) {
  if (a.size() > b.size()) std::swap(a, b);
  // A span of 4 and a tail of 3 drop one character, a tail of 2 drops two. In SR2501 the cut
  // starts at 6 - 4 = 2; the length test keeps that subtraction from going below zero.
  const size_t count = span - tail;
  return a.size() + count == b.size() && b.size() >= span &&
         MatchesWithout(a, b, b.size() - span, count);
}

void SetOptionTextSource(OptionTextSource source) { option_texts = std::move(source); }

}  // namespace vexa
