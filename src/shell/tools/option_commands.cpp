#include "shell/tools/option_commands.h"

#include "core/settings/configure_mgr.h"
#include "core/settings/shared_settings.h"
#include "dialogs/options/quote_option_dialog.h"
#include "marketdata/history/data_agent.h"
#include "platform/gui/modal.h"
#include "shell/chrome/frame_chrome.h"
#include "shell/commands/outside_programs.h"
#include "shell/frame/main_frame.h"
#include "shell/quotes/subscription_planner.h"
#include "shell/status_bar/frame_status_bar.h"
#include "views/modal_scope.h"
#include "views/panes/multi_view_child.h"
#include "views/view_settings.h"

namespace vexa {
namespace {

void RestyleQuoteViews(TMFrame& frame) {
  frame.ForEachView([](TMultiViewChild& view) {
    if (IsQuoteList(view.type())) view.ApplyStyle();
  });
}

// Any page can restore the defaults of all, so every OK has the whole frame follow.
void EditOptions(TMFrame& frame, const OptionsSetup& setup) {
  const OptionsHost host{.restyle_quote_views = [&frame] { RestyleQuoteViews(frame); },
                         .start_color_program = [&frame] { StartColorProgram(frame); }};
  const int today_only = setting::kTodayMinutesOnly.Get();
  const ModalScope modal;
  if (RunModal(new TQuoteOptionDlg(&frame, setup, host)) != QDialog::Accepted) return;
  ConfigureMgr::GetInstance().ClearCaches();
  // The bars are cut to the day as they are loaded.
  if (setting::kTodayMinutesOnly.Get() != today_only) CDataAgent::ReloadMarket(kNoMarket);
  Send(frame.mailbox().handle(), Msg::kViewOptionsChanged);
  frame.chrome().FollowConfiguredSkin();
  frame.status_bar().ReloadIndices();
  frame.subscriptions().RefreshSubscriptions(true);
}

}  // namespace

void EditAllOptions(TMFrame& frame) { EditOptions(frame, {}); }

void EditStatusBarOptions(TMFrame& frame) {
  EditOptions(frame, {.page = OptionsPage::kStatusBar, .show_list = false});
}

void EditViewOptions(TMFrame& frame, const TMultiViewChild& view) {
  EditOptions(frame, {.page = IsChart(view.type()) ? OptionsPage::kCharts : OptionsPage::kQuotes,
                      .show_list = false,
                      .view = view.type(),
                      .stock = view.attr().stock});
}

}  // namespace vexa
