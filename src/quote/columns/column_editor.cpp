/*
 * Lets the user choose, order and size the columns of the quote tables, or of the option board's
 * one table, with a tab for each table. Setup copies the tables into `copies_`, and the handlers
 * change the copy of the current tab. Commit writes the definitions back to the caller's tables,
 * which must live until then, and the names to the settings. Rows of `chosen_` and entries of the
 * copy's `columns` match by index, so whatever adds, removes or moves one must do the same to the
 * other.
 */
#include "quote/columns/column_editor.h"

#include <algorithm>

#include <QApplication>

#include "core/settings/configure_mgr.h"
#include "platform/os/prompt.h"
#include "quote/columns/columns.h"

namespace vexa {
namespace {

constexpr QSize kColumnEditorSize(676, 480);
constexpr int kItemHeight = 16;
constexpr int kNameFieldWidth = 120;
constexpr int kMaxTypedName = 8;
constexpr size_t kMaxNameBytes = 15;

constexpr int kMinWidth = 1;
constexpr int kMaxWidth = 20;
constexpr int kMaxWidthDigits = 2;
// Counts in place of a width that is not a number.
constexpr int kMistypedWidth = 9;
constexpr int kMaxFixedColumns = 5;

constexpr int kMoveUp = -1;
constexpr int kMoveDown = 1;

// First and last of each run.
constexpr std::pair<ColumnId, ColumnId> OptionBoardColumns[] = {
    {ColumnId::kRow, ColumnId::kAmplitude},
    {ColumnId::kOrderRatio, ColumnId::kOrderRatio},
    {ColumnId::kLastVolume, ColumnId::kBidAndAskVolume},
    {ColumnId::kLimitUp, ColumnId::kLimitDown},
    {ColumnId::kPrevClose, ColumnId::kPrevClose},
    {ColumnId::kOpenInterest, ColumnId::kPrevOpenInterest},
    {ColumnId::kIntrinsicValue, ColumnId::kEffectiveLeverage},
};

bool SuitsOptionBoard(ColumnId id) {
  // Goes by the order of ColumnId, both ends included, so an id inserted inside a run is offered
  // for the option board too.
  return std::ranges::any_of(OptionBoardColumns,
                             [id](const auto& run) { return run.first <= id && id <= run.second; });
}

Gbk ReadName(GbkView section, bool shipped_only) {
  const Gbk name = ConfigureMgr::GetInstance().GetString(ConfigFile::kQuoteTables, section, "Name",
                                                         "未命名"_gbk, shipped_only);
  // The limit is in GBK bytes, not characters: 15 bytes hold seven Chinese characters of two
  // bytes.
  return name.view().Left(kMaxNameBytes);
}

// Puts the field right, so that it always shows what counts.
int TakeNumber(SpinEdit& field, int mistyped) {
  bool is_number = false;
  const int typed = field.edit()->text().toInt(&is_number);
  // A number outside the field's range goes to the nearer limit, so a typed width of 35 becomes
  // 20.
  const int value =
      std::clamp(is_number ? typed : mistyped, field.up_down()->Min(), field.up_down()->Max());
  // Skipping an equal text also ends the round if setText brings the field's change handler back
  // here.
  if (const QString text = QString::number(value); text != field.edit()->text()) {
    field.edit()->setText(text);
  }
  return value;
}

void SelectOnly(TXPListBox& list, int row) {
  list.setCurrentRow(row, QItemSelectionModel::ClearAndSelect);
}

}  // namespace

TAdjTitle::TAdjTitle(QWidget* owner)
    : Dialog(owner, "AdjTitle", u"编辑栏目"),
      name_(MakeEdit("Edit4", kMaxTypedName)),
      width_(MakeSpinEdit("Edit1", "UpDown1", kMinWidth, kMaxWidth)),
      fixed_count_(MakeSpinEdit("Edit2", "UpDown2", 0, kMaxFixedColumns)) {
  width_->edit()->SetMaxLength(kMaxWidthDigits);
  for (TXPListBox* list : {chosen_, offered_}) {
    list->SetMultiSelect(true);
    list->SetItemHeight(kItemHeight);
  }
  LayOut();
  // From here on handlers can run, and those that use Current() need a copy. Setup must therefore
  // come before the user can touch the dialog.
  Connect();
}

void TAdjTitle::LayOut() {
  name_row_ = Panel(Row({u"方案名称:", Sized(name_, kNameFieldWidth), Stretch()}));
  QBoxLayout* buttons = Column({
      Stretch(),
      MakeButton("Button3", u"添加 <-", this, &TAdjTitle::AddSelected),
      MakeButton("Button4", u"删除 ->", this, &TAdjTitle::RemoveSelected),
      Gap(kItemHeight),
      MakeButton("Button7", u"上移", this, [this] { MoveSelected(kMoveUp); }),
      MakeButton("Button8", u"下移", this, [this] { MoveSelected(kMoveDown); }),
      Stretch(),
  });
  SetContent(tabs_, Column({
                        name_row_,
                        Grow(Row({Grow(Column({u"已选栏目:", chosen_})), buttons,
                                  Grow(Column({u"可选栏目:", offered_}))})),
                        Row({u"所选栏宽度（数字位数）:", width_, Gap(kItemHeight),
                             u"固定栏目的数量:", fixed_count_, Stretch()}),
                        MakeLabel(u"注：修改栏目请同时修改对应栏目宽度。", Color::kRed),
                    }));
  TXPButton* restore = MakeButton("XPButton5", u"恢复为初始值", this, &TAdjTitle::Restore);
  SetLayout(Column({Grow(tabs_), OkCancelRow("Button5", "Button2", restore)}), kColumnEditorSize);
}

void TAdjTitle::Connect() {
  connect(tabs_, &TXPTabControl::OnChange, this, &TAdjTitle::ShowTab);
  connect(name_, &TXPEdit::OnChange, this, &TAdjTitle::TakeName);
  connect(chosen_, &TXPListBox::OnClick, this, &TAdjTitle::ShowWidth);
  connect(chosen_, &TXPListBox::OnDblClick, this, &TAdjTitle::RemoveSelected);
  connect(offered_, &TXPListBox::OnDblClick, this, &TAdjTitle::AddSelected);
  connect(width_, &SpinEdit::OnChange, this, &TAdjTitle::TakeWidth);
  connect(fixed_count_, &SpinEdit::OnChange, this, &TAdjTitle::TakeFixedCount);
}

void TAdjTitle::Setup(TableLayout first_tab) {
  // A tab's index is also its TableLayout value, here and in SectionName, so the block must be in
  // the order of that enum.
  LoadCopies(TableDefBlock(), static_cast<int>(first_tab));
}

void TAdjTitle::Setup(TableDef& option_board) {
  // Must be set before LoadCopies, which reads it through SectionName and ShowTab.
  for_option_board_ = true;
  name_row_->hide();
  LoadCopies({&option_board, 1}, 0);
}

Gbk TAdjTitle::SectionName(int tab) const {
  return for_option_board_ ? Gbk(kOptionBoardSection) : TableDefSection(TableLayout{tab});
}

void TAdjTitle::LoadCopies(std::span<TableDef> target, int first_tab) {
  target_ = target;
  for (const TableDef& def : target) {
    // The count before adding is the index of the tab to come.
    const Gbk section = SectionName(tabs_->TabCount());
    // The copy goes in before its tab, so that it is there if adding the tab makes it current and
    // calls ShowTab.
    copies_.push_back({section, ReadName(section, false), def});
    tabs_->AddTab(copies_.back().name.ToQString());
  }
  tabs_->SetTabIndex(first_tab);
  // Fills the widgets even if `first_tab` was already the current tab.
  ShowTab();
}

void TAdjTitle::StoreCopies() {
  bool saved = true;
  for (size_t i = 0; i < copies_.size(); ++i) {
    target_[i] = copies_[i].def;
    // Goes on after a failure, so the remaining tables and names are still stored and one message
    // covers them all.
    saved &= ConfigureMgr::GetInstance().SetString(ConfigFile::kQuoteTables, copies_[i].section,
                                                   "Name", copies_[i].name);
  }
  if (!saved) ShowError("无法保存方案名称。");
}

bool TAdjTitle::Commit() {
  StoreCopies();
  return true;
}

QString TAdjTitle::TitleOf(ColumnId id) const {
  const bool spot = TableLayout{tabs_->TabIndex()} == TableLayout::kSpot;
  return (spot ? SpotColumnTitle(id) : ColumnTitle(id)).toString();
}

void TAdjTitle::RefreshTabCaptions() {
  for (int tab = 0; tab < tabs_->TabCount(); ++tab) {
    tabs_->SetTabText(tab, copies_[tab].name.ToQString());
  }
}

void TAdjTitle::ShowTab() {
  const std::vector<TableColumn>& columns = Current().def.columns;
  chosen_->clear();
  for (const TableColumn& column : columns) chosen_->Add(TitleOf(column.id));
  offered_->clear();
  for (const QuoteColumn& column : AllColumns()) {
    if (for_option_board_ && !SuitsOptionBoard(column.id)) continue;
    if (std::ranges::count(columns, column.id, &TableColumn::id) > 0) continue;
    // The id travels as the item's data, because rows of `offered_` do not match the index of any
    // column vector.
    offered_->Add(TitleOf(column.id), static_cast<int>(column.id));
  }
  SelectOnly(*chosen_, 0);
  SelectOnly(*offered_, 0);

  name_->setText(Current().name.ToQString());
  fixed_count_->SetValue(Current().def.fixed_columns);
  // Reads the field back, so a stored count outside its range is corrected in the copy as well.
  TakeFixedCount();
  ShowWidth();
}

void TAdjTitle::ShowWidth() {
  // Without a current row, as in an empty list, the field keeps its last width.
  if (const int row = chosen_->currentRow(); row >= 0) {
    width_->SetValue(Current().def.columns[row].width);
    TakeWidth();
  }
}

void TAdjTitle::AddSelected() {
  std::vector<TableColumn>& columns = Current().def.columns;
  int taken = 0;
  for (int row : offered_->SelectedRows()) {
    // At the limit, the columns added so far stay and the rest remain on offer.
    if (columns.size() >= kMaxTableColumns) {
      QApplication::beep();
      break;
    }
    // Each item taken moves the later ones up by one, so this counts on ascending rows: 2 and 5
    // are taken at 2 and 4. takeItem hands over the item, hence the delete.
    const auto id = static_cast<ColumnId>(offered_->Data(row - taken));
    delete offered_->takeItem(row - taken++);
    columns.push_back({id});
    chosen_->Add(TitleOf(id));
  }
  SelectOnly(*chosen_, chosen_->count() - 1);
  ShowWidth();
}

void TAdjTitle::RemoveSelected() {
  std::vector<TableColumn>& columns = Current().def.columns;
  int taken = 0;
  for (int row : chosen_->SelectedRows()) {
    const ColumnId id = columns[row - taken].id;
    columns.erase(columns.begin() + (row - taken));
    delete chosen_->takeItem(row - taken++);
    // An unknown id is removed without being offered, so it cannot be added again here.
    if (IsKnownColumn(id)) offered_->Add(TitleOf(id), static_cast<int>(id));
  }
  ShowWidth();
}

void TAdjTitle::MoveSelected(int step) {
  std::vector<TableColumn>& columns = Current().def.columns;
  QList<int> rows = chosen_->SelectedRows();
  // The row nearest the goal must go first. Moving 1 and 2 down, 2 goes to 3 and leaves its place
  // to 1; in the other order 1 would meet the selected 2 and stay.
  if (step == kMoveDown) std::ranges::reverse(rows);
  for (int row : rows) {
    QListWidgetItem* item = chosen_->item(row);
    QListWidgetItem* neighbour = chosen_->item(row + step);
    // Selected rows that have reached the end stay put, and those behind them stop too. With 0 and
    // 1 selected, moving up changes nothing, so the block keeps its order.
    if (!neighbour || neighbour->isSelected()) continue;
    std::swap(columns[row], columns[row + step]);
    // The items stay where they are and only their titles change, so the selection has to be
    // carried over to the neighbour.
    item->setText(TitleOf(columns[row].id));
    neighbour->setText(TitleOf(columns[row + step].id));
    item->setSelected(false);
    // Adds to the selection without clearing the rows still to be moved, and makes this the
    // current row, whose width is shown at the end.
    chosen_->setCurrentItem(neighbour, QItemSelectionModel::Select);
  }
  ShowWidth();
}

void TAdjTitle::TakeWidth() {
  const int width = TakeNumber(*width_, kMistypedWidth);
  if (const int row = chosen_->currentRow(); row >= 0) Current().def.columns[row].width = width;
}

void TAdjTitle::TakeFixedCount() { Current().def.fixed_columns = TakeNumber(*fixed_count_, 0); }

void TAdjTitle::TakeName() {
  // A field cleared for retyping leaves the name as it was.
  if (name_->text().isEmpty()) return;
  Current().name = Gbk(name_->text()).view().Left(kMaxNameBytes);
  RefreshTabCaptions();
}

// The other tabs hold the work on other tables.
void TAdjTitle::Restore() {
  const TableDefaults& defaults = for_option_board_ ? kOptionBoardDefaults : kQuoteTableDefaults;
  LayoutCopy& shown = Current();
  shown.name = ReadName(shown.section, true);
  // Only the copy changes, so the caller's table keeps its columns until Commit.
  shown.def = ReadTableDef(shown.section, defaults, true);
  ShowTab();
  RefreshTabCaptions();
}

}  // namespace vexa
