#include "orderentry/popups/hover_layer.h"

#include <QApplication>
#include <QMouseEvent>

#include "platform/gui/paint/rect.h"

namespace vexa {
namespace {

// For a hand that cuts the corner on its way from the input to the layer.
constexpr int kHoverSlack = 3;

bool IsNear(const QWidget& widget, QPoint global) {
  return Rect(widget.rect()).Inset(-kHoverSlack).Contains(widget.mapFromGlobal(global));
}

int AlignedLeft(const Rect& control, int width, Qt::Alignment align) {
  if (align & Qt::AlignLeft) return control.left;
  if (align & Qt::AlignRight) return control.right - width;
  return control.left + (control.Width() - width) / 2;
}

}  // namespace

HoverLayer::HoverLayer(QWidget& owner) : QWidget(&owner) {
  hide();
  setAutoFillBackground(true);
  setAttribute(Qt::WA_NoMousePropagation);
  connect(&owner, &QObject::destroyed, this, &QObject::deleteLater);
}

void HoverLayer::ShowAt(QWidget& control, Qt::Alignment align, bool above) {
  QWidget* ground = control.window();
  control_ = &control;
  if (parentWidget() != ground) setParent(ground);

  const Rect against(control.mapTo(ground, QPoint()), control.size());
  const bool fits_above = against.top >= height();
  const bool fits_below = against.bottom + height() <= ground->height();
  const int top = fits_above && (above || !fits_below) ? against.top - height() : against.bottom;
  const int left = AlignedLeft(against, width(), align);
  move(std::max(std::min(left, ground->width() - width()), 0),
       std::max(std::min(top, ground->height() - height()), 0));
  raise();
  show();
}

const QWidget* HoverLayer::StandsFor(const QWidget* widget) {
  for (const QWidget* part = widget; part; part = part->parentWidget()) {
    if (const auto* layer = qobject_cast<const HoverLayer*>(part)) return layer->control_;
  }
  return widget;
}

bool HoverLayer::eventFilter(QObject* watched, QEvent* event) {
  if (!control_ || IsEndedBy(*watched, *event)) hide();
  return false;
}

bool HoverLayer::IsEndedBy(const QObject& watched, const QEvent& event) const {
  switch (event.type()) {
    case QEvent::MouseMove:
    case QEvent::MouseButtonPress: {
      const QPoint at = static_cast<const QMouseEvent&>(event).globalPosition().toPoint();
      return !IsNear(*this, at) && !IsNear(*control_, at);
    }
    case QEvent::KeyPress:
    case QEvent::Wheel:  // He sets the number in the field itself.
      return true;
    case QEvent::Hide:
    case QEvent::EnabledChange:
      return &watched == control_;
    case QEvent::Move:
    case QEvent::WindowDeactivate:
      return &watched == parent();
    default:
      return false;
  }
}

void HoverLayer::showEvent(QShowEvent*) { qApp->installEventFilter(this); }

void HoverLayer::hideEvent(QHideEvent*) {
  qApp->removeEventFilter(this);
  hide();  // Also when it was the window that went, so that it does not come back with it.
}

}  // namespace vexa
