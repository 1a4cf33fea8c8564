/*
 * Checks the text helpers that split, replace, parse and copy GBK text, then the formatting of
 * prices and the scaling of ratios. Many cases turn on characters of two bytes, whose second byte
 * may look like a delimiter.
 */
#include "core/text.h"

#include <gmock/gmock.h>

#include <cmath>

#include "core/compare.h"
#include "core/price_text.h"

namespace vexa {
namespace {

using testing::ElementsAre;

TEST(Text, SplitsAtDelimitersOutsideQuotes) {
  const struct {
    Gbk text, delimiters;
    std::vector<Gbk> items;
    bool balanced = true;
  } cases[] = {
      {",,a, b;c,", ",;", {"a", " b", "c"}},
      {"a,b", "", {"a,b"}},
      {R"("x,'y",z)", ",", {"x,'y", "z"}},
      {R"(\'a\b,"c\"\'d")", ",", {R"('a\b)", R"(c"\'d)"}},
      {"'a,b", ",", {"a,b"}, false},
      // The second bytes of these two are '|' and '\'.
      {"東|'乗'|x", "|", {"東", "乗", "x"}},
  };
  for (const auto& [text, delimiters, expected, balanced] : cases) {
    // The old entry must vanish: the list is replaced, not extended. An unclosed quote gives false
    // but still delivers the items.
    std::vector<Gbk> items = {"stale"};
    EXPECT_EQ(SplitQuoted(text, delimiters, items), balanced);
    EXPECT_EQ(items, expected);
  }
}

TEST(Text, ReplacesWholeCharactersOnly) {
  EXPECT_EQ(ReplaceAll("|東||"_gbk, "|", "||"), "||東||||");
  EXPECT_EQ(ReplaceAll("abc", "", "x"), "abc");
  EXPECT_EQ(DoubleAmpersands("S&P&&"), "S&&P&&&&");
}

TEST(Text, NumberListsSkipEmptyFields) {
  std::array values = {7, 7, 7};
  // An empty field uses up no slot and reading a number stops at the x, so 1 and -2 are stored and
  // the last 7 stays.
  ParseIntList(values, "1,, -2x");
  EXPECT_EQ(FormatIntList(values), "1,-2,7");
  ParseIntList(std::span(values).first(1), "4,5");
  EXPECT_THAT(values, ElementsAre(4, -2, 7));
  EXPECT_THAT(ParseDoubleList(",0.5,,x,1e2"), ElementsAre(0.5, 0, 100));
}

TEST(Text, WalksARecordFieldByField) {
  GbkView record = "  ab ,,abc def,\tcd ";
  EXPECT_EQ(ReadTrimmedField(record, ','), "ab");
  EXPECT_EQ(ReadTrimmedField(record, ','), "");
  // The limit cuts the field to four characters before trimming, and the rest of it is skipped, so
  // the next call starts behind the comma. A tab is not trimmed.
  EXPECT_EQ(ReadTrimmedField(record, ',', 4), "abc");
  EXPECT_EQ(ReadTrimmedField(record, ','), "\tcd");
  EXPECT_EQ(record, "");
}

TEST(Text, FillsABufferWithWholeCharactersAndATerminator) {
  char buffer[5] = {'x', 'x', 'x', 'x', 'x'};
  EXPECT_EQ(AnsiStringToBuffer("abc", {buffer, 0}), 0u);
  EXPECT_EQ(buffer[0], 'x');
  // The second Chinese character would need bytes 4 and 5 and leave no room for the terminator, so
  // it is dropped whole.
  EXPECT_EQ(AnsiStringToBuffer("a沪铜"_gbk, buffer), 3u);
  EXPECT_EQ(GbkView::FromBytes(buffer), "a沪");
}

TEST(PriceText, RoundsNoTick) {
  EXPECT_EQ(PriceText(3200.1 + 0.2), "3200.3000");
  EXPECT_EQ(PriceText(0.006755), "0.006755");
  EXPECT_EQ(PriceText(3200, 0), "3200");
  // The second argument is the least number of decimals; a digit that the price needs is still
  // shown.
  EXPECT_EQ(PriceText(3200.5, 0), "3200.5");
}

TEST(Ratios, MoveByDecadesTowardTheReference) {
  EXPECT_DOUBLE_EQ(RescaleRatioByDecades(2, 1000, 1), 5);
  EXPECT_DOUBLE_EQ(RescaleRatioByDecades(1000, 2, 30), 20);
  EXPECT_DOUBLE_EQ(RescaleRatioByDecades(2, 1000, 0.00001), 0.00001);
  EXPECT_DOUBLE_EQ(RescaleRatioByDecades(INFINITY, 1000, 3), 3);
}

}  // namespace
}  // namespace vexa
