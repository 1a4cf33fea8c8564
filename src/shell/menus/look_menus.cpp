/*
 * Fills the theme and time zone submenus once, at the menu creation stage, and switches the open
 * views when a choice is made. In both submenus an item's position is the number of its theme or
 * zone, and the check marks and the step to the next theme depend on that. The marks are set again
 * at each opening from the current selection, so a change made elsewhere shows too.
 */
#include "shell/menus/look_menus.h"

#include "core/settings/configure_mgr.h"
#include "core/settings/theme.h"
#include "core/text.h"
#include "marketdata/calendar/display_zone.h"
#include "platform/os/format.h"
#include "shell/frame/frame_hooks.h"
#include "shell/frame/frame_page.h"
#include "shell/menus/frame_menus.h"
#include "shell/menus/menu_bindings.h"
#include "ui/window/repaint.h"
#include "views/panes/multi_view_child.h"
#include "views/view_host.h"

namespace vexa {
namespace {

Gbk ThemeName(int theme) {
  return ConfigureMgr::GetInstance().GetString(ConfigFile::kTheme, FormatGbk("Color%d", theme),
                                               "Name");
}

void SwitchTheme(FramePage& page, int theme) {
  // Choosing the current theme again costs no reload and no new subscriptions.
  if (theme == CurrentTheme()) return;
  SelectTheme(theme);
  page.ReloadStyle();
  Send(FrameHandle(), ResendSubscriptions{});
}

void SwitchTimeZone(QWidget& window, FramePage& page, int zone) {
  CReferMgr::GetInstance().SelectReference(zone);
  // Only charts are initialised again, after the new zone has been selected; the other views are
  // just repainted with the window.
  page.ForEachView([](TMultiViewChild& view) {
    if (IsChart(view.type())) view.InitView();
  });
  UpdateWithChildren(window);
}

void AddChoice(TMenuItem& menu, GbkView name, TMenuItem::Handler choose) {
  menu.Add(DoubleAmpersands(name.ToQString()), std::move(choose)).SetRadioItem();
}

// A choice outside the menu's range leaves every item unchecked.
void CheckChoice(TMenuItem& menu, int chosen) {
  for (int index = 0; index < menu.Count(); ++index) menu.Item(index).SetChecked(index == chosen);
}

void BuildThemeMenu(FrameMenus& menus, FramePage& page) {
  TMenuItem& menu = menus.Item(MenuId::kThemes);
  // The list ends at the first theme without a name, so the numbers must have no gaps: with
  // Color0, Color1 and Color3 named, only the first two are offered.
  for (int theme = 0; !ThemeName(theme).empty(); ++theme) {
    AddChoice(menu, ThemeName(theme), [&page, theme] { SwitchTheme(page, theme); });
  }
  menus.Bind(MenuId::kThemes, [&menu] { CheckChoice(menu, CurrentTheme()); });
}

void BuildTimeZoneMenu(FrameMenus& menus, QWidget& window, FramePage& page) {
  TMenuItem& menu = menus.Item(MenuId::kTimeZones);
  const CReferMgr& zones = CReferMgr::GetInstance();
  for (int zone = 0; zone < zones.GetReferCount(); ++zone) {
    // The zone is copied because the loop variable changes and ends before the click; the window
    // and the page are held by reference and must outlive the menu.
    AddChoice(menu, zones.GetReferName(zone), [&, zone] { SwitchTimeZone(window, page, zone); });
  }
  menus.Bind(MenuId::kTimeZones, [&menu, &zones] { CheckChoice(menu, zones.GetSelected()); });
}

}  // namespace

void BindLookMenus(FrameMenus& menus, QWidget& window, FrameHooks& hooks, FramePage& page) {
  hooks.creation.Add(CreationStage::kMenus, [&] {
    BuildThemeMenu(menus, page);
    BuildTimeZoneMenu(menus, window, page);
  });
}

void NextTheme(FrameMenus& menus) {
  TMenuItem& themes = menus.Item(MenuId::kThemes);
  // Also covers a call before the submenu is filled, when the count is zero.
  if (themes.Count() < 2) return;
  // Steps on and wraps round: with three themes, 1 leads to 2, and 2 leads back to 0. It clicks
  // the item, so the switch takes the same path as the user's choice.
  themes.Item(CurrentTheme() < themes.Count() - 1 ? CurrentTheme() + 1 : 0).Click();
}

}  // namespace vexa
