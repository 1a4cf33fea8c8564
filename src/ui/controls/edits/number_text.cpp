/*
 * Matches the whole text against one pattern for each NumberKind, and tells a failed number from a
 * name or an empty field.
 */
#include "ui/controls/edits/number_text.h"

#include <algorithm>

#include <QRegularExpression>

namespace vexa {
namespace {

bool IsNameCharacter(QChar c) { return c.isSpace() || (c.isLetter() && c.unicode() > 0x7f); }

}  // namespace

bool IsNumber(const QString& text, NumberKind kind) {
  // By NumberKind.
  static const QRegularExpression patterns[] = {
      QRegularExpression(R"(^\s*[0-9]+\s*$)"),
      QRegularExpression(R"(^\s*([0-9]+\.?[0-9]*|\.[0-9]+)\s*$)"),
      QRegularExpression(R"(^\s*-?[0-9]+\s*$)"),
      QRegularExpression(R"(^\s*-?([0-9]+\.?[0-9]*|\.[0-9]+)\s*$)")};
  return patterns[static_cast<int>(kind)].match(text).hasMatch();
}

bool IsBrokenNumber(const QString& text, NumberKind kind) {
  // An empty text is no number, but all_of holds for it, so it is not broken; "-" is.
  return !IsNumber(text, kind) && !std::ranges::all_of(text, IsNameCharacter);
}

}  // namespace vexa
