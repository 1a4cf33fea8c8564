/*
 * Runs a modal dialog that moves kinds of news between a list of chosen and a list of available
 * ones, and returns the result as a filter. The constructor fills both lists from the saved
 * filter, MoveSelected carries items across and notes the change, and Commit writes the answer
 * through a reference into the optional that Ask holds. Saving the filter is left to the caller.
 */
#include "quote/news/list/news_type_chooser.h"

#include "platform/gui/modal.h"
#include "views/modal_scope.h"

namespace vexa {
namespace {

constexpr QSize kTypeChooserSize(352, 279);
constexpr int kListWidth = 128;
constexpr int kListHeight = 200;
constexpr int kMoveButtonWidth = 63;

}  // namespace

std::optional<NewsFilter> TSelNewsTypes::Ask(QWidget& owner) {
  const ModalScope modal;
  std::optional<NewsFilter> answer;
  // The dialog keeps a reference to the local answer, which is why it must be run to its end
  // before this function returns.
  RunModal(new TSelNewsTypes(owner, answer));
  return answer;
}

TSelNewsTypes::TSelNewsTypes(QWidget& owner, std::optional<NewsFilter>& answer)
    : Dialog(&owner, "SelNewsTypes", u"选择新闻类型"), answer_(answer) {
  const NewsFilter filter = NewsFilter::Load();
  // A kind named by both the broker and us appears twice, both times on the same side.
  for (const auto& [id, name] : LoadNewsKindNames()) {
    (filter.Has(id) ? chosen_ : available_)->Add(name, id);
  }
  for (TXPListBox* list : {chosen_, available_}) {
    Sized(list, kListWidth, kListHeight)->setCurrentRow(0);
  }
  connect(chosen_, &TXPListBox::OnDblClick, this, &TSelNewsTypes::Drop);
  connect(available_, &TXPListBox::OnDblClick, this, &TSelNewsTypes::Choose);

  TXPButton* choose = MakeButton("Button1", u"添加 <-", this, &TSelNewsTypes::Choose);
  TXPButton* drop = MakeButton("Button2", u"删除 ->", this, &TSelNewsTypes::Drop);
  SetLayout(Column({
                Row({
                    Column({u"已选择的类型:", chosen_}),
                    Column({Stretch(), Sized(choose, kMoveButtonWidth),
                            Sized(drop, kMoveButtonWidth), Stretch()}),
                    Column({u"可供选择的类型:", available_}),
                }),
                OkCancelRow("Button3", "Button4"),
            }),
            kTypeChooserSize);
}

// The item itself changes lists, so it keeps its kind id; takeItem gives up ownership and addItem
// passes it on. Without a current row (-1) the first item moves. After taking row 3, row 2 becomes
// current, so repeated clicks go on upwards.
void TSelNewsTypes::MoveSelected(TXPListBox& from, TXPListBox& to) {
  if (from.count() == 0) return;
  const int row = std::max(from.currentRow(), 0);
  to.addItem(from.takeItem(row));
  from.setCurrentRow(std::max(row - 1, 0));
  changed_ = true;
}

bool TSelNewsTypes::Commit() {
  if (!changed_) return true;
  // From here on there is an answer, even if no kind is chosen: an empty filter differs from
  // nothing. A kind listed twice just sets the same bit again.
  answer_.emplace();
  for (int row = 0; row < chosen_->count(); ++row) {
    answer_->Add(static_cast<int>(chosen_->Data(row)));
  }
  return true;
}

}  // namespace vexa
