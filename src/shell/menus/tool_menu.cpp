/*
 * Binds the tool menu and the alarm items to the frame's options, to outside programs and to the
 * active quote table. Switches work directly on the fields of the current FrameOptions, so an
 * extra callback is given only where something must follow the change. What depends on the active
 * table is looked up when an item runs, since the user may have turned to another view meanwhile.
 */
#include "core/process_values.h"
#include "core/settings/frame_options.h"
#include "platform/gui/desktop.h"
#include "platform/os/prompt.h"
#include "quote/editing/report_menu.h"
#include "quote/table/quote_table.h"
#include "shell/alarms/frame_alarms.h"
#include "shell/commands/command_executor.h"
#include "shell/commands/outside_programs.h"
#include "shell/commands/view_navigator.h"
#include "shell/frame/frame_settings.h"
#include "shell/frame/view_pulses.h"
#include "shell/menus/frame_menus.h"
#include "shell/menus/menu_bindings.h"
#include "ui/window/repaint.h"

namespace vexa {
namespace {

// The switch has already changed the option; what remains is to repaint every child of the window
// and to save the value.
void ShowGridLines(QWidget& window) {
  UpdateWithChildren(window);
  SaveFrameOption(&FrameOptions::quote_grid_lines);
}

void OpenUserFolder() {
  if (!OpenFolder(UserFolder())) ShowError("无法打开用户配置文件所在的目录。  ");
}

void EditColumns(const ViewNavigator& navigator) {
  // Null when no quote table is active, and then nothing happens.
  if (TReport* table = navigator.ActiveQuoteTable()) table->menu().EditColumns();
}

}  // namespace

void BindAlarmItems(FrameMenus& menus, CommandExecutor& commands, FrameAlarms& alarms) {
  // The settings are bound to the command and not to a menu item, so they open from wherever the
  // command is run.
  commands.Bind(Command::kAlarmSettings, [&] { alarms.desk().ShowSettings(); });
  // The offer comes first, so the user can switch the alarms on before the list of fired ones is
  // shown.
  menus.Bind(MenuId::kFiredAlarms, [&] {
    OfferToSwitchAlarmsOn();
    alarms.desk().ShowFiredAlarms();
  });
  menus.BindSwitch(MenuId::kAlarmsOn, FrameOptions::Current().alarms_on);
}

void BindToolMenu(FrameMenus& menus, QWidget& window, ViewNavigator& navigator,
                  ViewPulses& pulses) {
  FrameOptions& options = FrameOptions::Current();
  // Decides afresh on each run of the menu's handler whether column editing makes sense.
  menus.Bind(MenuId::kTools,
             [&] { menus.Item(MenuId::kEditColumns).SetVisible(navigator.ActiveQuoteTable()); });
  menus.Bind(MenuId::kColorsAndFonts, [&] { StartColorProgram(window); });
  menus.Bind(MenuId::kEditColumns, [&] { EditColumns(navigator); });
  menus.BindSwitch(MenuId::kGridLines, options.quote_grid_lines, [&] { ShowGridLines(window); });
  // Supplies only the tick, read from the pulses.
  menus.CheckWhen(MenuId::kQuotePaging, [&] { return pulses.paging(); });
  menus.BindSwitch(MenuId::kTrendFirst, options.trend_chart_first);
  menus.BindSwitch(MenuId::kTickFirst, options.tick_chart_first);
  menus.Bind(MenuId::kCalculator, StartCalculator);
  menus.Bind(MenuId::kUserFolder, OpenUserFolder);
  menus.Bind(MenuId::kChangePassword, [] { ShowInformation("密码请在交易界面修改。"); });
  menus.Bind(MenuId::kNetworkDiagnosis, StartNetworkDiagnosis);
}

}  // namespace vexa
