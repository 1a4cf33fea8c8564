/*
 * The user puts together a block's stocks by moving them from a candidate list into a member list.
 * The candidates are the stocks of the block selected in the tree, narrowed by the typed text, and
 * are worked out anew when either changes. Nothing is written to the block: on OK, Commit checks
 * the stocks and the name and puts both into the caller's result, which stays empty otherwise.
 */
#include "dialogs/blocks/block_content_editor.h"

#include <QKeyEvent>

#include "dialogs/blocks/block_tree.h"
#include "dialogs/blocks/stock_list_box.h"
#include "marketdata/block/block_group.h"
#include "marketdata/market/lookups.h"
#include "platform/gui/keys.h"
#include "platform/gui/modal.h"
#include "platform/os/format.h"
#include "platform/os/prompt.h"

namespace vexa {
namespace {

constexpr QSize kContentEditorSize{661, 315};
constexpr int kMembersWidth = 170;
constexpr int kCandidatesWidth = 240;
constexpr int kTreeWidth = 176;
constexpr int kMemberColumns = 2;
constexpr int kCandidateColumns = 3;

}  // namespace

std::optional<TModiBk::Content> TModiBk::Edit(QWidget& owner, const BLOCK* block) {
  std::optional<Content> result;
  // The dialog writes to the local result through a reference, so it must be finished with it when
  // RunModal returns.
  RunModal(new TModiBk(owner, block, result));
  return result;
}

TModiBk::TModiBk(QWidget& owner, const BLOCK* block, std::optional<Content>& result)
    : Dialog(&owner, "ModiBk", u"编辑板块股"),
      result_(result),
      identity_(block ? block->identity.view() : GbkView()),
      members_(new StockListBox("ListBox1", kMemberColumns)),
      candidates_(new StockListBox("ListBox2", kCandidateColumns)),
      tree_(new BlockTree(BlockTree::Purpose::kEditor)) {
  SetLayout(Column({
                Grow(Row({
                    Column({Row({u"板块名称:", name_}), Sized(members_, kMembersWidth)}),
                    MakeButtons(),
                    Column({u"选择品种(可多选):", Sized(candidates_, kCandidatesWidth)}),
                    Column({u"选择板块:", Sized(tree_, kTreeWidth), Row({u"商品代码:", filter_})}),
                })),
                OkCancelRow("Button5", "Button6"),
            }),
            kContentEditorSize);
  name_->setText(block ? block->name.ToQString() : "新板块");
  members_->SetStocks(StocksOf(block));
  members_->setToolTip("已选商品");
  candidates_->setToolTip("待选商品");
  filter_->setToolTip("键入代码");
  for (StockListBox* list : {members_, candidates_}) list->SetMultiSelect(true);

  connect(tree_, &BlockTree::OnChange, this, &TModiBk::FilterCandidates);
  connect(filter_, &TXPEdit::OnChange, this, &TModiBk::FilterCandidates);
  connect(candidates_, &StockListBox::OnDblClick, this, &TModiBk::AddSelected);
  connect(members_, &StockListBox::OnDblClick, members_, &StockListBox::RemoveSelected);
  filter_->installEventFilter(this);
  // Comes after the connections, so that the change of node reaches FilterCandidates and fills the
  // list.
  tree_->setCurrentItem(tree_->topLevelItem(0));
  filter_->setFocus();
}

bool TModiBk::eventFilter(QObject* watched, QEvent* event) {
  // The type is tested first, since the cast holds only for key events.
  const bool enter = event->type() == QEvent::KeyPress &&
                     ToVirtualKey(*static_cast<QKeyEvent*>(event)) == VirtualKey::kReturn;
  // With nothing typed, Enter is the dialog's.
  if (!enter || filter_->text().isEmpty()) {
    return Dialog::eventFilter(watched, event);
  }
  AddOnlyCandidate();
  // The key ends here, or the dialog would take it as its own Enter while the user is still adding
  // stocks.
  return true;
}

QBoxLayout* TModiBk::MakeButtons() {
  return Column({
      Stretch(),
      MakeButton("Button2", u"添加 <-", this, &TModiBk::AddSelected),
      MakeButton("Button3", u"删除 ->", members_, &StockListBox::RemoveSelected),
      MakeButton("Button1", u"全选 <-", this,
                 [this] { members_->AddStocks(candidates_->Stocks()); }),
      MakeButton("Button4", u"全清 ->", members_, &StockListBox::clear),
      MakeButton("Button7", u"上移", this, [this] { members_->MoveSelected(-1); }),
      MakeButton("Button8", u"下移", this, [this] { members_->MoveSelected(+1); }),
      Stretch(),
  });
}

void TModiBk::FilterCandidates() {
  const Gbk typed(filter_->text());
  // A node without a block gives an empty list. StocksOf leaves out stocks that have no name
  // record, which is why the record can be dereferenced below without a test.
  std::vector<STKPTR> stocks = StocksOf(tree_->SelectedBlock());
  std::erase_if(stocks, [&](STKPTR stock) {
    const StockExtName* ext_name = GetExtNameRecord(stock);
    return !MatchesStock(typed, *GetNameRecord(stock), ext_name ? ext_name->view() : GbkView(),
                         pinyin_);
  });
  candidates_->SetStocks(stocks);
  candidates_->setCurrentRow(0);
}

void TModiBk::AddSelected() {
  // AddStocks passes over stocks that are already members, so adding the same selection twice
  // gives no second row.
  members_->AddStocks(candidates_->SelectedStocks());
  candidates_->clearSelection();
}

void TModiBk::AddOnlyCandidate() {
  // With no candidate or several left, nothing is added. The text is cleared in either case, so
  // the next code can be typed straight away.
  if (candidates_->count() == 1) members_->AddStocks(candidates_->Stocks());
  filter_->clear();
}

bool TModiBk::IsNameTaken(GbkView name) const {
  return std::ranges::any_of(Blocks().BlockTable(), [&](const BLOCK& block) {
    // The block being edited is passed over by its identity, so it can keep its own name. Names
    // that differ only in case count as the same.
    return block.in_use && block.identity != identity_ && EqualsIgnoringCase(block.name, name);
  });
}

bool TModiBk::Commit() {
  // The name is trimmed first, so one made of spaces counts as empty.
  const Content content{Gbk(name_->text().trimmed()), members_->Stocks()};
  if (content.stocks.empty()) {
    ShowWarning("请先选择商品。  ");
  } else if (content.name.empty()) {  // A block is stored under its name.
    ShowWarning("请输入板块名称。  ");
  } else if (IsNameTaken(content.name)) {
    ShowWarning(Format("板块“%s”已存在，请使用其它的板块名称。  ", content.name));
  } else {
    result_ = content;
  }
  // result_ is set only when the checks have passed, so whether it holds a value is also the
  // answer. One warning is shown at a time, the missing stocks before the name.
  return result_.has_value();
}

}  // namespace vexa
