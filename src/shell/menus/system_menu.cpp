/*
 * Binds the items for the link, the panes, linked views, full screen and printing. Captions that
 * depend on the state of the link or the page are worked out when the handler of the system menu
 * runs, not when the state changes. Pane items only post a message to the page through the
 * navigator. A hook shows or hides two menus to suit the type of the view in front.
 */
#include "core/keys/hot_keys.h"
#include "core/settings/frame_options.h"
#include "core/text.h"
#include "platform/os/format.h"
#include "shell/commands/view_navigator.h"
#include "shell/frame/frame_hooks.h"
#include "shell/frame/frame_page.h"
#include "shell/link/link_supervisor.h"
#include "shell/link/login_flow.h"
#include "shell/menus/frame_menus.h"
#include "shell/menus/menu_bindings.h"
#include "ui/window/menu_bar.h"
#include "views/panes/multi_view_main.h"

namespace vexa {
namespace {

constexpr struct PaneItem {
  MenuId id;
  Msg message;
} kPaneItems[] = {
    {MenuId::kQuoteTable, Msg::kShowQuoteTable},
    {MenuId::kOptionBoard, Msg::kShowOptionBoard},
    {MenuId::kTickChart, Msg::kShowTickChart},
    {MenuId::kTrendChart, Msg::kShowTrendChart},
    {MenuId::kKLineChart, Msg::kShowKLineChart},
    {MenuId::kSplitHorizontally, Msg::kSplitHorizontally},
    {MenuId::kSplitVertically, Msg::kSplitVertically},
};

void UpdateCaptions(FrameMenus& menus, const FramePage& page) {
  // Both client bits must be set to count as connected; with one of the two the item still offers
  // to connect.
  const bool connected = GetDataClientMask() == kBothClientBits;
  menus.Item(MenuId::kConnect).SetCaption(connected ? "断开连接(&D)" : "连接主站(&C)");

  // The page is tested first because the menu can be used while there is none.
  const bool zoomed = page && page->zoomed_view();
  // A caption takes a single ampersand as the mark of an access key, so one in the hot key's text
  // has to be doubled.
  const QString key = DoubleAmpersands(HotKeyToText(HotKeyOf(Command::kZoomPane)));
  const QString caption = Format(zoomed ? "窗口还原      %s" : "窗口放大      %s", key);
  // Without a hot key the padding would be left at the end, and trimming removes it.
  menus.Item(MenuId::kZoomPane).SetCaption(caption.trimmed());
}

void LinkViews(const FramePage& page) {
  page.ForEachView(
      [](TMultiViewChild& view) { view.set_linked(FrameOptions::Current().link_views); });
}

void Print(const FramePage& page) {
  if (TMultiViewChild* view = page.active_view()) view->Print();
}

void ShowMenusOfView(FrameMenus& menus, EMenuBar& bar, ViewType type) {
  menus.Item(MenuId::kBlocks).SetVisible(type == ViewType::kReport);
  menus.Item(MenuId::kAnalysis).SetVisible(type == ViewType::kKLine);
  // The bar is laid out once, after both menus have their new visibility.
  bar.LayoutItems();
}

}  // namespace

void BindSystemMenu(FrameMenus& menus, EMenuBar& bar, FrameHooks& hooks, FramePage& page,
                    ViewNavigator& navigator, LinkSupervisor& links) {
  menus.Bind(MenuId::kSystem, [&] { UpdateCaptions(menus, page); });
  menus.Bind(MenuId::kConnect, [&] { links.ConnectOrDisconnect(); });
  for (const PaneItem& item : kPaneItems) {
    // The handler keeps a reference to the item, which works because kPaneItems is static; a local
    // table would be gone by the time it runs.
    menus.Bind(item.id, [&] { navigator.PostToPage(item.message); });
  }
  menus.BindSwitch(MenuId::kLinkViews, FrameOptions::Current().link_views,
                   [&] { LinkViews(page); });
  // Asked of the window each time, so the tick is right however full screen was entered or left.
  menus.CheckWhen(MenuId::kFullScreen, [&] { return bar.window()->isFullScreen(); });
  menus.Bind(MenuId::kPrint, [&] { Print(page); });
  hooks.show_view_commands.Add([&](ViewType type) { ShowMenusOfView(menus, bar, type); });
}

}  // namespace vexa
