/*
 * Turns mouse and drag events of a table's grid into dragging instruments out and dropping them
 * in. A left press on a row is remembered, and a long enough move then starts the drag. A drop is
 * posted as a task, which ends in DropStock. That changes the user block, selects the instrument's
 * row and commits the block if it changed.
 */
#include "quote/editing/report_drag_drop.h"

#include <QApplication>
#include <QDropEvent>

#include "platform/os/prompt.h"
#include "quote/grid/table_grid.h"
#include "quote/table/quote_table.h"
#include "quote/table/report_input.h"
#include "views/panes/multi_view_main.h"
#include "views/stock_drag.h"
#include "views/user_blocks.h"

namespace vexa {

// The filter sits on the grid, so the points it gets are in the grid's coordinates, as MouseToCell
// needs.
ReportDragDrop::ReportDragDrop(TReport& table) : table_(table) {
  table.grid().setAcceptDrops(true);
  table.grid().installEventFilter(this);
}

// True keeps the event from the grid. Presses and releases pass through so that selecting still
// works, a move is held back once it has become a drag, and drag events are always handled here.
bool ReportDragDrop::eventFilter(QObject*, QEvent* event) {
  switch (event->type()) {
    case QEvent::MouseButtonPress:
      OnPress(static_cast<QMouseEvent&>(*event));
      return false;
    case QEvent::MouseButtonRelease:
      press_.reset();
      return false;
    case QEvent::MouseMove:
      return OnMove(static_cast<QMouseEvent&>(*event));
    case QEvent::DragEnter:
    case QEvent::DragMove:
    case QEvent::Drop:
      OnDrag(static_cast<QDropEvent&>(*event));
      return true;
    default:
      return false;
  }
}

void ReportDragDrop::OnPress(const QMouseEvent& press) {
  const bool on_row = table_.grid().MouseToCell(press.pos()).row >= TableGrid::kFirstRow;
  // Cleared first, so that a press of another button or off the rows also forgets an earlier one.
  press_.reset();
  if (press.button() == Qt::LeftButton && on_row && !table_.rows().empty()) press_ = press.pos();
}

bool ReportDragDrop::OnMove(const QMouseEvent& move) {
  if (!press_ || !move.buttons().testFlag(Qt::LeftButton)) return false;
  if ((move.pos() - *press_).manhattanLength() < QApplication::startDragDistance()) return false;
  // The press is used up before the drag starts, so one press leads to one drag at most. When the
  // input was missed, the move is swallowed without a drag.
  press_.reset();
  if (!table_.input().has_missed()) DragStock(table_.grid(), table_.selected_stock());
  return true;
}

void ReportDragDrop::OnDrag(QDropEvent& event) {
  const std::optional<STKPTR> stock = DraggedStock(*event.mimeData());
  event.setDropAction(Qt::CopyAction);
  event.setAccepted(stock.has_value());
  // Entering and moving need only the answer whether a drop is welcome. For the drop, stock and
  // point are copied into the task, since the event is gone when it runs.
  if (!stock || event.type() != QEvent::Drop) return;
  // The source waits for this to return, and the drop may open a message box.
  PostTask(table_.handle(),
           [this, stock, point = event.position().toPoint()] { DropStock(*stock, point); });
}

void ReportDragDrop::DropStock(STKPTR stock, QPoint point) {
  table_.Activate();
  BLOCK* block = table_.current_block();
  if (!block || block->kind != BlockKind::kUser) return;
  const std::optional<int> row = RowAt(point);
  const bool is_new = !block->Contains(stock);
  // A full block still lets an instrument it already holds be moved.
  if (is_new && block->IsFull()) return ShowError("自选品种数量太多，请加至其它自选板块。  ");
  // While the table is ranked by another column a row is no place in the block, so dropping an
  // instrument that is already there only selects it.
  const bool changes = is_new || InBlockOrder();
  if (changes) is_new ? Insert(*block, stock, row) : Move(*block, stock, row);
  table_.ShowRowsAndSelect(table_.rows().Find(stock).value_or(0));
  table_.OnRowChosen();
  if (changes) CommitUserBlock(table_.page().host(), *block);
}

// A point on the title row counts as the first row.
std::optional<int> ReportDragDrop::RowAt(QPoint point) const {
  const GridCell cell = table_.grid().MouseToCell(point);
  const int index = std::max(cell.row - TableGrid::kFirstRow, 0);
  return cell.IsValid() && table_.rows().Has(index) ? std::optional(index) : std::nullopt;
}

// From 0 to the block's count. Ascending, the table shows the block back to front.
int ReportDragDrop::BlockIndexFor(const BLOCK& block, std::optional<int> row) const {
  const int count = static_cast<int>(block.items.size());
  // In a ranked table the row says nothing about the block's order, so the place is the end.
  if (!InBlockOrder()) return count;
  if (table_.descending()) return std::min(row.value_or(count), count);
  // With 5 items, row 0 gives index 4 and row 4 gives 0. A drop past the last row also gives 0,
  // the item that an ascending table shows last.
  return row ? std::max(count - 1 - *row, 0) : 0;
}

// The block and the shown rows are separate lists, and both take the new item. The row must come
// from RowAt on the same rows, because it is used as an offset unchecked.
void ReportDragDrop::Insert(BLOCK& block, STKPTR stock, std::optional<int> row) {
  const int index = BlockIndexFor(block, row);
  const auto item = BLKSTKPTR::FromStkPtr(stock, static_cast<uint16_t>(index));
  block.items.insert(block.items.begin() + index, item);
  // In a ranked table it waits where it was dropped until the next ranking comes.
  std::vector<ReportRow>& rows = table_.rows().items();
  rows.insert(row ? rows.begin() + *row : rows.end(), item);
}

void ReportDragDrop::Move(BLOCK& block, STKPTR stock, std::optional<int> row) {
  std::vector<BLKSTKPTR>& items = block.items;
  // Taken before the erase, and not corrected for it: dragging item 1 to index 3 leaves it at
  // index 3. Only a drop at the end needs the limit below, as with 5 items index 5 is past the 4
  // that remain.
  const int index = BlockIndexFor(block, row);
  EraseItem(block, stock);
  items.insert(items.begin() + std::min<size_t>(index, items.size()), BLKSTKPTR::FromStkPtr(stock));
}

// The row-number column stands for the block's own order.
bool ReportDragDrop::InBlockOrder() const { return table_.sort_column() == ColumnId::kRow; }

}  // namespace vexa
