#include <gmock/gmock.h>

#include <cmath>

#include "platform/os/bytes.h"
#include "platform/os/format.h"
#include "platform/os/numbers.h"
#include "support/platform/temp_home.h"

namespace vexa {
namespace {

using testing::ElementsAre;

// The second bytes of these are '\', '|', 'A' and 'a'.
const Gbk kBackslashTail = Gbk::FromBytes("\x81\x5C");
const Gbk kBarTail = Gbk::FromBytes("\x81\x7C");
const Gbk kUpperTail = Gbk::FromBytes("\x81\x41");
const Gbk kLowerTail = Gbk::FromBytes("\x81\x61");

TEST(Gbk, ConvertsBothWays) {
  EXPECT_EQ(Gbk("铜2401").bytes(),
            "\xCD\xAD"
            "2401");
  EXPECT_EQ(Gbk::FromBytes("\xCD\xAD·").view().Left(2).ToQString(), "铜");
  EXPECT_EQ(Gbk(u"a😀b"), "a?b");
}

TEST(Gbk, ABrokenTextDoesNotSpoilTheNextOne) {
  EXPECT_TRUE(Gbk::FromBytes("a\xCD").ToQString().startsWith("a"));
  EXPECT_EQ(Gbk::FromBytes("\xCD\xAD").ToQString(), "铜");
}

TEST(Gbk, NeverTakesHalfACharacterForAscii) {
  const Gbk fields = kBarTail + "|" + kBackslashTail + "|";
  EXPECT_THAT(fields.view().Split('|'), ElementsAre(kBarTail, kBackslashTail, GbkView()));
  EXPECT_FALSE(kBackslashTail.view().EndsWith("\\"));
  EXPECT_FALSE(kUpperTail.view().Contains("A"));
  EXPECT_FALSE(EqualsIgnoringCase(kUpperTail, kLowerTail));
  EXPECT_TRUE(EqualsIgnoringCase(kUpperTail + "cu", kUpperTail + "CU"));
  EXPECT_EQ(ToUpper(kLowerTail + "a"), kLowerTail + "A");
}

TEST(Gbk, AFieldIsCutBetweenCharactersAndReadWithoutTerminator) {
  FixedGbk<6> field("沪铜主力"_gbk);
  EXPECT_EQ(field.view(), "沪铜"_gbk);
  std::memcpy(field.raw, "abcdef", sizeof field.raw);
  EXPECT_EQ(field.view(), "abcdef");
}

TEST(Gbk, ReadsTheNumberItBeginsWith) {
  EXPECT_EQ(GbkView(" +12ab").ToInt(), 12);
  EXPECT_EQ(GbkView("x1").ToInt(), 0);
  EXPECT_EQ(GbkView("-99999999999").ToInt(), INT_MIN);
  EXPECT_EQ(GbkView("-2.5%").ToDouble(), -2.5);
  EXPECT_EQ(GbkView("nan").ToDouble(), 0);
}

TEST(Format, TakesEveryKindOfText) {
  const FixedGbk<8> field("铝"_gbk);
  EXPECT_EQ(Format("%s%s%s%s板块 %02d", "铜"_gbk, field, QString("锌"), "铅", 7),
            "铜铝锌铅板块 07");
  EXPECT_EQ(FormatGbk("%s%s%s%s板块 %.1f", "铜"_gbk, field, QString("锌"), "铅", 0.5),
            "铜铝锌铅板块 0.5"_gbk);
}

TEST(ByteView, AReadThatDoesNotFitConsumesNothing) {
  const Bytes bytes = Hex("01 02 61 00 62 63");
  ByteView view(bytes);
  EXPECT_FALSE(view.Read<uint64_t>());
  EXPECT_FALSE(view.Take(SIZE_MAX));
  EXPECT_EQ(view.Read<uint16_t>(), 0x0201);
  EXPECT_EQ(view.ReadText(), "a");
  EXPECT_THAT(ByteView(view).ReadUpTo<uint16_t>(1000), ElementsAre(0x6362));
  EXPECT_EQ(view.ReadText(), "bc");
  EXPECT_TRUE(view.empty());
}

TEST(SaturateCast, IsDefinedForEveryValue) {
  EXPECT_EQ(SaturateCast<int>(-2.9), -2);
  EXPECT_EQ(SaturateCast<int>(2147483648.0f), INT_MAX);
  EXPECT_EQ(SaturateCast<int64_t>(-HUGE_VAL), INT64_MIN);
  EXPECT_EQ(SaturateCast<unsigned>(-1.0), 0u);
  EXPECT_EQ(SaturateCast<int>(NAN), 0);
}

}  // namespace
}  // namespace vexa
