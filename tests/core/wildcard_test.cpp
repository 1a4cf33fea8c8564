/*
 * Checks WildcardMatch, which compares a pattern of stars, question marks, character sets and
 * backslash escapes with the entire text, minding case.
 */
#include "core/wildcard.h"

#include <gmock/gmock.h>

namespace vexa {
namespace {

TEST(Wildcard, MatchesTheWholeText) {
  // Odd patterns still have a meaning: the range 9-0 works backwards, a hyphen at the end of a set
  // is literal, an unclosed set ends with the pattern, and a final backslash stands for itself.
  const struct {
    GbkView text, pattern;
    bool matches;
  } cases[] = {
      {"IF2312", "IF*", true},
      {"if2312", "IF*", false},
      {"TF2312", "?F2312", true},
      {"F2312", "?F2312", false},
      {"IF23120", "IF2312", false},
      {"a", "a**", true},
      {"", "*", true},
      {"", "*a", false},
      {"abcbcd", "*bcd", true},
      {"abcbc", "a*b*d", false},
      {"TS2403", "T[FS]*", true},
      {"T2403", "T[FS]*", false},
      {"9x", "[^0-9]*", false},
      {"m5", "m[9-0]", true},
      {"-", "[a-]", true},
      {"]", "[\\]]", true},
      {"b", "[ab", true},
      {"a*", "a\\*", true},
      {"ab", "a\\*", false},
      {"a\\", "a\\", true},
      // Would never end if every star were tried against every other.
      {"aaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaa",
       "*a*a*a*a*a*a*a*a*a*a*a*a*a*a*a*a*a*a*a*a*b", false},
  };
  for (const auto& [text, pattern, matches] : cases) {
    EXPECT_EQ(WildcardMatch(text, pattern), matches) << text.bytes() << " ~ " << pattern.bytes();
  }
}

}  // namespace
}  // namespace vexa
