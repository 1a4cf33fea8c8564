// One run of the terminal, from the checks before its first window to the end of its event loop.
#pragma once

#include <optional>

namespace vexa {

class Path;

enum class RunOutcome { kEnded, kFailed, kRestart };

// Needs the application object and a TUtilData.
class Startup {
 public:
  [[nodiscard]] static RunOutcome Run();
  // All that comes before the main frame. An outcome means that the run ends here.
  [[nodiscard]] static std::optional<RunOutcome> Prepare();
};

// The one-minute bars never survive a restart.
void DeleteMinuteCacheFiles(const Path& folder);

}  // namespace vexa
