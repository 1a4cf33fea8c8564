/*
 * Draws small pictures from lists of steps written as text. A paint function picks the list by the
 * tool's tag or the fold state; PaintGlyphSteps cuts it into steps, keeps the current colour, and
 * hands each step that has coordinates to PaintGlyphStep. The painter's state is saved before and
 * restored after, so the caller's pen, brush and origin stay as they were.
 */
#include "drawing/windows/tool_glyphs.h"

#include <algorithm>

namespace vexa {
namespace {

// A glyph is a list of steps on a grid from 0 to 18, each a word and its numbers:
//
//   line, dots X Y X Y ...   a polyline, solid or dotted
//   fill X Y X Y ...         a filled polygon
//   arc X Y RX RY FROM BY    in degrees, anticlockwise from three o'clock
//   at X Y X Y ...           anchors
//   ink, blue, red, green, white   the colour of what follows
struct ToolGlyph {
  // The numeric value of a LineTool, by which PaintToolGlyph finds the entry.
  int tag;
  const char* steps;
};

// Coordinates 0 to 18 make 19 pixels a side.
constexpr int kGlyphGrid = 19;

// Found by tag and not by position, so a gap such as 29 needs no filler.
constexpr ToolGlyph kToolGlyphs[] = {
    {1, "line 0 18 18 0; at 6 12 12 6"},
    {2, "line 3 15 15 3; at 3 15 15 3"},
    {3, "line 0 11 15 0; line 3 18 18 7; at 3 8.8 11 2.9 11 12.1"},
    {4,
     "dots 0 9 18 9; line 0 9 1.5 5.3 3 2.9 4.5 2 6 2.9 7.5 5.3 10.5 12.7 12 15.1 13.5 16 15 15.1 "
     "16.5 12.7 18 9"},
    {5,
     "line 0 1 18 1; line 0 17 18 17; blue; line 0 7 9 7; line 0 11 9 11; red; "
     "arc 14.5 9 3.5 4 50 310; line 18 9 15 9"},
    {6,
     "line 0 1 18 1; line 0 17 18 17; blue; line 0 5 7 5; line 0 9 7 9; line 0 13 7 13; red; "
     "line 11 14 17 4; arc 11.5 6 1.5 1.7 0 360; arc 16.5 12 1.5 1.7 0 360"},
    {7, "arc 9 4 7.5 11 180 180; at 1.5 4 9 15"},
    {8, "line 2 4 16 4 16 14 2 14 2 4; at 2 4 16 14"},
    {9,
     "line 1 17 17 1; blue; line 1 17 5 0; line 1 17 11 0; line 1 17 18 7; line 1 17 18 13; "
     "at 1 17"},
    {10, "line 1 1 1 17; blue; line 3 1 3 17; line 6 1 6 17; line 10 1 10 17; line 17 1 17 17"},
    {11, "line 1 1 1 17; blue; line 6 1 6 17; line 11 1 11 17; line 16 1 16 17; at 1 9 6 9"},
    {12,
     "line 1 17 16 2; dots 16 2 16 17 1 17; blue; line 1 17 18 6; line 1 17 18 11.5; "
     "at 1 17 16 2"},
    {13,
     "line 1 12 17 6; blue; dots 1 6 17 0; dots 1 18 17 12; red; line 5 8 5 13; "
     "line 9 6 9 12; line 13 4 13 10"},
    {14,
     "line 0 7 10 3; line 0 12 10 8; line 0 17 10 13; blue; dots 12 2.2 18 0; "
     "dots 12 7.2 18 5; dots 12 12.2 18 10"},
    {15,
     "fill 3 2 15 2 15 6 14 6 13 3.6 10.2 3.6 10.2 15 12 15.4 12 16 6 16 6 15.4 7.8 15 7.8 3.6 "
     "5 3.6 4 6 3 6"},
    {16, "red; fill 9 2 15 9 11 9 11 16 7 16 7 9 3 9"},
    {17, "green; fill 9 16 15 9 11 9 11 2 7 2 7 9 3 9"},
    {18,
     "line 7 16 1.5 10.5 10.5 1.5 17 8 9 16 7 16; line 9 16 18 16; red; "
     "fill 6 6 10.5 1.5 17 8 12.5 12.5"},
    {19,
     "red; line 2 4 16 4; line 7 4 7 1 11 1 11 4; line 4 4 5 17 13 17 14 4; line 7 7 7 14; "
     "line 11 7 11 14"},
    {20, "green; fill 15 15 15 6 12 9 6 3 3 6 9 12 6 15"},
    {21, "green; fill 3 15 3 6 6 9 12 3 15 6 9 12 12 15"},
    {22, "red; fill 15 3 15 12 12 9 6 15 3 12 9 6 6 3"},
    {23, "red; fill 3 3 3 12 6 9 12 15 15 12 9 6 12 3"},
    {24, "line 0 9 18 9; at 9 9"},
    {25, "line 9 0 9 18; at 9 9"},
    {26, "line 2 16 16 2; blue; dots 2 16 18 16; arc 2 16 9 9 0 45; at 2 16"},
    {27, "line 2 2 16 16; blue; dots 2 2 18 2; arc 2 2 9 9 0 -45; at 2 2"},
    {28, "arc 9 9 5 5 0 360; blue; arc 9 9.5 9.5 3 125 290; at 16 2"},
    {30, "line 2 16 18 0; at 2 16 9 9"},
    {31, "line 0 13 18 5; blue; line 0 8 18 0; line 0 18 18 10; at 4.5 11 13.5 7"},
    {32, "line 2 16 14 4; fill 17 1 14.5 9 9 3.5; at 2 16"},
    {33, "line 2 16 8 2 16 14 2 16; at 2 16 8 2 16 14"},
    {34, "line 0 17 5 7 13 15 13 1; blue; line 10 1 17 1; line 10 5 17 5; line 10 9 17 9"},
    {35, "arc 9 14 9 9 0 180; arc 9 14 6 6 0 180; arc 9 14 3 3 0 180; at 9 14"},
    {36, "line 2 1 2 17; line 6 1 6 17; line 10 1 10 17; blue; dots 16 1 16 17; at 2 13 6 5 10 10"},
    {37,
     "line 1 17 17 17; line 1 12 17 12; blue; dots 1 6 17 6; dots 1 1 17 1; red; line 9 17 9 5; "
     "fill 9 2 11.5 7 6.5 7"},
    {38, "arc 9 9 8.5 5.5 0 360"},
    {39,
     "line 0 13 13 0 18 5 5 18 0 13; blue; line 3 10 5.5 12.5; line 5.3 7.7 7 9.4; "
     "line 7.7 5.3 10.2 7.8; line 10 3 11.7 4.7"},
    {40,
     "arc 9 13 9.5 9 27 126; arc 9 5 9.5 9 207 126; arc 9 9 2.5 2.5 0 360; red; line 2 17 16 1"},
    {41,
     "arc 9 10 9.5 9 27 126; arc 9 2 9.5 9 207 126; arc 9 6 2.5 2.5 0 360; blue; "
     "dots 1 14 17 14; dots 1 17 17 17; red; line 3 12 15 0"},
    {42,
     "arc 9 10 9.5 9 27 126; arc 9 2 9.5 9 207 126; at 9 6; blue; line 1 14 17 14; "
     "line 1 17 17 17"},
    {43, "line 1 4 17 4; line 1 9 17 9; line 1 14 17 14; at 5 4 13 9 8 14"},
};

// As y grows downwards, these two chevrons point down and those of the fold glyph point up.
constexpr char kUnfoldGlyph[] = "blue; line 5 4 9 8 13 4; line 5 9 9 13 13 9";
constexpr char kFoldGlyph[] = "blue; line 5 9 9 5 13 9; line 5 14 9 10 13 14";
constexpr char kCloseGlyph[] = "white; line 6 6 12 12; line 6 12 12 6";

constexpr Color kGlyphInk = Rgb(48, 58, 74);
constexpr Color kGlyphBlue = Rgb(31, 111, 214);
// The first word of every step is looked up here. One that is no colour, such as "line", leaves
// the colour as it was.
constexpr std::pair<const char*, Color> kGlyphColors[] = {{"ink", kGlyphInk},
                                                          {"blue", kGlyphBlue},
                                                          {"red", Rgb(217, 38, 44)},
                                                          {"green", Rgb(18, 145, 74)},
                                                          {"white", Color::kWhite}};

void PaintGlyphStep(QPainter& painter, const QString& word, const QPolygonF& pairs, Color color) {
  constexpr double kStrokeWidth = 1.15, kAnchorRadius = 2, kSixteenths = 16;
  QPen pen(ToQColor(color), kStrokeWidth, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin);
  // Dash lengths count in pen widths: 0.4 × 1.15 is about half a pixel, which the round caps widen
  // to a dot.
  if (word == "dots") pen.setDashPattern({0.4, 2.2});
  painter.setPen(word == "fill" || word == "at" ? QPen(Qt::NoPen) : pen);
  // Anchors are blue whatever colour is in force. The brush matters to polygons and ellipses
  // alone; arcs and polylines are not filled.
  painter.setBrush(ToQColor(word == "at" ? kGlyphBlue : color));
  if (word == "fill") {
    painter.drawPolygon(pairs);
  } else if (word == "at") {
    for (const QPointF center : pairs) painter.drawEllipse(center, kAnchorRadius, kAnchorRadius);
  } else if (word == "arc") {
    // The pairs are centre, radii and angles, so an arc must have all six numbers. QPainter wants
    // sixteenths of a degree: in "arc 9 4 7.5 11 180 180" both angles become 2880, which draws the
    // lower half of the ellipse.
    const QPoint angles = (pairs[2] * kSixteenths).toPoint();
    painter.drawArc(QRectF(pairs[0] - pairs[1], pairs[0] + pairs[1]), angles.x(), angles.y());
  } else {
    painter.drawPolyline(pairs);
  }
}

void PaintGlyphSteps(Canvas& canvas, const Rect& rect, const QString& steps) {
  QPainter& painter = canvas.painter();
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  // Whole numbers of the grid are the middles of pixels.
  painter.translate(rect.left + (rect.Width() - kGlyphGrid) / 2 + 0.5,
                    rect.top + (rect.Height() - kGlyphGrid) / 2 + 0.5);
  // A list begins in ink, and a colour lasts over the following steps until the next colour word.
  Color color = kGlyphInk;
  for (const QString& step : steps.split(u';')) {
    // Skipping empty parts drops the blank after a semicolon, so that the step's word comes first.
    // A step without any word would break front() below, so a list must not end in a semicolon.
    const QStringList words = step.split(u' ', Qt::SkipEmptyParts);
    for (const auto& [name, named] : kGlyphColors) {
      if (words.front() == name) color = named;
    }
    QPolygonF pairs;
    // Word 0 is the step's name, so the pairs are words 1 and 2, 3 and 4, and so on: "at 6 12 12
    // 6" gives (6, 12) and (12, 6). A last number without a partner is dropped.
    for (qsizetype i = 2; i < words.size(); i += 2) {
      pairs.append({words[i - 1].toDouble(), words[i].toDouble()});
    }
    // A colour word has no numbers, so it sets the colour and draws nothing.
    if (!pairs.isEmpty()) PaintGlyphStep(painter, words.front(), pairs, color);
  }
  painter.restore();
}

}  // namespace

// A tool without an entry in the table paints nothing.
void PaintToolGlyph(Canvas& canvas, const Rect& rect, LineTool tool) {
  const auto* glyph = std::ranges::find(kToolGlyphs, static_cast<int>(tool), &ToolGlyph::tag);
  if (glyph != std::end(kToolGlyphs)) PaintGlyphSteps(canvas, rect, glyph->steps);
}

// The glyph shows what a press would do, not the present state: a folded group gets the unfolding
// one.
void PaintFoldGlyph(Canvas& canvas, const Rect& rect, bool folded) {
  PaintGlyphSteps(canvas, rect, folded ? kUnfoldGlyph : kFoldGlyph);
}

void PaintCloseGlyph(Canvas& canvas, const Rect& rect) {
  PaintGlyphSteps(canvas, rect, kCloseGlyph);
}

}  // namespace vexa
