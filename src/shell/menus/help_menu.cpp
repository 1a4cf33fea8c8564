// A distributor chooses the items of the help menu in usersetting.ini.
#include "core/process_values.h"
#include "core/settings/configure_mgr.h"
#include "shell/menus/frame_menus.h"
#include "shell/menus/menu_bindings.h"
#include "views/open_url.h"

namespace vexa {
namespace {

using enum MenuId;

// The fallback applies when the key is not set. The last field replaces key and fallback alike
// when the short menu is chosen.
constexpr struct {
  MenuId id;
  GbkView key;
  bool fallback;
  bool in_short_menu = false;
} kSwitches[] = {
    {kManual, "ShowManual", true},           {kFaq, "ShowFAQ", false},
    {kHotKeyHelp, "ShowHotkey", true, true}, {kDisclaimer, "ShowDisclaimer", true},
    {kUserInfo, "ShowUserInfo", true, true}, {kOnlineService, "ShowOnlineSrv", true},
    {kFeedback, "ShowFeedback", true},       {kAbout, "ShowAbout", true},
};

ConfigureMgr& Config() { return ConfigureMgr::GetInstance(); }

QString OnlineServiceCaption(const QString& fallback) {
  // The first caption that is not empty wins, and the general settings are asked before the user
  // settings. Only when both are empty does the service mode decide.
  for (const ConfigFile file : {ConfigFile::kSetting, ConfigFile::kUserSetting}) {
    const Gbk caption = Config().GetString(file, "Parameter", "OnlineServiceCaption");
    if (!caption.empty()) return caption.ToQString();
  }
  switch (OnlineSrvMode()) {
    case OnlineService::kSupport:
      return "在线支持(&Q)";
    case OnlineService::kCommunity:
    case OnlineService::kForum:
      return "社区(&Q)";
    default:
      return fallback;
  }
}

// Reads the items' visibility, so it must run after that is settled. In the short menu only the
// hot key help and the user info show: the first separator has neighbours on both sides and
// appears, while the second has nothing below it and stays hidden.
void ShowSeparators(FrameMenus& menus) {
  const auto any_shown = [&menus](std::initializer_list<MenuId> ids) {
    return std::ranges::any_of(ids, [&menus](MenuId id) { return menus.Item(id).Visible(); });
  };
  const bool middle = any_shown({kDisclaimer, kUserInfo});
  menus.Item(kHelpFirstSeparator).SetVisible(middle && any_shown({kManual, kFaq, kHotKeyHelp}));
  menus.Item(kHelpSecondSeparator)
      .SetVisible(middle && any_shown({kOnlineService, kFeedback, kAbout}));
}

void SetupHelpMenu(FrameMenus& menus) {
  // When this is set, the switches of the Help section are not read at all.
  const bool short_menu =
      Config().GetBool(ConfigFile::kUserSetting, "Parameter", "OlInfoAndQk", false);
  for (const auto& [id, key, fallback, in_short_menu] : kSwitches) {
    menus.Item(id).SetVisible(
        short_menu ? in_short_menu
                   : Config().GetBool(ConfigFile::kUserSetting, "Help", key, fallback));
  }
  TMenuItem& service = menus.Item(kOnlineService);
  // The current caption goes in as the fallback, so a mode without a caption of its own leaves the
  // item as it was.
  service.SetCaption(OnlineServiceCaption(service.Caption()));
  // Comes after the loop to override its result: without a service the item stays hidden even if
  // its switch is on.
  if (OnlineSrvMode() == OnlineService::kNone) service.SetVisible(false);
  ShowSeparators(menus);
}

void OpenHelpPage(GbkView key) {
  // The address is read at the click, not at binding.
  OpenUrl(Config().GetString(ConfigFile::kUserSetting, "Help", key).ToQString());
}

}  // namespace

void BindHelpMenu(FrameMenus& menus) {
  SetupHelpMenu(menus);
  menus.Bind(kManual, [] { OpenHelpPage("ManualURL"); });
  menus.Bind(kFaq, [] { OpenHelpPage("FAQURL"); });
}

}  // namespace vexa
