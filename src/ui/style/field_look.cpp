/*
 * Draws the parts of fields, lists and scroll bars on a canvas, choosing colours by look in
 * PaintOf. Arrows come from small pixel patterns that PaintGlyph turns to the wanted direction,
 * and scroll buttons and thumbs share one box, PaintScrollKey. Nothing is kept between calls. Each
 * part paints its box before the arrow or grip, which would be covered otherwise; a scroll bar's
 * track likewise goes before its buttons and thumb.
 */
#include "ui/style/field_look.h"

namespace vexa {
namespace {

constexpr int kHeaderTextInset = 6;
constexpr Color kScrollTrack = Rgb(247, 247, 244);

struct Paint {
  Color face;
  Color edge;
  Color arrow;
};

constexpr Paint PaintOf(Look look) {
  constexpr Color kArrow = Rgb(77, 97, 133);
  switch (look) {
    case Look::kHot:
      return {Rgb(221, 239, 253), Rgb(152, 177, 228), kArrow};
    case Look::kPressed:
      return {Rgb(138, 165, 244), Rgb(133, 146, 217), kArrow};
    case Look::kDisabled:
      return {Rgb(236, 236, 232), Rgb(216, 216, 208), Rgb(191, 191, 184)};
    default:
      return {Rgb(183, 207, 251), Rgb(152, 177, 228), kArrow};
  }
}

// An arrow that points down, as rows of pixels; the last row holds the tip.
using Glyph = std::span<const std::string_view>;

constexpr std::string_view kChevron[] = {
    " #     # ",  //
    "###   ###",  //
    " ### ### ",  //
    "  #####  ",  //
    "   ###   ",  //
    "    #    ",
};
constexpr std::string_view kSmallArrow[] = {
    "### ###",  //
    " ##### ",  //
    "  ###  ",  //
    "   #   ",
};

QPoint Heading(Qt::ArrowType arrow) {
  switch (arrow) {
    case Qt::UpArrow:
      return {0, -1};
    case Qt::LeftArrow:
      return {-1, 0};
    case Qt::RightArrow:
      return {1, 0};
    default:
      return {0, 1};
  }
}

void PaintGlyph(Canvas& canvas, Glyph glyph, QPoint tip, Qt::ArrowType arrow, Color color) {
  const QPoint heading = Heading(arrow);
  // Starts behind the tip and works towards it. For the chevron's six rows with the tip at (10,
  // 20) pointing down, the first row is at y 15 and spans x 6 to 14.
  QPoint axis = tip - heading * (static_cast<int>(glyph.size()) - 1);
  for (const std::string_view row : glyph) {
    const int width = static_cast<int>(row.size());
    for (int i = 0; i < width; ++i) {
      // The transposed heading is the direction across the arrow. It may run mirrored, as it does
      // for up, which symmetrical patterns do not show.
      if (row[i] == '#') canvas.Pixel(axis + heading.transposed() * (i - width / 2), color);
    }
    axis += heading;
  }
}

// A box with its corner pixels left out.
void PaintScrollKey(Canvas& canvas, const Rect& rect, Look look) {
  const Paint paint = PaintOf(look);
  // The two fills cross, so the corner pixels and the outermost pixel all round keep what was
  // there before, the track on a scroll bar.
  canvas.Fill(rect.Inset(2, 1), paint.edge);
  canvas.Fill(rect.Inset(1, 2), paint.edge);
  canvas.Fill(rect.Inset(2), paint.face);
}

}  // namespace

void PaintXPBorder(Canvas& canvas, const Rect& rect) { canvas.Frame(rect, kFieldBorder); }

void PaintDropButton(Canvas& canvas, const Rect& rect, Look look) {
  const Paint paint = PaintOf(look);
  canvas.Fill(rect, paint.face);
  canvas.Line(rect.left, rect.top, rect.left, rect.bottom, kFieldBorder);
  const QPoint center(rect.left + (rect.Width() - 1) / 2, rect.top + rect.Height() / 2);
  PaintGlyph(canvas, kChevron, center + QPoint(0, 3), Qt::DownArrow, paint.arrow);
}

void PaintUpDown(Canvas& canvas, QSize size, Look upper, Look lower) {
  const int right = size.width() - 1;
  const int bottom = size.height() - 1;
  // Whether the control as a whole looks disabled is taken from the upper look; the lower one
  // decides just how its own half is lit.
  const Paint rest = PaintOf(upper == Look::kDisabled ? upper : Look::kNormal);
  canvas.Fill({{}, size}, rest.face);
  canvas.Polyline({{0, 0}, {right, 0}, {right, bottom}, {-1, bottom}}, kFieldBorder);

  const auto light = [&](const Rect& half, Look look) {
    if (look != Look::kHot && look != Look::kPressed) return;
    canvas.Box(half, PaintOf(look).face, PaintOf(look).edge);
  };
  // Rounded up: at a height of 21 the halves reach 11 rows in from either end and share row 10,
  // where the lower one is painted last.
  const int half_height = (size.height() + 1) / 2;
  light({0, 1, right, half_height}, upper);
  light({0, size.height() - half_height, right, bottom}, lower);

  // At a height of 20 the tips are at rows 4 and 15, the same distance from either end.
  const int tip_inset = size.height() / 4 - 1;
  PaintGlyph(canvas, kSmallArrow, {right / 2, tip_inset}, Qt::UpArrow, rest.arrow);
  PaintGlyph(canvas, kSmallArrow, {right / 2, bottom - tip_inset}, Qt::DownArrow, rest.arrow);
}

void PaintHeaderSection(Canvas& canvas, const Rect& rect, bool first) {
  canvas.Fill(rect, Color::kWhite);
  canvas.Line(rect.left, rect.bottom - 1, rect.right, rect.bottom - 1, kFieldBorder);
  if (!first) canvas.Line(rect.left, rect.top, rect.left, rect.bottom, kFieldBorder);
}

void PaintHeaderText(Canvas& canvas, const Rect& rect, const QString& text, Color color,
                     Qt::Alignment alignment) {
  int flags = kTextVCenter | kTextEllipsis;
  if (alignment & Qt::AlignHCenter) flags |= kTextHCenter;
  if (alignment & Qt::AlignRight) flags |= kTextRight;
  canvas.Text(rect.Inset(kHeaderTextInset, 0), text, color, flags);
}

void PaintScrollTrack(Canvas& canvas, const Rect& rect) { canvas.Fill(rect, kScrollTrack); }

void PaintScrollButton(Canvas& canvas, const Rect& rect, Qt::ArrowType arrow, Look look) {
  PaintScrollKey(canvas, rect, look);
  const QPoint center = QRect(rect).center();
  PaintGlyph(canvas, kChevron, center + Heading(arrow) * 3, arrow, PaintOf(look).arrow);
}

void PaintScrollThumb(Canvas& canvas, const Rect& rect, Qt::Orientation orientation, Look look) {
  constexpr int kGripReach = 3;
  PaintScrollKey(canvas, rect, look);
  const bool upright = orientation == Qt::Vertical;
  // The grip takes eight pixels along the thumb, so one shorter than 15 goes without it.
  if ((upright ? rect.Height() : rect.Width()) < 5 * kGripReach) return;
  const QPoint along = upright ? QPoint(0, 1) : QPoint(1, 0);
  const QPoint across = along.transposed();
  // Four ridges at -3, -1, 1 and 3, each a light line with a dark one beside it; the step of 2
  // leaves no gap between the pairs.
  for (int offset = -kGripReach; offset <= kGripReach; offset += 2) {
    const QPoint middle = QRect(rect).center() + along * offset;
    const QPoint from = middle - across * kGripReach;
    const QPoint to = middle + across * (kGripReach + 1);
    canvas.Line(from, to, Rgb(238, 244, 254));
    canvas.Line(from + along, to + along, Rgb(140, 176, 248));
  }
}

void PaintExpander(Canvas& canvas, QPoint center, bool open) {
  // An odd size of 9 gives the box a middle pixel, where the two strokes cross.
  canvas.Box({center - QPoint(4, 4), QSize(9, 9)}, Color::kWhite, kFieldBorder);
  canvas.Fill({center - QPoint(2, 0), QSize(5, 1)}, Color::kBlack);
  if (!open) canvas.Fill({center - QPoint(0, 2), QSize(1, 5)}, Color::kBlack);
}

}  // namespace vexa
