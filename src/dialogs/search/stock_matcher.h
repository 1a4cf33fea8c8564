// Matching what the user types against the codes and names of instruments.
#pragma once

#include <array>

#include "marketdata/market/instrument.h"

namespace vexa {

// Whether `candidate` starts with `typed`, whatever the case of their ASCII letters.
bool PrefixMatchNoCase(GbkView typed, GbkView candidate);

// Finds a Chinese name by the first letters of its syllables: "ht" is 沪铜, and "gy" is in
// 中国银行.
class PinyinMatcher {
 public:
  // Reads the initials of the rarer characters from the settings.
  PinyinMatcher();

  // A full stop stands for any character. Without a letter, `typed` matches nothing.
  bool MatchPinyinInitials(GbkView typed, GbkView name) const;

 private:
  static constexpr int kLetters = 26;
  static constexpr size_t kRareCharactersPerLetter = 16;

  // A cell is one character: its two bytes, or an ASCII capital or digit.
  bool MatchesCell(char typed, uint16_t cell) const;

  std::array<std::array<uint16_t, kRareCharactersPerLetter>, kLetters> rare_{};
};

// By its code, name or extended name, or by its initials.
bool MatchesStock(GbkView typed, const IDS& record, GbkView ext_name, const PinyinMatcher& pinyin);

}  // namespace vexa
