/*
 * Fills the two menus that lead out of the program. The trading menu is rebuilt by its own handler
 * from the configured program names. The web site menu is built once, at the creation stage for
 * menus, from the "WEB" section of the user settings, and is either a single link or a tree of
 * numbered items. At the last creation stage a start page is opened if the settings name one.
 */
#include "core/keys/hot_keys.h"
#include "core/settings/configure_mgr.h"
#include "platform/os/format.h"
#include "shell/commands/outside_programs.h"
#include "shell/frame/frame_hooks.h"
#include "shell/menus/frame_menus.h"
#include "shell/menus/menu_bindings.h"
#include "views/open_url.h"

namespace vexa {
namespace {

constexpr int kMaxTradingPrograms = 4;

// Drops what an earlier run added behind the fixed items, so repeated runs leave no duplicates. A
// number without a name is skipped, not taken as the end.
void BuildTradingProgramsMenu(TMenuItem& menu, int fixed_items) {
  while (menu.Count() > fixed_items) menu.Delete(fixed_items);
  for (int number = 0; number < kMaxTradingPrograms; ++number) {
    const QString name = TradingProgramName(number);
    if (name.isEmpty()) continue;
    menu.Add(number == 0 ? CaptionWithHotKey(name, Command::kExternalTrading) : name,
             [number] { StartTradingProgram(number); });
  }
}

QString WebSetting(GbkView key, GbkView fallback = {}) {
  return ConfigureMgr::GetInstance()
      .GetString(ConfigFile::kUserSetting, "WEB", key, fallback)
      .ToQString();
}

TMenuItem::Handler Opener(const QString& address) {
  return [address] {
    if (!address.isEmpty()) OpenUrl(address);
  };
}

// "Web2=caption:address" is the second item, and "Web2_1" the first of its submenu.
void BuildWebMenu(const Gbk& prefix, TMenuItem& parent) {
  // Numbers must run on from 1 without a gap, since the first empty value ends this level.
  for (int number = 1;; ++number) {
    const Gbk key = prefix + FormatGbk("%d", number);
    const QString value = WebSetting(key);
    if (value.isEmpty()) return;
    TMenuItem& item = parent.Add(value.section(u':', 0, 0));
    BuildWebMenu(key + "_", item);
    // An item that got a submenu opens nothing itself, even if its value holds an address.
    if (item.Count() > 0) continue;
    // Section 1 runs from the first colon to the end, so the colons inside an address survive.
    QObject::connect(&item, &TMenuItem::OnClick, Opener(value.section(u':', 1)));
  }
}

void BuildWebSiteMenu(FrameMenus& menus) {
  TMenuItem& menu = menus.Item(MenuId::kWebSite);
  menu.SetCaption(WebSetting("MenuName", Gbk(menu.Caption())));
  if (menu.Caption().isEmpty()) return;
  // A single address turns the whole menu into one link, and the numbered items are then not read.
  if (const QString address = WebSetting("WebURL"); !address.isEmpty()) {
    menus.Bind(MenuId::kWebSite, Opener(address));
    menu.SetVisible(true);
    return;
  }
  BuildWebMenu(Gbk("Web"), menu);
  if (const QString address = WebSetting("Wap"); !address.isEmpty()) {
    if (menu.Count() > 0) menu.AddSeparator();
    menu.Add("手机行情", Opener(address)).SetName("N50");
  }
  menu.SetVisible(menu.Count() > 0);
}

void OpenStartPage() {
  const Gbk address = ConfigureMgr::GetInstance().GetString(ConfigFile::kUserSetting, "UserInfo",
                                                            "UserWeb", {}, true);
  if (!address.empty()) OpenUrl(address.ToQString());
}

}  // namespace

void BindOutsideMenus(FrameMenus& menus, FrameHooks& hooks) {
  TMenuItem& trading = menus.Item(MenuId::kTrading);
  // The fixed items are counted here, before the handler has added any program; counted later,
  // they would include programs.
  menus.Bind(MenuId::kTrading,
             [&trading, fixed = trading.Count()] { BuildTradingProgramsMenu(trading, fixed); });
  hooks.creation.Add(CreationStage::kMenus, [&menus] { BuildWebSiteMenu(menus); });
  hooks.creation.Add(CreationStage::kLast, OpenStartPage);
}

}  // namespace vexa
