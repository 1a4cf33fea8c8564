// The price ladder on screen: it scrolls, keeps the last price in sight, and turns the mouse into
// wishes. It sends nothing itself.
#pragma once

#include "orderentry/ladder/ladder_gestures.h"
#include "orderentry/ladder/ladder_painter.h"
#include "ui/window/time_to_see.h"

namespace vexa {

class LadderGrid : public TDrawGrid {
  Q_OBJECT

 public:
  LadderGrid();

  const LadderModel& model() const { return model_; }
  const LadderPainter& painter() const { return painter_; }

  // Both may be null. Another contract or hedge flag ends a drag.
  void ShowBook(const CContractInfo* contract, const TradeBook* book, HedgeFlag hedge);
  void ShowQuote(const CContractInfo* contract);

  // Whether it centres by itself: at a refresh, and once the last price has moved a few rows.
  void SetFollowsLastPrice(bool follows);
  void Refresh();
  // Puts it near the middle. 0 changes nothing.
  void ScrollToPrice(double price);

 Q_SIGNALS:
  // The drag is over by then, and the handler may delete the grid.
  void Wished(const vexa::LadderWish& wish);

 protected:
  bool event(QEvent* event) override;
  void showEvent(QShowEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;

 private:
  void CentreOnLastPrice();
  void LayoutLadder(const LadderScale& scale);
  int RowsInSight() const;
  // Whether another price has only just come there.
  bool HasJustJumped(GridCell cell) const;
  // The cell that a press there is aimed at. Nothing if that is not sure.
  std::optional<GridCell> TargetOf(GridCell cell) const;
  bool AimHolds() const;
  void TellOfMovedPrices();
  void ScrollRows(int rows);
  void FollowDrag(QPoint point);
  void EndDrag();

  LadderModel model_;
  LadderPainter painter_{model_};
  // What it shows; the direction plays no part.
  PositionKey subject_;
  bool follows_last_price_ = true;
  // The last price when it was last centred on, and what was last scrolled to.
  double centred_price_ = 0;
  double scrolled_price_ = 0;
  // Since the rows last followed the market.
  TimeToSee jumped_;
  int jumped_by_ = 0;
  // By the first press of a double click, which the second one may miss by a row.
  std::optional<LadderWish> aim_;
  bool has_first_ = false;
  QPoint pressed_at_;
  // Held by a press. The cursor shows from where the drag begins.
  std::optional<LadderDrag> drag_;
  std::optional<LadderCursor> drag_cursor_;
};

}  // namespace vexa
