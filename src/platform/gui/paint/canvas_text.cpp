/*
 * Draws text at a point or inside a rectangle, with alignment, wrapping, eliding, clipping and an
 * underlined mnemonic. The rectangle form first settles the string to show, then splits it into
 * lines and hands each to TextLine, which places it and clips it if it sticks out. Both forms end
 * in the glyph cache of the canvas's current font, so SetFont has to come before measuring and
 * drawing.
 */
#include <QStringList>

#include "platform/gui/paint/canvas.h"
#include "platform/gui/paint/glyph_cache.h"

namespace vexa {
namespace {

constexpr char16_t kMnemonicMark = u'&';

// Centring wins over the right flag. In a rectangle 100 wide, a text of 30 starts 35 inside the
// left edge and one of 120 starts 10 before it.
int AlignedLeft(const Rect& rect, int width, int flags) {
  if ((flags & kTextHCenter) != 0) return rect.left + (rect.Width() - width) / 2;
  return (flags & kTextRight) != 0 ? rect.right - width : rect.left;
}

int AlignedTop(const Rect& rect, int height, int flags) {
  if ((flags & kTextVCenter) != 0) return rect.top + (rect.Height() - height) / 2;
  return (flags & kTextBottom) != 0 ? rect.bottom - height : rect.top;
}

// Where the underlined character stands in the caption as it is shown, or -1.
qsizetype MnemonicIndex(QStringView caption) {
  // Counts shown characters apart from caption characters: "&&a&b" is shown as "&ab" and gives 2.
  // A lone "&" at the end marks nothing.
  for (qsizetype i = 0, shown = 0; i + 1 < caption.size(); ++i, ++shown) {
    if (caption[i] != kMnemonicMark) continue;
    if (caption[++i] != kMnemonicMark) return shown;
  }
  return -1;
}

}  // namespace

QString WithoutMnemonic(QStringView caption) {
  QString shown;
  for (qsizetype i = 0; i < caption.size(); ++i) {
    // Steps over the mark and keeps what follows, so "&&" leaves one "&"; a mark at the very end
    // is dropped.
    if (caption[i] == kMnemonicMark && ++i == caption.size()) break;
    shown.append(caption[i]);
  }
  return shown;
}

void Canvas::Text(QPoint top_left, QAnyStringView text, Color color) {
  // Draw takes no colour of its own, so the pen has to be set first.
  UsePen(color);
  font_.glyphs_->Draw(painter_, top_left, text);
}

void Canvas::Text(const Rect& rect, QAnyStringView text, Color color, int flags) {
  if ((flags & (kTextWrap | kTextEllipsis | kTextMnemonic)) == 0) {
    return TextLine(rect, AlignedTop(rect, TextHeight(), flags), text, color, flags);
  }
  const QString caption = text.toString();
  QString shown = (flags & kTextMnemonic) != 0 ? WithoutMnemonic(caption) : caption;
  qsizetype mnemonic = (flags & kTextMnemonic) != 0 ? MnemonicIndex(caption) : -1;
  if ((flags & kTextEllipsis) != 0 && (flags & kTextWrap) == 0 && TextWidth(shown) > rect.Width()) {
    shown = font_.Elided(shown, rect.Width());
    // The marked character may have been cut off, and its index could now point at the dots.
    mnemonic = -1;
  }
  const QStringList lines =
      (flags & kTextWrap) != 0 ? font_.Wrapped(shown, rect.Width()) : QStringList{shown};
  int y = AlignedTop(rect, static_cast<int>(lines.size()) * TextHeight(), flags);
  for (const QString& line : lines) {
    TextLine(rect, y, line, color, flags);
    if (mnemonic >= 0 && mnemonic < line.size()) {
      UnderlineLast({AlignedLeft(rect, TextWidth(line), flags), y}, line.first(mnemonic + 1),
                    color);
    }
    mnemonic -= line.size();
    y += TextHeight();
  }
}

void Canvas::TextLine(const Rect& rect, int y, QAnyStringView text, Color color, int flags) {
  const int width = TextWidth(text);
  const QPoint top_left(AlignedLeft(rect, width, flags), y);
  // A line that lies wholly inside is drawn without the cost of a clip.
  const bool fits = width <= rect.Width() && y >= rect.top && y + TextHeight() <= rect.bottom;
  if (fits || (flags & kTextNoClip) != 0) return Text(top_left, text, color);
  const Clip clip(*this, rect);
  Text(top_left, text, color);
}

void Canvas::UnderlineLast(QPoint top_left, QStringView text, Color color) {
  // One row stays free between the baseline and the underline.
  const int y = top_left.y() + font_.glyphs_->ascent() + 1;
  Line(top_left.x() + TextWidth(text.chopped(1)), y, top_left.x() + TextWidth(text), y, color);
}

}  // namespace vexa
