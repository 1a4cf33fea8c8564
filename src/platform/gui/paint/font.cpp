#include "platform/gui/paint/font.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <memory>
#include <tuple>

#include <QFontDatabase>
#include <QFontInfo>
#include <QFontMetricsF>

#include "platform/gui/paint/glyph_cache.h"

namespace vexa {
namespace {

constexpr char16_t kDialogFace[] = u"宋体";
constexpr int kDialogCharHeight = 12;
constexpr int kLargestCharHeight = 1000;
constexpr double kPixelsPerPoint = 96.0 / 72.0;

constexpr char16_t kSans[] = u"WenQuanYi Micro Hei";
constexpr char16_t kMono[] = u"WenQuanYi Micro Hei Mono";
constexpr char16_t kLastResort[] = u"Noto Sans CJK SC";

// How a face is replaced, with its line height and ascent as shares of the character height.
struct Substitute {
  QStringView face;
  QStringView family;
  double line;
  double ascent;
  bool half_width_digits;
};

constexpr Substitute kChineseFace = {kDialogFace, kSans, 1.0, 0.86, true};
constexpr Substitute kSubstitutes[] = {
    kChineseFace,
    {u"黑体", kSans, 1.0, 0.86, true},
    {u"隶书", kSans, 1.0, 0.86, true},
    {u"System", kSans, 1.0, 0.86, true},
    {u"Fixedsys", kMono, 1.0, 0.86, false},
    {u"Courier", kMono, 1.13, 0.9, false},
    {u"Courier New", kMono, 1.13, 0.9, false},
    {u"Tahoma", kSans, 1.2, 1.0, false},
    {u"Arial", kSans, 1.15, 0.92, false},
    {u"MS Sans Serif", kSans, 1.18, 1.0, false},
    {u"微软雅黑", kSans, 1.32, 1.06, false},
};

Substitute SubstituteFor(QStringView face) {
  for (const Substitute& entry : kSubstitutes) {
    if (entry.face.compare(face, Qt::CaseInsensitive) == 0) return entry;
  }
  // A face that the user picked from the installed ones stands for itself.
  const bool own = face != QStringView(kSans) && QFontDatabase::hasFamily(face.toString());
  return own ? Substitute{face, face, 1.2, 0.95, false} : kChineseFace;
}

int Scaled(int pixels, double share) { return static_cast<int>(std::lround(pixels * share)); }

int CharHeightOf(int height, const Substitute& substitute) {
  if (height == 0) return kDialogCharHeight;
  height = std::clamp(height, -kLargestCharHeight, kLargestCharHeight);
  return height < 0 ? -height : std::max(1, Scaled(height, 1 / substitute.line));
}

std::unique_ptr<GlyphCache> LoadFont(QStringView face, int height, int flags) {
  const Substitute substitute = SubstituteFor(face);
  const int pixels = CharHeightOf(height, substitute);
  QFont font;
  font.setFamilies(
      {substitute.family.toString(), QString::fromUtf16(kSans), QString::fromUtf16(kLastResort)});
  font.setPixelSize(pixels);
  font.setBold((flags & kFontBold) != 0);
  font.setItalic((flags & kFontItalic) != 0);
  font.setUnderline((flags & kFontUnderline) != 0);
  font.setStrikeOut((flags & kFontStrikeOut) != 0);
  // Moved onto whole rows, a bold "i" would lose the gap under its dot, and i2705 read as l2705.
  font.setHintingPreference(font.bold() ? QFont::PreferNoHinting : QFont::PreferVerticalHinting);
  font.setStyleStrategy(QFont::NoSubpixelAntialias);
  LineMetrics metrics{Scaled(pixels, substitute.line), Scaled(pixels, substitute.ascent)};
  if (substitute.half_width_digits) {
    metrics.digit_width = (pixels + 1) / 2;
    // Captions are lined up with blanks, also in widgets that draw their own text.
    font.setWordSpacing(metrics.digit_width - QFontMetricsF(font).horizontalAdvance(u' '));
  }
  return std::make_unique<GlyphCache>(font, metrics);
}

GlyphCache* SharedFont(QStringView face, int height, int flags) {
  // A raw font stays on the thread that has made it, be it the one that prints. Never destroyed:
  // none must be released after the application's font engines.
  thread_local auto& fonts =
      *new std::map<std::tuple<QString, int, int>, std::unique_ptr<GlyphCache>>;
  auto& font = fonts[{face.toString(), height, flags}];
  if (!font) font = LoadFont(face, height, flags);
  return font.get();
}

int FlagsOf(const QFont& font) {
  return (font.bold() ? kFontBold : 0) | (font.italic() ? kFontItalic : 0) |
         (font.underline() ? kFontUnderline : 0) | (font.strikeOut() ? kFontStrikeOut : 0);
}

int PixelSizeOf(const QFont& font) {
  return font.pixelSize() > 0 ? font.pixelSize() : QFontInfo(font).pixelSize();
}

// Chinese may be broken anywhere.
bool InWord(QChar character) { return character > u' ' && character <= u'~'; }

// The length of the first line: up to the last place to break that fits, else what fits.
qsizetype FirstLineLength(const Font& font, QStringView text, int width) {
  qsizetype fitting = 1;
  while (fitting < text.size() && font.Width(text.first(fitting + 1)) <= width) ++fitting;
  if (fitting >= text.size()) return text.size();
  if (text[fitting].isSpace()) return fitting + 1;
  qsizetype length = fitting;
  while (length > 0 && InWord(text[length]) && InWord(text[length - 1])) --length;
  return length > 0 ? length : fitting;
}

}  // namespace

Font::Font() {
  thread_local GlyphCache* const dialog_font = SharedFont(kDialogFace, -kDialogCharHeight, 0);
  glyphs_ = dialog_font;
}

Font::Font(QStringView face, int height, int flags) : glyphs_(SharedFont(face, height, flags)) {}

Font::Font(const QFont& font) : Font(font.family(), -PixelSizeOf(font), FlagsOf(font)) {}

Font Font::FromPoints(QStringView face, int points, int flags) {
  return {face, -Scaled(points, kPixelsPerPoint), flags};
}

const QFont& Font::ToQFont() const { return glyphs_->font(); }

int Font::CharHeight() const { return glyphs_->font().pixelSize(); }

int Font::Height() const { return glyphs_->height(); }

int Font::Width(QAnyStringView text) const { return glyphs_->Width(text); }

QString Font::Elided(const QString& text, int width) const {
  if (Width(text) <= width) return text;
  const QString dots = QStringLiteral("...");
  QStringView kept = text;
  while (kept.size() > 1 && Width(kept) + Width(dots) > width) kept.chop(1);
  return kept.toString() + dots;
}

QStringList Font::Wrapped(const QString& text, int width) const {
  QStringList lines;
  for (QStringView rest : QStringView(text).split(u'\n')) {
    if (rest.endsWith(u'\r')) rest.chop(1);
    do {
      const qsizetype length = FirstLineLength(*this, rest, width);
      lines.append(rest.first(length).toString());
      rest = rest.sliced(length);
    } while (!rest.isEmpty());
  }
  return lines;
}

}  // namespace vexa
