/*
 * Shows a bar from 0 to kMaximum and remembers in completed_ that the end was reached, even if the
 * position later falls back.
 */
#include "ui/dialogs/progress_dialog.h"

#include <QProgressBar>

namespace vexa {
namespace {

constexpr QSize kProgressSize{412, 75};

}  // namespace

TVXProgressForm::TVXProgressForm(QWidget* owner)
    : Dialog(owner, "VXProgressForm", u"当前进度"), bar_(Make<QProgressBar>("ProgressBar1")) {
  // No close hint is given, so the title bar has no close button.
  setWindowFlags(Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint |
                 Qt::WindowStaysOnTopHint);
  bar_->setRange(0, kMaximum);
  bar_->setTextVisible(false);
  ResetProgress();
  SetLayout(Column({bar_, Row({Stretch(), MakeCancelButton("XPButton1"), Stretch()})}),
            kProgressSize);
}

void TVXProgressForm::ResetProgress() {
  bar_->setValue(0);
  completed_ = false;
}

void TVXProgressForm::SetProgress(int position) {
  // The bar is clamped but the test below takes the raw value: 1200 shows as 1000 and completes.
  bar_->setValue(std::clamp(position, 0, kMaximum));
  if (position >= kMaximum) completed_ = true;
}

}  // namespace vexa
