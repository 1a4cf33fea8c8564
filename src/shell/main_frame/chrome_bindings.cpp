/*
 * Connects the tool buttons, the bars' popup menu and the menu items for pages and bars with the
 * parts of the frame that do the work. BindChrome binds menus and commands at once, but leaves the
 * actions of the buttons to a hook that runs when the page window has been made. The lambdas hold
 * references to the frame and its parts, which therefore have to outlive the bindings.
 */
#include "shell/main_frame/chrome_bindings.h"

#include "core/keys/hot_keys.h"
#include "core/settings/frame_options.h"
#include "shell/chrome/frame_chrome.h"
#include "shell/chrome/tool_bar.h"
#include "shell/commands/command_executor.h"
#include "shell/commands/view_navigator.h"
#include "shell/main_frame/main_frame.h"
#include "shell/menus/frame_menus.h"
#include "shell/menus/look_menus.h"
#include "shell/pages/page_commands.h"
#include "shell/quote_board/quote_board.h"
#include "shell/status_bar/frame_status_bar.h"
#include "shell/trading/frame_trade_window.h"
#include "tradewindow/trade_dock.h"

namespace vexa {
namespace {

// They run the command, and their hints name its hot key.
constexpr struct KeyedTool {
  Tool tool;
  const char* hint;
  Command command;
} kKeyedTools[] = {
    {Tool::kNews, "新闻", Command::kNews},
    {Tool::kBackgroundInfo, "背景资料", Command::kBackground},
    {Tool::kRefresh, "数据刷新", Command::kRefreshData},
    {Tool::kNextPage, "页面循环", Command::kNextPage},
    {Tool::kDrawLines, "画线工具", Command::kDrawingTools},
    {Tool::kTradeWindow, "交易", Command::kTradeWindow},
};

// Two of the tools open the same kind of chart.
constexpr std::pair<Tool, ViewType> kChartTools[] = {
    {Tool::kTrend, ViewType::kTrend},
    {Tool::kCycleTrend, ViewType::kTrend},
    {Tool::kKLine, ViewType::kKLine},
};

// Pointers to methods; BindPageItems joins each with the frame's PageCommands.
constexpr std::pair<MenuId, void (PageCommands::*)()> kPageItems[] = {
    {MenuId::kNewPage, &PageCommands::CreatePage},
    {MenuId::kSavePage, &PageCommands::Save},
    {MenuId::kSavePageAs, &PageCommands::SaveAs},
    {MenuId::kManagePages, &PageCommands::ManagePages},
};

// The bars' own menu repeats these items of the main one.
constexpr std::pair<const char*, MenuId> kBarMenuItems[] = {
    {"N4", MenuId::kFullScreen}, {"N5", MenuId::kToolBar}, {"N6", MenuId::kStatusBar}};

// Runs when the hot keys change, so the hints follow the user's choice. A command without a key
// leaves a space at the end of its hint, which trimmed() takes off.
void ShowHotKeys(ToolBar& tools) {
  for (const KeyedTool& keyed : kKeyedTools) {
    const QString key = HotKeyToText(HotKeyOf(keyed.command));
    tools.Button(keyed.tool).setToolTip((QString(keyed.hint) + u' ' + key).trimmed());
  }
}

void BindCommandTools(TMFrame& frame, ToolBar& tools) {
  for (const KeyedTool& keyed : kKeyedTools) {
    // A button whose command is not available gets no action here.
    if (!frame.commands().IsAvailable(keyed.command)) continue;
    // Capturing `keyed` by reference is sound here because it names an entry of the static table,
    // not a copy that ends with the loop.
    tools.Button(keyed.tool).SetAction([&] { frame.commands().ExecuteCommand(keyed.command); });
  }
  // The click goes to the menu item, so the button does whatever the item is bound to.
  tools.Button(Tool::kAlarms).SetAction([&] { frame.menus().Item(MenuId::kFiredAlarms).Click(); });
  tools.Button(Tool::kOptionFilter).SetAction([&] {
    frame.menus().Item(MenuId::kOptionScreening).Click();
  });
  tools.Button(Tool::kStartPage).SetAction([&] { frame.pages().OpenStartPage(); });
  tools.Button(Tool::kNextTheme).SetAction([&] { NextTheme(frame.menus()); });
}

void BindViewTools(ViewNavigator& navigator, ToolBar& tools) {
  tools.Button(Tool::kBack).SetAction([&] { navigator.GoBack(); });
  tools.Button(Tool::kZoomIn).SetAction([&] { navigator.Zoom(+1); });
  tools.Button(Tool::kZoomOut).SetAction([&] { navigator.Zoom(-1); });
  tools.Button(Tool::kCycleReport).SetAction([&] { navigator.PostToPage(Msg::kShowQuoteTable); });
  for (const auto& [tool, chart] : kChartTools) {
    tools.Button(tool).SetAction([&navigator, type = chart] { navigator.ShowChart(type); });
  }
  for (size_t number = 0; number < kChartCycleCount; ++number) {
    const auto period = static_cast<ChartCycle>(number);
    // `period` is captured by value, as it is a local of this pass of the loop; `navigator` refers
    // to an object of the frame.
    tools.PeriodButton(period).SetAction([&, period] { navigator.SetActivePeriod(period); });
  }
}

void BindPageItems(FrameMenus& menus, PageCommands& pages) {
  for (const auto& [id, command] : kPageItems) menus.Bind(id, std::bind_front(command, &pages));
  // The first function acts on a click, the second tells whether the item is ticked. The option is
  // read each time and not remembered here.
  menus.Bind(
      MenuId::kAutoSavePage, [&] { pages.ToggleAutoSave(); },
      [] { return FrameOptions::Current().auto_save_page; });
  pages.SetImportMenu(menus.Item(MenuId::kImportPage));
}

// Makes a menu item that shows or hides `owner`. The tick and the click ask the same getter, so a
// click sets the opposite of what the tick says, even when the bar was hidden in some other way.
template <typename Owner>
void BindVisibility(FrameMenus& menus, MenuId id, Owner& owner, bool (Owner::*shown)() const,
                    void (Owner::*show)(bool)) {
  const auto is_shown = std::bind_front(shown, &owner);
  menus.Bind(id, [&owner, show, is_shown] { (owner.*show)(!is_shown()); }, is_shown);
}

void AttachBarMenu(TMFrame& frame) {
  // One menu serves both bars, and the frame owns it.
  auto* popup = new TPopupMenu(&frame);
  popup->SetName("PopupMenu1");
  popup->AttachTo(frame.chrome().tool_bar());
  popup->AttachTo(frame.status_bar());
  QObject::connect(popup, &TPopupMenu::OnPopup, popup, [&frame, popup] {
    // Filled anew at each opening, so the captions and ticks are those of the main menu at that
    // moment. Without Clear() the items would pile up.
    popup->Clear();
    for (const auto& [name, id] : kBarMenuItems) {
      TMenuItem& twin = frame.menus().Item(id);
      // A click is passed to the item of the main menu, so there is no second binding to keep in
      // step.
      popup->Add(twin.Caption(), [&twin] { twin.Click(); })
          .SetName(name)
          .SetChecked(twin.Checked());
    }
  });
}

// The command toggles the window, while the tick and the button follow the dock. Both are
// therefore right when the dock is shown or hidden by something other than the command.
void BindTradeWindow(TMFrame& frame) {
  TradeDock& dock = frame.trade_window().dock();
  ToolButton& button = frame.chrome().tool_bar().Button(Tool::kTradeWindow);
  frame.commands().Bind(Command::kTradeWindow, [&frame] { frame.trade_window().Toggle(); });
  frame.menus().CheckWhen(MenuId::kTradeWindow, [&dock] { return dock.shown(); });
  // The button is the receiver, so the connection ends with it. The captured references name
  // objects of the frame, not locals of this function.
  QObject::connect(&dock, &TradeDock::PlacementChanged, &button,
                   [&] { button.SetDown(dock.shown()); });
}

}  // namespace

void BindChrome(TMFrame& frame) {
  FrameMenus& menus = frame.menus();
  BindPageItems(menus, frame.pages());
  frame.commands().Bind(Command::kNextPage, [&frame] { frame.pages().StepPage(+1); });
  frame.commands().Bind(Command::kPreviousPage, [&frame] { frame.pages().StepPage(-1); });
  BindVisibility(menus, MenuId::kToolBar, frame.chrome(), &FrameChrome::ToolBarShown,
                 &FrameChrome::ShowToolBar);
  BindVisibility(menus, MenuId::kStatusBar, frame.status_bar(), &FrameStatusBar::Shown,
                 &FrameStatusBar::Show);
  BindVisibility(menus, MenuId::kQuoteBoard, frame.quote_board(), &QuoteBoard::Shown,
                 &QuoteBoard::Show);
  AttachBarMenu(frame);
  BindTradeWindow(frame);

  ToolBar& tools = frame.chrome().tool_bar();
  // The tools' hints are set by this hook, not here, so they appear once it has run.
  frame.hooks().hot_keys_changed.Add([&tools] { ShowHotKeys(tools); });
  // Only the page knows which kinds of view there are.
  frame.hooks().page_window_made.Add([&frame, &tools] {
    BindCommandTools(frame, tools);
    BindViewTools(frame.navigator(), tools);
  });
}

}  // namespace vexa
