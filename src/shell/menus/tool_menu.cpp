#include "core/settings/frame_options.h"
#include "core/util_data.h"
#include "platform/gui/desktop.h"
#include "platform/os/prompt.h"
#include "quote/editing/report_menu.h"
#include "quote/table/quote_table.h"
#include "shell/commands/command_executor.h"
#include "shell/commands/outside_programs.h"
#include "shell/commands/view_navigator.h"
#include "shell/frame/frame_settings.h"
#include "shell/frame/main_frame.h"
#include "shell/frame/view_pulses.h"
#include "shell/menus/frame_menus.h"
#include "shell/menus/menu_bindings.h"
#include "shell/tools/frame_alarms.h"
#include "ui/window/repaint.h"

namespace vexa {
namespace {

void ShowGridLines(TMFrame& frame) {
  UpdateWithChildren(frame);
  SaveFrameOption(&FrameOptions::quote_grid_lines);
}

void OpenUserFolder() {
  if (!OpenFolder(UserFolder())) ShowError("无法打开用户配置文件所在的目录。  ");
}

void EditColumns(TMFrame& frame) {
  if (TReport* table = frame.navigator().ActiveQuoteTable()) table->menu().EditColumns();
}

void BindAlarms(TMFrame& frame) {
  frame.commands().Bind(Command::kAlarmSettings,
                        [&frame] { frame.alarms().desk().ShowSettings(); });
  frame.menus().Bind(MenuId::kFiredAlarms, [&frame] {
    OfferToSwitchAlarmsOn();
    frame.alarms().desk().ShowFiredAlarms();
  });
  frame.menus().BindSwitch(MenuId::kAlarmsOn, FrameOptions::Current().alarms_on);
}

}  // namespace

void BindToolMenu(TMFrame& frame) {
  FrameMenus& menus = frame.menus();
  FrameOptions& options = FrameOptions::Current();
  menus.Bind(MenuId::kTools, [&frame, &menus] {
    menus.Item(MenuId::kEditColumns).SetVisible(frame.navigator().ActiveQuoteTable());
  });
  menus.Bind(MenuId::kColorsAndFonts, [&frame] { StartColorProgram(frame); });
  menus.Bind(MenuId::kEditColumns, [&frame] { EditColumns(frame); });
  menus.BindSwitch(MenuId::kGridLines, options.quote_grid_lines,
                   [&frame] { ShowGridLines(frame); });
  menus.CheckWhen(MenuId::kQuotePaging, [&frame] { return frame.pulses().paging(); });
  menus.BindSwitch(MenuId::kTrendFirst, options.trend_chart_first);
  menus.BindSwitch(MenuId::kTickFirst, options.tick_chart_first);
  BindAlarms(frame);
  menus.Bind(MenuId::kCalculator, StartCalculator);
  menus.Bind(MenuId::kUserFolder, OpenUserFolder);
  menus.Bind(MenuId::kChangePassword, [] { ShowInformation("密码请在交易界面修改。"); });
  menus.Bind(MenuId::kNetworkDiagnosis, StartNetworkDiagnosis);
}

}  // namespace vexa
