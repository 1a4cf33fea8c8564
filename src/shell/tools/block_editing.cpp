/*
 * Opens the dialogs for the user's blocks and passes their edits on to the frame. A deletion goes
 * to the mailbox and a change straight to the views, while other edits are not announced.
 */
#include "shell/tools/block_editing.h"

#include "dialogs/blocks/block_list_dialog.h"
#include "shell/frame/main_frame.h"
#include "views/view_host.h"
#include "views/view_notice.h"

namespace vexa {
namespace {

// The listener keeps a reference, so the frame must outlive it.
TEdtBlk::Listener Announcer(TMFrame& frame) {
  return [&frame](BlockEdit edit, BlockId block) {
    if (edit == BlockEdit::kDeleted) Send(frame.mailbox().handle(), BlockDeleted{block});
    if (edit != BlockEdit::kChanged) return;
    frame.NotifyViews({.code = NoticeCode::kBlocksChanged, .block = block});
  };
}

}  // namespace

void EditUserBlocks(TMFrame& frame) { TEdtBlk::EditUserBlocks(frame, Announcer(frame)); }

std::optional<BlockId> PickOrEditUserBlock(TMFrame& frame, const QString& title) {
  return TEdtBlk::PickOrEditUserBlock(frame, Announcer(frame), title);
}

}  // namespace vexa
