// Shows how far a long job has come, and lets the user give it up.
#pragma once

#include "ui/layout/dialog.h"

class QProgressBar;

namespace vexa {

class TVXProgressForm : public Dialog {
 public:
  static constexpr int kMaximum = 1000;

  explicit TVXProgressForm(QWidget* owner);

  void ResetProgress();
  void SetProgress(int position);
  // Whether the bar has reached its end since the last reset. Cancelling does not change that.
  bool completed() const { return completed_; }

 private:
  QProgressBar* bar_;
  bool completed_ = false;
};

}  // namespace vexa
