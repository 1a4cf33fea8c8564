#include "shell/chrome/frame_hints.h"

#include <QCoreApplication>
#include <QHelpEvent>

#include "ui/window/tool_tip.h"

namespace vexa {
namespace {

constexpr int kMaxHintLength = 63;
constexpr int kDropBelowPointer = 21;
constexpr int kGapAbovePointer = 11;
// A hint that begins with it is for its widget to show.
constexpr QChar kOwnHintMark = u'^';

}  // namespace

FrameHints::FrameHints(QWidget& frame) : frame_(frame), tip_(new EToolTip(&frame)) {
  tip_->Hide();
  qApp->installEventFilter(this);
}

bool FrameHints::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() == QEvent::Leave || event->type() == QEvent::MouseButtonPress) tip_->Hide();
  if (event->type() != QEvent::ToolTip) return false;
  const auto* widget = qobject_cast<QWidget*>(watched);
  if (!widget || widget->window() != &frame_ || widget->toolTip().isEmpty()) return false;
  ShowAppHint(widget->toolTip(), widget->mapTo(&frame_, static_cast<QHelpEvent*>(event)->pos()));
  return true;
}

void FrameHints::ShowAppHint(const QString& hint, QPoint pointer) {
  if (hint.startsWith(kOwnHintMark)) return;
  const QString text = hint.left(kMaxHintLength);
  const QSize size = EToolTip::MeasureText(text);
  int top = pointer.y() + kDropBelowPointer;
  if (top + size.height() > frame_.height()) top = pointer.y() - size.height() - kGapAbovePointer;
  const int left = std::min(pointer.x(), frame_.width() - size.width());
  tip_->ShowAt({std::max(left, 0), std::max(top, 0)}, text);
}

}  // namespace vexa
