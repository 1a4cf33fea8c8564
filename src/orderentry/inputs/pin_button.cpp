#include "orderentry/inputs/pin_button.h"

#include "ui/layout/make.h"

namespace vexa {
namespace {

constexpr int kPinButtonSide = 21;
constexpr Color kHoldingPin = Rgb(217, 3, 3);
constexpr Color kLoosePin = Rgb(110, 125, 145);
constexpr Color kPinHoverFace = Rgb(226, 235, 246);
constexpr double kLoosePinDegrees = 45;

// Around its middle, point down.
const QPointF kPinOutline[] = {{-3.5, -7.5}, {3.5, -7.5}, {3.5, -6},    {2.3, -5.3},  {2.3, -1.5},
                               {5, 1},       {5, 2.5},    {0.8, 2.5},   {0, 8.5},     {-0.8, 2.5},
                               {-5, 2.5},    {-5, 1},     {-2.3, -1.5}, {-2.3, -5.3}, {-3.5, -6}};

}  // namespace

PinButton::PinButton() {
  Sized(Named("XPButtonLock", this), kPinButtonSide, kPinButtonSide);
  setCheckable(true);
  setFocusPolicy(Qt::NoFocus);
}

void PinButton::paintEvent(QPaintEvent*) {
  Canvas canvas(this);
  if (isChecked() || underMouse()) canvas.RoundBox(rect(), 4, kPinHoverFace, kFieldBorder);

  QPainter& painter = canvas.painter();
  painter.setRenderHint(QPainter::Antialiasing);
  painter.translate(QRectF(rect()).center());
  if (!isChecked()) painter.rotate(kLoosePinDegrees);
  painter.setPen(Qt::NoPen);
  painter.setBrush(ToQColor(isChecked() ? kHoldingPin : kLoosePin));
  painter.drawPolygon(kPinOutline, std::size(kPinOutline));
}

}  // namespace vexa
