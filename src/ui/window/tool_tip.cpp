/*
 * Draws lines of text in a framed box inside a parent widget. Measuring and showing share LinesOf
 * and SizeFor, so a caller can place a tip by MeasureText before ShowAt gives it that very size.
 */
#include "ui/window/tool_tip.h"

#include <algorithm>

#include "platform/gui/paint/canvas.h"
#include "platform/os/gbk.h"

namespace vexa {
namespace {

constexpr std::size_t kLongestText = 1023;
constexpr Color kPaper = Rgb(255, 255, 231);
constexpr QPoint kTextOrigin(3, 3);
constexpr QSize kPadding(5, 5);

QStringList LinesOf(const QString& text) {
  QStringList lines = Gbk(text).view().Left(kLongestText).ToQString().split(QStringLiteral("\r\n"));
  // A closing line break adds no line, and an empty text leaves none at all.
  if (lines.back().isEmpty()) lines.removeLast();
  return lines;
}

QSize SizeFor(const QStringList& lines) {
  if (lines.isEmpty()) return {0, 0};
  const Font font;
  int width = font.Width(" ");
  for (const QString& line : lines) width = std::max(width, font.Width(line));
  return QSize(width, static_cast<int>(lines.size()) * font.Height()) + kPadding;
}

}  // namespace

EToolTip::EToolTip(QWidget* parent) : EWnd(parent) {
  // Without tracking, moves with no button down would not arrive to hide the tip.
  setMouseTracking(true);
  hide();
}

QSize EToolTip::MeasureText(const QString& text) { return SizeFor(LinesOf(text)); }

void EToolTip::ShowAt(QPoint point, const QString& text, QWidget* parent) {
  if (text.isEmpty()) return Hide();
  // QWidget::setParent hides the widget, so show() has to come later.
  if (parent != nullptr && parent != parentWidget()) setParent(parent);
  lines_ = LinesOf(text);
  setGeometry({point, SizeFor(lines_)});
  raise();
  show();
  Refresh();
}

void EToolTip::paintEvent(QPaintEvent*) {
  Canvas canvas(this);
  canvas.Box(rect(), kPaper, Color::kBlack);
  QPoint at = kTextOrigin;
  for (const QString& line : lines_) {
    canvas.Text(at, line, Color::kBlack);
    at.ry() += canvas.TextHeight();
  }
}

}  // namespace vexa
