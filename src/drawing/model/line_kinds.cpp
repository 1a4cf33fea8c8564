/*
 * Ties each kind's stored number to its name, its anchor count, its traits and the functions that
 * shape, draw and hit it, and finds a row by that number. LayOutLine runs a row's `derive` on the
 * mapped anchors, LineShape::Figure passes the outcome to `draw`, and hit testing asks `hits_body`
 * where there is one. The gesture code reads the anchor count to know when a new line is complete.
 */
#include "drawing/model/line_kinds.h"

#include <algorithm>

#include "drawing/kinds/curves.h"
#include "drawing/kinds/fans.h"
#include "drawing/kinds/glyphs.h"
#include "drawing/kinds/levels.h"
#include "drawing/kinds/measures.h"
#include "drawing/kinds/regression.h"
#include "drawing/kinds/straight_lines.h"
#include "drawing/kinds/time_lines.h"

namespace vexa {

// The table is static, so the span and pointers to its rows stay valid for the whole run.
std::span<const DrawingKindInfo> DrawingKinds() {
  using enum DrawingKind;
  using enum DrawingKindInfo::Trait;
  // Values stand in the member order of DrawingKindInfo. A row that stops after `draw` has a null
  // `hits_body`, so its drawn strokes are what can be hit. Kinds may share a function: a segment
  // and a ray are both drawn by DrawPointPairs and differ in what `derive` hands to it. A null
  // `derive` means that the figure comes straight from the anchors.
  static constexpr DrawingKindInfo kKinds[] = {
      {kStraightLine, "两点直线", 2, kPastBars | kAimed, ExtendToEdges, DrawPointPairs},
      {kSegment, "两点线段", 2, kPastBars, ClipSegmentToChart, DrawPointPairs},
      {kParallels, "平行线", 3, kPastBars | kAimed, ComputeParallel, DrawPointPairs},
      {kSine, "正弦线", 2, 0, nullptr, DrawSine},
      {kGoldenSection, "黄金分割线", 2, kLevel, ComputeRatioLevels, DrawGoldLevels},
      {kPercentLevels, "百分比线", 2, kLevel, ComputeRatioLevels, DrawPercentLevels},
      {kArc, "圆弧", 2, 0, nullptr, DrawHalfEllipse},
      {kRectangle, "股票箱", 2, 0, ComputeBox, DrawRectangle},
      {kGannFan, "甘氏线", 2, kPastBars | kAimed, ComputeGannFan, DrawGannFan},
      {kFibonacciTimes, "费波拉契周期线", 1, 0, nullptr, DrawFibonacciTimeLines},
      {kCycleLines, "周期线", 2, 0, nullptr, DrawCycleLines},
      {kSpeedLines, "速阻线", 2, kPastBars | kAimed, ComputeSpeedResistance, DrawSpeedResistance},
      {kRegressionBand, "线性回归带", 2, 0, ComputeRegressionBand, DrawRegressionBand},
      {kRegressionChannel, "线性回归通道", 2, 0, ComputeRegressionChannel, DrawRegressionChannel},
      {kText, "文字", 1, kGlyph, nullptr, DrawLineText, HitsLineText},
      {kUpArrow, "上箭头", 1, kGlyph, nullptr, DrawArrowMark, HitsArrowMark},
      {kDownArrow, "下箭头", 1, kGlyph, nullptr, DrawArrowMark, HitsArrowMark},
      {kDownRightArrow, "右下箭头", 1, kGlyph, nullptr, DrawArrowMark, HitsArrowMark},
      {kDownLeftArrow, "左下箭头", 1, kGlyph, nullptr, DrawArrowMark, HitsArrowMark},
      {kUpRightArrow, "右上箭头", 1, kGlyph, nullptr, DrawArrowMark, HitsArrowMark},
      {kUpLeftArrow, "左上箭头", 1, kGlyph, nullptr, DrawArrowMark, HitsArrowMark},
      {kHorizontal, "横线", 1, kLevel, nullptr, DrawHorizontal, HitsHorizontal},
      {kVertical, "竖线", 1, 0, nullptr, DrawVertical, HitsVertical},
      {kUp45, "上45度", 1, 0, nullptr, DrawUp45},
      {kDown45, "下45度", 1, 0, nullptr, DrawDown45},
      {kCompoundLevels, "", 2, kLevel, ComputeCompoundLevels, DrawCompoundLevels},
      {kRay, "射线", 2, kPastBars | kAimed, ComputeRay, DrawPointPairs},
      {kChannel, "通道线", 3, kPastBars | kAimed, ComputeChannel, DrawPointPairs},
      {kArrowSegment, "箭头线段", 2, kPastBars, ClipSegmentToChart, DrawArrowSegment},
      {kTriangle, "三角形", 3, 0, nullptr, DrawTriangle},
      {kWaveRuler, "波浪尺", 3, 0, ComputeWaveRuler, DrawWaveRuler},
      {kArcs, "多圆弧", 2, 0, nullptr, DrawArcs, HitTestArcs},
      {kFibonacciExtension, "斐波那契扩展", 3, 0, nullptr, DrawFibonacciExtension},
      {kMeasureTarget, "量度目标", 2, 0, ComputeMeasureTarget, DrawMeasureTarget},
      {kEllipse, "椭圆", 2, 0, nullptr, DrawEllipse, HitTestEllipse},
      {kDistance, "测距", 2, 0, ComputeDistanceMeasure, DrawDistanceMeasure},
  };
  return kKinds;
}

// The numbers have gaps, such as 18, 19 and 28, so a code cannot index the table and the rows are
// searched. TLine::info() dereferences the answer unchecked, so a line's kind must have a row
// here; CreateLine ensures it by taking the kind from a found row.
const DrawingKindInfo* FindDrawingKind(int code) {
  const auto kinds = DrawingKinds();
  const auto found = std::ranges::find(
      kinds, code, [](const DrawingKindInfo& info) { return static_cast<int>(info.kind); });
  return found != kinds.end() ? &*found : nullptr;
}

}  // namespace vexa
