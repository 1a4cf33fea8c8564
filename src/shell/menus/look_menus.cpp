#include "shell/menus/look_menus.h"

#include "core/settings/configure_mgr.h"
#include "core/settings/theme.h"
#include "core/text.h"
#include "marketdata/calendar/refer_mgr.h"
#include "platform/os/format.h"
#include "shell/frame/main_frame.h"
#include "shell/frame/view_router.h"
#include "shell/menus/frame_menus.h"
#include "shell/menus/menu_bindings.h"
#include "shell/quotes/subscription_planner.h"
#include "ui/window/repaint.h"
#include "views/panes/multi_view_child.h"

namespace vexa {
namespace {

Gbk ThemeName(int theme) {
  return ConfigureMgr::GetInstance().GetString(ConfigFile::kTheme, FormatGbk("Color%d", theme),
                                               "Name");
}

void SwitchTheme(TMFrame& frame, int theme) {
  if (theme == CurrentTheme()) return;
  SelectTheme(theme);
  frame.view_router().ReloadStyle();
  frame.subscriptions().RefreshSubscriptions(false);
}

void SwitchTimeZone(TMFrame& frame, int zone) {
  CReferMgr::GetInstance().SelectReference(zone);
  frame.ForEachView([](TMultiViewChild& view) {
    if (IsChart(view.type())) view.InitView();
  });
  UpdateWithChildren(frame);
}

void AddChoice(TMenuItem& menu, GbkView name, TMenuItem::Handler choose) {
  menu.Add(DoubleAmpersands(name.ToQString()), std::move(choose)).SetRadioItem();
}

void CheckChoice(TMenuItem& menu, int chosen) {
  for (int index = 0; index < menu.Count(); ++index) menu.Item(index).SetChecked(index == chosen);
}

void BuildThemeMenu(TMFrame& frame) {
  TMenuItem& menu = frame.menus().Item(MenuId::kThemes);
  for (int theme = 0; !ThemeName(theme).empty(); ++theme) {
    AddChoice(menu, ThemeName(theme), [&frame, theme] { SwitchTheme(frame, theme); });
  }
  frame.menus().Bind(MenuId::kThemes, [&menu] { CheckChoice(menu, CurrentTheme()); });
}

void BuildTimeZoneMenu(TMFrame& frame) {
  TMenuItem& menu = frame.menus().Item(MenuId::kTimeZones);
  const CReferMgr& zones = CReferMgr::GetInstance();
  for (int zone = 0; zone < zones.GetReferCount(); ++zone) {
    AddChoice(menu, zones.GetReferName(zone), [&frame, zone] { SwitchTimeZone(frame, zone); });
  }
  frame.menus().Bind(MenuId::kTimeZones,
                     [&menu, &zones] { CheckChoice(menu, zones.GetSelected()); });
}

}  // namespace

void BindLookMenus(TMFrame& frame) {
  frame.hooks().creation.Add(CreationStage::kMenus, [&frame] {
    BuildThemeMenu(frame);
    BuildTimeZoneMenu(frame);
  });
}

void NextTheme(TMFrame& frame) {
  const int count = frame.menus().Item(MenuId::kThemes).Count();
  if (count > 1) SwitchTheme(frame, CurrentTheme() < count - 1 ? CurrentTheme() + 1 : 0);
}

}  // namespace vexa
