/*
 * One dialog serves for picking a block and for editing the user's own, and the mode decides which
 * buttons show and what a double click does. Run fills the list from the block table, and Commit
 * stores the selected block's id for the caller. Rows are tied to blocks by identities_, which
 * must stay in step with list_. An edit changes the blocks in memory, then the list, then goes
 * through SaveAndTell.
 */
#include "dialogs/blocks/block_list_dialog.h"

#include "core/settings/shared_settings.h"
#include "dialogs/blocks/block_content_editor.h"
#include "dialogs/blocks/block_tree.h"
#include "marketdata/block/block_group.h"
#include "platform/gui/modal.h"
#include "platform/os/prompt.h"
#include "views/modal_scope.h"
#include "views/user_blocks.h"

namespace vexa {
namespace {

constexpr QSize kBlockListSize{485, 323};
constexpr int kBlockListColumns = 4;
constexpr char kTooManyBlocks[] = "自定义板块个数达到上限，无法添加。   ";

GbkView ShownName(const BLOCK& block) {
  const GbkView name = block.name;
  // A leading "^" is a mark and not part of what the user sees: "^ABC" is shown as "ABC".
  return name.Mid(name.StartsWith("^") ? 1 : 0);
}

// User blocks need only be in use and enabled. System blocks must also not bear a hidden name, and
// server blocks must be named in the setting.
bool IsListed(const BLOCK& block) {
  if (!block.in_use || !block.enabled) return false;
  if (block.kind == BlockKind::kSystem) return !IsHiddenBlockGroup(ShownName(block));
  return block.kind != BlockKind::kServer || setting::kShownAsNormalBlocks.Lists(block.identity);
}

}  // namespace

std::optional<BlockId> TEdtBlk::Pick(QWidget& owner, BlockKind lowest, BlockKind highest,
                                     const QString& title) {
  return Run(owner, Mode::kPick, lowest, highest, {}, title);
}

std::optional<BlockId> TEdtBlk::PickUserBlock(QWidget& owner, const QString& title) {
  FindOrCreateUserBlock();
  return Pick(owner, BlockKind::kUser, BlockKind::kUser, title);
}

std::optional<BlockId> TEdtBlk::EditUserBlocks(QWidget& owner, Listener listener) {
  return Run(owner, Mode::kEdit, BlockKind::kUser, BlockKind::kUser, std::move(listener));
}

std::optional<BlockId> TEdtBlk::PickOrEditUserBlock(QWidget& owner, Listener listener,
                                                    const QString& title) {
  return Run(owner, Mode::kPickOrEdit, BlockKind::kUser, BlockKind::kUser, std::move(listener),
             title);
}

std::optional<BlockId> TEdtBlk::Run(QWidget& owner, Mode mode, BlockKind lowest, BlockKind highest,
                                    Listener listener, const QString& title) {
  std::optional<BlockId> chosen;
  auto* dialog = new TEdtBlk(owner, mode, std::move(listener), chosen);
  if (!title.isEmpty()) dialog->setWindowTitle(title);
  for (const BLOCK& block : Blocks().BlockTable()) {
    // Both ends of the range count, so kUser to kUser lists user blocks alone.
    if (block.kind >= lowest && block.kind <= highest && IsListed(block)) dialog->AddRow(block);
  }
  dialog->list_->setCurrentRow(0);
  const ModalScope modal;
  RunModal(dialog);
  // Still empty if the user cancelled or nothing was selected at OK.
  return chosen;
}

TEdtBlk::TEdtBlk(QWidget& owner, Mode mode, Listener listener, std::optional<BlockId>& chosen)
    : Dialog(&owner, "EdtBlk", mode == Mode::kPick ? u"选择板块" : u"编辑板块"),
      listener_(std::move(listener)),
      chosen_(chosen) {
  QWidget* edit_buttons = Panel(Row({MakeButton("Button3", u"新建", this, &TEdtBlk::CreateBlock),
                                     MakeButton("Button4", u"修改", this, &TEdtBlk::ModifyBlock),
                                     MakeButton("Button5", u"删除", this, &TEdtBlk::DeleteBlock)}));
  SetLayout(Column({list_, Row({edit_buttons, Stretch(), MakeOkButton("Button1")})}),
            kBlockListSize);
  // When only picking, listener_ is empty, and calling an empty std::function throws. With these
  // buttons hidden and a double click accepting, nothing in that mode leads to SaveAndTell.
  edit_buttons->setHidden(mode == Mode::kPick);
  list_->SetColumns(kBlockListColumns);
  connect(list_, &TXPListBox::OnDblClick, this,
          [this, mode] { mode == Mode::kEdit ? ModifyBlock() : accept(); });
}

void TEdtBlk::AddRow(const BLOCK& block) {
  list_->Add(ShownName(block).ToQString());
  identities_.emplace_back(block.identity);
}

BLOCK* TEdtBlk::SelectedBlock() const {
  const int row = list_->currentRow();
  // Looked up at each call and not kept, so the result is null once the block is gone. Callers
  // must test it again after a nested dialog.
  return row < 0 ? nullptr : Blocks().FindBlockByIdentity(identities_[row]);
}

void TEdtBlk::CreateBlock() {
  // Asked before the editor opens, so that the user does not fill it in for nothing. The null test
  // after AddUserBlock covers a failure to add that shows only then.
  if (Blocks().BlockTable().size() >= kMaxBlocks) return ShowError(kTooManyBlocks);
  const auto content = TModiBk::Edit(*this, nullptr);
  if (!content) return;
  BLOCK* block = Blocks().AddUserBlock(content->name);
  if (!block) return ShowError(kTooManyBlocks);
  block->SetItems(content->stocks);
  AddRow(*block);
  list_->setCurrentRow(list_->count() - 1);
  SaveAndTell(BlockEdit::kCreated, block->id);
}

void TEdtBlk::ModifyBlock() {
  if (!SelectedBlock()) return;
  const auto content = TModiBk::Edit(*this, SelectedBlock());
  // The blocks may have been reloaded while the editor was open, so a pointer from before it could
  // dangle.
  BLOCK* block = content ? SelectedBlock() : nullptr;
  if (!block) return;
  block->name = content->name;
  block->SetItems(content->stocks);
  list_->currentItem()->setText(ShownName(*block).ToQString());
  SaveAndTell(BlockEdit::kChanged, block->id);
}

void TEdtBlk::DeleteBlock() {
  const Prompt question{"确实要删除选中的板块吗？  ", "确认", PromptIcon::kWarning,
                        PromptButtons::kYesNo};
  // The second look comes after the prompt, during which the block may have gone.
  if (!SelectedBlock() || ShowPrompt(question) != Answer::kYes || !SelectedBlock()) return;
  // Taken before the removal, because the listener needs it when the block no longer exists.
  const BlockId id = SelectedBlock()->id;
  Blocks().RemoveUserBlock(id);
  // Must come before the item is deleted, as that changes the current row.
  identities_.erase(identities_.begin() + list_->currentRow());
  delete list_->currentItem();
  list_->setCurrentRow(0);
  SaveAndTell(BlockEdit::kDeleted, id);
}

void TEdtBlk::SaveAndTell(BlockEdit edit, BlockId id) {
  const bool saved = Blocks().SaveUserBlocks();
  // Told even when saving has failed, since the blocks in memory have already changed. The error
  // box comes last so that it does not delay the listener.
  listener_(edit, id);
  if (!saved) ShowError("保存板块失败。  ");
}

bool TEdtBlk::Commit() {
  // OK with nothing selected still closes the dialog, and chosen_ stays empty.
  if (const BLOCK* block = SelectedBlock()) chosen_ = block->id;
  return true;
}

}  // namespace vexa
