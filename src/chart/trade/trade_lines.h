// A chart's lines of orders and positions, and what the user does with them. An order is moved by
// a click, a move and a click; meanwhile nothing else in the chart sees the mouse.
#pragma once

#include <QObject>

#include "chart/trade/trade_line_painter.h"

namespace vexa {

class ChartLines;
class TDrawView;

class TradeLines : public QObject {
 public:
  TradeLines(TDrawView& view, ChartLines& drawn_lines);

  const TradeMarks& marks() const { return marks_; }
  const std::optional<OrderDrag>& drag() const { return drag_; }

  void Attach(ChartTrading& trading) { trading_ = &trading; }
  // Also takes up the styles afresh. A drag ends when its order is no longer among the marks.
  void Reload();
  void Paint(Canvas& canvas);
  // After the chart's titles.
  void PaintDragPrices(Canvas& canvas);
  // After each batch of quotes, for the profits.
  void ShowChanges();

  // Whether a click there would pick an order up.
  bool OffersOrderAt(QPoint point) const { return PickableOrderAt(point).has_value(); }
  // These return whether the event, or the right click, was theirs.
  bool Take(QEvent& event);
  bool ToggleWheel(QPoint point);
  bool ShowLineMenu(QPoint point);

  // Ends the drag; false when there is none.
  bool ClearOrderLineSelection();
  void OnOrderFilled(int order_number);
  void OnFocusLost();

 private:
  // Nothing while the chart shows no such lines.
  std::optional<PricePane> Pane() const;
  std::optional<TradeLineScene> Scene();
  const OrderLineMark* OrderAt(const PricePane& pane, QPoint point) const;
  std::optional<TradeLineKind> KindAt(QPoint point) const;
  std::optional<OrderLineMark> PickableOrderAt(QPoint point) const;

  bool TakePress(const QMouseEvent& event);
  bool TakeRelease(const QMouseEvent& event);
  bool TakeMove(QPoint point);
  void PickUp(const OrderLineMark& order, QPoint point);
  void Drop(QPoint point);
  // False when the drag is to go on.
  bool CommitOrderLineDrag();
  void EditStyle(TradeLineKind kind);

  TDrawView& view_;
  ChartLines& drawn_lines_;
  ChartTrading* trading_ = nullptr;
  TradeMarks marks_;
  // Read when there first is something to paint.
  std::optional<TradeLineStyles> styles_;
  std::optional<OrderDrag> drag_;
  // The order that the left button went down on, or with; its release is ours too.
  std::optional<int> pressed_order_;
  // One of the drop's boxes is open.
  bool asking_ = false;
  // What the profits on the screen go by.
  double painted_price_ = 0;
};

}  // namespace vexa
