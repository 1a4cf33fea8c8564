#include "dialogs/search/stock_matcher.h"

#include <algorithm>

#include "core/settings/configure_mgr.h"
#include "platform/os/ascii.h"

namespace vexa {
namespace {

// The common characters are sorted by their sound: each letter has those from its own bound up to
// the next one's. No syllable begins with I, U or V.
constexpr uint16_t PinyinInitialBounds[] = {0xB0A1, 0xB0C5, 0xB2C1, 0xB4EE, 0xB6EA, 0xB7A2, 0xB8C1,
                                            0xB9FE, 0xBBF7, 0xBBF7, 0xBFA6, 0xC0AC, 0xC2E8, 0xC4C3,
                                            0xC5B6, 0xC5BE, 0xC6DA, 0xC8BB, 0xC8F6, 0xCBFA, 0xCDDA,
                                            0xCDDA, 0xCDDA, 0xCEF4, 0xD1B9, 0xD4D1, 0xD7FA};
constexpr uint16_t kFullWidthA = 0xA3C1;
constexpr uint8_t kFirstLeadByte = 0xA0;
constexpr size_t kMaxCells = sizeof(IDS::name);

uint16_t CodeOf(uint8_t lead, uint8_t trail) { return lead << 8 | trail; }

// Blanks and punctuation give no cell.
size_t CutIntoCells(std::string_view name, std::array<uint16_t, kMaxCells>& cells) {
  size_t count = 0;
  for (size_t i = 0; i < name.size() && count < cells.size(); ++i) {
    const uint8_t byte = name[i];
    if (IsAsciiLetter(byte) || IsAsciiDigit(byte)) {
      cells[count++] = AsciiUpper(byte);
    } else if (!IsAscii(byte) && ++i < name.size() && byte >= kFirstLeadByte) {
      cells[count++] = CodeOf(byte, name[i]);
    }
  }
  return count;
}

bool CanBeInitials(std::string_view typed) {
  return std::ranges::any_of(typed, IsAsciiLetter) && std::ranges::all_of(typed, IsAscii);
}

}  // namespace

bool PrefixMatchNoCase(GbkView typed, GbkView candidate) {
  return EqualsIgnoringCase(typed, GbkView::FromBytes(candidate.bytes().substr(0, typed.size())));
}

PinyinMatcher::PinyinMatcher() {
  for (int letter = 0; letter < kLetters; ++letter) {
    const Gbk key = Gbk::FromBytes(std::string(1, 'A' + letter));
    const Gbk row = ConfigureMgr::GetInstance().GetString(ConfigFile::kSetting, "PYLEVEL2", key);
    ByteView pairs(row);
    size_t count = 0;
    while (const auto pair = pairs.Read<std::array<uint8_t, 2>>()) {
      const auto [lead, trail] = *pair;
      if (std::min(lead, trail) >= kFirstLeadByte && count < kRareCharactersPerLetter) {
        rare_[letter][count++] = CodeOf(lead, trail);
      }
    }
  }
}

bool PinyinMatcher::MatchPinyinInitials(GbkView typed, GbkView name) const {
  if (!CanBeInitials(typed.bytes())) return false;
  std::array<uint16_t, kMaxCells> cells;
  const auto end = cells.begin() + CutIntoCells(name.bytes(), cells);
  return std::search(cells.begin(), end, typed.bytes().begin(), typed.bytes().end(),
                     [this](uint16_t cell, char c) { return MatchesCell(c, cell); }) != end;
}

bool PinyinMatcher::MatchesCell(char typed, uint16_t cell) const {
  if (typed == '.' || AsciiUpper(typed) == cell) return true;
  if (!IsAsciiLetter(typed)) return false;
  const int letter = AsciiUpper(typed) - 'A';
  return (cell >= PinyinInitialBounds[letter] && cell < PinyinInitialBounds[letter + 1]) ||
         cell == kFullWidthA + letter ||
         std::ranges::find(rare_[letter], cell) != rare_[letter].end();
}

bool MatchesStock(GbkView typed, const IDS& record, GbkView ext_name, const PinyinMatcher& pinyin) {
  return PrefixMatchNoCase(typed, record.code) || PrefixMatchNoCase(typed, record.name) ||
         PrefixMatchNoCase(typed, ext_name) || pinyin.MatchPinyinInitials(typed, record.name);
}

}  // namespace vexa
