// A drawn line as it lies in its pane at this moment: its points, its figure, and where it is hit.
#pragma once

#include <QPolygonF>

#include "core/settings/theme_roles.h"
#include "drawing/model/line.h"

namespace vexa {

// What is to be painted.
struct LineFigure {
  // The line's own pen, or that pen dotted or solid whatever its style.
  enum class Dashes { kOwn, kDotted, kSolid };
  struct Stroke {
    QPolygonF points;
    Dashes dashes;
  };
  struct Label {
    // The top left, or the top right of a label that ends here.
    QPoint at;
    QString text;
    bool ends_here = false;
  };

  // Leaves out a segment without length, and one with an absent end.
  void AddSegment(QPoint from, QPoint to, Dashes dashes = Dashes::kOwn);
  void AddPolyline(QPolygonF points, Dashes dashes = Dashes::kOwn);

  std::vector<Stroke> strokes;
  std::vector<Label> labels;
  // Scales are labelled in a small font rather than the line's own.
  bool small_labels = false;
  // A thin pen of this colour takes the place of the line's.
  std::optional<ThemeColor> mark_color;
};

// A derived point that has no place in the pane.
inline constexpr QPoint kAbsentPoint(-1, -1);

// A hit is one of these, or the index of an anchor.
inline constexpr int kLineMissed = -1;
inline constexpr int kLineBodyHit = 256;

// Borrows its line and its context.
struct LineShape {
  LineFigure Figure() const;
  int HitTest(QPoint point) const;

  const Rect& rect() const { return context.rect; }
  double price(size_t anchor) const { return line.anchors[anchor].price; }
  // With the instrument's decimals, and cut rather than rounded when it has none.
  QString PriceLabel(double price) const;

  const TLine& line;
  const CLineContext& context;
  // The bar and the pixel of each anchor.
  std::vector<int> bars;
  std::vector<QPoint> anchors;
  // What they mean depends on the kind. None when there is nothing to draw.
  std::vector<QPoint> derived;
  // Of a level set, in percent.
  std::vector<double> ratios;
};

// Nothing for a hidden line, or one with an anchor at a time that the chart does not reach. Only a
// level may begin before the bars.
std::optional<LineShape> LayOutLine(const TLine& line, const CLineContext& context);

}  // namespace vexa
