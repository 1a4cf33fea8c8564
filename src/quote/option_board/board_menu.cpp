/*
 * Gives an option board its context menu. AttachBoardMenu creates the menu once, as a child of the
 * board, and at each OnPopup BuildBoardMenu fills it with items that act on that board.
 */
#include "quote/option_board/board_menu.h"

#include <QScrollBar>

#include "platform/gui/modal.h"
#include "quote/columns/column_editor.h"
#include "quote/editing/menu_items.h"
#include "quote/option_board/option_board.h"
#include "ui/window/menu_item.h"
#include "views/modal_scope.h"
#include "views/panes/multi_view_main.h"
#include "views/user_blocks.h"

namespace vexa {
namespace {

void AddCurrentToBlock(TReportTStl& board, BlockId block) {
  const STKPTR stock = board.attr().stock;
  if (stock.IsValid()) AddStockToBlock(board.page().host(), block, stock);
}

void EditBoardColumns(TReportTStl& board) {
  // Lasts until the function returns, so it covers the whole run of the editor.
  const ModalScope modal;
  auto* editor = new TAdjTitle(&board);
  editor->Setup(OpTableDef().table);
  // The board can be closed while the editor is open, so an accepted edit alone isn't enough to
  // share the columns.
  if (RunModal(editor) == QDialog::Accepted && !board.closed()) board.ShareColumns();
}

// Afresh for each opening, so that it shows the hot keys and the user's blocks as they are.
void BuildBoardMenu(TPopupMenu& menu, TReportTStl& board) {
  // Without this, each opening would add all the items once more.
  menu.Clear();
  TMenuItem& views = menu.Add("变换画面(&P)").SetName("P1");
  views.Add("报价画面(&P)", [&] { board.PostToPage(Msg::kShowQuoteTable); }).SetName("TROToP");
  AddChartAndNewsItems(views, board);
  menu.AddSeparator();
  AddOwnBlockAndAlarmItems(menu, board, [&](BlockId block) { AddCurrentToBlock(board, block); });
  menu.AddSeparator();
  AddTableSetupItems(menu, board, [&] { EditBoardColumns(board); });
}

}  // namespace

// The board's scroll bars must exist by now, as only those found here get the menu.
void AttachBoardMenu(TReportTStl& board) {
  auto* menu = new TPopupMenu(&board);
  menu->SetName("PopupMenu1");
  menu->AttachTo(board);
  // Other children pass the request up to the board.
  for (QScrollBar* bar : board.findChildren<QScrollBar*>(Qt::FindDirectChildrenOnly)) {
    menu->AttachTo(*bar);
  }
  // The menu is deleted with the board, so the captured references hold for as long as it can
  // signal.
  QObject::connect(menu, &TPopupMenu::OnPopup, [menu, &board] { BuildBoardMenu(*menu, board); });
}

}  // namespace vexa
