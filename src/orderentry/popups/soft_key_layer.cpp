#include "orderentry/popups/soft_key_layer.h"

#include <algorithm>

#include <QApplication>
#include <QKeyEvent>
#include <QRandomGenerator>

#include "platform/gui/window_manager.h"
#include "ui/layout/make.h"

namespace vexa {
namespace {

constexpr int kKeysAcross = 3;
constexpr QSize kKeypadSize(102, 104);
constexpr QSize kKeyPitch(34, 26);
constexpr int kDigitKeyWidth = 33;
constexpr int kBackspaceKeyWidth = 67;
constexpr int kKeyHeight = 25;

constexpr QSize kKeyIconSize(22, 20);
constexpr Color kKeyIconInk = Rgb(70, 100, 140);

}  // namespace

TSoftKeyLayer::TSoftKeyLayer(QWidget* owner)
    : QWidget(owner, Qt::Tool | Qt::FramelessWindowHint | Qt::WindowStaysOnTopHint) {
  KeepBesideOthers(*this);
  Named("SoftKeyLayer", this);
  setWindowTitle("软键盘");
  setFixedSize(kKeypadSize);
  for (size_t place = 0; place < kDigitCount; ++place) {
    TXPButton* key = AddKey("XPButton" + QByteArray::number(place), place, kDigitKeyWidth);
    connect(key, &TXPButton::clicked, this, [this, key] { Type(key->text()); });
    digits_[place] = key;
  }
  TXPButton* backspace = AddKey("XPButtonBackspace", kDigitCount, kBackspaceKeyWidth);
  backspace->setText("←退格");
  connect(backspace, &TXPButton::clicked, this, [this] { Type({}); });
}

TXPButton* TSoftKeyLayer::AddKey(const char* name, size_t place, int width) {
  TXPButton* key = Named(name, new TXPButton(this));
  key->setGeometry(1 + place % kKeysAcross * kKeyPitch.width(),
                   1 + place / kKeysAcross * kKeyPitch.height(), width, kKeyHeight);
  return key;
}

void TSoftKeyLayer::ShowFor(QLineEdit& target, const QWidget& anchor) {
  Shuffle();
  target_ = &target;
  target.setFocus();  // Where the keyboard returns to.
  const QPoint corner = anchor.mapToGlobal(QPoint());
  move(corner.x(), std::max(corner.y() + anchor.height() / 2 - height() / 2, 0));
  digits_[1]->setFocus();
  show();
  raise();
}

void TSoftKeyLayer::Shuffle() {
  auto keys = digits_;
  std::shuffle(keys.begin(), keys.end(), *QRandomGenerator::system());
  for (size_t digit = 0; digit < kDigitCount; ++digit) keys[digit]->setText(QString::number(digit));
}

// As a key would, so that the field's limit holds. No digit is the backspace.
void TSoftKeyLayer::Type(const QString& digit) {
  if (!target_) return;
  target_->end(false);
  digit.isEmpty() ? target_->backspace() : target_->insert(digit);
}

bool TSoftKeyLayer::eventFilter(QObject* watched, QEvent* event) {
  if (!target_ || IsEndedBy(*watched, *event)) hide();
  return false;
}

bool TSoftKeyLayer::IsEndedBy(const QObject& watched, const QEvent& event) const {
  const auto* widget = qobject_cast<const QWidget*>(&watched);
  if (!widget || widget->window() == this) return false;
  switch (event.type()) {
    case QEvent::MouseButtonPress:
    case QEvent::FocusIn:
      return widget != target_;
    case QEvent::Hide:
      return widget == target_;
    case QEvent::Move:
      return widget == target_->window();
    default:
      return false;
  }
}

void TSoftKeyLayer::showEvent(QShowEvent*) { qApp->installEventFilter(this); }

void TSoftKeyLayer::hideEvent(QHideEvent*) { qApp->removeEventFilter(this); }

void TSoftKeyLayer::keyPressEvent(QKeyEvent* event) {
  if (event->matches(QKeySequence::Cancel)) hide();
}

SoftKeyIcon::SoftKeyIcon(QWidget* parent) : QAbstractButton(parent) {
  setFixedSize(kKeyIconSize);
  setFocusPolicy(Qt::NoFocus);
  setCursor(Qt::PointingHandCursor);
}

void SoftKeyIcon::paintEvent(QPaintEvent*) {
  Canvas canvas(this);
  const Color ink = isEnabled() ? kKeyIconInk : kDisabledText;
  const Rect body = Rect(rect()).Inset(1, 3);
  canvas.RoundBox(body, 3, Color::kWhite, ink);
  const Rect keys = body.Inset(3);
  for (int x = keys.left; x < keys.right; x += 3) {
    for (const int y : {keys.top, keys.top + 3}) canvas.Fill({x, y, x + 2, y + 2}, ink);
  }
  canvas.Fill({keys.left + 3, keys.bottom - 2, keys.right - 3, keys.bottom}, ink);
}

}  // namespace vexa
