// The quote board: the instruments of one block as large cells, docked at the frame's right edge.
// It does not scroll; what has no room is neither shown nor subscribed to.
#pragma once

#include <span>

#include "marketdata/block/block.h"
#include "ui/grid/draw_grid.h"
#include "views/places_before.h"

namespace vexa {

class DragBar;
struct FrameHooks;
class FrameLayout;
class FramePage;
class Mailbox;

class QuoteBoard : public TDrawGrid {
 public:
  QuoteBoard(FrameHooks& hooks, Mailbox& mailbox, FrameLayout& layout, FramePage& page);

  bool Shown() const { return !isHidden(); }
  void Show(bool shown);
  void SetBlock(BlockId block);

  // In the order of the cells, row by row.
  std::span<const STKPTR> ShownItems() const { return shown_items_; }

 protected:
  void resizeEvent(QResizeEvent* event) override;

 private:
  void JoinFrame(FrameHooks& hooks, Mailbox& mailbox);
  void LoadSettings();
  void SaveSettings() const;

  const BLOCK* block() const;
  Gbk NameOfBlock() const;
  void FindBlock(GbkView name);

  void MeasureQuoteBoard();
  void SetColumns(int count);
  void DragSplitterTo(QPoint global);
  void FitColumnsToWidth();
  void FitColumnsToFrame();
  void LayoutQuoteBoard();

  void DrawItem(Canvas& canvas, int col, int row, const Rect& cell) const;
  // Takes effect at the end of the batch.
  void RepaintQuoteBoardItem(STKPTR stock);

  void PopUpMenu(QPoint global);
  void ChooseBlock();
  void KeepPlaces();
  // What a press at that point is meant for.
  STKPTR AimedItem(QPoint point) const;
  void OpenChart(STKPTR stock);

  FramePage& page_;
  DragBar* splitter_;
  BlockId block_id_ = BlockId::kNone;
  std::vector<STKPTR> shown_items_;
  PlacesBefore places_;
  // Stands in for the id while the blocks are rebuilt.
  Gbk block_name_;
  // Around the cells whose quotes have changed in this batch.
  QRect changed_;
};

}  // namespace vexa
