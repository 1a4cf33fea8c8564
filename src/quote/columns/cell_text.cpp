/*
 * Builds a cell's text in a fixed array of UTF-16 characters. Numbers are first formatted as ASCII
 * in a local buffer, and GBK text is decoded character by character. Everything ends in Push, the
 * one place that stores a character and checks the capacity. The Append functions return the
 * object, so calls can be chained.
 */
#include "quote/columns/cell_text.h"

#include <array>
#include <charconv>
#include <cmath>
#include <cstring>

#include "core/large_units.h"

namespace vexa {
namespace {

// Decoding allocates, so each character is decoded once. `character` has one byte or two.
char16_t Decode(GbkView character) {
  thread_local std::array<char16_t, UINT16_MAX + 1> known{};
  uint16_t code = 0;
  std::memcpy(&code, character.bytes().data(), character.size());
  // Zero means not decoded yet. An empty result is kept as a question mark, so it is not tried
  // again.
  if (!known[code]) {
    const QString text = character.ToQString();
    known[code] = text.isEmpty() ? u'?' : text.front().unicode();
  }
  return known[code];
}

}  // namespace

CellText& CellText::Append(QStringView text) {
  for (QChar character : text) Push(character.unicode());
  return *this;
}

CellText& CellText::Append(GbkView text) {
  for (size_t at = 0, width; at < text.size(); at += width) {
    width = text.CharSize(at);
    Push(Decode(GbkView::FromBytes(text.bytes().substr(at, width))));
  }
  return *this;
}

CellText& CellText::AppendNumber(double value, int decimals, PlusSign plus) {
  // One less than the capacity, which leaves room for the plus: 30 characters and the sign fill an
  // empty cell.
  char digits[kCapacity - 1];
  const auto [end, error] =
      std::to_chars(digits, std::end(digits), value, std::chars_format::fixed, decimals);
  if (error != std::errc()) return Append(u"***");
  // Tests the sign bit because to_chars writes -0.0 with its minus, and `value >= 0` would put a
  // plus before that.
  if (plus == PlusSign::kShown && !std::signbit(value)) Push(u'+');
  return AppendAscii(digits, end);
}

CellText& CellText::AppendLargeNumber(double value, int plain_decimals) {
  const LargeUnit* unit = LargeUnitOf(value);
  return unit ? AppendNumber(value / unit->size, 2).Append(unit->name)
              : AppendNumber(value, plain_decimals);
}

CellText& CellText::AppendInteger(int value, int digits) {
  char text[kCapacity];
  const char* end = std::to_chars(text, std::end(text), value).ptr;
  // With `digits` 2, 7 has length 1 and gets one zero: 07.
  for (auto length = end - text; length < digits; ++length) Push(u'0');
  return AppendAscii(text, end);
}

CellText& CellText::AppendDate(PackedDateTime date) {
  return AppendInteger(date.year(), 4).AppendInteger(date.month(), 2).AppendInteger(date.day(), 2);
}

void CellText::Push(char16_t character) {
  if (size_ < kCapacity) chars_[size_++] = character;
}

CellText& CellText::AppendAscii(const char* begin, const char* end) {
  while (begin != end) Push(static_cast<char16_t>(*begin++));
  return *this;
}

}  // namespace vexa
