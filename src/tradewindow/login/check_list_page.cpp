/*
 * Shows the stop and condition rows of an account under review and removes one or all of them on
 * request. Session events call FillCheckList, which rebuilds rows_ and the list view together, so
 * an index in the view is also the index in rows_. Deletion acts on the account and leaves the
 * table alone until the next refill. The account is asked for again through Reviewed() at each
 * use, because the review may end while a menu or prompt is open.
 */
#include "tradewindow/login/check_list_page.h"

#include <QScrollBar>

#include "tradewindow/login/confirm_button.h"
#include "ui/controls/lists/xp_list_view.h"
#include "ui/layout/dialog.h"
#include "ui/window/menu_item.h"

namespace vexa {
namespace {

constexpr struct {
  const char* title;
  int width;
  Qt::AlignmentFlag alignment = Qt::AlignLeft;
} kCheckListColumns[] = {
    {"类型", 80}, {"合约", 120}, {"数量", 47}, {"触发条件", 360}, {"操作", 56, Qt::AlignHCenter}};
// The delete column has to stay last in the table above: with five columns this is 4. Both the
// styling of the cell and the hit test of a press rely on it.
constexpr int kDeleteColumn = std::size(kCheckListColumns) - 1;
constexpr int kCheckListMargin = 6;
constexpr int kCheckListRowHeight = 20;
constexpr Color kOddCheckListRow = Rgb(245, 245, 245);

// A separator is added as a row without texts and not left out, which keeps the view's indices
// equal to those of rows_.
void AddCheckListRow(TXPListView& list, const CheckListRow& row) {
  QTreeWidgetItem* item = list.AddRow(
      row.IsSeparator() ? QStringList()
                        : QStringList{row.kind, row.contract.ToQString(),
                                      QString::number(row.volume), row.trigger, "删除"});
  item->setSizeHint(0, {0, kCheckListRowHeight});
  item->setForeground(kDeleteColumn, ToQColor(Color::kBlue));
  QFont underlined = list.font();
  underlined.setUnderline(true);
  item->setFont(kDeleteColumn, underlined);
}

}  // namespace

CheckListPage::CheckListPage(TradeDesk& desk, std::function<void()> leave)
    : SessionWatcher(desk.session()), desk_(desk), list_(Make<TXPListView>("XPListView5")) {
  setObjectName("Panel21");
  for (const auto& [title, width, alignment] : kCheckListColumns) {
    list_->AddColumn(title, width, alignment);
  }
  QPalette colors = list_->palette();
  colors.setColor(QPalette::AlternateBase, ToQColor(kOddCheckListRow));
  list_->setPalette(colors);
  list_->setAlternatingRowColors(true);
  list_->setContextMenuPolicy(Qt::CustomContextMenu);
  connect(list_, &TXPListView::OnMouseDown, this, &CheckListPage::OnPress);
  connect(list_, &QWidget::customContextMenuRequested, this, &CheckListPage::OpenMenu);
  connect(list_, &TXPListView::OnSelectItem, this, [this](int index, bool selected) {
    const CheckListRow* row = RowAt(index);
    // Nothing is followed for a deselection, for the blank row, or once the review is over and
    // there is no account to ask for the contract.
    if (!selected || !row || !Reviewed()) return;
    desk_.FollowInViews(Reviewed()->contracts().StockOf(row->contract));
  });

  QLabel* hint = MakeNote(
      u"为防止误触发，请检查以下各项“止损止盈”及“条件单”。要删除其中某项，点击其右侧的“删除”即可。"
      u"检查完毕请点击“确认”按钮。");
  auto* confirm = new ConfirmButton("XPButton50", [this] { desk_.session().ConfirmStage(); });
  TXPButton* delete_all = MakeButton("XPButton51", u"全部删除", this, &CheckListPage::DeleteAll);
  SetBackground(*this, Color::kButtonFace);
  // The gap at the right is as wide as the button at the left, so the two buttons between the
  // stretches stay in the middle.
  SetContent(this,
             Column({Named("Label47", hint), Grow(list_),
                     Row({delete_all, Stretch(), confirm,
                          MakeButton("XPButton52", u"退出", this, std::move(leave)), Stretch(),
                          Gap(delete_all->sizeHint().width())})}),
             kCheckListMargin);
  // Focus given to the page lands on the confirm button.
  setFocusProxy(confirm);
}

TradeAccount* CheckListPage::Reviewed() const {
  const TradeSession& session = desk_.session();
  return session.stage() == TradeStage::kReview ? session.account() : nullptr;
}

// The pointer leads into rows_ and dangles after the next FillCheckList, so callers copy the row
// before anything that can refill the list.
const CheckListRow* CheckListPage::RowAt(int index) const {
  const bool exists = index >= 0 && index < std::ssize(rows_) && !rows_[index].IsSeparator();
  return exists ? &rows_[index] : nullptr;
}

void CheckListPage::FillCheckList() {
  // Outside the review an event costs nothing once the table is empty. The first one after the
  // review still gets through, to clear the rows that are left.
  if (!Reviewed() && rows_.empty()) return;
  const int scroll = list_->verticalScrollBar()->value();
  list_->clear();
  rows_ = Reviewed() ? CheckListRows(*Reviewed()) : std::vector<CheckListRow>();
  for (const CheckListRow& row : rows_) AddCheckListRow(*list_, row);
  // The layout is done now and not later, because the scroll bar would otherwise cut the restored
  // value to a range that does not yet count the new rows.
  list_->doItemsLayout();
  list_->verticalScrollBar()->setValue(scroll);
}

void CheckListPage::OnPress(Qt::MouseButton button, int x, int y) {
  const CheckListRow* row = RowAt(list_->RowAt({x, y}));
  if (button != Qt::LeftButton || !row || list_->columnAt(x) != kDeleteColumn) return;
  // The copy keeps the row valid if the removal leads to a refill of rows_ while Delete still uses
  // it.
  Delete(CheckListRow(*row));
}

void CheckListPage::OpenMenu(QPoint point) {
  const int index = list_->RowAt(point);
  // The menu opens just for the selected row, so what it deletes is the row that the user sees
  // marked.
  if (index != list_->SelectedRow() || !RowAt(index)) return;
  // The rows may be others by the time that an item is chosen.
  const CheckListRow row = *RowAt(index);
  // Taken before the menu opens and tested after it closes, so a command is not run for a session
  // that has ended meanwhile.
  const Handle id = desk_.session().id();
  TPopupMenu menu(nullptr);
  menu.Add("删除    (&D)", [&] { Delete(row); });
  menu.AddSeparator();
  menu.Add("全部删除(&A)", [&] { DeleteAll(); });
  TMenuItem* chosen = TrackPopupMenu(menu, list_->viewport()->mapToGlobal(point), this);
  if (IsAlive(id)) InvokePopupCommand(chosen);
}

// The row must not be a separator: std::get would throw for its empty subject. Both callers get
// their rows from RowAt, which rules that out.
void CheckListPage::Delete(const CheckListRow& row) {
  TradeAccount* account = Reviewed();
  if (!account) return;
  if (const auto* stop = std::get_if<ReviewedStop>(&row.subject)) {
    account->stops().RemoveReviewed(stop->position, stop->entry);
  } else {
    account->conditions().RemoveReviewed(std::get<ConditionKey>(row.subject));
  }
}

void CheckListPage::DeleteAll() {
  const QPointer<QWidget> alive(this);
  const Handle id = desk_.session().id();
  constexpr int kNoButton = 1;
  const Prompt question{"删除所有的止损止盈和条件单？  ", "确认", PromptIcon::kQuestion,
                        PromptButtons::kYesNo, kNoButton};
  // The order of the tests matters: the page may be gone after the prompt, and desk_ is a member
  // of it. A session with another id must not lose its entries to an answer given for the former
  // one.
  if (ShowPrompt(question) != Answer::kYes || !alive || id != desk_.session().id()) return;
  // The same session may have left the review while the question was open.
  TradeAccount* account = Reviewed();
  if (!account) return;
  account->stops().RemoveAllReviewed();
  account->conditions().RemoveAllReviewed();
}

}  // namespace vexa
