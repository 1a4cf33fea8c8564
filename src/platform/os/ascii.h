// The letters and digits of codes and keys, whatever the locale.
#pragma once

#include <algorithm>

#include "platform/os/gbk.h"

namespace vexa {

constexpr bool IsAscii(char byte) { return (byte & 0x80) == 0; }

constexpr bool IsAsciiDigit(char byte) { return byte >= '0' && byte <= '9'; }

constexpr bool IsAsciiLetter(char byte) {
  return (byte >= 'A' && byte <= 'Z') || (byte >= 'a' && byte <= 'z');
}

constexpr char AsciiUpper(char byte) {
  return byte >= 'a' && byte <= 'z' ? byte - 'a' + 'A' : byte;
}
constexpr char AsciiLower(char byte) {
  return byte >= 'A' && byte <= 'Z' ? byte - 'A' + 'a' : byte;
}

// The size of the text if it has no digit.
constexpr size_t FindFirstDigit(GbkView text) {
  return std::ranges::find_if(text.bytes(), IsAsciiDigit) - text.bytes().begin();
}

}  // namespace vexa
