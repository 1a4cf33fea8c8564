// The mouse on a K-line chart.
#pragma once

#include "chart/kline/model/kline_cursor.h"

class QMouseEvent;

namespace vexa {

class TTechForm;

class KLineMouse {
 public:
  explicit KLineMouse(TTechForm& view);

  void Press(const QMouseEvent& event);
  void Move(const QMouseEvent& event);
  void Release(const QMouseEvent& event);
  void DoubleClick(const QMouseEvent& event);
  void Hover(QPoint at);
  void Leave();
  void CancelDrag();

 private:
  void PressInPane(int pane, QPoint at);
  void DragDates(AxisDrag& drag, int x);
  void FinishZone(const ZoneDrag& zone);
  Qt::CursorShape ShapeAt(QPoint at) const;
  QString WeightTextAt(QPoint at) const;

  TTechForm& view_;
  KLineModel& model_;
  KLineCursor& cursor_;
  // Where the pointer rested when the tip came.
  std::optional<QPoint> tip_point_;
};

}  // namespace vexa
