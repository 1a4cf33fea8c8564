/*
 * Steps a number within a range by mouse or by the arrow keys of an edit, and keeps the two in
 * line. Clicks, repeats and keys all end in Step, which asks the owner first, then sets the
 * position and reports it. `held_` is the arrow that was pressed and `pointed_` the one under the
 * mouse; the running timer marks the button as held.
 */
#include "ui/controls/buttons/xp_up_down.h"

#include <QKeyEvent>

#include "ui/controls/edits/field_keyboard.h"
#include "ui/style/field_look.h"

namespace vexa {
namespace {

constexpr int kWidth = 16;
constexpr int kFirstRepeatMs = 400;
constexpr int kRepeatMs = 60;

}  // namespace

TXPUpDown::TXPUpDown(QWidget* parent) : QWidget(parent) {
  setMouseTracking(true);
  setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
}

void TXPUpDown::SetAssociate(QLineEdit* edit) {
  edit_ = edit;
  edit->installEventFilter(this);
  connect(edit, &QLineEdit::textChanged, this, &TXPUpDown::ReadEdit);
  // The position goes into the edit, not the other way round: a text that was there before is
  // replaced.
  SetPosition(position_);
}

void TXPUpDown::SetRange(int min, int max) {
  min_ = min;
  // A maximum below the minimum would break the clamping, so 10 to 5 becomes 10 to 10.
  max_ = std::max(min, max);
  if (Clamped(position_) != position_) SetPosition(position_);
}

void TXPUpDown::SetPosition(int position) {
  position_ = Clamped(position);
  // The edit's change comes back through ReadEdit, which reads the same number, so it ends there.
  if (edit_) WriteInField(*edit_, QString::number(position_));
}

void TXPUpDown::Step(SpinDirection direction) {
  if (direction == SpinDirection::kNone) return;
  // In 64 bits, as one step beyond the largest int would overflow before it is clamped.
  const int wanted = Clamped(qint64{position_} + (direction == SpinDirection::kUp ? 1 : -1));
  // A slot may delete this control, and then nothing of it may be touched.
  const QPointer<TXPUpDown> alive(this);
  bool allow = true;
  Q_EMIT OnChangingEx(allow, wanted, direction);
  if (!alive || !allow) return;
  SetPosition(wanted);
  Q_EMIT OnClick(direction);
}

QSize TXPUpDown::sizeHint() const {
  return {kWidth, edit_ ? edit_->sizeHint().height() : kFieldHeight};
}

int TXPUpDown::Clamped(qint64 position) const {
  return static_cast<int>(std::clamp<qint64>(position, min_, max_));
}

void TXPUpDown::ReadEdit(const QString& text) {
  bool is_number = false;
  const qint64 number = text.toLongLong(&is_number);
  // Only the position is clamped, and the text stays as typed: 250 in a range to 100 still reads
  // 250, but counts as 100.
  if (is_number) position_ = Clamped(number);
}

bool TXPUpDown::event(QEvent* event) {
  switch (event->type()) {
    case QEvent::Leave:
      PointAt(SpinDirection::kNone);
      break;
    // After these the release of the button never arrives.
    case QEvent::EnabledChange:
    case QEvent::Hide:
    case QEvent::WindowBlocked:
    case QEvent::WindowDeactivate:
      Release();
      break;
    default:
      break;
  }
  return QWidget::event(event);
}

bool TXPUpDown::eventFilter(QObject*, QEvent* event) {
  if (event->type() != QEvent::KeyPress || !isEnabled()) return false;
  const int key = static_cast<QKeyEvent*>(event)->key();
  if (key != Qt::Key_Up && key != Qt::Key_Down) return false;
  Step(key == Qt::Key_Up ? SpinDirection::kUp : SpinDirection::kDown);
  // Taken from the edit, which would otherwise handle the arrow too.
  return true;
}

void TXPUpDown::paintEvent(QPaintEvent*) {
  Canvas canvas(this);
  PaintUpDown(canvas, size(), LookOfHalf(SpinDirection::kUp), LookOfHalf(SpinDirection::kDown));
}

void TXPUpDown::mousePressEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return event->ignore();
  held_ = pointed_ = HalfAt(event->pos());
  update();
  // Started before the step: if a slot opens a modal dialog, Release finds the timer running and
  // stops it. Started afterwards, it would repeat with no button held.
  repeat_.start(kFirstRepeatMs, this);
  Step(held_);
}

void TXPUpDown::mouseMoveEvent(QMouseEvent* event) {
  // The button was let go where no release reached this control.
  if (!(event->buttons() & Qt::LeftButton)) Release();
  PointAt(HalfAt(event->pos()));
}

void TXPUpDown::mouseReleaseEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return event->ignore();
  Release();
  PointAt(HalfAt(event->pos()));
}

void TXPUpDown::timerEvent(QTimerEvent*) {
  // Replaces the first wait of 400 ms by 60 ms, and again comes before the step, which may stop
  // it.
  repeat_.start(kRepeatMs, this);
  // Off its arrow the timer runs on without stepping, and the steps resume when the mouse comes
  // back.
  if (pointed_ == held_) Step(held_);
}

// The middle row of an odd height belongs to neither half.
SpinDirection TXPUpDown::HalfAt(QPoint point) const {
  if (!rect().contains(point)) return SpinDirection::kNone;
  if (point.y() < height() / 2) return SpinDirection::kUp;
  // Of 21 rows, 0 to 9 are Up and 11 to 20 are Down.
  return point.y() >= height() - height() / 2 ? SpinDirection::kDown : SpinDirection::kNone;
}

Look TXPUpDown::LookOfHalf(SpinDirection half) const {
  if (!isEnabled()) return Look::kDisabled;
  if (half != pointed_) return Look::kNormal;
  return repeat_.isActive() ? Look::kPressed : Look::kHot;
}

void TXPUpDown::PointAt(SpinDirection half) {
  if (std::exchange(pointed_, half) != half) update();
}

void TXPUpDown::Release() {
  if (!repeat_.isActive()) return;
  repeat_.stop();
  update();
}

}  // namespace vexa
