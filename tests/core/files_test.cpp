/*
 * Tests opening files and making or deleting folder trees in a temporary home, with backslashes in
 * the paths.
 */
#include "core/files.h"

#include <gmock/gmock.h>

#include "platform/os/files/folder.h"
#include "support/platform/temp_home.h"

namespace vexa {
namespace {

TEST(Files, NoModeTruncates) {
  const TempHome home;
  const std::pair<const char*, const char*> cases[] = {
      {"wb", "XY345"}, {"r+", "XY345"}, {"A", "12345XY"}, {"rb+", "12345"}};
  for (const auto& [mode, content] : cases) {
    WriteText("file", "12345");
    // The temporary file closes at the end of this statement, before the content is read. The
    // result is ignored because "rb+" does not write, unlike "r+".
    std::ignore = FileOpen("file", mode).value().Write(ByteView("XY", 2));
    EXPECT_EQ(ReadText("file"), content) << mode;
  }
  EXPECT_FALSE(FileOpen("missing", "rb"));
  EXPECT_FALSE(FileOpen("", "wb"));
}

TEST(Files, FoldersComeAndGoAsWholeTreesAndFailuresAreReported) {
  const TempHome home;
  ASSERT_TRUE(MakeDirs("..\\data\\x\\y"));
  ASSERT_TRUE(WritePrivateProfileInt("Order", 3, "cu", "..\\data\\x\\y\\a.ini"));
  EXPECT_EQ(ReadText("../data/x/y/a.ini"), "[Order]\r\n3=cu\r\n");
  // A file cannot serve as a parent folder, and a path of 1020 characters is too long.
  EXPECT_FALSE(MakeDirs("..\\data\\x\\y\\a.ini\\z"));
  EXPECT_FALSE(MakeDirs(QString("long\\").repeated(204)));

  EXPECT_TRUE(DeleteDirTree("..\\data\\x"));
  EXPECT_THAT(ListFolder("..\\data"), testing::IsEmpty());
  EXPECT_FALSE(DeleteDirTree("..\\data\\x"));
}

}  // namespace
}  // namespace vexa
