/*
 * Cuts a statement's text into words from a mark on, by shrinking one view from the front, and has
 * helpers that squeeze runs of a character and tell numbers from other words.
 */
#include "tradesession/statements/statement_text.h"

#include <algorithm>

namespace vexa {
namespace {

constexpr size_t kLongestStatementLine = 499;
constexpr std::string_view kStatementBlanks = " \t\r\n\v\f";

}  // namespace

Gbk CollapseRuns(char character, char replacement, GbkView text) {
  std::string result;
  result.reserve(text.size());
  bool in_run = false;
  for (size_t at = 0; at < text.size(); at += text.CharSize(at)) {
    // A character's first byte alone is compared, since `at` moves by whole characters. With ' '
    // and '|', "a  b" becomes "a|b", and a single blank is replaced too.
    const bool was_in_run = std::exchange(in_run, text.bytes()[at] == character);
    if (!in_run) result += text.bytes().substr(at, text.CharSize(at));
    if (in_run && !was_in_run) result += replacement;
  }
  return Gbk::FromBytes(result);
}

bool IsNumberText(GbkView text) {
  std::string_view digits = text.bytes();
  if (digits.starts_with('+') || digits.starts_with('-')) digits.remove_prefix(1);
  if (digits.find_first_not_of("0123456789.") != std::string_view::npos) return false;
  if (std::ranges::count(digits, '.') > 1) return false;
  return text.ToInt() != 0 || digits.find('0') != std::string_view::npos;
}

std::optional<StatementCursor> StatementCursor::At(GbkView text, GbkView mark) {
  const size_t at = text.bytes().find(mark.bytes());
  if (at == std::string_view::npos) return std::nullopt;
  return StatementCursor(text.bytes().substr(at));
}

void StatementCursor::SkipLines(int count) {
  for (; count > 0 && !rest_.empty(); --count) {
    const size_t end = rest_.find('\n');
    // Without a line end `end` is npos, which is above the limit too, so the text ends here and
    // `end + 1` cannot wrap.
    rest_ = end > kLongestStatementLine ? std::string_view() : rest_.substr(end + 1);
  }
}

std::optional<GbkView> StatementCursor::NextWord() {
  Skip(std::min(rest_.find_first_not_of(kStatementBlanks), rest_.size()));
  if (rest_.empty()) return std::nullopt;
  const std::string_view longest = rest_.substr(0, kLongestStatementLine);
  // A longer word is cut at 499 bytes, and its remainder comes as the next word.
  const std::string_view word = longest.substr(0, longest.find_first_of(kStatementBlanks));
  Skip(word.size());
  return GbkView::FromBytes(word);
}

}  // namespace vexa
