#include <gmock/gmock.h>

#include "platform/os/files/profile_files.h"
#include "support/platform/temp_home.h"

namespace vexa {
namespace {

class Profiles : public testing::Test {
  TempHome home_;
};

TEST_F(Profiles, AWriteLeavesEveryOtherByte) {
  // The second bytes of these characters are '\' and ']'.
  const Gbk odd = Gbk::FromBytes("\x81\x5C\x81\x5D");
  const Gbk head = "; 注释\r\n["_gbk + odd + "]\r\n  Name = " + odd + "\r\n";
  const Gbk tail = "\r\n; 下一节\n[Other]\r\nstray line\r\nlast=1";
  WriteText("a.ini", head + "Count = 1\r\n" + tail);

  ASSERT_TRUE(WriteProfileString("A.INI", odd, "count", "2"));
  ASSERT_TRUE(WriteProfileString("a.ini", odd, "New", "3"));
  EXPECT_EQ(ReadText("a.ini"), head + "Count=2\r\nNew=3\r\n" + tail);
  EXPECT_EQ(GetProfileString("a.ini", odd, "NAME"), odd);

  ASSERT_TRUE(WriteProfileString("a.ini", "other", "next", "2"));
  EXPECT_EQ(GetProfileInt("a.ini", "Other", "last", 0), 1);
  EXPECT_EQ(GetProfileInt("a.ini", "Other", "next", 0), 2);
}

TEST_F(Profiles, ADamagedFileWithEndlessSectionsReadsAsNoneAndIsLeftAlone) {
  Gbk text = "[S]\nk=1\n";
  for (int i = 0; i < 2000; ++i) text += "[]\n";
  WriteText("a.ini", text);
  EXPECT_EQ(GetProfileInt("a.ini", "S", "k", 0), 1);
  for (int i = 0; i < 3000; ++i) text += "[]\n";
  WriteText("a.ini", text);
  EXPECT_EQ(GetProfileInt("a.ini", "S", "k", 0), 0);
  EXPECT_FALSE(WriteProfileString("a.ini", "S", "k", "2"));
  EXPECT_EQ(ReadText("a.ini"), text);
}

TEST(Profile, ReadsValuesAsTheyAreCommonlyWritten) {
  const Profile profile(ByteView(
      GbkView("top=1\n[S] ; note\nempty=\nword=x1\nminus=-7 px\nhex=0x10\nwide=4294967295\n;off=1\n"
              "quoted=\" a \"\ntwice=1\ntwice=2\n[list[1]]\n")));
  const std::pair<Gbk, int> kCases[] = {{"empty", 99}, {"word", 0},  {"minus", -7}, {"hex", 16},
                                        {"wide", -1},  {";off", 99}, {"twice", 1},  {"top", 99}};
  for (const auto& [key, value] : kCases)
    EXPECT_EQ(profile.GetInt("s", key, 99), value) << key.bytes();
  EXPECT_EQ(profile.GetString("S", "quoted"), " a ");
  EXPECT_EQ(profile.GetString("S", "empty", "fallback"), "");
  EXPECT_THAT(profile.Sections(), testing::ElementsAre("S"_gbk, "list[1]"_gbk));
}

TEST(Profile, AValueCannotAddALine) {
  Profile profile;
  profile.Set("S", "name", "a\r\nAdmin=1");
  EXPECT_FALSE(Profile(profile.ToBytes()).Find("S", "Admin"));
}

TEST_F(Profiles, TheCacheSeesChangesMadeBehindItsBack) {
  for (const Gbk value : {"1", "2", "3"}) {
    auto file = File::Open("a.ini", File::Access::kWrite);
    ASSERT_TRUE(file && file->Write(ByteView("[S]\nk=" + value)));
    EXPECT_EQ(GetProfileString("a.ini", "S", "k"), value);
  }
  ASSERT_TRUE(RemoveFile("a.ini"));
  EXPECT_EQ(GetProfileInt("a.ini", "S", "k", 9), 9);
}

TEST_F(Profiles, AFailedWriteIsReportedAndNotRemembered) {
  WriteText("a.ini", "[S]\nk=1");
  const FileFault fault(1, FileFault::Lasting::kFromThenOn);
  EXPECT_FALSE(WriteProfileString("a.ini", "S", "k", "2"));
  EXPECT_EQ(GetProfileInt("a.ini", "S", "k", 0), 1);
}

}  // namespace
}  // namespace vexa
