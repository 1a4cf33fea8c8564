// Instruments are dragged out of any quote table, and dropped into one that shows a user block.
#pragma once

#include <optional>

#include <QObject>
#include <QPoint>

#include "marketdata/block/block.h"

class QDropEvent;
class QMouseEvent;

namespace vexa {

class TReport;

class ReportDragDrop : public QObject {
 public:
  explicit ReportDragDrop(TReport& table);

  // Adds the instrument at that point of the grid, or moves it there if the block has it already.
  void DropStock(STKPTR stock, QPoint point);

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void OnPress(const QMouseEvent& press);
  bool OnMove(const QMouseEvent& move);
  void OnDrag(QDropEvent& event);

  // The index of the row; nothing past the last.
  std::optional<int> RowAt(QPoint point) const;
  int BlockIndexFor(const BLOCK& block, std::optional<int> row) const;
  void Insert(BLOCK& block, STKPTR stock, std::optional<int> row);
  void Move(BLOCK& block, STKPTR stock, std::optional<int> row);
  bool InBlockOrder() const;

  TReport& table_;
  // Of the left button on a row, until a drag has come of it.
  std::optional<QPoint> press_;
};

}  // namespace vexa
