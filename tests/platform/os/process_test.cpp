#include "platform/os/process.h"

#include <gtest/gtest.h>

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

TEST(Process, FailuresAreTold) {
  EXPECT_EQ(RunProgram("false", {}, 60s), 1);
  EXPECT_EQ(RunProgram(".\\missing.exe", {}, 60s), std::nullopt);
  EXPECT_FALSE(StartProgram(".\\missing.exe"));
}

}  // namespace
}  // namespace vexa
