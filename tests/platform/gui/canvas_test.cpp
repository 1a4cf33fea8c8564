/*
 * Checks drawing and text by painting into small in-memory images and reading the pixels back, so
 * no window is needed. Drawn runs a drawing on a paper-coloured image; Marks turns the result into
 * a string and InkBounds into a rectangle, which the tests compare with what they expect. Several
 * tests repeat at higher pixel densities, where logical and device pixels differ.
 */
#include "platform/gui/paint/canvas.h"

#include <gmock/gmock.h>

#include "platform/gui/paint/image.h"
#include "platform/os/messages.h"

namespace vexa {
namespace {

using Drawing = std::function<void(Canvas&)>;
constexpr Color kInk = Color::kBlack;
constexpr Color kPaper = Color::kWhite;

QImage Drawn(QSize size, const Drawing& draw, qreal ratio = 1) {
  QImage image = MakeImage(size, kPaper, ratio);
  Canvas canvas(&image);
  draw(canvas);
  return image;
}

// The rows of a picture, with "#" for whatever is not paper.
std::string Marks(const QImage& image) {
  std::string marks;
  for (int y = 0; y < ImageSize(image).height(); ++y) {
    if (y > 0) marks += ' ';
    for (int x = 0; x < ImageSize(image).width(); ++x) {
      marks += PixelAt(image, {x, y}) == kPaper ? '.' : '#';
    }
  }
  return marks;
}

// Walks device pixels, unlike Marks, which reads logical ones, so the bounds match canvas
// coordinates only at ratio 1. An image without ink gives an empty rectangle.
Rect InkBounds(const QImage& image) {
  QRect bounds;
  for (int y = 0; y < image.height(); ++y) {
    for (int x = 0; x < image.width(); ++x) {
      if (ToColor(image.pixelColor(x, y)) != kPaper) bounds |= QRect(x, y, 1, 1);
    }
  }
  return bounds;
}

// Each string is four rows of four pixels. A line from x 1 to 3 marks 1 and 2, but drawn backwards
// it marks 3 and 2, so direction matters. Equal ends or an inverted rectangle leave nothing. In
// the last case white XORed with white paper gives black, which counts as ink.
TEST(Canvas, FiguresLeaveOutTheirEnd) {
  const std::pair<const char*, Drawing> cases[] = {
      {".... .##. .... ....", [](Canvas& c) { c.Line(1, 1, 3, 1, kInk); }},
      {".... ..## .... ....", [](Canvas& c) { c.Line(3, 1, 1, 1, kInk); }},
      {".... .#.. .#.. .#..", [](Canvas& c) { c.Line(1, 3, 1, 0, kInk); }},
      {"#... .#.. ..#. ....", [](Canvas& c) { c.Line(0, 0, 3, 3, kInk); }},
      {".... ..#. .#.. #...", [](Canvas& c) { c.Line(0, 3, 3, 0, kInk); }},
      {".... .#.. .... ....", [](Canvas& c) { c.Line(1, 1, 2, 2, kInk); }},
      {".... .... .... ....", [](Canvas& c) { c.Line(1, 1, 1, 1, kInk); }},
      {"###. ..#. ..#. ....", [](Canvas& c) { c.Polyline({{0, 0}, {2, 0}, {2, 3}}, kInk); }},
      {".... .##. .##. ....", [](Canvas& c) { c.Fill({1, 1, 3, 3}, kInk); }},
      {".... .... .... ....", [](Canvas& c) { c.Fill({3, 3, 1, 1}, kInk); }},
      {"###. #.#. ###. ....", [](Canvas& c) { c.Frame({0, 0, 3, 3}, kInk); }},
      {"###. #.#. ###. ....", [](Canvas& c) { c.Frame({0, 0, 3, 3}, Pen::Xor(kPaper)); }},
  };
  for (const auto& [expected, draw] : cases) EXPECT_EQ(Marks(Drawn({4, 4}, draw)), expected);
}

// From x 1 up to but not including 11: on at 1 to 3, off at 4 to 6, on at 7 to 9, off at 10. The
// same string must come out at ratio 2.
TEST(Canvas, DotsAreThreePixelsOnAndOffAtAnyDensity) {
  for (const qreal ratio : {1.0, 2.0}) {
    const auto dots = [](Canvas& c) { c.Line(1, 1, 11, 1, Pen(kInk, 1, LineStyle::kDot)); };
    EXPECT_EQ(Marks(Drawn({12, 2}, dots, ratio)), "............ .###...###..") << ratio;
  }
}

TEST(Canvas, XorDrawnTwiceLeavesNoTrace) {
  const auto background = [](Canvas& c) {
    c.HorizontalGradient({0, 0, 40, 40}, Color::kRed, Color::kTeal);
  };
  const auto figures = [](Canvas& c) {
    c.Polyline({{1, 1}, {38, 9}, {20, 39}, {1, 1}}, Pen::Xor(Color::kYellow));
    c.Line(0, 30, 40, 2, Pen(Color::kWhite, 3, LineStyle::kDashDot, Ink::kXor));
    c.Ellipse({5, 5, 30, 20}, Pen::Xor(Color::kLime));
    c.FocusFrame({2, 2, 20, 20});
  };
  for (const qreal ratio : {1.0, 2.0}) {
    const QImage before = Drawn({40, 40}, background, ratio);
    QImage image = before.copy();
    // The first pass must change the image and the second must bring back every pixel, each
    // through a new Canvas.
    for (const bool restored : {false, true}) {
      Canvas canvas(&image);
      figures(canvas);
      EXPECT_EQ(image == before, restored);
    }
  }
}

TEST(Canvas, GradientsEndOnTheirColoursAndSurviveOnePixel) {
  const QImage image = Drawn({2, 4}, [](Canvas& c) {
    c.VerticalGradient({0, 0, 1, 4}, Rgb(0, 100, 10), Rgb(100, 0, 10));
    c.VerticalGradient({1, 0, 2, 1}, Color::kRed, Color::kBlue);
  });
  EXPECT_EQ(PixelAt(image, {0, 0}), Rgb(0, 100, 10));
  // Four rows make three steps, so row 1 is a third of the way: red 100/3 is 33 and green 100 - 33
  // is 67.
  EXPECT_EQ(PixelAt(image, {0, 1}), Rgb(33, 67, 10));
  EXPECT_EQ(PixelAt(image, {0, 3}), Rgb(100, 0, 10));
  // A gradient one pixel high has no steps to divide by and takes its first colour.
  EXPECT_EQ(PixelAt(image, {1, 0}), Color::kRed);
}

TEST(Canvas, TextIsAlignedInItsRectangleAndClippedToIt) {
  const Rect box(10, 10, 70, 40);
  const auto ink = [&](const QString& text, int flags) {
    return InkBounds(Drawn({120, 50}, [&](Canvas& c) { c.Text(box, text, kInk, flags); }));
  };
  EXPECT_NEAR(ink("国国", kTextLeft).left, box.left, 1);
  EXPECT_NEAR(ink("国国", kTextLeft).top, box.top, 1);
  EXPECT_NEAR(ink("国国", kTextRight | kTextBottom).right, box.right, 1);
  EXPECT_NEAR(ink("国国", kTextRight | kTextBottom).bottom, box.bottom, 1);
  EXPECT_LE((ink("国国", kTextCenter).Center() - box.Center()).manhattanLength(), 2);
  // Seven glyphs of 12 pixels need 84, but the box is 60 wide: they are clipped, run past the
  // edge, or wrap into two lines.
  EXPECT_LE(ink("国国国国国国国", kTextLeft).right, box.right);
  EXPECT_GT(ink("国国国国国国国", kTextNoClip).right, box.right);
  EXPECT_GT(ink("国国国国国国国", kTextWrap).Height(), 20);
  EXPECT_EQ(ink("&A&&", kTextMnemonic).right, ink("A&", kTextLeft).right);
}

TEST(Font, ChineseFacesKeepTheirGrid) {
  for (const Font& font : {Font(), Font(u"黑体", -12, kFontBold), Font(u"no such face", 12)}) {
    // Two full-width glyphs of 12 and four digits of 6 make 48. Below, four spaces between two
    // glyphs and two spaces among three also both come to 48.
    EXPECT_EQ(font.Extent(u"沪铜2701"), QSize(48, 12));
    EXPECT_EQ(font.Width("开    盘"), font.Width(u"成 交 量"));
  }
  // A positive size is the height of the whole cell, a negative one that of the characters alone,
  // hence 13 against 11 here.
  EXPECT_EQ(Font(u"Tahoma", 13).Height(), 13);
  EXPECT_EQ(Font(u"Tahoma", 13).CharHeight(), 11);
  EXPECT_EQ(Font(Font(u"宋体", -16).ToQFont()).Height(), 16);
  EXPECT_GT(Font().Width(u"a\U0001F600"), Font().Width("a"));
}

// "i2705" and "l2705" are two goods.
TEST(Font, ABoldLetterIKeepsTheGapUnderItsDot) {
  for (const qreal ratio : {1.0, 1.25, 2.0}) {
    for (const int height : {12, 14, 16}) {
      const auto letter = [&](Canvas& c) {
        c.SetFont(Font(u"宋体", -height, kFontBold));
        c.Text(2, 0, "i", kInk);
      };
      // Smooth scaling to one pixel wide averages each row, so a row's grey level tells how much
      // ink it holds.
      const QImage rows =
          Drawn({8, 20}, letter, ratio)
              .scaled(QSize(1, 20 * ratio), Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
      int dot = 255;
      int gap = 0;
      for (int y = 0; y < height * ratio / 2; ++y) {
        const int light = qGray(rows.pixel(0, y));
        // Taking the darkest row first means gap measures only how far later rows lighten again.
        // With a dot row at 200 the gap must exceed 27, so some row below it has to reach 228. The
        // loop stops at half the height, before the stem's lower end.
        dot = std::min(dot, light);
        gap = std::max(gap, light - dot);
      }
      EXPECT_GT(gap, (255 - dot) / 2) << height << " at " << ratio;
    }
  }
}

TEST(Font, WrapsAtWordsAndElides) {
  const Font font;
  // Digits and spaces are 6 wide: "12 345" takes 36 and its trailing space may hang past 40. The
  // empty line between the breaks is kept.
  EXPECT_EQ(font.Wrapped("12 345 67\r\n\r\n一二三四五六", 40),
            QStringList({"12 345 ", "67", "", "一二三", "四五六"}));
  EXPECT_EQ(font.Elided("一二三四", 48), "一二三四");
  // Two glyphs and three dots take 24 + 18 = 42, which fits in 44; a third glyph would not.
  EXPECT_EQ(font.Elided("一二三四", 44), "一二...");
}

TEST(Image, MessagesAreDeliveredWhileAHugeOneIsAwaited) {
  bool came = false;
  // The task is only queued here, so came can turn true only if the wait below runs queued
  // messages.
  PostTask([&] { came = true; });
  EXPECT_EQ(AwaitImage({300, 200}, Color::kWhite, 2).size(), QSize(600, 400));
  EXPECT_TRUE(came);
}

TEST(Image, MaskedPartsKeepLogicalPixelsOnADenseScreen) {
  const QImage strip = Drawn({4, 2}, [](Canvas& c) { c.Fill({3, 0, 4, 2}, Color::kRed); }, 2);
  // Takes logical columns 2 and 3 of the strip. Column 2 is paper and masked out, so the blue
  // beneath shows through; column 3 stays red.
  const QImage part = ImagePart(Masked(strip, kPaper), {2, 0, 4, 2});
  EXPECT_EQ(ImageSize(part), QSize(2, 2));
  const QImage image = Drawn({2, 2}, [&](Canvas& c) {
    c.Fill({0, 0, 2, 2}, Color::kBlue);
    c.Image({0, 0}, part);
  });
  EXPECT_EQ(PixelAt(image, {0, 1}), Color::kBlue);
  EXPECT_EQ(PixelAt(image, {1, 1}), Color::kRed);
}

}  // namespace
}  // namespace vexa
