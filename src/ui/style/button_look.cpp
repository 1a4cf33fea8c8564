/*
 * Draws the push button as nested rings of pixels. PaintButton sends a disabled button to its own
 * routine; for the other looks it paints the outermost groove, then the dark border one pixel in,
 * then the face that goes with the look. ButtonPainter holds the canvas, the size and the face
 * colour for one call, and measures everything from (0, 0) with right and bottom ends exclusive.
 * Focus frame and caption are separate calls, to be made after PaintButton since it covers the
 * area they use.
 */
#include "ui/style/button_look.h"

#include <array>

namespace vexa {
namespace {

constexpr int kFocusInset = 3;
constexpr int kCaptionInset = 4;

// A rounded corner is three rings of pixels. Each ring runs clockwise from the top left.
using OuterCorners = std::array<Color, 8>;
using InnerCorners = std::array<Color, 4>;
using FaceCorners = std::array<Color, 8>;

constexpr Color kBorder = Rgb(0, 60, 116);
// The colours are matched by index with the places in Border(), and those of the other two rings
// with the arrays in PaintInnerCorners() and PaintFaceCorners(), so both sides must change
// together.
constexpr OuterCorners kOuterCorners = {Rgb(121, 149, 167), Rgb(121, 149, 167), Rgb(122, 149, 168),
                                        Rgb(102, 135, 159), Rgb(106, 139, 162), Rgb(108, 140, 163),
                                        Rgb(101, 134, 159), Rgb(125, 152, 170)};

constexpr InnerCorners kNormalInnerCorners = {Rgb(85, 125, 162), Rgb(85, 125, 162),
                                              Rgb(72, 110, 144), Rgb(74, 113, 147)};
constexpr FaceCorners kNormalFaceCorners = {
    Rgb(192, 207, 221), Rgb(191, 206, 220), Rgb(213, 223, 232), Rgb(191, 206, 219),
    Rgb(182, 189, 189), Rgb(177, 183, 182), Rgb(191, 199, 202), Rgb(163, 174, 180)};

constexpr InnerCorners kPressedInnerCorners = {Rgb(70, 109, 142), Rgb(73, 112, 146),
                                               Rgb(79, 119, 155), Rgb(77, 117, 152)};
constexpr FaceCorners kPressedFaceCorners = {
    Rgb(157, 168, 172), Rgb(160, 171, 177), Rgb(177, 183, 183), Rgb(169, 181, 189),
    Rgb(196, 206, 210), Rgb(202, 211, 218), Rgb(188, 197, 199), Rgb(178, 193, 203)};

template <size_t N>
constexpr std::array<Color, N> All(Color color) {
  std::array<Color, N> colors{};
  colors.fill(color);
  return colors;
}

// The glow inside the border of a default or a hot button.
struct Ring {
  Color top_line;
  Color bottom_line;
  Color from;
  Color to;
  InnerCorners corners;
  // True lets a flat face colour replace the lines and the gradient too; the corners keep their
  // own colours either way.
  bool takes_face_color;
};

constexpr Ring kDefaultRing = {Rgb(206, 231, 255), Rgb(105, 130, 238),       Rgb(188, 212, 246),
                               Rgb(137, 173, 228), All<4>(Rgb(39, 77, 133)), true};
constexpr Ring kHotRing = {
    Rgb(255, 240, 207),
    Rgb(229, 151, 0),
    Rgb(253, 216, 137),
    Rgb(248, 178, 48),
    {Rgb(141, 158, 161), Rgb(141, 158, 161), Rgb(131, 132, 111), Rgb(132, 134, 113)},
    false};

// Both ends are clamped: on a white backdrop, the groove's light edge is 254 in each channel and
// its shadow is (243, 241, 240).
Color Shifted(Color color, int red, int green, int blue) {
  static constexpr int kBrightest = 254;
  const auto shift = [](int channel, int by) { return std::clamp(channel + by, 0, kBrightest); };
  return Rgb(shift(Red(color), red), shift(Green(color), green), shift(Blue(color), blue));
}

class ButtonPainter {
 public:
  ButtonPainter(Canvas& canvas, QSize size, Color face)
      : canvas_(canvas), w_(size.width()), h_(size.height()), face_(face) {}

