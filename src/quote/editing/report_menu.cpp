/*
 * Builds and runs the pop-up menu of a quote table. A request on the table or a scroll bar
 * rebuilds the items, shows them, and invokes the chosen one only after the clicked instrument has
 * been found and selected again. The commands then change the block, the hidden codes or the
 * columns, and reload or share the result. What is offered depends on whether the table shows a
 * user block, another block or none.
 */
#include "quote/editing/report_menu.h"

#include <QScrollBar>

#include "core/keys/hot_keys.h"
#include "marketdata/block/block_group.h"
#include "marketdata/market/lookups.h"
#include "platform/gui/modal.h"
#include "platform/os/prompt.h"
#include "quote/columns/column_editor.h"
#include "quote/editing/menu_items.h"
#include "quote/grid/table_grid.h"
#include "quote/table/hidden_codes.h"
#include "quote/table/quote_table.h"
#include "quote/table/report_input.h"
#include "quote/tabs/report_tabs.h"
#include "views/modal_scope.h"
#include "views/panes/multi_view_main.h"
#include "views/records/stored_names.h"
#include "views/user_blocks.h"

namespace vexa {
namespace {

void ReportHiddenCodesNotSaved() { ShowError("保存隐藏品种失败。  "); }

}  // namespace

// The scroll bars are collected once, so they must exist before the menu is made.
ReportMenu::ReportMenu(TReport& table) : TPopupMenu(&table), table_(table) {
  SetName("PopupMenu1");
  OpenOn(table);
  // Other children pass the request up to the table.
  for (QScrollBar* bar : table.findChildren<QScrollBar*>()) OpenOn(*bar);
}

// The point is relative to the widget that was clicked, so that same widget must map it to the
// screen. After missed input no menu opens.
void ReportMenu::OpenOn(QWidget& widget) {
  widget.setContextMenuPolicy(Qt::CustomContextMenu);
  connect(&widget, &QWidget::customContextMenuRequested, this, [this, &widget](QPoint at) {
    if (table_.input().has_missed()) return;
    Build();
    TMenuItem* chosen = TrackPopupMenu(*this, widget.mapToGlobal(at), &table_);
    if (chosen && ReturnToClickedRow()) InvokePopupCommand(chosen);
  });
}

void ReportMenu::Build() {
  // Kept as text and not as a row index, since an index would name another instrument once the
  // rows are re-ranked. It must be set before the menu is shown.
  clicked_ = StockTextOf(table_.selected_stock());
  Clear();
  AddViewItems();
  AddSeparator();
  AddBlockItems();
  AddSeparator();
  AddInstrumentItems();
  AddSeparator();
  AddTableSetupItems(*this, table_, [this] { EditColumns(); });
}

void ReportMenu::AddViewItems() {
  TMenuItem& views = Add("变换画面(&P)").SetName("P1");
  views.Add("期权报价(&O)", [this] { table_.PostToPage(Msg::kShowOptionBoard); }).SetName("RPToO1");
  AddChartAndNewsItems(views, table_);
}

void ReportMenu::AddBlockItems() {
  Add(CaptionWithHotKey("添加板块", Command::kAddBlockTab), [this] {
    table_.ChooseBlockTab();
  }).SetName("N1");
  // One tab always has to stay, so with a count of 1 the item is disabled.
  Add(CaptionWithHotKey("关闭板块", Command::kCloseBlockTab), [this] { table_.CloseBlockTab(); })
      .SetName("N3")
      .SetEnabled(table_.tabs().count() > 1);
  Add("板块设置(&B)", [this] { table_.page().host().EditUserBlocks(); }).SetName("N12");
}

// From a user block an instrument can be deleted; from another block it can only be hidden.
// Without a block neither is offered.
void ReportMenu::AddInstrumentItems() {
  AddOwnBlockAndAlarmItems(*this, table_, [this](BlockId id) { table_.AddSelectedToBlock(id); });
  if (UserBlock()) {
    Add("删除(&D)", [this] { DeleteSelected(); }).SetName("N9");
  } else if (table_.current_block()) {
    Add("隐藏(&H)", [this] { HideSelected(); }).SetName("H1");
    Add("取消隐藏(&W)", [this] { ShowHidden(); }).SetName("W1");
  }
}

// An empty table has no row to return to, and still lets the command run. Otherwise it fails if
// the text no longer finds an instrument or the rows no longer hold it. Index 4 among the rows is
// grid row kFirstRow + 4.
bool ReportMenu::ReturnToClickedRow() {
  if (clicked_.empty()) return true;  // The table is empty.
  const auto stock = FindStockByText(clicked_);
  const std::optional<int> index = stock ? table_.rows().Find(*stock) : std::nullopt;
  if (index) table_.grid().SetRow(TableGrid::kFirstRow + *index);
  return index.has_value();
}

// Callable from outside the menu, so it checks for a user block and for rows itself.
void ReportMenu::DeleteSelected() {
  BLOCK* block = UserBlock();
  if (!block || table_.rows().empty()) return;
  EraseItem(*block, table_.selected_stock());
  CommitUserBlock(table_.page().host(), *block);
}

void ReportMenu::HideSelected() {
  const BLOCK* block = table_.current_block();
  const IDS* record = GetNameRecord(table_.selected_stock());
  if (!block || !record) return;
  // The code is stored before the row goes, so a failed save leaves the table as it was.
  if (!HideCode(*block, record->code)) return ReportHiddenCodesNotSaved();
  // Read before the erase. Afterwards the same index names the row that followed: hiding index 2
  // of 5 selects the former index 3.
  const int index = table_.selected_index();
  table_.rows().items().erase(table_.rows().items().begin() + index);
  table_.ShowRowsAndSelect(index);
  table_.ShareBlock();
}

// A failed save stops before the reload. Without a block there is nothing to clear, but the table
// is still reloaded and shared.
void ReportMenu::ShowHidden() {
  const BLOCK* block = table_.current_block();
  if (block && !ClearHiddenCodes(*block)) return ReportHiddenCodesNotSaved();
  table_.ReloadBlock();
  table_.ShareBlock();
}

void ReportMenu::EditColumns() {
  const BLOCK* block = table_.current_block();
  if (!block) return;
  // Held until the function returns, so it spans the reload as well as the dialog.
  const ModalScope modal;
  auto* editor = new TAdjTitle(&table_);
  editor->Setup(TableLayoutOfBlock(*block));
  if (RunModal(editor) != QDialog::Accepted) return;
  // Reached only when the editor was accepted; cancelling leaves the table as it is.
  table_.ReloadBlock();
  table_.ShareColumns();
}

// Null both when there is no block and when the block is not the user's, so callers need one test.
BLOCK* ReportMenu::UserBlock() const {
  BLOCK* block = table_.current_block();
  return block && block->kind == BlockKind::kUser ? block : nullptr;
}

}  // namespace vexa
