/*
 * Places levels between the rows of two anchors and labels them with prices. The Compute functions
 * append a left and a right end per level to shape.derived. The Draw functions walk the same ratio
 * list or step table again, so level i must stay at indexes 2i and 2i + 1. Rows come from the
 * anchors' pixels, prices from the anchors' prices.
 */
#include "drawing/kinds/levels.h"

#include <cmath>

#include "drawing/model/line_defaults.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr QPoint kLevelLabelIndent(4, 0);

struct CompoundLevel {
  int parts;
  int whole;
  // None at the two anchors.
  const char* text = nullptr;
};
constexpr CompoundLevel kCompoundSteps[] = {
    {0, 8},        {1, 8, "12.5%"}, {2, 8, "25%"}, {3, 8, "37.5%"}, {4, 8, "50%"},  {5, 8, "62.5%"},
    {6, 8, "75%"}, {7, 8, "87.5%"}, {8, 8},        {1, 3, "33.3%"}, {2, 3, "66.7%"}};

// The first anchor is 0 percent and the second 100. Between rows 100 and 300, 25 percent gives row
// 150.
float LevelRow(const LineShape& shape, double percent) {
  const int from = shape.anchors[0].y(), to = shape.anchors[1].y();
  return static_cast<float>(from + (to - from) * percent / 100);
}

void AddLevel(LineShape& shape, int row) {
  shape.derived.emplace_back(shape.rect().left, row);
  shape.derived.emplace_back(shape.rect().right, row);
}

// From the anchors' prices: that of its row would change with every zoom.
QString LevelPrice(const LineShape& shape, double share) {
  const double price = std::lerp(shape.price(0), shape.price(1), share);
  // Prices are left-aligned and padded to seven characters.
  return Format("%-7.*f", shape.context.decimals, price * shape.context.price_factor);
}

// False for a level that is not `margin` rows inside the pane.
bool DrawLevel(const LineShape& shape, LineFigure& figure, size_t level, int margin, bool solid) {
  const QPoint left = shape.derived[2 * level];
  if (left.y() < shape.rect().top + margin || left.y() > shape.rect().bottom - margin) return false;
  figure.small_labels = true;
  figure.AddSegment(left, shape.derived[2 * level + 1],
                    solid ? LineFigure::Dashes::kOwn : LineFigure::Dashes::kDotted);
  return true;
}

void DrawRatioLevels(const LineShape& shape, LineFigure& figure, int margin, const char* format) {
  constexpr double kTolerance = 1e-4;
  for (size_t level = 0; level < shape.ratios.size(); ++level) {
    const double percent = shape.ratios[level];
    // Ratios are doubles, so 0 and 100 are matched within a tolerance. These two levels get the
    // line's own pen.
    const bool at_anchor = std::abs(percent) < kTolerance || std::abs(percent - 100) < kTolerance;
    if (!DrawLevel(shape, figure, level, margin, at_anchor)) continue;
    figure.labels.push_back({shape.derived[2 * level] + kLevelLabelIndent,
                             Format(format, percent, LevelPrice(shape, percent / 100))});
  }
}

}  // namespace

void ComputeRatioLevels(LineShape& shape) {
  shape.ratios = GetRatioList(shape.line.kind);
  for (const double percent : shape.ratios) {
    AddLevel(shape, TruncatedPixel(LevelRow(shape, percent)));
  }
}

void ComputeCompoundLevels(LineShape& shape) {
  const int from = shape.anchors[0].y();
  const int64_t distance = shape.anchors[1].y() - from;
  for (const CompoundLevel& step : kCompoundSteps) {
    // Multiplying first keeps the fraction: for rows 100 and 300, 3/8 gives 100 + 600 / 8 = 175,
    // while 3 / 8 alone would be 0. The 64-bit distance keeps the product from overflowing.
    AddLevel(shape, from + static_cast<int>(distance * step.parts / step.whole));
  }
}

void DrawGoldLevels(const LineShape& shape, LineFigure& figure) {
  DrawRatioLevels(shape, figure, 0, "%.2f%% %s");
}

void DrawPercentLevels(const LineShape& shape, LineFigure& figure) {
  DrawRatioLevels(shape, figure, 1, "%.2f%%  %s");
}

void DrawCompoundLevels(const LineShape& shape, LineFigure& figure) {
  for (size_t level = 0; level < std::size(kCompoundSteps); ++level) {
    const auto& [parts, whole, text] = kCompoundSteps[level];
    // DrawLevel has to run before the text is tested, because the levels at the anchors are drawn
    // too, though without labels.
    if (!DrawLevel(shape, figure, level, 1, text == nullptr) || !text) continue;
    const QString price = LevelPrice(shape, static_cast<double>(parts) / whole);
    figure.labels.push_back({shape.derived[2 * level] + kLevelLabelIndent, text});
    figure.labels.push_back({.at = shape.derived[2 * level + 1], .text = price, .ends_here = true});
  }
}

}  // namespace vexa
