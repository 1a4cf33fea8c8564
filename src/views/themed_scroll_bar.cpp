#include "views/themed_scroll_bar.h"

#include <QPainterPath>
#include <QStyleOptionSlider>

#include "core/settings/theme.h"
#include "platform/gui/paint/canvas.h"

namespace vexa {
namespace {

constexpr int kThumbThickness = 7;
constexpr int kChevronSize = 3;
constexpr double kRestingThumbOpacity = 0.4;
constexpr double kRestingArrowOpacity = 0.8;

void DrawThumb(Canvas& canvas, Rect rect, Qt::Orientation orientation, Color color) {
  if (orientation == Qt::Vertical) {
    rect = rect.Inset((rect.Width() - kThumbThickness) / 2, 0);
  } else {
    rect = rect.Inset(0, (rect.Height() - kThumbThickness) / 2);
  }
  QPainterPath outline;
  outline.addRoundedRect(QRect(rect), kThumbThickness / 2.0, kThumbThickness / 2.0);
  canvas.painter().setRenderHint(QPainter::Antialiasing);
  canvas.painter().fillPath(outline, ToQColor(color));
}

// `toward` is one pixel in the direction in which it points.
void DrawChevron(Canvas& canvas, QPoint center, QPoint toward, Color color) {
  const QPoint tip = center + toward * (kChevronSize / 2);
  const QPoint back = tip - toward * kChevronSize;
  const QPoint aside = toward.transposed() * kChevronSize;
  canvas.Polyline({back - aside, tip, back + aside}, Pen::Smooth(color));
}

}  // namespace

ThemedScrollBar::ThemedScrollBar(Qt::Orientation orientation, QWidget* parent)
    : TScrollBar(orientation, parent) {
  setAttribute(Qt::WA_Hover);
  setAttribute(Qt::WA_OpaquePaintEvent, false);
}

void ThemedScrollBar::paintEvent(QPaintEvent*) {
  QStyleOptionSlider option;
  initStyleOption(&option);
  option.subControls = QStyle::SC_All;
  const auto place = [&](QStyle::SubControl part) -> Rect {
    return style()->subControlRect(QStyle::CC_ScrollBar, &option, part, this);
  };
  Canvas canvas(this);
  const QPoint pointer = mapFromGlobal(QCursor::pos());
  const auto ink = [&](const Rect& part, double resting) {
    canvas.painter().setOpacity(underMouse() && part.Contains(pointer) ? 1 : resting);
    return ThemeColors[ThemeColor::kTableDimText];
  };

  const Rect thumb = place(QStyle::SC_ScrollBarSlider);
  DrawThumb(canvas, thumb, orientation(), ink(thumb, isSliderDown() ? 1 : kRestingThumbOpacity));
  const QPoint forward = orientation() == Qt::Vertical ? QPoint(0, 1) : QPoint(1, 0);
  const Rect back_button = place(QStyle::SC_ScrollBarSubLine);
  const Rect forward_button = place(QStyle::SC_ScrollBarAddLine);
  DrawChevron(canvas, back_button.Center(), -forward, ink(back_button, kRestingArrowOpacity));
  DrawChevron(canvas, forward_button.Center(), forward, ink(forward_button, kRestingArrowOpacity));
}

}  // namespace vexa
