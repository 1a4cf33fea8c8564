#include "shell/startup/startup.h"

#include <QFile>

#include "platform/os/files/file.h"
#include "platform/os/files/folder.h"
#include "support/core/core_home.h"
#include "support/platform/scripted_prompts.h"
#include "support/platform/waiting.h"

namespace vexa {
namespace {

using testing::ElementsAre;

constexpr char kList[] = "cmsupdate\\updatelist.ini";

class StartupTest : public testing::Test {
 protected:
  static void WriteProgram(const Path& path, const Gbk& script) {
    WriteText(path, script);
    ASSERT_TRUE(QFile::setPermissions(path.Resolve(),
                                      QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner));
  }

  CoreHome home_;
  ScriptedPrompts prompts_;
};

TEST_F(StartupTest, AFinishedUpdateIsMovedIntoPlaceUpToTheFirstGapInItsList) {
  WriteText(kList,
            "[Update]\nResult=1\nFile0=vexa\nFile1=lost\nFile2=skin\\a & b.ini\nFile4=late\n");
  for (const char* name : {"vexa", "skin\\a & b.ini", "late"}) {
    WriteText(Path("cmsupdate") / name, "new");
  }
  WriteProgram("vexa", "old");

  EXPECT_EQ(Startup::Prepare(), RunOutcome::kRestart);

  EXPECT_EQ(ReadText("vexa"), "new");
  EXPECT_TRUE(QFile::permissions(Path("vexa").Resolve()).testFlag(QFile::ExeOwner));
  EXPECT_EQ(ReadText("skin\\a & b.ini"), "new");
  EXPECT_FALSE(PathExists("cmsupdate\\vexa"));
  EXPECT_FALSE(PathExists("late"));
  EXPECT_THAT(prompts_.TakeTexts(), ElementsAre());
  EXPECT_EQ(Startup::Prepare(), std::nullopt);
}

TEST_F(StartupTest, AnUpdateNeverReachesOutsideItsFolders) {
  WriteText("cmsupdate.ini", "[Options]\nDstPath=..\\cfg");
  WriteText(kList, "[Update]\nResult=1\nFile0=..\\Server.ini\nFile1=good.ini\n");
  WriteText("Server.ini", "mine");
  WriteText("cmsupdate\\good.ini", "new");

  EXPECT_EQ(Startup::Prepare(), RunOutcome::kRestart);

  EXPECT_EQ(ReadText("Server.ini"), "mine");
  EXPECT_FALSE(PathExists("..\\Server.ini"));
  EXPECT_EQ(ReadText("..\\cfg\\good.ini"), "new");
  EXPECT_THAT(prompts_.TakeTexts(), ElementsAre("以下文件未能升级:\n\n..\\Server.ini"));
}

TEST_F(StartupTest, AnUnfinishedOrEmptyUpdateIsLeftAlone) {
  WriteText("cmsupdate\\vexa", "new");
  for (const char* list : {"[Update]\nResult=0\nFile0=vexa", "[Update]\nResult=1\nFile1=vexa"}) {
    WriteText(kList, list);
    EXPECT_EQ(Startup::Prepare(), std::nullopt) << list;
    EXPECT_TRUE(PathExists(kList));
    EXPECT_FALSE(PathExists("vexa"));
  }
}

TEST_F(StartupTest, AListThatCannotBeRemovedCausesNoEndlessRestarts) {
  WriteText(kList, "[Update]\nResult=1\nFile0=vexa");
  const FileFault fault(1);
  EXPECT_EQ(Startup::Prepare(), std::nullopt);
}

TEST_F(StartupTest, AFolderThatCannotBeWrittenIsFatal) {
  const FileFault fault(1, FileFault::Lasting::kFromThenOn);
  EXPECT_EQ(Startup::Prepare(), RunOutcome::kFailed);
  EXPECT_TRUE(prompts_.TakeTexts().join("").contains("您没有写入安装目录的权限"));
}

TEST_F(StartupTest, ANormalStartRunsTheCompanionAndDropsTheMinuteBars) {
  WriteProgram("l2.exe", "#!/bin/sh\n: > started\n");
  const Path kept = "..\\data\\SHFE\\min5\\010104.mi2";
  const Path dropped = "..\\data\\SHFE\\min1\\010104.M12";
  for (const Path& file : {kept, dropped}) WriteText(file, "bars");

  EXPECT_EQ(Startup::Prepare(), std::nullopt);

  EXPECT_TRUE(PathExists(kept));
  EXPECT_FALSE(PathExists(dropped));
  EXPECT_TRUE(WaitUntil([] { return PathExists("started"); }));
}

}  // namespace
}  // namespace vexa
