/*
 * Lets the user choose a trade list and then show, hide, reorder and resize its columns. Edits go
 * straight into the layout that PendingLayouts holds for the list in shown_, and the rows are then
 * rewritten from it, so the layout is the source and the widget a view. One width editor floats
 * over the clicked cell, and edited_row_ tells whether it is open and for which row. A typed width
 * is accepted before the list is switched or a row is moved, because edited_row_ is an index into
 * the current layout.
 */
#include "tradewindow/settings/column_tab.h"

#include <QKeyEvent>
#include <QScopedValueRollback>

#include "platform/gui/keys.h"
#include "ui/controls/edits/number_spin.h"

namespace vexa {
namespace {

enum ColumnListColumn { kFieldNameColumn, kFieldWidthColumn };

constexpr int kFieldNameWidth = 140;
constexpr int kFieldWidthWidth = 80;
constexpr int kFieldListWidth = 242;
constexpr int kListChoiceWidth = 170;
constexpr int kListChoiceFontHeight = 15;
constexpr int kListChoiceRowHeight = 24;
constexpr int kWidestSteppedColumn = 999;

}  // namespace

ListColumnTab::ListColumnTab(const AccountDialog& dialog, PendingLayouts& layouts)
    : TradeSettingsTab(dialog, "PanelListCFG"),
      layouts_(layouts),
      width_(MakeNumberSpin("XPEditColumnWidth", "XPUpDownColumnWidth", 0, kWidestSteppedColumn)) {
  for (const char* caption : kConfigurableLists) lists_->Add(caption);
  lists_->setFont(Font(u"宋体", kListChoiceFontHeight).ToQFont());
  lists_->SetItemHeight(kListChoiceRowHeight);
  columns_->AddColumn("字段", kFieldNameWidth);
  columns_->AddColumn("宽度", kFieldWidthWidth);
  // As a child of the viewport the editor can take a cell's rectangle as its geometry. Its clicks
  // must stop there, or they would reach the list as clicks on the cell below.
  width_->setParent(columns_->viewport());
  width_->setAttribute(Qt::WA_NoMousePropagation);
  width_->hide();
  width_->edit()->installEventFilter(this);

  SetContent(
      this,
      Row({Sized(lists_, kListChoiceWidth), Sized(columns_, kFieldListWidth),
           Column({MakeButton("XPButtonListColumnUp", u"↑", this, [this] { MoveColumn(-1); }),
                   MakeButton("XPButtonListColumnDown", u"↓", this, [this] { MoveColumn(1); }),
                   Stretch(),
                   MakeButton("XPButton6", u"恢复默认", this, &ListColumnTab::RestoreDefaults)}),
           Stretch()}));
  connect(lists_, &QListWidget::currentRowChanged, this, &ListColumnTab::ChooseList);
  connect(columns_, &QTreeWidget::itemChanged, this, &ListColumnTab::OnItemChanged);
  connect(columns_, &TXPListView::OnMouseDown, this, &ListColumnTab::OpenWidthEditor);
  connect(width_->edit(), &TXPEdit::OnExit, this, &ListColumnTab::AcceptWidth);
}

void ListColumnTab::Enter() {
  // This fills the columns through ChooseList, but only if the current row changes, so they are
  // filled again below.
  lists_->setCurrentRow(CodeOf(shown_));
  FillColumnList();
  setFocus();
}

void ListColumnTab::AcceptWidth() {
  if (!edited_row_) return;
  // A broken number leaves the stored width as it was, and a negative one becomes 0.
  if (!width_->edit()->HoldsBrokenNumber()) {
    shown_layout().at(*edited_row_).width = std::max(TypedNumber(*width_), 0);
  }
  CloseWidthEditor();
  FillColumnList();
}

// Enter and Esc end the edit, and not the dialog.
bool ListColumnTab::eventFilter(QObject*, QEvent* event) {
  if (event->type() != QEvent::KeyPress) return false;
  const VirtualKey key = ToVirtualKey(*static_cast<QKeyEvent*>(event));
  if (key == VirtualKey::kReturn) AcceptWidth();
  if (key == VirtualKey::kEscape) CloseWidthEditor();
  return key == VirtualKey::kReturn || key == VirtualKey::kEscape;
}

void ListColumnTab::ChooseList() {
  // The width must land before shown_ changes, or it would go to the same row of the new list.
  AcceptWidth();
  // With no current row, which is -1, the first list is taken.
  const auto chosen = static_cast<TradeListId>(std::max(lists_->currentRow(), 0));
  // Rows are reused by position, so those of another list, which may have more columns, have to go
  // first.
  if (std::exchange(shown_, chosen) != chosen) columns_->clear();
  FillColumnList();
}

// A list always has as many rows, so they are made once and then only rewritten.
void ListColumnTab::FillColumnList() {
  // Writing texts and check marks emits itemChanged, and the flag keeps OnItemChanged from taking
  // that for a click.
  const QScopedValueRollback filling(filling_, true);
  for (int row = 0; const auto& [id, shown, width] : shown_layout()) {
    QTreeWidgetItem* item =
        row < columns_->RowCount() ? columns_->topLevelItem(row) : columns_->AddRow({});
    item->setSizeHint(kFieldNameColumn, {0, kFieldHeight});
    item->setText(kFieldNameColumn, TradeListMgr::CaptionOf(shown_, id));
    item->setText(kFieldWidthColumn, QString::number(width));
    item->setCheckState(kFieldNameColumn, shown ? Qt::Checked : Qt::Unchecked);
    ++row;
  }
}

void ListColumnTab::OnItemChanged(QTreeWidgetItem* item) {
  if (filling_) return;
  const int row = columns_->indexOfTopLevelItem(item);
  if (item->checkState(kFieldNameColumn) == Qt::Checked) {
    shown_layout().at(row).shown = true;
    return;
  }
  // HideColumn may refuse, so the rows are rewritten to bring the check mark back before the
  // messages appear.
  const QStringList objections = layouts_.HideColumn(shown_, row);
  FillColumnList();
  for (const QString& objection : objections) ShowInformation(objection);
}

void ListColumnTab::MoveColumn(int step) {
  AcceptWidth();
  ListLayout& layout = shown_layout();
  const int row = columns_->SelectedRow();
  // Without a selection or past either end nothing moves: row 0 with step -1 would give -1.
  if (row >= 0 && row + step >= 0 && row + step < std::ssize(layout)) {
    std::swap(layout[row], layout[row + step]);
    FillColumnList();
    columns_->SelectRow(row + step);
  }
  columns_->setFocus();
}

void ListColumnTab::RestoreDefaults() {
  CloseWidthEditor();
  layouts_.RestoreDefaultColumns();
  FillColumnList();
}

void ListColumnTab::OpenWidthEditor(Qt::MouseButton button, int x, int y) {
  // Ends an edit in another cell first, whichever button was pressed.
  AcceptWidth();
  const QModelIndex cell = columns_->indexAt({x, y});
  // A click beside the rows gives an invalid index, whose column is -1, and ends here too.
  if (button != Qt::LeftButton || cell.column() != kFieldWidthColumn) return;
  const int width = shown_layout().at(cell.row()).width;
  const Rect place = columns_->CellRect(cell.row(), kFieldWidthColumn);
  width_->SetValue(width);
  // The text is set by itself, so that a stored width above the spin's 999 is still shown as it
  // is.
  width_->edit()->setText(QString::number(width));
  width_->setFixedWidth(place.Width());
  width_->setGeometry(place);
  width_->show();
  width_->setFocus(Qt::TabFocusReason);
  edited_row_ = cell.row();
}

void ListColumnTab::CloseWidthEditor() {
  // Cleared first, because moving the focus away can fire OnExit. AcceptWidth then finds no row
  // and stores nothing, which is how Esc drops a typed width.
  edited_row_.reset();
  // Qt passes the focus of a widget that is hidden on to another one, so the list takes it
  // beforehand.
  if (width_->hasFocus()) columns_->setFocus();
  width_->hide();
}

}  // namespace vexa
