// The letters and digits of contract codes, whatever the locale.
#pragma once

#include <algorithm>

#include "platform/os/gbk.h"

namespace vexa {

constexpr bool IsAsciiDigit(char byte) { return byte >= '0' && byte <= '9'; }

constexpr bool IsAsciiLetter(char byte) {
  return (byte >= 'A' && byte <= 'Z') || (byte >= 'a' && byte <= 'z');
}

// The size of the text if it has no digit.
constexpr size_t FindFirstDigit(GbkView text) {
  return std::ranges::find_if(text.bytes(), IsAsciiDigit) - text.bytes().begin();
}

}  // namespace vexa
