// Pixel-exact drawing on a widget, an image or a printer page.
//
// Coordinates are logical pixels. A rectangle excludes its right and bottom edge and a line its
// end point, so that figures tile and the corners of an XOR polyline are drawn once.
#pragma once

#include <initializer_list>
#include <optional>
#include <span>

#include <QAnyStringView>
#include <QColor>
#include <QPainter>

#include "platform/gui/paint/font.h"
#include "platform/gui/paint/rect.h"
#include "platform/os/color.h"

namespace vexa {

inline QColor ToQColor(Color color) { return {Red(color), Green(color), Blue(color)}; }
inline Color ToColor(const QColor& color) { return Rgb(color.red(), color.green(), color.blue()); }

// The first five numbers are those of stored drawings.
enum class LineStyle { kSolid, kDash, kDot, kDashDot, kDashDotDot, kEveryOtherPixel };

enum class Ink {
  kCopy,
  kSmooth,  // Anti-aliased.
  kXor,     // Drawn twice it leaves no trace; in white it inverts.
};

struct Pen {
  // NOLINTNEXTLINE(google-explicit-constructor): a colour is a thin, solid pen.
  constexpr Pen(Color c, int w = 1, LineStyle s = LineStyle::kSolid, Ink i = Ink::kCopy)
      : color(c), width(w), style(s), ink(i) {}

  static constexpr Pen Xor(Color color) { return {color, 1, LineStyle::kSolid, Ink::kXor}; }
  static constexpr Pen Smooth(Color color) { return {color, 1, LineStyle::kSolid, Ink::kSmooth}; }

  friend constexpr bool operator==(const Pen&, const Pen&) = default;

  Color color;
  int width;
  LineStyle style;
  Ink ink;
};

// How a text lies in its rectangle: by default on one line at the top left, clipped.
enum TextFlag {
  kTextLeft = 0,
  kTextHCenter = 1 << 0,
  kTextRight = 1 << 1,
  kTextVCenter = 1 << 2,
  kTextBottom = 1 << 3,
  kTextCenter = kTextHCenter | kTextVCenter,
  kTextWrap = 1 << 4,
  kTextEllipsis = 1 << 5,
  kTextMnemonic = 1 << 6,  // "&" underlines the next character; "&&" is one ampersand.
  kTextNoClip = 1 << 7,
};

// `caption` as it is shown with kTextMnemonic.
QString WithoutMnemonic(QStringView caption);

class Canvas {
 public:
  // Restricts drawing to a rectangle for as long as it lives.
  class Clip {
   public:
    Clip(Canvas& canvas, const Rect& rect);
    Clip(const Clip&) = delete;
    Clip& operator=(const Clip&) = delete;
    ~Clip();

   private:
    Canvas& canvas_;
  };

  explicit Canvas(QPaintDevice* device);
  // Draws with somebody else's painter, and leaves it as it was found.
  explicit Canvas(QPainter& painter);
  Canvas(const Canvas&) = delete;
  Canvas& operator=(const Canvas&) = delete;
  ~Canvas();

  // For what the canvas has no word for. Ask again after each call to the canvas.
  QPainter& painter();

  void Pixel(QPoint at, Color color);
  void Fill(const Rect& rect, Color color);
  void Invert(const Rect& rect);
  // The first row or column has the first colour exactly, and the last one the second.
  void VerticalGradient(const Rect& rect, Color top, Color bottom);
  void HorizontalGradient(const Rect& rect, Color left, Color right);

  // Outlines run along the outermost pixels inside the rectangle.
  void Frame(const Rect& rect, const Pen& pen);
  void FocusFrame(const Rect& rect);
  void Box(const Rect& rect, Color fill, Color border);
  void RoundBox(const Rect& rect, int corner_diameter, Color fill, Color border);
  void Ellipse(const Rect& rect, const Pen& pen, std::optional<Color> fill = {});
  // Degrees count anticlockwise from three o'clock.
  void Arc(const Rect& rect, double start_degrees, double sweep_degrees, const Pen& pen);

  void Line(QPoint from, QPoint to, const Pen& pen);
  void Line(int x1, int y1, int x2, int y2, const Pen& pen) { Line({x1, y1}, {x2, y2}, pen); }
  void Polyline(std::span<const QPoint> points, const Pen& pen);
  void Polyline(std::initializer_list<QPoint> points, const Pen& pen) {
    Polyline(std::span(points), pen);
  }
  void Polygon(std::span<const QPoint> points, Color fill, const Pen& pen);
  void Polygon(std::initializer_list<QPoint> points, Color fill, const Pen& pen) {
    Polygon(std::span(points), fill, pen);
  }

  const Font& font() const { return font_; }
  void SetFont(const Font& font) { font_ = font; }
  int TextWidth(QAnyStringView text) const { return font_.Width(text); }
  int TextHeight() const { return font_.Height(); }
  // Texts have no background. Narrow strings are UTF-8, so numbers need no QString.
  void Text(QPoint top_left, QAnyStringView text, Color color);
  void Text(int x, int y, QAnyStringView text, Color color) { Text(QPoint(x, y), text, color); }
  void Text(const Rect& rect, QAnyStringView text, Color color, int flags);

  // Images are measured in logical pixels too, whatever their device pixel ratio.
  void Image(QPoint top_left, const QImage& image);
  void Image(QPoint top_left, const QImage& image, const Rect& part);
  void StretchImage(const Rect& target, const QImage& image);

 private:
  class Stroke;

  void UsePen(const Pen& pen);
  void FillWith(const Rect& rect, const Pen& pen);
  void FillDashes(QPoint from, QPoint to, const Pen& pen);
  void TextLine(const Rect& rect, int y, QAnyStringView text, Color color, int flags);
  void UnderlineLast(QPoint top_left, QStringView text, Color color);

  std::optional<QPainter> own_painter_;
  QPainter& painter_;
  std::optional<Pen> pen_;  // What the painter holds; setting a pen is dear.
  Font font_;
};

}  // namespace vexa