  void Normal() {
    Row(h_ - 3, 4, w_ - 4, Face(Rgb(214, 208, 197)));
    Row(h_ - 4, 3, w_ - 3, Face(Rgb(226, 223, 214)));
    Row(h_ - 5, 2, w_ - 4, Face(Rgb(236, 235, 230)));
    // Fills rows 2 to h_ - 6, above the three rows drawn already. On a button 21 high that is 2 to
    // 15, over 16, 17 and 18. The first two rows start at columns 4 and 3 to leave the top left
    // corner to the corner pixels.
    for (int i = 0, last = h_ - 8; i <= last; ++i) {
      Row(i + 2, std::max(4 - i, 2), w_ - 4,
          Face(GradientStep(Color::kWhite, Rgb(240, 240, 234), i, last)));
    }
    Shade({w_ - 4, 3, w_ - 3, h_ - 4}, Rgb(254, 254, 253), Rgb(233, 231, 224));
    Shade({w_ - 3, 4, w_ - 2, h_ - 4}, Rgb(246, 244, 242), Rgb(227, 226, 216));
    PaintInnerCorners(kNormalInnerCorners);
    PaintFaceCorners(kNormalFaceCorners);
  }

  void Glowing(const Ring& ring) {
    const auto tint = [&](Color color) { return ring.takes_face_color ? Face(color) : color; };
    Row(2, 3, w_ - 3, tint(ring.top_line));
    Row(h_ - 3, 3, w_ - 3, tint(ring.bottom_line));
    // Covers the whole inside; the face drawn next over its middle leaves a frame two pixels wide
    // at the sides.
    canvas_.VerticalGradient({2, 3, w_ - 2, h_ - 3}, tint(ring.from), tint(ring.to));
    // At a height of 8 this line would be row 3, which belongs to the glow.
    if (h_ > 8) Row(h_ - 5, 4, w_ - 4, tint(Rgb(236, 235, 230)));
    Shade({4, 4, w_ - 4, h_ - 5}, Rgb(252, 252, 251), Rgb(240, 240, 234));
    PaintInnerCorners(ring.corners);
  }

  // The outer rows are dark at the top and light at the bottom, the reverse of Normal(), which
  // makes the face look sunken.
  void Pressed() {
    Row(h_ - 3, 3, w_ - 3, Face(Rgb(242, 241, 238)));
    Row(h_ - 4, 3, w_ - 3, Face(Rgb(234, 233, 227)));
    Row(2, 4, w_ - 4, Face(Rgb(209, 204, 193)));
    Row(3, 3, w_ - 3, Face(Rgb(220, 216, 207)));
    Shade({3, 4, w_ - 3, h_ - 4}, Rgb(229, 228, 221), Rgb(224, 224, 215));
    Shade({2, 4, 3, h_ - 4}, Rgb(218, 216, 207), Rgb(214, 212, 201));
    Shade({w_ - 3, 4, w_ - 2, h_ - 4}, Rgb(230, 230, 225), Rgb(226, 226, 218));
    PaintInnerCorners(kPressedInnerCorners);
    PaintFaceCorners(kPressedFaceCorners);
  }

  void Disabled() {
    // Reaches one pixel into the border on the right and at the bottom, so Border() has to come
    // after it.
    canvas_.Fill({2, 2, w_ - 1, h_ - 1}, Rgb(245, 244, 234));
    Border(Rgb(201, 199, 186), All<8>(Rgb(216, 213, 199)));
    PaintInnerCorners(All<4>(Rgb(216, 214, 202)));
    PaintFaceCorners(All<8>(Rgb(234, 233, 222)));
  }

