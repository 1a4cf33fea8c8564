// What the items of the main menu do, a function and a file for each subject. They are called once,
// before the login; what is read from the markets is added at the frame's creation.
#pragma once

class QWidget;

namespace vexa {

class CommandExecutor;
class EMenuBar;
class FrameAlarms;
struct FrameHooks;
class FrameMenus;
class FramePage;
class LinkSupervisor;
class LoginFlow;
class SettingsCommands;
class ViewHost;
class ViewNavigator;
class ViewPulses;

void BindSystemMenu(FrameMenus& menus, EMenuBar& bar, FrameHooks& hooks, FramePage& page,
                    ViewNavigator& navigator, LinkSupervisor& links);
void BindLookMenus(FrameMenus& menus, QWidget& window, FrameHooks& hooks, FramePage& page);
void BindBlockMenu(FrameMenus& menus, FrameHooks& hooks, ViewHost& host, ViewNavigator& navigator);
// 分析, and what 特色功能 offers of it.
void BindAnalysisItems(FrameMenus& menus, ViewNavigator& navigator);
// 价量分布 and 历史回忆.
void BindTrendItems(FrameMenus& menus, ViewNavigator& navigator);
void BindOptionScreening(FrameMenus& menus, QWidget& window, FrameHooks& hooks, FramePage& page);
void BindToolMenu(FrameMenus& menus, QWidget& window, ViewNavigator& navigator, ViewPulses& pulses);
void BindAlarmItems(FrameMenus& menus, CommandExecutor& commands, FrameAlarms& alarms);
void BindTestTools(FrameMenus& menus, QWidget& window);
void BindHelpMenu(FrameMenus& menus);
// The settings dialogs and the small windows, whichever menu they are in.
void BindDialogItems(FrameMenus& menus, QWidget& window, const LoginFlow& login,
                     SettingsCommands& settings);
// The outside order programs and the web sites.
void BindOutsideMenus(FrameMenus& menus, FrameHooks& hooks);

}  // namespace vexa
