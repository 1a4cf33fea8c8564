#include "core/keys/hot_keys.h"
#include "core/settings/frame_options.h"
#include "core/text.h"
#include "platform/os/format.h"
#include "shell/commands/view_navigator.h"
#include "shell/frame/main_frame.h"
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
  ViewType shows = ViewType::kEmpty;
} kPaneItems[] = {
    {MenuId::kQuoteTable, Msg::kShowQuoteTable, ViewType::kReport},
    {MenuId::kOptionBoard, Msg::kShowOptionBoard, ViewType::kOptionBoard},
    {MenuId::kTickChart, Msg::kShowTickChart, ViewType::kTrend},
    {MenuId::kTrendChart, Msg::kShowTrendChart, ViewType::kTrend},
    {MenuId::kKLineChart, Msg::kShowKLineChart, ViewType::kKLine},
    {MenuId::kSplitHorizontally, Msg::kSplitHorizontally},
    {MenuId::kSplitVertically, Msg::kSplitVertically},
};

void UpdateCaptions(TMFrame& frame) {
  const bool connected = GetDataClientMask() == kBothClientBits;
  frame.menus().Item(MenuId::kConnect).SetCaption(connected ? "断开连接(&D)" : "连接主站(&C)");

  const bool zoomed = frame.page() && frame.page()->zoomed_view();
  const QString key = DoubleAmpersands(HotKeyToText(HotKeyOf(Command::kZoomPane)));
  const QString caption = Format(zoomed ? "窗口还原      %s" : "窗口放大      %s", key);
  frame.menus().Item(MenuId::kZoomPane).SetCaption(caption.trimmed());
}

void LinkViews(TMFrame& frame) {
  frame.ForEachView(
      [](TMultiViewChild& view) { view.set_linked(FrameOptions::Current().link_views); });
}

void Print(TMFrame& frame) {
  if (TMultiViewChild* view = frame.navigator().active_view()) view->Print();
}

void ShowMenusOfView(TMFrame& frame, ViewType type) {
  frame.menus().Item(MenuId::kBlocks).SetVisible(type == ViewType::kReport);
  frame.menus().Item(MenuId::kAnalysis).SetVisible(type == ViewType::kKLine);
  frame.menu_bar().LayoutItems();
}

}  // namespace

void BindSystemMenu(TMFrame& frame) {
  FrameMenus& menus = frame.menus();
  menus.Bind(MenuId::kSystem, [&frame] { UpdateCaptions(frame); });
  menus.Bind(MenuId::kConnect, [&frame] { frame.login().ConnectOrDisconnect(); });
  for (const PaneItem& item : kPaneItems) {
    menus.Bind(
        item.id, [&] { frame.navigator().PostToPage(item.message); }, {},
        [&] { return frame.navigator().CanShow(item.shows); });
  }
  menus.BindSwitch(MenuId::kLinkViews, FrameOptions::Current().link_views,
                   [&frame] { LinkViews(frame); });
  menus.CheckWhen(MenuId::kFullScreen, [&frame] { return frame.isFullScreen(); });
  menus.Bind(MenuId::kPrint, [&frame] { Print(frame); });
  frame.hooks().show_view_commands.Add([&frame](ViewType type) { ShowMenusOfView(frame, type); });
}

}  // namespace vexa
