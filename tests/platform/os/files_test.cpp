#include <gmock/gmock.h>
#include <sys/stat.h>

#include <QFile>

#include "platform/os/files/file.h"
#include "platform/os/files/folder.h"
#include "platform/os/files/late_flush.h"
#include "support/platform/temp_home.h"

namespace vexa {
namespace {

class Files : public testing::Test {
  TempHome home_;
};

TEST_F(Files, TwoSpellingsAreOneFileAlsoWhenCreating) {
  ASSERT_TRUE(SaveFile("..\\CFG\\UserPath.INI", Hex("01")));
  ASSERT_TRUE(SaveFile("..\\cfg\\\\userpath.ini", Hex("02")));
  ASSERT_TRUE(CreateFolders("..\\Data\\SH\\day\\"));
  ASSERT_TRUE(CreateFolders("../data/sh/DAY"));

  EXPECT_EQ(ReadBytes("../cfg/UserPath.INI"), Hex("02"));
  EXPECT_EQ(ListFolder("..\\cfg").size(), 1u);
  EXPECT_EQ(ListFolder("..\\data\\sh").size(), 1u);
  EXPECT_EQ(ListFolder("..").size(), 3u);
  EXPECT_EQ(Path("..\\CFG\\a.INI"), Path("../cfg//a.ini"));
}

TEST_F(Files, AChineseNameEndingInABackslashByteIsOneComponent) {
  const Gbk name = Gbk::FromBytes("\x81\x5C.dat");
  ASSERT_TRUE(IsPlainName(name));
  ASSERT_TRUE(SaveFile(Path("..\\data") / name, Hex("01")));
  EXPECT_EQ(ListFolder("..\\data").at(0).name, name.ToQString());
}

TEST(Names, ThatCouldLeaveTheirFolderAreRefusedOrEscaped) {
  std::set<Gbk> escaped = {EscapeName("a%2Fb")};
  for (const char* name :
       {".", "..", "a/b", "a\\b", "..\\a", "c:", "c:a", "a\nb", "\xCD", "\xFF"}) {
    const GbkView text = GbkView::FromBytes(name);
    EXPECT_FALSE(IsPlainName(text)) << name;
    EXPECT_TRUE(IsPlainName(EscapeName(text))) << name;
    EXPECT_TRUE(escaped.insert(EscapeName(text)).second) << name;
  }
  EXPECT_FALSE(IsPlainName(""));
  EXPECT_EQ(EscapeName("沪铜.2401"_gbk), "沪铜.2401");

  EXPECT_TRUE(StaysInsideFolder("Block\\a/1.dat"));
  for (const Gbk path : {"", "\\a", "/a", "a\\..\\..\\b", "a/../../b", "c:\\a"}) {
    EXPECT_FALSE(StaysInsideFolder(path)) << path.bytes();
  }
}

TEST_F(Files, RemovingATreeFollowsNoLink) {
  WriteText("../cfg/keep.ini", "kept");
  WriteText("../data/a/b/file", "gone");
  ASSERT_TRUE(QFile::link("../../cfg", "../data/a/inner"));
  ASSERT_TRUE(QFile::link("../cfg", "../data/outer"));

  EXPECT_TRUE(RemoveTree("..\\data\\A"));
  EXPECT_TRUE(RemoveTree("..\\data\\outer\\"));
  EXPECT_FALSE(RemoveTree("..\\data\\a"));
  EXPECT_TRUE(ListFolder("..\\data").empty());
  EXPECT_EQ(ReadText("../cfg/keep.ini"), "kept");
}

TEST_F(Files, ASaveThatFailsAtAnyStepSaysSoAndLeavesTheOldFile) {
  const auto count_steps = [] {
    WriteText("page", "old");
    for (int nth = 1;; ++nth) {
      const FileFault fault(nth);
      const bool saved = SaveFile("page", ByteView(GbkView("new")), {.modified = FileTime()});
      EXPECT_EQ(saved, !fault.struck()) << nth;
      EXPECT_EQ(ReadText("page"), saved ? "new" : "old") << nth;
      EXPECT_EQ(ListFolder(".").size(), 1u) << nth;
      if (!fault.struck()) return nth - 1;
    }
  };
  const int steps = count_steps();
  const WaitForDisk also_the_flush;
  EXPECT_EQ(count_steps(), steps + 1);
}

TEST_F(Files, AFullDiskTakesWhatIsNoLongerThanTheOldFile) {
  const auto save = [](GbkView text) {
    const FileFault no_second_file(1);
    return SaveFileFlushLater("stops", ByteView(text), Handle::kNone, [] {});
  };
  EXPECT_FALSE(save("one"));
  WriteText("stops", "one two");
  EXPECT_TRUE(save("two"));
  EXPECT_EQ(ReadText("stops"), "two");
  EXPECT_FALSE(save("three"));
  EXPECT_EQ(ReadText("stops"), "two");
}

TEST_F(Files, APipeInAFilesPlaceHoldsUpNoSave) {
  ASSERT_EQ(mkfifo("page", S_IRUSR | S_IWUSR), 0);
  EXPECT_TRUE(SaveFile("page", Hex("01")));
  EXPECT_EQ(ReadBytes("page"), Hex("01"));
}

TEST_F(Files, CopiesKeepTheTimeAndSecretsStayPrivate) {
  const FileTime time(std::chrono::seconds(1'700'000'000));
  ASSERT_TRUE(SaveFile("secret", Hex("01"), {.owner_only = true}));
  ASSERT_TRUE(SaveFile("secret", Hex("02"), {.modified = time}));
  ASSERT_TRUE(CopyFile("secret", "copy"));

  EXPECT_EQ(StatusOf("copy")->modified, time);
  EXPECT_FALSE(QFile::permissions("copy") & (QFile::ReadGroup | QFile::ReadOther));
}

TEST_F(Files, WritingInPlaceKeepsTheTailUntilItIsCut) {
  EXPECT_FALSE(File::Open("bars"));
  EXPECT_FALSE(File::Open("..\\data"));
  WriteBytes("bars", Hex("01 02 03 04"));
  auto file = File::Open("bars", File::Access::kReadWrite);
  ASSERT_TRUE(file && file->Write(Hex("09")));
  EXPECT_EQ(file->Read<uint16_t>(), 0x0302);
  EXPECT_FALSE(file->Read<uint16_t>());
  ASSERT_TRUE(file->Resize(2));
  EXPECT_EQ(ReadBytes("bars"), Hex("09 02"));
}

}  // namespace
}  // namespace vexa
