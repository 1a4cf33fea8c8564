// Fonts as settings name them ("宋体", 12), mapped onto installed ones.
//
// A substitute keeps the measures that layouts rely on: the line of a Chinese face is as high as
// its characters, and its figures and blanks are half as wide.
#pragma once

#include <QAnyStringView>
#include <QFont>
#include <QSize>
#include <QString>

namespace vexa {

class GlyphCache;

// The bits are those of the font entries in settings and files.
enum FontFlag { kFontBold = 1, kFontItalic = 2, kFontUnderline = 4, kFontStrikeOut = 8 };

// A cheap handle: equal descriptions share one glyph cache, which lasts as long as the process.
// For the UI thread only.
class Font {
 public:
  // The dialog font: "宋体" with characters of 12 pixels.
  Font();
  // A negative `height` is that of the characters, a positive one that of the line.
  Font(QStringView face, int height, int flags = 0);
  // The font of a widget.
  explicit Font(const QFont& font);

  static Font FromPoints(QStringView face, int points, int flags = 0);

  // For QWidget::setFont.
  const QFont& ToQFont() const;

  int CharHeight() const;
  int Height() const;
  int Width(QAnyStringView text) const;
  QSize Extent(QAnyStringView text) const { return {Width(text), Height()}; }

  // `text`, or as much of it as fits in `width` together with "...".
  QString Elided(const QString& text, int width) const;
  // The lines of `text` when it is broken at line ends and to fit in `width`.
  QStringList Wrapped(const QString& text, int width) const;

  friend bool operator==(const Font&, const Font&) = default;

 private:
  friend class Canvas;

  GlyphCache* glyphs_;
};

}  // namespace vexa
