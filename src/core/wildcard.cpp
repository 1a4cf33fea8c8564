#include "core/wildcard.h"

#include <algorithm>
#include <optional>

namespace vexa {
namespace {

bool Skip(std::string_view& pattern, char expected) {
  if (!pattern.starts_with(expected)) return false;
  pattern.remove_prefix(1);
  return true;
}

uint8_t TakeLiteral(std::string_view& pattern) {
  if (pattern.size() > 1) Skip(pattern, '\\');
  const auto byte = static_cast<uint8_t>(pattern.front());
  pattern.remove_prefix(1);
  return byte;
}

// A set that is never closed ends with the pattern.
bool TakeSet(std::string_view& pattern, uint8_t byte) {
  const bool negated = Skip(pattern, '^');
  bool listed = false;
  while (!pattern.empty() && !Skip(pattern, ']')) {
    const uint8_t first = TakeLiteral(pattern);
    const bool is_range = pattern.size() > 2 && pattern[1] != ']' && Skip(pattern, '-');
    const uint8_t last = is_range ? TakeLiteral(pattern) : first;
    listed |= byte >= std::min(first, last) && byte <= std::max(first, last);
  }
  return listed != negated;
}

// Takes one element, which is no star, off the pattern and tells whether it matches the byte.
bool TakeElement(std::string_view& pattern, uint8_t byte) {
  if (pattern.empty()) return false;
  if (Skip(pattern, '?')) return true;
  if (Skip(pattern, '[')) return TakeSet(pattern, byte);
  return TakeLiteral(pattern) == byte;
}

}  // namespace

bool WildcardMatch(GbkView text, GbkView pattern) {
  struct Position {
    std::string_view text;
    std::string_view pattern;
  };
  Position at{text.bytes(), pattern.bytes()};
  // Only the latest star ever has to take more, so no pattern costs exponential time.
  std::optional<Position> after_star;
  while (!at.text.empty()) {
    if (Skip(at.pattern, '*')) {
      after_star = at;
    } else if (TakeElement(at.pattern, static_cast<uint8_t>(at.text.front()))) {
      at.text.remove_prefix(1);
    } else if (after_star) {
      after_star->text.remove_prefix(1);
      at = *after_star;
    } else {
      return false;
    }
  }
  return at.pattern.find_first_not_of('*') == std::string_view::npos;
}

}  // namespace vexa
