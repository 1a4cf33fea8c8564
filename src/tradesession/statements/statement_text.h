// Reading a statement word by word, from a heading or a label on.
#pragma once

#include <optional>

#include "platform/os/gbk.h"

namespace vexa {

// Every run of the character becomes one `replacement`. The second byte of a Chinese character is
// none, whatever it looks like.
Gbk CollapseRuns(char character, char replacement, GbkView text);
// "-3", "0.5" and "12.75" are numbers; ".5", "+", "1.2.3" and "12a" are not.
bool IsNumberText(GbkView text);

// A place in a text that outlives it.
class StatementCursor {
 public:
  // At the first occurrence of `mark`.
  static std::optional<StatementCursor> At(GbkView text, GbkView mark);

  void Skip(size_t bytes) { rest_.remove_prefix(bytes); }
  // The first is the rest of the current line. One too long to be a statement's ends the text.
  void SkipLines(int count);
  // Across line ends. Nothing at the end of the text.
  std::optional<GbkView> NextWord();

 private:
  explicit StatementCursor(std::string_view rest) : rest_(rest) {}

  std::string_view rest_;
};

}  // namespace vexa
