// Ties drawn lines to a chart: they see the mouse before the chart does, and their pointer shape
// goes before the chart's.
#pragma once

#include "drawing/control/drawn_lines.h"

namespace vexa {

class TDrawView;

class ChartLines : public QObject, private LineChart {
 public:
  explicit ChartLines(TDrawView& view);

  DrawnLines& lines() { return lines_; }

  // For an event of the surface; false when it is the chart's.
  bool Take(QEvent& event);
  // Moves are for both, the chart first.
  void FollowMove(const QMouseEvent& event);
  void SetChartCursor(const QCursor& cursor);
  // In place of the chart's, until the pointer is next followed.
  void ShowCursor(LineCursor cursor);

 private:
  QWidget& LineSurface() const override;
  LineOwner ShownLineOwner() const override;
  bool BuildLineContext(CLineContext& context, int pane) const override;
  bool AllowsRegression() const override;
  void HideDataWindow() override;
  void ShowToolTipAt(QPoint point, const QString& text) override;

  bool TakePress(const QMouseEvent& event);
  void HideTipAwayFrom(QPoint point);
  void PointAt(QPoint point);

  TDrawView& view_;
  DrawnLines lines_{*this};
  // The left button went down on the lines, so its release is theirs too.
  bool owns_press_ = false;
  QPoint pointer_;
  LineCursor line_cursor_ = LineCursor::kNone;
  QCursor chart_cursor_;
  std::optional<QPoint> tip_point_;
};

}  // namespace vexa
