/*
 * Draws cell texts in the theme's colours and fonts. A text is measured with the canvas's current
 * font and compared with the cell less its margin, so the caller must select the font before
 * drawing.
 */
#include "views/view_paint.h"

namespace vexa {
namespace {

constexpr int kCellMargin = 3;
constexpr int kStarsOffset = 2;
// The two bitmap faces come in one size only; a scalable one needs this much more to look as large.
constexpr int kBitmapFaceAllowance = 3;
constexpr char kStars[] = "***";
constexpr char kPairSeparator[] = " / ";

bool Fits(QSize text, const Rect& room) {
  return text.width() <= room.Width() && text.height() <= room.Height();
}

QPoint AlignedCorner(QSize text, const Rect& room, int align) {
  // Text of 40 by 10 in a room of 100 by 20, right-aligned and vertically centred, leaves 60 by 10
  // spare and starts at (60, 5).
  const QSize spare = room.Size() - text;
  const int x = align & kTextHCenter ? spare.width() / 2 : align & kTextRight ? spare.width() : 0;
  const int y = align & kTextVCenter  ? spare.height() / 2
                : align & kTextBottom ? spare.height()
                                      : 0;
  return room.TopLeft() + QPoint(x, y);
}

}  // namespace

Font FontOf(ThemeFont role, int growth) {
  const FontEntry& entry = ThemeFonts[role];
  // Growth is added before the sign: size 12 with growth 2 passes -14.
  return Font(entry.face, -(entry.size + growth), entry.style);
}

Font EnlargedFontOf(ThemeFont role, int growth) {
  const FontEntry& entry = ThemeFonts[role];
  const auto is = [&](QStringView face) { return !entry.face.compare(face, Qt::CaseInsensitive); };
  if (!is(u"System") && !is(u"Fixedsys")) return FontOf(role, growth);
  return Font(u"Arial", -(entry.size + growth + kBitmapFaceAllowance), entry.style);
}

Color UpDownColor(int32_t value, int32_t reference) {
  return ThemeColors[PriceColorIndex(value, reference)];
}

void DrawCellText(Canvas& canvas, const Rect& cell, QAnyStringView text, Color color, int align,
                  Overflow overflow) {
  const Rect room = cell.Inset(kCellMargin);
  if (overflow == Overflow::kStars && !Fits(canvas.font().Extent(text), room)) text = kStars;
  canvas.Text(room, text, color, align);
}

void DrawCellTextPair(Canvas& canvas, const Rect& cell, ColoredText a, ColoredText b, int align) {
  // The three runs are measured and placed as one line, so `align` holds for the whole and not for
  // each run.
  const ColoredText runs[] = {a, {kPairSeparator, ThemeColors[ThemeColor::kInstrumentName]}, b};
  QSize size(0, canvas.TextHeight());
  for (const ColoredText& run : runs) size.rwidth() += canvas.TextWidth(run.text);

  const Rect room = cell.Inset(kCellMargin);
  // The stars ignore `align`: they start at the top left, at the smaller offset.
  if (!Fits(size, room)) return canvas.Text(cell.Inset(kStarsOffset).TopLeft(), kStars, a.color);
  QPoint at = AlignedCorner(size, room, align);
  for (const ColoredText& run : runs) {
    canvas.Text(at, run.text, run.color);
    at.rx() += canvas.TextWidth(run.text);
  }
}

}  // namespace vexa
