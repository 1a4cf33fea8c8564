/*
 * Measures and paints the two marks that go with the cross-hair: a tag on an axis, and a window of
 * captioned figures. Each measures with the theme fonts that it paints with, so the sizes hold as
 * long as the theme stays the same between the two steps. The window's Paint asks Size for its box
 * and then walks down it line by line, so both must count lines and gaps alike.
 */
#include "chart/cursor_marks.h"

#include <algorithm>

#include "core/settings/theme.h"
#include "ui/style/luminance.h"
#include "views/view_paint.h"

namespace vexa {
namespace {

constexpr QSize kAxisTagPadding(4, 4);
constexpr Color kAxisTagBlue = Rgb(0, 97, 255);
constexpr int kDataWindowPadding = 3;
constexpr int kDataLineGap = 3;
constexpr int kDataCaptionGap = 8;

Font DataCaptionFont() { return FontOf(ThemeFont::kLegend); }
Font DataValueFont() { return FontOf(ThemeFont::kAxis); }
int DataLineHeight() {
  // The taller font sets the height of all lines, as a caption and its value may share one.
  return std::max(DataCaptionFont().Height(), DataValueFont().CharHeight()) + kDataLineGap;
}

}  // namespace

QSize AxisTagSize(const QString& text) {
  return FontOf(ThemeFont::kLegend).Extent(text) + kAxisTagPadding;
}

void PaintAxisTag(Canvas& canvas, const Rect& box, const QString& text) {
  const bool dark = IsDark(ThemeColors[ThemeColor::kBackground]);
  // A dark background gets white on blue, a light one blue on white.
  const Color ink = dark ? Color::kWhite : kAxisTagBlue;
  canvas.Box(box, dark ? kAxisTagBlue : Color::kWhite, ink);
  canvas.SetFont(FontOf(ThemeFont::kLegend));
  canvas.Text(box, text, ink, kTextCenter);
}

QSize DataWindow::Size() const {
  const Font captions = DataCaptionFont();
  const Font values = DataValueFont();
  int widest = values.Width(heading);
  for (const Row& row : rows) {
    const int caption = captions.Width(row.caption);
    const int value = values.Width(row.value);
    widest = std::max(widest, low ? caption + kDataCaptionGap + value : std::max(caption, value));
  }
  // Five rows under a heading take 2 * 5 + 1 = 11 lines, or 5 + 1 = 6 in a low window.
  const int lines = (low ? 1 : 2) * static_cast<int>(rows.size()) + (heading.isEmpty() ? 0 : 1);
  return {std::max(widest + 2 * kDataWindowPadding, kLeastWidth),
          lines * DataLineHeight() + 2 * kDataWindowPadding};
}

void DataWindow::Paint(Canvas& canvas, QPoint top_left) const {
  const Rect box(top_left, Size());
  canvas.Box(box, ThemeColors[ThemeColor::kBackground], ThemeColors[ThemeColor::kSeparator]);

  Rect line = box.Inset(kDataWindowPadding);
  line.bottom = line.top + DataLineHeight();
  const auto write = [&](const Font& font, const QString& text, Color color, int align) {
    canvas.SetFont(font);
    canvas.Text(line, text, color, align | kTextVCenter | kTextNoClip);
  };
  const auto next_line = [&line] { line = line.Moved(0, line.Height()); };
  const Font captions = DataCaptionFont();
  const Font values = DataValueFont();
  if (!heading.isEmpty()) {
    write(values, heading, ThemeColors[ThemeColor::kLevel], kTextHCenter);
    next_line();
  }
  for (const Row& row : rows) {
    write(captions, row.caption, ThemeColors[ThemeColor::kLabel], kTextLeft);
    // A low window writes the value at the right end of the caption's line; otherwise the value
    // moves down one. This must match the count of lines in Size.
    if (!low) next_line();
    write(values, row.value, row.color, kTextRight);
    next_line();
  }
}

}  // namespace vexa
