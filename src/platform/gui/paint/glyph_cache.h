// One font's glyph numbers and advances. With them a text is measured and drawn without being
// shaped, which is most of what QPainter::drawText costs.
#pragma once

#include <array>
#include <unordered_map>

#include <QAnyStringView>
#include <QFont>
#include <QGlyphRun>
#include <QRawFont>
#include <QVarLengthArray>

class QPainter;

namespace vexa {

struct LineMetrics {
  int height = 0;
  int ascent = 0;
  int digit_width = 0;  // 0 leaves digits as wide as the font has them.
};

class GlyphCache {
 public:
  GlyphCache(const QFont& font, LineMetrics metrics);

  const QFont& font() const { return font_; }
  int height() const { return metrics_.height; }
  int ascent() const { return metrics_.ascent; }

  int Width(QAnyStringView text);
  // In the painter's pen; `corner` is the top left of the line.
  void Draw(QPainter& painter, QPoint corner, QAnyStringView text);

 private:
  struct Glyph {
    quint32 index = 0;  // 0 when the font has none.
    float advance = 0;
    float offset = 0;
  };
  static constexpr int kAsciiCount = 128;
  static constexpr int kUsualLength = 64;

  Glyph Load(char16_t code) const;
  const Glyph& Find(char16_t code);
  // Calls `place(glyph, x)` for each character and returns the width, or a negative number at a
  // character that only one of Qt's fallback fonts has.
  template <typename Place>
  float Walk(QAnyStringView text, Place place);

  QFont font_;
  QRawFont raw_font_;
  LineMetrics metrics_;
  std::array<Glyph, kAsciiCount> ascii_;
  std::unordered_map<char16_t, Glyph> others_;
  QGlyphRun run_;
  QVarLengthArray<quint32, kUsualLength> run_indexes_;
  QVarLengthArray<QPointF, kUsualLength> run_positions_;
};

}  // namespace vexa
