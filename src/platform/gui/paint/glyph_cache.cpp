/*
 * Measures and draws text from stored glyph numbers and advances. ASCII is loaded up front, other
 * characters when first met. Width and Draw both go through Walk, so they agree on advances, and
 * both hand the whole text to Qt's own layout when one character has no glyph here. Draw reuses
 * the run and its buffers from call to call, so one cache must not draw from two threads at once.
 */
#include "platform/gui/paint/glyph_cache.h"

#include <algorithm>
#include <cmath>
#include <type_traits>

#include <QFontMetrics>
#include <QPainter>

#include "platform/os/ascii.h"

namespace vexa {
namespace {

constexpr float kNotInFont = -1;
// What numbers and times are written with.
constexpr QStringView kFigures = u"0123456789+-.: ";

char16_t CodeOf(QChar c) { return c.unicode(); }
// A plain char may be signed; without the cast, Latin-1 0xE9 could become 0xFFE9 instead of
// U+00E9.
char16_t CodeOf(char c) { return static_cast<unsigned char>(c); }

}  // namespace

GlyphCache::GlyphCache(const QFont& font, LineMetrics metrics)
    : font_(font), raw_font_(QRawFont::fromFont(font)), metrics_(metrics) {
  for (char16_t code = 0; code < kAsciiCount; ++code) ascii_[code] = Load(code);
  run_.setRawFont(raw_font_);
  run_.setUnderline(font.underline());
  run_.setStrikeOut(font.strikeOut());
}

// Control characters borrow the glyph of the blank. An empty Glyph, with index 0, sends the text
// to Qt's layout; half of a surrogate pair gets one because it cannot be looked up alone.
GlyphCache::Glyph GlyphCache::Load(char16_t code) const {
  const QChar character = code < u' ' ? u' ' : code;
  if (character.isSurrogate() || !raw_font_.isValid()) return {};
  const QList<quint32> indexes = raw_font_.glyphIndexesForString(character);
  if (indexes.size() != 1) return {};
  const auto natural = static_cast<float>(raw_font_.advancesForGlyphIndexes(indexes).front().x());
  // Letters keep their fractions, for even spacing. All else stays on whole pixels, for sharpness.
  if (code < kAsciiCount && character.isLetter()) return {indexes.front(), natural};
  if (metrics_.digit_width != 0 && kFigures.contains(character)) {
    const auto width = static_cast<float>(metrics_.digit_width);
    // Centres the figure in its fixed cell: 5 wide in a cell of 6, it moves right by 0.5.
    return {indexes.front(), width, (width - natural) / 2};
  }
  // Emboldening widens a glyph, but a Chinese character keeps to its square.
  const auto em = static_cast<float>(font_.pixelSize());
  return {indexes.front(), std::min(std::round(natural), em)};
}

const GlyphCache::Glyph& GlyphCache::Find(char16_t code) {
  if (code < kAsciiCount) return ascii_[code];
  const auto known = others_.find(code);
  // Failed lookups are stored too, so they are not repeated. References into the map survive later
  // insertions.
  return known != others_.end() ? known->second : others_.emplace(code, Load(code)).first->second;
}

// May have called place for leading characters before it meets a missing one, so callers must
// discard what they gathered when the result is negative.
template <typename Place>
float GlyphCache::Walk(QAnyStringView text, Place place) {
  const auto walk = [&](auto characters) {
    float x = 0;
    for (const auto character : characters) {
      const Glyph& glyph = Find(CodeOf(character));
      if (glyph.index == 0) return kNotInFont;
      place(glyph, x);
      x += glyph.advance;
    }
    return x;
  };
  return text.visit([&](auto view) {
    if constexpr (std::is_same_v<decltype(view), QUtf8StringView>) {
      // Beyond ASCII a UTF-8 byte is not a character, so the text is decoded first; plain ASCII
      // skips that conversion.
      if (!std::ranges::all_of(view, IsAscii)) return walk(view.toString());
    }
    return walk(view);
  });
}

int GlyphCache::Width(QAnyStringView text) {
  const float width = Walk(text, [](const Glyph&, float) {});
  if (width < 0) return QFontMetrics(font_).horizontalAdvance(text.toString());
  // Rounded up so that fractional letter advances are not cut off: 20.25 gives 21.
  return static_cast<int>(std::ceil(width));
}

void GlyphCache::Draw(QPainter& painter, QPoint corner, QAnyStringView text) {
  // Glyphs are placed by their baseline: a line with its top at 40 and an ascent of 10 has it at
  // 50.
  const QPointF origin(corner.x(), corner.y() + metrics_.ascent);
  run_indexes_.clear();
  run_positions_.clear();
  const float width = Walk(text, [this](const Glyph& glyph, float x) {
    run_indexes_.append(glyph.index);
    run_positions_.append(QPointF(x + glyph.offset, 0));
  });
  if (width < 0) {
    painter.setFont(font_);
    painter.drawText(origin, text.toString());
  } else if (!run_indexes_.isEmpty()) {
    // The run only points at these arrays and does not copy them, so they must stay unchanged
    // until it is drawn.
    run_.setRawData(run_indexes_.data(), run_positions_.data(),
                    static_cast<int>(run_indexes_.size()));
    painter.drawGlyphRun(origin, run_);
  }
}

}  // namespace vexa
