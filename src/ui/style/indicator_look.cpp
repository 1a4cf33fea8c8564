/*
 * Draws check boxes and radio buttons with their marks and captions, pixel by pixel from colour
 * tables. PaintCheckBox and PaintRadio first draw the outline, then, unless disabled, a face
 * shaded for the look, and last the mark, which lies on top. Positions are counted from the
 * indicator's top left corner, with the face in columns and rows 1 to 11 inside the outline. The
 * captions are separate calls and take the size of the whole control.
 */
#include "ui/style/indicator_look.h"

#include <array>

#include <QImage>

#include "ui/style/smooth_line.h"

namespace vexa {
namespace {

constexpr Color kOutline = Rgb(28, 81, 128);
constexpr Color kDisabledOutline = Rgb(202, 200, 187);
constexpr Color kCheckMark = Rgb(33, 161, 33);
constexpr Color kHotBoxCenter = Rgb(231, 231, 227);
constexpr Color kHotDiscCenter = Rgb(241, 239, 223);
// The focus frame of a radio button starts here, and a radio button no wider than this gets no
// caption.
constexpr int kCaptionFrameLeft = 17;
constexpr int kRadius = kIndicatorSize / 2;

// Boxes and discs are shaded along their diagonals, from the top left to the bottom right.
using Diagonals = std::array<Color, 21>;

constexpr Diagonals kNormalShades = {Rgb(220, 220, 215), Rgb(220, 220, 215), Rgb(220, 220, 215),
                                     Rgb(222, 222, 217), Rgb(224, 224, 219), Rgb(226, 226, 222),
                                     Rgb(229, 229, 226), Rgb(232, 232, 229), Rgb(236, 236, 233),
                                     Rgb(239, 239, 236), Rgb(241, 241, 239), Rgb(243, 243, 241),
                                     Rgb(245, 245, 244), Rgb(247, 247, 246), Rgb(249, 249, 248),
                                     Rgb(251, 251, 250), Rgb(253, 253, 252), Rgb(254, 254, 254),
                                     Rgb(255, 255, 255), Rgb(255, 255, 255), Rgb(255, 255, 255)};
constexpr Diagonals kHotShades = {Rgb(255, 240, 207), Rgb(255, 237, 198), Rgb(255, 233, 186),
                                  Rgb(254, 228, 172), Rgb(254, 223, 156), Rgb(253, 217, 140),
                                  Rgb(253, 214, 132), Rgb(252, 211, 124), Rgb(252, 208, 116),
                                  Rgb(251, 204, 107), Rgb(251, 200, 99),  Rgb(250, 197, 90),
                                  Rgb(250, 194, 84),  Rgb(250, 192, 78),  Rgb(249, 189, 72),
                                  Rgb(249, 187, 67),  Rgb(249, 185, 62),  Rgb(249, 183, 58),
                                  Rgb(248, 182, 54),  Rgb(248, 180, 51),  Rgb(248, 179, 48)};
constexpr Diagonals kPressedShades = {Rgb(176, 176, 167), Rgb(176, 176, 167), Rgb(176, 176, 167),
                                      Rgb(179, 179, 170), Rgb(183, 183, 173), Rgb(188, 187, 177),
                                      Rgb(193, 193, 182), Rgb(199, 198, 187), Rgb(205, 204, 192),
                                      Rgb(210, 209, 197), Rgb(215, 213, 200), Rgb(219, 218, 204),
                                      Rgb(223, 221, 207), Rgb(227, 225, 211), Rgb(230, 229, 214),
                                      Rgb(234, 232, 217), Rgb(237, 235, 219), Rgb(239, 237, 221),
                                      Rgb(241, 239, 223), Rgb(241, 239, 223), Rgb(241, 239, 223)};

// The first row of the disc in each of the columns 1 to 11; it ends as far from the bottom.
constexpr int kDiscTop[] = {5, 3, 2, 2, 1, 1, 1, 2, 2, 3, 5};

// Where the disc melts into the outline. Each pixel has a twin across the main diagonal.
struct RimPixel {
  QPoint at;
  Color normal;
  Color hot;
  Color pressed;
};

// Ten pixels stand for twenty: PaintDisc draws each one again with its column and row exchanged,
// {2, 3} also at {3, 2}. The shading depends on column + row, so the twins have the same colour.
constexpr RimPixel kRim[] = {
    {{2, 3}, Rgb(166, 181, 191), Rgb(188, 185, 159), Rgb(135, 151, 158)},
    {{1, 5}, Rgb(167, 183, 193), Rgb(188, 183, 150), Rgb(138, 153, 160)},
    {{1, 6}, Rgb(218, 220, 218), Rgb(241, 210, 139), Rgb(182, 183, 175)},
    {{1, 7}, Rgb(171, 186, 198), Rgb(187, 175, 133), Rgb(145, 160, 166)},
    {{2, 9}, Rgb(178, 193, 205), Rgb(186, 167, 113), Rgb(157, 172, 177)},
    {{3, 10}, Rgb(181, 196, 208), Rgb(186, 162, 101), Rgb(164, 178, 182)},
    {{5, 11}, Rgb(185, 200, 213), Rgb(185, 158, 89), Rgb(171, 186, 189)},
    {{6, 11}, Rgb(242, 244, 245), Rgb(237, 181, 70), Rgb(226, 226, 214)},
    {{7, 11}, Rgb(188, 203, 216), Rgb(185, 155, 82), Rgb(176, 190, 193)},
    {{9, 10}, Rgb(188, 204, 217), Rgb(185, 153, 78), Rgb(178, 192, 194)},
};

// The dot, column by column. Its corners are not drawn.
constexpr int kDotSize = 5;
constexpr Color kDot[kDotSize][kDotSize] = {
    {{}, Rgb(169, 220, 166), Rgb(77, 191, 74), Rgb(160, 210, 158), {}},
    {Rgb(169, 220, 166), Rgb(85, 213, 81), Rgb(67, 195, 63), Rgb(41, 168, 38), Rgb(154, 204, 152)},
    {Rgb(77, 191, 74), Rgb(66, 195, 63), Rgb(56, 185, 53), Rgb(33, 161, 33), Rgb(38, 150, 35)},
    {Rgb(160, 210, 158), Rgb(42, 168, 39), Rgb(34, 162, 32), Rgb(19, 146, 16), Rgb(152, 200, 151)},
    {{}, Rgb(154, 204, 152), Rgb(36, 150, 36), Rgb(152, 201, 151), {}},
};

// Returns one of its arguments by reference, so whole tables are not copied, but what is passed
// must outlive the use of the result. A look other than hot and pressed counts as normal.
template <typename T>
const T& ByLook(Look look, const T& normal, const T& hot, const T& pressed) {
  if (look == Look::kHot) return hot;
  return look == Look::kPressed ? pressed : normal;
}

Color ShadeAt(Look look, int column, int row) {
  // Columns and rows run from 1 to 11, so the index goes from 0 at the top left to 20 at the
  // bottom right. At (0, 0), on the outline, it would be negative.
  return ByLook(look, kNormalShades, kHotShades, kPressedShades)[column + row - 2];
}

void PaintBoxFace(Canvas& canvas, QPoint corner, Look look) {
  for (int column = 1; column < kIndicatorSize - 1; ++column) {
    for (int row = 1; row < kIndicatorSize - 1; ++row) {
      canvas.Pixel(corner + QPoint(column, row), ShadeAt(look, column, row));
    }
  }
  // Leaves the glow as a ring two pixels wide, in columns and rows 1, 2, 10 and 11.
  if (look == Look::kHot) canvas.Fill({corner + QPoint(3, 3), QSize(7, 7)}, kHotBoxCenter);
}

void PaintDisc(Canvas& canvas, QPoint corner, Look look) {
  for (int column = 1; column < kIndicatorSize - 1; ++column) {
    // Top and bottom mirror each other: column 1 has rows 5 to 7, column 6 has rows 1 to 11.
    const int top = kDiscTop[column - 1];
    for (int row = top; row < kIndicatorSize - top; ++row) {
      canvas.Pixel(corner + QPoint(column, row), ShadeAt(look, column, row));
    }
  }
  // Replaces shading that the loop above has just drawn, so it has to follow it.
  for (const RimPixel& rim : kRim) {
    const Color color = ByLook(look, rim.normal, rim.hot, rim.pressed);
    canvas.Pixel(corner + rim.at, color);
    canvas.Pixel(corner + rim.at.transposed(), color);
  }
  if (look != Look::kHot) return;
  // Three overlapping rectangles make a centre seven pixels across with three pixels missing at
  // each corner, so the glow stays round.
  canvas.Fill({corner + QPoint(4, 4), QSize(5, 5)}, kHotDiscCenter);
  canvas.Fill({corner + QPoint(5, 3), QSize(3, 7)}, kHotDiscCenter);
  canvas.Fill({corner + QPoint(3, 5), QSize(7, 3)}, kHotDiscCenter);
}

// Gets three tones from the distance: the inner 3 by 3 pixels are dark, the middle of each side
// nearly so, and the pixels beside it, such as (2, 1) with 3 steps, are lighter to round the dot.
Color DisabledDotColor(int steps_from_center, bool on_edge) {
  if (!on_edge) return Rgb(192, 191, 181);
  return steps_from_center == 2 ? Rgb(194, 193, 183) : Rgb(208, 206, 193);
}

void PaintDot(Canvas& canvas, QPoint center, bool enabled) {
  constexpr int kReach = kDotSize / 2;
  for (int x = -kReach; x <= kReach; ++x) {
    for (int y = -kReach; y <= kReach; ++y) {
      const int steps = std::abs(x) + std::abs(y);
      if (steps == 2 * kReach) continue;
      const bool on_edge = std::max(std::abs(x), std::abs(y)) == kReach;
      canvas.Pixel(center + QPoint(x, y),
                   enabled ? kDot[x + kReach][y + kReach] : DisabledDotColor(steps, on_edge));
    }
  }
}

// Only the pixels that the circle touches are drawn, so a picture behind it shows at the corners.
void PaintCircle(Canvas& canvas, QPoint corner, Color outline, Color backdrop) {
  // Drawn apart on a plain backdrop so that untouched pixels can be told by their colour. The
  // inside of the circle is among them, so a disabled radio button shows what was there before.
  QImage circle(kIndicatorSize, kIndicatorSize, QImage::Format_RGB32);
  circle.fill(ToQColor(backdrop));
  DrawRadioCircle(circle, {kRadius, kRadius}, kRadius, outline);
  for (int x = 0; x < kIndicatorSize; ++x) {
    for (int y = 0; y < kIndicatorSize; ++y) {
      const Color color = ToColor(circle.pixelColor(x, y));
      if (color != backdrop) canvas.Pixel(corner + QPoint(x, y), color);
    }
  }
}

}  // namespace

void PaintCheckMark(Canvas& canvas, QPoint corner, Color color) {
  // The top of each column's three pixels: the stroke falls from row 5 to its lowest in column 5,
  // rows 7 to 9, then climbs to row 3 in column 9.
  constexpr int kColumnTops[] = {5, 6, 7, 6, 5, 4, 3};
  QPoint column = corner + QPoint(3, 0);
  for (const int top : kColumnTops) {
    canvas.Fill({column + QPoint(0, top), QSize(1, 3)}, color);
    ++column.rx();
  }
}

void PaintCheckBox(Canvas& canvas, QPoint corner, Look look, bool checked) {
  const bool enabled = look != Look::kDisabled;
  canvas.Frame({corner, QSize(kIndicatorSize, kIndicatorSize)},
               enabled ? kOutline : kDisabledOutline);
  // A disabled box has no face of its own, so its inside keeps what the caller has painted.
  if (enabled) PaintBoxFace(canvas, corner, look);
  if (checked) PaintCheckMark(canvas, corner, enabled ? kCheckMark : kDisabledOutline);
}

void PaintCheckBoxCaption(Canvas& canvas, QSize size, const QString& caption, Color color) {
  const Rect rect(kIndicatorCaptionLeft, 0, size.width(), size.height());
  if (!rect.IsEmpty()) canvas.Text(rect, caption, color, kTextWrap | kTextMnemonic);
}

void PaintRadio(Canvas& canvas, QPoint corner, Look look, bool checked, Color backdrop) {
  const bool enabled = look != Look::kDisabled;
  PaintCircle(canvas, corner, enabled ? kOutline : kDisabledOutline, backdrop);
  if (enabled) PaintDisc(canvas, corner, look);
  if (checked) PaintDot(canvas, corner + QPoint(kRadius, kRadius), enabled);
}

void PaintRadioCaption(Canvas& canvas, QSize size, const QString& caption, Color color,
                       bool focused) {
  const int width = size.width();
  const int height = size.height();
  if (width <= kCaptionFrameLeft) return;
  canvas.Text({kIndicatorCaptionLeft, 0, width, height}, caption, color,
              kTextVCenter | kTextMnemonic);
  if (!focused) return;
  // The mnemonic marks are not shown, so measuring them would make the frame too wide. The measure
  // is in the canvas's present font, which must be the caption's.
  const QSize text = canvas.font().Extent(WithoutMnemonic(caption));
  // Centred like the text and kept within the control: a height of 20 and text 13 high give rows 3
  // to 15, while text taller than the control is framed over the full height.
  canvas.FocusFrame({kCaptionFrameLeft, std::max((height - text.height()) / 2, 0),
                     std::min(kIndicatorCaptionLeft + text.width(), width),
                     std::min((height + text.height()) / 2, height)});
}

}  // namespace vexa
