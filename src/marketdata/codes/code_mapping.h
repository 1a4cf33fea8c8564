// Finds a contract by what an exchange or a broker calls it, where that is not our code for it.
#pragma once

#include <functional>
#include <optional>
#include <span>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "marketdata/market/instrument.h"
#include "marketdata/market/stk_ptr.h"

namespace vexa {

// How two spellings of a code may differ, by the numbers that Trading.ini uses.
enum class CodeRule {
  kExact = 0,
  kDropFirstDigit = 1,              // SR2501 and SR501
  kDropFirstTwoDigits = 2,          // SR2501 and SR01
  kDropFourthFromLast = 3,          // SR2501 and SR501
  kDropFourthAndThirdFromLast = 4,  // SR2501 and SR01
};

class TMarketData;

// The texts by which the instruments of one market are known, as they and the settings stand when
// it is made. A broker lists tens of thousands of options, so a search neither scans the market nor
// reads a file. FindStockByMappedCode keeps one for each market.
class MarketCodeMap {
 public:
  explicit MarketCodeMap(const TMarketData& market);

  // The first instrument whose option texts, extended name or, where that is turned on, own code
  // match `code` by the market's rules. Only a priority market has any.
  const IDS* ResolveMappedCode(GbkView code) const;

 private:
  struct Name {
    Gbk text;
    const IDS* record;
  };

  void Add(GbkView text, const IDS& record);
  Gbk CodeToSearch(GbkView code) const;

  std::vector<CodeRule> rules_;
  // The codes that the settings replace by others, in lower case.
  std::unordered_set<std::string> replaced_;
  // Each under all its spellings.
  std::unordered_multimap<std::string, Name> names_;
};

bool MatchCodeByRules(GbkView candidate, GbkView code, std::span<const CodeRule> rules);
// Whether the longer text, without `count` characters from its first digit on, is the shorter one.
bool MatchCodeDropAtDigits(GbkView a, GbkView b, size_t count);
// The same without those of its last `span` characters that come before its last `tail`.
bool MatchCodeDropBeforeTail(GbkView a, GbkView b, size_t span, size_t tail);

// The texts by which an option is known; nothing for an instrument that is no option.
using OptionTextSource = std::function<std::optional<std::vector<Gbk>>(STKPTR)>;
// Set by the option data centre.
void SetOptionTextSource(OptionTextSource source);

}  // namespace vexa
