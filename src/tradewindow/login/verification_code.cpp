/*
 * Draws a random code as tilted, coloured digits on a button that picks new ones when clicked.
 * Renew fills the code and the looks together, index by index, and painting only reads them, so a
 * repaint shows the same picture. Until the first Renew the code is empty and only the white
 * ground is drawn.
 */
#include "tradewindow/login/verification_code.h"

#include <QRandomGenerator>

#include "platform/gui/paint/canvas.h"

namespace vexa {
namespace {

// Its 1 has a foot, without which a turned 7 could not be told from it.
constexpr char16_t kCodeFace[] = u"DejaVu Sans";
constexpr QSize kCodeDigitCell(20, 26);
constexpr int kCodeDigitHeight = 22;
constexpr double kSteepestCodeDigit = 30;
constexpr int kBrightestCodeInk = 0x80;

}  // namespace

VerificationCode::VerificationCode() {
  setObjectName("PanelVerify");
  setFocusPolicy(Qt::NoFocus);
  setCursor(Qt::PointingHandCursor);
  setFixedSize(kDigits * kCodeDigitCell.width(), kCodeDigitCell.height());
  connect(this, &QAbstractButton::clicked, this, &VerificationCode::Renew);
}

void VerificationCode::Renew() {
  QRandomGenerator& random = *QRandomGenerator::system();
  // Each channel stays within 0 to 127, dark enough to read on white.
  const auto dark = [&] { return random.bounded(kBrightestCodeInk); };
  code_.clear();
  for (DigitLook& look : looks_) {
    code_.append(QString::number(random.bounded(10)));
    look = {Rgb(dark(), dark(), dark()), random.bounded(kSteepestCodeDigit)};
  }
  update();
}

void VerificationCode::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  painter.fillRect(rect(), Qt::white);
  painter.setFont(Font(kCodeFace, -kCodeDigitHeight).ToQFont());
  // The cell is centred on the origin, from (-10, -13), so each digit turns about its own middle.
  // For i = 2 the shift is (40 + 10, 0 + 13), the centre of the third cell.
  const QRectF cell(QPointF(kCodeDigitCell.width(), kCodeDigitCell.height()) / -2, kCodeDigitCell);
  for (int i = 0; i < code_.size(); ++i) {
    // Without this, the shifts and turns of earlier digits would add up.
    painter.resetTransform();
    painter.translate(QPointF(i * cell.width(), 0) - cell.topLeft());
    painter.rotate(-looks_[i].degrees);
    painter.setPen(ToQColor(looks_[i].color));
    painter.drawText(cell, Qt::AlignCenter | Qt::TextDontClip, code_[i]);
  }
}

}  // namespace vexa
