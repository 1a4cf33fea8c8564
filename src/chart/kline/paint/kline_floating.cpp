/*
 * Draws what floats over a finished K-line chart and follows the pointer. DrawKLineCursor picks
 * one of three pictures, a dragged divider, a zone being drawn or the cross hair with its labels,
 * and puts the data window on top if the cross hair is on. DrawSelectedPaneFrame marks the pane
 * that is selected. KLineCursorRegion gives the area that the cross hair, its labels and the data
 * window take up for a pointer position, so a change to where those are drawn has to be matched
 * there.
 */
#include "chart/kline/paint/kline_floating.h"

#include "chart/chart_view.h"
#include "chart/kline/paint/kline_texts.h"
#include "core/settings/theme.h"
#include "platform/os/format.h"
#include "views/view_paint.h"

namespace vexa {
namespace {

// cursor.point must be set; DrawKLineCursor checks that before calling.
void DrawCrossLabels(Canvas& canvas, const KLineModel& model, const KLineCursor& cursor) {
  const Rect plots = model.layout().Plots();
  const QPoint at = *cursor.point;
  if (const QString value = CrossValueText(model, at.y()); !value.isEmpty()) {
    const QSize size = AxisTagSize(value);
    const int right_place = plots.right - size.width();
    // The tag sits at the right edge until the pointer would run into it, then moves to the left.
    // With plots ending at 800 and a tag 60 wide, that happens from x = 740 on.
    const int x = at.x() < right_place ? right_place : plots.left;
    PaintAxisTag(canvas, {{x, at.y() - size.height()}, size}, value);
  }
  if (const std::optional<int> position = cursor.PointedPosition(model)) {
    const QString date = PositionDateText(model.data(), *position);
    const QSize size = AxisTagSize(date);
    // Starts at the pointer and is pushed left where it would pass the plots' right edge.
    PaintAxisTag(canvas, {{std::min(at.x(), plots.right - size.width()), plots.bottom}, size},
                 date);
  }
}

void DrawKLineDataWindow(Canvas& canvas, const KLineModel& model, const KLineCursor& cursor) {
  const KLineLayout& layout = model.layout();
  const DataWindow window = DataWindowOf(model.data(), cursor.CursorBar(model));
  // The window lies on the side of the price axis. Its width depends on its texts, so on the right
  // it is placed from its right edge.
  const int left = layout.axis_side() == AxisSide::kRight
                       ? layout.chart().right - window.Size().width()
                       : layout.chart().left + 1;
  window.Paint(canvas, {left, layout.InnerPlot(0).top});
}

void DrawZoneRubberBand(Canvas& canvas, const ZoneDrag& zone) {
  const QPoint a = zone.start;
  const QPoint b = zone.corner;
  // Without width or height there is no rectangle to outline, and its sides would fall on each
  // other under the Xor pen.
  if (a.x() == b.x() || a.y() == b.y()) return;
  canvas.Polyline({a, {b.x(), a.y()}, b, {a.x(), b.y()}, a}, Pen::Xor(Color::kWhite));
}

}  // namespace

void DrawSelectedPaneFrame(Canvas& canvas, const KLineModel& model) {
  const int pane = model.panes().selected_pane();
  const Rect axis = model.layout().Axis(pane);
  const int left = axis.left + (model.layout().axis_side() == AxisSide::kRight ? 1 : 0);
  const Rect frame(left, axis.top + 1, axis.right, model.layout().Pane(pane).bottom);
  // The main pane is never framed, as only sub-charts take a chosen formula.
  if (pane != 0 && !frame.IsEmpty())
    canvas.Frame(frame, ThemeColors[ThemeColor::kSelectedPaneFrame]);
}

QString CrossValueText(const KLineModel& model, int y) {
  const KLineLayout& layout = model.layout();
  const IDS* name = model.data().record();
  // Only the row matters for finding the pane, so any x inside the chart will do.
  const std::optional<int> pane = layout.PaneAt({layout.chart().left, y});
  // The rows between a pane's top and its inner plot have no value, and without positions there is
  // nothing to scale by.
  if (!name || !pane || y < layout.InnerPlot(*pane).top || model.data().position_count() == 0) {
    return {};
  }
  // The main pane has its own number of decimals; the sub-charts use the instrument's.
  const int decimals = *pane == 0 ? model.data().MainPaneDecimals() : name->decimals;
  return Format("%.*f", decimals, model.PlotOf(*pane).Scale().ValueAt(y));
}

void DrawKLineCursor(Canvas& canvas, const KLineModel& model, const KLineCursor& cursor) {
  const Rect plots = model.layout().Plots();
  // The order decides: a divider drag hides everything but the data window, and a zone shows only
  // once its corner has left the start.
  if (const auto* divider = cursor.Dragging<DividerDrag>()) {
    canvas.Line(plots.left, divider->y, plots.right, divider->y,
                Pen::Xor(ThemeColors[ThemeColor::kCrossHairMask]));
  } else if (const auto* zone = cursor.Dragging<ZoneDrag>(); zone && zone->corner != zone->start) {
    DrawZoneRubberBand(canvas, *zone);
  } else if (!cursor.IsBusy() && cursor.point && plots.Contains(*cursor.point)) {
    // The labels appear even with the cross hair off, as long as the pointer is over the plots.
    if (cursor.cross_hair) DrawCrossCursor(canvas, plots, *cursor.point);
    DrawCrossLabels(canvas, model, cursor);
  }
  // Outside the chain above, so the data window also stays during a drag or with the pointer
  // elsewhere.
  if (cursor.cross_hair && model.data().record()) DrawKLineDataWindow(canvas, model, cursor);
}

QRegion KLineCursorRegion(const KLineLayout& layout, QPoint at) {
  const Rect& chart = layout.chart();
  const auto rows = [&](int top, int bottom) {
    return QRect(Rect(chart.left, top, chart.right, bottom));
  };
  // The data window grows beyond the axis for a long figure.
  constexpr int kDataWindowRoom = 2 * KLineLayout::kAxisWidth;
  const int left =
      layout.axis_side() == AxisSide::kRight ? chart.right - kDataWindowRoom : chart.left;
  QRegion region(left, chart.top, kDataWindowRoom, chart.Height());
  region += QRect(at.x(), chart.top, 1, chart.Height());
  // The value tag stands on the horizontal line, so the band reaches up by its height. At y = 100
  // with a tag 16 high it runs from 84 to just below 100, across the whole chart, since the tag
  // can be at either side.
  region += rows(at.y() - AxisTagSize({}).height(), at.y() + 1);
  region += rows(chart.top, layout.Plots().top);
  // Holds the date tag, which hangs from the plots' lower edge.
  region += rows(layout.Plots().bottom, chart.bottom);
  for (int pane = 0; pane < layout.pane_count(); ++pane) {
    region += rows(layout.Pane(pane).top, layout.InnerPlot(pane).top);
  }
  return region;
}

}  // namespace vexa
