#include "platform/os/process.h"

#include <gtest/gtest.h>

#include <QDir>

#include "platform/os/files/file.h"
#include "support/platform/temp_home.h"

namespace vexa {
namespace {

using namespace std::chrono_literals;

TEST(Process, ArgumentsReachTheProgramUnread) {
  const TempHome home;
  EXPECT_EQ(RunProgram("touch", {"a; touch b"}, 60s), 0);
  EXPECT_TRUE(PathExists("a; touch b"));
  EXPECT_FALSE(PathExists("b"));
}

TEST(Process, FailuresAreToldAndLeaveNoFileOpen) {
  const auto open_files = [] {
    return QDir("/proc/self/fd").entryList(QDir::AllEntries | QDir::System).size();
  };
  EXPECT_EQ(RunProgram("false", {}, 60s), 1);
  const auto before = open_files();
  for (const char* missing : {".\\missing.exe", "missing.exe"}) {
    EXPECT_EQ(RunProgram(missing, {}, 60s), std::nullopt);
    EXPECT_FALSE(StartProgram(missing));
    EXPECT_FALSE(WatchProgram(missing, {}, [] {}));
  }
  EXPECT_EQ(open_files(), before);
}

}  // namespace
}  // namespace vexa
