/*
 * Checks that a progress dialog counts as completed only once the bar reaches its maximum: closing
 * it with Escape one step earlier does not count, and a reset clears the state again.
 */
#include "ui/dialogs/progress_dialog.h"

#include <gtest/gtest.h>

#include "support/platform/temp_home.h"
#include "support/ui/user.h"

namespace vexa {
namespace {

TEST(ProgressDialog, OnlyTheEndOfTheBarCompletesIt) {
  TVXProgressForm progress(nullptr);
  ShowActive(progress);
  progress.SetProgress(TVXProgressForm::kMaximum - 1);
  progress.grab().save(ArtifactPath("progress.png"));
  PressKey(Qt::Key_Escape);
  EXPECT_FALSE(progress.isVisible());
  EXPECT_FALSE(progress.completed());

  progress.SetProgress(TVXProgressForm::kMaximum);
  EXPECT_TRUE(progress.completed());
  progress.ResetProgress();
  EXPECT_FALSE(progress.completed());
}

}  // namespace
}  // namespace vexa
