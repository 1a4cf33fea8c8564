// 期权筛选: one window, made when it is first asked for.
#include "quote/screening/screening_dialog.h"
#include "shell/frame/frame_hooks.h"
#include "shell/frame/frame_page.h"
#include "shell/menus/frame_menus.h"
#include "shell/menus/menu_bindings.h"
#include "views/view_notice.h"

namespace vexa {
namespace {

// The window's child list is the only record of the form, so null means it has not been made yet.
TOptionFilterForm* FindScreeningWindow(const QWidget& window) {
  return window.findChild<TOptionFilterForm*>({}, Qt::FindDirectChildrenOnly);
}

void ShowScreeningWindow(QWidget& window, FramePage& page) {
  TOptionFilterForm* form = FindScreeningWindow(window);
  if (!form) {
    form = new TOptionFilterForm(&window);
    // Connected only when the form is made; doing it at each showing would notify the views
    // several times for one filled block.
    QObject::connect(form, &TOptionFilterForm::BlockFilled, [&page](BlockId block) {
      page.NotifyViews({.code = NoticeCode::kBlocksChanged, .block = block});
    });
  }
  form->show();
  form->raise();
  form->activateWindow();
}

}  // namespace

void BindOptionScreening(FrameMenus& menus, QWidget& window, FrameHooks& hooks, FramePage& page) {
  menus.Bind(MenuId::kOptionScreening, [&] { ShowScreeningWindow(window, page); });
  // Both hooks look the form up when they run, because it may not exist at binding time, and
  // neither creates it.
  hooks.before_blocks_rebuilt.Add([&window](uint8_t) {
    if (TOptionFilterForm* form = FindScreeningWindow(window)) form->OnNamesChanged();
  });
  hooks.closing.Add(CloseStage::kToolWindows, [&window] {
    if (TOptionFilterForm* form = FindScreeningWindow(window)) form->hide();
  });
}

}  // namespace vexa
