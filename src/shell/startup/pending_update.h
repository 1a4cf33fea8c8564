// The update that the updater has left in .\cmsupdate for the next start.
#pragma once

namespace vexa {

enum class UpdateOutcome {
  kNothingPending,
  // The program is to start again, as it may have been replaced itself.
  kApplied,
  // The list cannot be removed, so nothing was moved: every start would end in a restart.
  kStuck,
};

// Moves the listed files into place, and tells the user of those that stay behind.
[[nodiscard]] UpdateOutcome ApplyPendingUpdate();

}  // namespace vexa
