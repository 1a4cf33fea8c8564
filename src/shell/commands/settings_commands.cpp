#include "shell/commands/settings_commands.h"

#include "core/settings/configure_mgr.h"
#include "core/settings/shared_settings.h"
#include "dialogs/settings/quote_settings_dialog.h"
#include "marketdata/history/data_agent.h"
#include "platform/gui/modal.h"
#include "shell/commands/outside_programs.h"
#include "shell/frame/frame_hooks.h"
#include "shell/frame/frame_page.h"
#include "views/modal_scope.h"
#include "views/panes/multi_view_child.h"
#include "views/view_settings.h"

namespace vexa {

void SettingsCommands::RestyleQuoteViews() {
  page_.ForEachView([](TMultiViewChild& view) {
    if (IsQuoteList(view.type())) view.ApplyStyle();
  });
}

// Any page can restore the defaults of all, so every OK has the whole frame follow.
void SettingsCommands::EditOptions(const OptionsSetup& setup) {
  const OptionsHost host{.restyle_quote_views = [this] { RestyleQuoteViews(); },
                         .start_color_program = [this] { StartColorProgram(window_); }};
  const int today_only = setting::kTodayMinutesOnly.Get();
  const ModalScope modal;
  if (RunModal(new TQuoteOptionDlg(&window_, setup, host)) != QDialog::Accepted) return;
  ConfigureMgr::GetInstance().ClearCaches();
  // The bars are cut to the day as they are loaded.
  if (setting::kTodayMinutesOnly.Get() != today_only) CDataAgent::ReloadMarket(kNoMarket);
  Send(FrameHandle(), Msg::kViewOptionsChanged);
  hooks_.settings_changed.Run();
  Send(FrameHandle(), Msg::kRefreshSubscriptions);
}

void SettingsCommands::EditAllOptions() { EditOptions({}); }

void SettingsCommands::EditStatusBarOptions() {
  EditOptions({.page = OptionsPage::kStatusBar, .show_list = false});
}

void SettingsCommands::EditViewOptions(const TMultiViewChild& view) {
  EditOptions({.page = IsChart(view.type()) ? OptionsPage::kCharts : OptionsPage::kQuotes,
               .show_list = false,
               .view = view.type(),
               .stock = view.attr().stock});
}

}  // namespace vexa