  // The groove that an enabled button sits in.
  void Groove(Color backdrop) {
    // Shadow above and left, light below and right, both derived from the backdrop. The tips of
    // the corners stay undrawn, so the backdrop shows there.
    const Color shadow = Shifted(backdrop, -12, -14, -15);
    const Color light = Shifted(backdrop, 14, 16, 29);
    Row(0, 1, w_ - 2, shadow);
    Column(0, 1, h_ - 2, shadow);
    canvas_.Pixel({1, 1}, shadow);
    Row(h_ - 1, 2, w_ - 1, light);
    Column(w_ - 1, 2, h_ - 1, light);
    canvas_.Pixel({w_ - 2, h_ - 2}, light);
  }

  void Border(Color color, const OuterCorners& corners) {
    Row(1, 3, w_ - 3, color);
    Row(h_ - 2, 3, w_ - 3, color);
    Column(1, 3, h_ - 3, color);
    Column(w_ - 2, 3, h_ - 3, color);
    const QPoint places[] = {{1, 2},           {2, 1},           {w_ - 2, 2}, {w_ - 3, 1},
                             {w_ - 2, h_ - 3}, {w_ - 3, h_ - 2}, {1, h_ - 3}, {2, h_ - 2}};
    for (size_t i = 0; i < corners.size(); ++i) canvas_.Pixel(places[i], corners[i]);
  }

 private:
  // Color::kButtonFace serves as the mark for no colour of the caller's own, so asking for that
  // colour gives the shaded face.
  Color Face(Color built_in) const { return face_ == Color::kButtonFace ? built_in : face_; }

  void Row(int y, int from, int to, Color color) { canvas_.Fill({from, y, to, y + 1}, color); }
  void Column(int x, int from, int to, Color color) { canvas_.Fill({x, from, x + 1, to}, color); }
  void Shade(const Rect& rect, Color top, Color bottom) {
    canvas_.VerticalGradient(rect, Face(top), Face(bottom));
  }

  void PaintInnerCorners(const InnerCorners& corners) {
    const QPoint places[] = {{2, 2}, {w_ - 3, 2}, {w_ - 3, h_ - 3}, {2, h_ - 3}};
    for (size_t i = 0; i < corners.size(); ++i) canvas_.Pixel(places[i], corners[i]);
  }

  void PaintFaceCorners(const FaceCorners& corners) {
    const QPoint places[] = {{3, 2},           {2, 3},           {w_ - 4, 2}, {w_ - 3, 3},
                             {w_ - 3, h_ - 4}, {w_ - 4, h_ - 3}, {2, h_ - 4}, {3, h_ - 3}};
    for (size_t i = 0; i < corners.size(); ++i) canvas_.Pixel(places[i], Face(corners[i]));
  }

  Canvas& canvas_;
  int w_;
  int h_;
  Color face_;
};

}  // namespace

void PaintButton(Canvas& canvas, QSize size, Look look, Color backdrop, Color face) {
  // The backdrop and face arguments have no effect here: the groove is left out, and passing
  // kButtonFace keeps the built-in corner colours.
  if (look == Look::kDisabled) return ButtonPainter(canvas, size, Color::kButtonFace).Disabled();
  ButtonPainter painter(canvas, size, face);
  painter.Groove(backdrop);
  painter.Border(kBorder, kOuterCorners);
  switch (look) {
    case Look::kDefault:
      return painter.Glowing(kDefaultRing);
    case Look::kHot:
      return painter.Glowing(kHotRing);
    case Look::kPressed:
      return painter.Pressed();
    default:
      return painter.Normal();
  }
}

void PaintButtonFocus(Canvas& canvas, QSize size) {
  canvas.FocusFrame(Rect({}, size).Inset(kFocusInset));
}

Rect ButtonCaptionRect(QSize size) { return Rect({}, size).Inset(kCaptionInset); }

void PaintButtonCaption(Canvas& canvas, QSize size, const QString& caption, Color color) {
  // On 75 by 21 pixels the caption gets columns 4 to 70 and rows 4 to 16.
  const Rect rect = ButtonCaptionRect(size);
  if (!rect.IsEmpty()) {
    canvas.Text(rect, caption, color, kTextCenter | kTextEllipsis | kTextMnemonic);
  }
}

}  // namespace vexa
