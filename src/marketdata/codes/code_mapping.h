// Finds a contract by what an exchange or a broker calls it, where that is not our code for it.
#pragma once

#include <functional>
#include <optional>
#include <span>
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

// The first instrument of a priority market whose option texts, extended name or, where that is
// turned on, own code match `code` by the market's rules. Scans the market: prefer
// FindStockByMappedCode.
const IDS* ResolveMappedCode(GbkView code, uint8_t market_index);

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
