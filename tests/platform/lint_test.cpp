#include <gtest/gtest.h>

#include "platform/os/files/folder.h"
#include "platform/os/process.h"
#include "support/platform/temp_home.h"

namespace vexa {
namespace {

TEST(Lint, RefusesIncludesThatBreakTheLayers) {
  const struct {
    const char* file;
    const char* include;
    int exit_code;
  } kCases[] = {
      {"src/net/a.h", "\"core/b.h\"", 0},
      {"src/core/a.h", "\"net/b.h\"", 1},
      {"src/core/a.h", "<net/b.h>", 1},
      {"src/core/a.h", "\"../net/b.h\"", 1},
      {"src/platform/os/a.h", "<unistd.h>", 0},
      {"src/core/a.h", "<unistd.h>", 1},
      {"src/shell/menus/a.h", "\"shell/frame/b.h\"", 0},
      {"src/shell/frame/a.h", "\"shell/menus/b.h\"", 1},
      {"src/shell/tools/a.h", "<map>", 1},
      {"src/shell/a.h", "<map>", 1},
      {"src/shell/main.cpp", "\"shell/menus/b.h\"", 0},
  };
  const Path lint = ProgramFile().Folder() / "../../../scripts/lint";
  for (const auto& [file, include, exit_code] : kCases) {
    const TempHome home;
    WriteText("src/CMakeLists.txt",
              "vexa_module(platform/os)\nvexa_module(core)\nvexa_module(net)\nvexa_module(shell)");
    WriteText("src/shell/folders.txt", "frame\nmenus");
    WriteText(file, "#include " + Gbk(include));
    EXPECT_EQ(RunProgram(lint, {"--includes", "--root", "."}, std::chrono::minutes(1)), exit_code)
        << file << " includes " << include;
  }
}

}  // namespace
}  // namespace vexa
