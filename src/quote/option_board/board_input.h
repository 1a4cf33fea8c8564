// What the keys, the mouse and the wheel do in the grids of an option board.
#pragma once

#include <QObject>
#include <QPoint>

#include "platform/gui/keys.h"
#include "quote/option_board/board_rows.h"

namespace vexa {

class BoardGrids;
class TReportTStl;

class BoardInput : public QObject {
 public:
  explicit BoardInput(TReportTStl& board);

 protected:
  bool eventFilter(QObject* grid, QEvent* event) override;

 private:
  void Connect(BoardSide side);

  // False leaves the key to the grid.
  bool OnKeyDown(VirtualKey key);
  void OnWheel(BoardSide side, int notches);
  void PressRow(BoardSide side, QPoint point);
  void HandleDoubleClick(BoardSide side, QPoint point);

  // Past either end it goes on at the other.
  std::optional<BoardPlace> RowsFrom(int steps, BoardSide side) const;
  // The gap between the calls and the strikes belongs to the rows.
  std::optional<int> RowAt(BoardSide side, QPoint point) const;

  TReportTStl& board_;
  BoardGrids& grids_;
};

}  // namespace vexa
