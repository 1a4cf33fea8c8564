/*
 * Passes requests in both directions between the page's views and the frame. What the views ask
 * for goes on to hooks, menus, alarms or dialogs, and messages from the mailbox are handed to the
 * views. Nothing is stored but the frame itself, and the page is looked up on each call because it
 * is made later and may be absent.
 */
#include "shell/frame/view_router.h"

#include "core/settings/theme.h"
#include "dialogs/blocks/block_list_dialog.h"
#include "shell/frame/main_frame.h"
#include "shell/menus/frame_menus.h"
#include "shell/quotes/subscription_planner.h"
#include "shell/tools/frame_alarms.h"
#include "shell/tools/option_commands.h"
#include "views/panes/multi_view_main.h"
#include "views/panes/view_switching.h"
#include "views/view_settings.h"

namespace vexa {

// The handlers capture `this`, so the router must live as long as the mailbox can deliver to it.
ViewRouter::ViewRouter(TMFrame& frame) : frame_(frame) {
  Mailbox& mailbox = frame.mailbox();
  mailbox.On(Msg::kStyleChanged, [this] {
    ReloadStyle();
    // After the restyling, since other fonts change which rows are visible and so which quotes are
    // needed.
    frame_.subscriptions().RefreshSubscriptions(true);
  });
  mailbox.On(Msg::kViewOptionsChanged,
             [this] { frame_.ForEachView(&TMultiViewChild::ReloadViewOptions); });
  mailbox.On<ChartSettingChanged>([this](const ChartSettingChanged& changed) {
    frame_.ForEachView([&](TMultiViewChild& view) { view.OnChartSettingChanged(changed.setting); });
  });
  mailbox.On<OpenViewRequest>([this](const OpenViewRequest& request) {
    // A request that arrives before there is a page is dropped.
    if (frame_.page()) OpenView(*frame_.page(), request.attr);
  });
  mailbox.On<LinkedViewChanged>([this](const auto& changed) { ShowInLinkedCharts(changed.view); });
  mailbox.On<BlockDeleted>([this](const BlockDeleted& deleted) {
    frame_.ForEachView([&](TMultiViewChild& view) { view.OnBlockDeleted(deleted.block); });
  });
}

void ViewRouter::NotifyViews(const ViewNotice& notice) {
  // Runs even without a page, and before the views hear of the notice.
  frame_.hooks().before_views_notified.Run(notice);
  if (TMultiViewMain* page = frame_.page()) page->NotifyViews(notice);
}

void ViewRouter::ShowViewCommands(ViewType type) { frame_.hooks().show_view_commands.Run(type); }

void ViewRouter::ReleasePeriodButtons(bool press_report) {
  frame_.hooks().release_period_buttons.Run(press_report);
}

void ViewRouter::OnPageSavedAs(int position) { frame_.hooks().page_saved_as.Run(position); }

std::optional<BlockId> ViewRouter::ChooseBlock(QWidget& owner) {
  // The two kinds are the ends of the range on offer; ChooseUserBlock narrows it to one kind by
  // giving the same at both ends.
  return TEdtBlk::Pick(owner, BlockKind::kMarket, BlockKind::kMix);
}

std::optional<BlockId> ViewRouter::ChooseUserBlock(QWidget& owner) {
  return TEdtBlk::Pick(owner, BlockKind::kUser, BlockKind::kUser);
}

// Clicking the menu item makes this take the same path as the user's own choice from the menu.
void ViewRouter::EditUserBlocks() { frame_.menus().Item(MenuId::kEditBlocks).Click(); }

void ViewRouter::AddAlarm(QWidget& owner, STKPTR stock) {
  frame_.alarms().desk().AddAlarmFor(owner, stock);
}

void ViewRouter::EditOptions(TMultiViewChild& view) { EditViewOptions(frame_, view); }

void ViewRouter::ReloadStyle() {
  // The theme comes first because ApplyStyle and the listeners work from the selected one.
  SelectTheme(CurrentTheme());
  if (TMultiViewMain* page = frame_.page()) page->ApplyStyle();
  frame_.hooks().style_changed.Run();
}

void ViewRouter::ShowInLinkedCharts(const TMultiViewChild& leader) {
  // A view that is not linked leads nobody, so its change stays its own.
  if (!leader.linked()) return;
  const ViewNotice notice{.code = NoticeCode::kShowStock,
                          .stock = leader.attr().stock,
                          .block = leader.attr().current_block};
  frame_.ForEachView([&](TMultiViewChild& view) {
    // The leader is left out because it already shows the stock. If a linked table leads and one
    // of two charts is linked, only that chart gets the notice.
    if (&view != &leader && view.linked() && IsChart(view.type())) view.Notify(notice);
  });
}

}  // namespace vexa
