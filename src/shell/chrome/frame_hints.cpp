/*
 * Filters the events of the whole application and answers tool tip requests from widgets of one
 * frame with its own tip. The request fixes the widget and the pointer's place, from which
 * ShowAppHint works out text and position, and a later change of the widget's text redraws the tip
 * there.
 */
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
  // A QPointer turns null when its widget dies, so a match with `watched` means that the widget
  // still exists.
  if (event->type() == QEvent::ToolTipChange && watched == hinted_ && tip_->isVisible()) {
    ShowAppHint();
  }
  if (event->type() != QEvent::ToolTip) return false;
  auto* widget = qobject_cast<QWidget*>(watched);
  if (!widget || widget->window() != &frame_ || widget->toolTip().isEmpty()) return false;
  hinted_ = widget;
  pointer_ = widget->mapTo(&frame_, static_cast<QHelpEvent*>(event)->pos());
  ShowAppHint();
  // Consumes the event, so that Qt does not show a tip of its own as well.
  return true;
}

void FrameHints::ShowAppHint() {
  const QString hint = hinted_->toolTip();
  if (hint.startsWith(kOwnHintMark)) return;
  const QString text = hint.left(kMaxHintLength);
  const QSize size = EToolTip::MeasureText(text);
  int top = pointer_.y() + kDropBelowPointer;
  // In a frame 600 high with the pointer at 580, a tip 20 high would end at 621, so it goes above,
  // to 549.
  if (top + size.height() > frame_.height()) top = pointer_.y() - size.height() - kGapAbovePointer;
  const int left = std::min(pointer_.x(), frame_.width() - size.width());
  // The clamp to 0 comes last: a tip wider than the frame keeps its beginning in sight and loses
  // its end.
  tip_->ShowAt({std::max(left, 0), std::max(top, 0)}, text);
}

}  // namespace vexa
