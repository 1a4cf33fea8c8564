/*
 * Paints a page button in one of two shapes, chosen by its proportions alone: higher than wide
 * makes an upright tab with its text running down, anything else a flat caption. A press is first
 * sorted into arrow or body, so that whoever handles the click can ask ArrowWasPressed. The
 * current mark is set from outside and, like the pointer resting on the button, gives it the hot
 * colors.
 */
#include "shell/chrome/page_button.h"

#include <algorithm>

#include <QMouseEvent>

#include "platform/gui/paint/canvas.h"
#include "ui/skin/skin.h"

namespace vexa {
namespace {

// How much of the button's far end answers as its arrow.
constexpr int kFlatArrowZone = 18;
constexpr int kUprightArrowZone = 24;
constexpr int kArrowDepth = 4;
constexpr int kArrowMargin = 6;

// An upright tab keeps off the bar's outer edge, and its lower edge slants.
constexpr int kTabLeft = 2;
constexpr int kTabCorner = 2;
constexpr int kTabSlant = 11;

// Space kept free above and below the text of an upright tab.
struct TextMargins {
  int top;
  int bottom;
};
constexpr TextMargins kPlainColumn{14, 11};
constexpr TextMargins kArrowColumn{10, 15};
// The upper margin gives way to the text where the button is short.
constexpr int kLeastTopMargin = 3;

// Fills the whole shape without a visible border, then outlines only the top, the left and the
// slant. The right side stays open, without a line between the tab and what lies beyond it.
void DrawTab(Canvas& canvas, const Rect& rect, Color fill, Color outline) {
  const QPoint slant_start(kTabLeft, rect.bottom - kTabSlant);
  const QPoint slant_end(rect.right, rect.bottom);
  const std::initializer_list<QPoint> edge = {
      {rect.right, 0}, {kTabLeft + kTabCorner, 0}, {kTabLeft, kTabCorner}, slant_start};
  std::vector<QPoint> shape(edge);
  shape.push_back(slant_end);
  canvas.Polygon(shape, fill, fill);
  canvas.Polyline(edge, outline);
  canvas.Line(slant_start, slant_end, Pen::Smooth(outline));
}

// Character by character, and only whole lines. Returns where the text ends below.
int DrawWrappedText(Canvas& canvas, const QString& text, const Rect& rect, Color color) {
  QPoint at = rect.TopLeft();
  for (const QChar& character : text) {
    const QStringView glyph(&character, 1);
    const int width = canvas.TextWidth(glyph);
    // The first character of a line is drawn even if it is wider than the column; otherwise a
    // narrow column would wrap forever without drawing.
    if (at.x() > rect.left && at.x() + width > rect.right) {
      // The next line would reach from one to two text heights below `at`, so it must fit whole.
      // With a height of 14, a line at 40 is followed by another only if the bottom is at 68 or
      // lower.
      if (at.y() + 2 * canvas.TextHeight() > rect.bottom) break;
      at = {rect.left, at.y() + canvas.TextHeight()};
    }
    canvas.Text(at, glyph, color);
    at.rx() += width;
  }
  return at.y() + canvas.TextHeight();
}

// `base` is the middle of its longest line.
void DrawArrow(Canvas& canvas, QPoint base, Qt::ArrowType direction, Color color) {
  // Draws one line per step, each shorter by a pixel at both ends: with a depth of 4 the lengths
  // are 7, 5, 3 and 1.
  for (int step = 0; step < kArrowDepth; ++step) {
    const int reach = kArrowDepth - 1 - step;
    const Rect line = direction == Qt::DownArrow ? Rect(-reach, step, reach + 1, step + 1)
                                                 : Rect(step, -reach, step + 1, reach + 1);
    canvas.Fill(line.Moved(base.x(), base.y()), color);
  }
}

}  // namespace

PageButton::PageButton(QWidget* parent, Kind kind) : QAbstractButton(parent), kind_(kind) {
  setFocusPolicy(Qt::NoFocus);
  // Makes Qt repaint the button when the pointer enters or leaves, on which the hot look depends.
  setAttribute(Qt::WA_Hover);
}

void PageButton::SetCurrent(bool current) {
  if (std::exchange(current_, current) != current) update();
}

void PageButton::mousePressEvent(QMouseEvent* event) {
  // Recorded before the base class handles the press, so that it is settled by the time the click
  // is reported. The zone is measured on plain buttons too.
  arrow_pressed_ = IsUpright() ? event->pos().y() >= height() - kUprightArrowZone
                               : event->pos().x() >= width() - kFlatArrowZone;
  QAbstractButton::mousePressEvent(event);
}

void PageButton::paintEvent(QPaintEvent*) {
  const SkinColors& colors = CurrentSkin().colors;
  const bool hot = current_ || underMouse();
  const Color text_color = hot ? colors.page_bar_hot_text : colors.page_bar_text;
  Canvas canvas(this);
  IsUpright() ? PaintUpright(canvas, hot, text_color) : PaintFlat(canvas, hot, text_color);
}

void PageButton::PaintUpright(Canvas& canvas, bool hot, Color text_color) const {
  const SkinColors& colors = CurrentSkin().colors;
  DrawTab(canvas, rect(), hot ? colors.page_bar_selected_bottom : colors.page_bar_normal_top,
          colors.ctrl_border);

  const TextMargins margins = kind_ == Kind::kWithArrow ? kArrowColumn : kPlainColumn;
  // One full-width character sets the column's width, so that Chinese text falls one character to
  // a line while narrower letters may share one.
  const int column_width = canvas.TextWidth(u"沪");
  const int left = (width() - column_width) / 2 + kTabLeft;
  const int bottom = height() - margins.bottom;
  const int text_height = static_cast<int>(text().size()) * canvas.TextHeight();
  // Takes each character as a line of its own. In a plain tab 82 high the bottom is 71; with a
  // text height of 14, four characters would start at 15 and are held to 14, while five would
  // start at 1 and are held to 3.
  const int top = std::clamp(bottom - text_height, kLeastTopMargin, margins.top);
  const Rect column(left, top, left + column_width, bottom);
  const int text_end = DrawWrappedText(canvas, text(), column, text_color);
  if (kind_ == Kind::kWithArrow) {
    // The arrow follows the text but goes no lower than the start of the slant, however long the
    // text.
    const int y = std::min(text_end + kArrowMargin, height() - kTabSlant);
    DrawArrow(canvas, {column.Center().x() - kArrowDepth / 2, y}, Qt::RightArrow, text_color);
  }
}

void PageButton::PaintFlat(Canvas& canvas, bool hot, Color text_color) const {
  const SkinColors& colors = CurrentSkin().colors;
  // Otherwise nothing is filled, and the gradient of the bar behind shows through.
  if (hot) {
    canvas.VerticalGradient(rect(), colors.page_bar_selected_top, colors.page_bar_selected_bottom);
  }
  Rect caption = rect();
  if (kind_ == Kind::kWithArrow) {
    // The caption gives up 10 pixels at the right, so that centering and ellipsis reckon with the
    // arrow.
    caption.right -= kArrowMargin + kArrowDepth;
    DrawArrow(canvas, {caption.right + 1, (height() - kArrowDepth) / 2}, Qt::DownArrow, text_color);
  }
  canvas.Text(caption, text(), text_color, kTextCenter | kTextEllipsis);
}

}  // namespace vexa
