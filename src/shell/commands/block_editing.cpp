#include "shell/commands/block_editing.h"

#include "dialogs/blocks/block_list_dialog.h"
#include "platform/os/messages.h"
#include "shell/frame/frame_page.h"
#include "views/view_host.h"
#include "views/view_notice.h"

namespace vexa {
namespace {

TEdtBlk::Listener Announcer(FramePage& page) {
  return [&page](BlockEdit edit, BlockId block) {
    if (edit == BlockEdit::kDeleted) Send(FrameHandle(), BlockDeleted{block});
    if (edit != BlockEdit::kChanged) return;
    page.NotifyViews({.code = NoticeCode::kBlocksChanged, .block = block});
  };
}

}  // namespace

void EditUserBlocks(QWidget& window, FramePage& page) {
  TEdtBlk::EditUserBlocks(window, Announcer(page));
}

std::optional<BlockId> PickOrEditUserBlock(QWidget& window, FramePage& page, const QString& title) {
  return TEdtBlk::PickOrEditUserBlock(window, Announcer(page), title);
}

}  // namespace vexa
