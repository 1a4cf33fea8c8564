/*
 * Builds the main window and takes it from login to shutdown. The constructor makes the parts,
 * which share the hooks, the mailbox and the holder of the page. FormCreate then runs the login,
 * and FormShow, which belongs after a FormCreate that returned true, makes the page and shows the
 * window. All ways of closing meet in FormClose, which saves, hides the window and emits Closed.
 * phase_ tells whether there is anything to save.
 */
#include "shell/main_frame/main_frame.h"

#include <QCloseEvent>

#include "core/process_values.h"
#include "core/saving.h"
#include "core/settings/setting_changes.h"
#include "formula/catalogue.h"
#include "marketdata/block/block_group.h"
#include "platform/os/unasked.h"
#include "quote/columns/table_defs.h"
#include "quote/option_board/board_layout.h"
#include "shell/alarms/frame_alarms.h"
#include "shell/charts/frame_chart_trading.h"
#include "shell/charts/frame_line_tools.h"
#include "shell/chrome/frame_chrome.h"
#include "shell/chrome/page_bar.h"
#include "shell/chrome/tool_bar.h"
#include "shell/commands/command_executor.h"
#include "shell/commands/settings_commands.h"
#include "shell/commands/view_navigator.h"
#include "shell/commands/view_router.h"
#include "shell/frame/frame_border.h"
#include "shell/frame/frame_settings.h"
#include "shell/frame/frame_timer.h"
#include "shell/frame/view_pulses.h"
#include "shell/input/input_filter.h"
#include "shell/link/link_supervisor.h"
#include "shell/link/login_flow.h"
#include "shell/main_frame/chrome_bindings.h"
#include "shell/menus/frame_menus.h"
#include "shell/menus/menu_bindings.h"
#include "shell/news/frame_news.h"
#include "shell/pages/exit_question.h"
#include "shell/pages/page_commands.h"
#include "shell/quote_board/quote_board.h"
#include "shell/quotes/history_feed.h"
#include "shell/quotes/market_reloader.h"
#include "shell/quotes/quote_dispatcher.h"
#include "shell/quotes/subscription_planner.h"
#include "shell/status_bar/frame_status_bar.h"
#include "shell/trading/frame_gateway.h"
#include "shell/trading/frame_order_panels.h"
#include "shell/trading/frame_trade_window.h"
#include "shell/trading/frame_trading.h"
#include "tradewindow/entry/order_entry_area.h"
#include "tradewindow/entry/quick_deal_bar.h"
#include "tradewindow/lists/trade_lists.h"
#include "tradewindow/trade_window.h"
#include "ui/skin/skin.h"
#include "ui/window/menu_bar.h"
#include "views/child_view.h"
#include "views/pages/page_list.h"
#include "views/pages/page_store.h"
#include "views/panes/multi_view_main.h"
#include "views/user_blocks.h"

namespace vexa {
namespace {

QString BrandText(GbkView section, GbkView key) {
  return ConfigureMgr::GetInstance().GetString(ConfigFile::kUserSetting, section, key).ToQString();
}

// Notes the page as the one last used. A page without a file, or one already noted, needs no
// write. The lambda has its own copy of the path and does not depend on the page.
void RememberPage(TMultiViewMain& page) {
  AutoSavePage(page);
  if (page.path().empty() || page.path() == LastPageFile()) return;
  SaveOrTell({kSettingsNotSaved, [path = page.path()] { return SaveLastPageFile(path); }});
}

}  // namespace

TMFrame::TMFrame() : QWidget(nullptr, Qt::Window | Qt::FramelessWindowHint) {
  setObjectName("MFrame");
  setWindowTitle(BrandText("AppTitle", "Title"));
  SetFrameHandle(mailbox_.handle());
  LoadFrameOptions();
  SelectSkin(ConfiguredSkin());
  ZqCalc_Init();
  LoadPageList();

  // The parts take references to those made before them, so the order of these lines is that of
  // their needs: trading_ uses links_ from MakeQuoteRoad, and trade_window_ uses order_panels_.
  // page_ is passed as a holder that stays empty until FormShow, so a part must not expect a page
  // while it is being built.
  login_ = std::make_unique<LoginFlow>(*this, hooks_);
  menu_bar_ = std::make_unique<EMenuBar>(main_menu_);
  menu_bar_->SetTitle(BrandText("Parameter", "Caption"));
  layout_.Place(FramePlace::kCaption, *menu_bar_);
  border_ = std::make_unique<FrameBorder>(*this);
  timer_ = std::make_unique<FrameTimer>(hooks_);
  MakeQuoteRoad();
  gateway_ = std::make_unique<FrameGateway>(hooks_);
  trading_ = std::make_unique<FrameTrading>(*this, hooks_, gateway_->gateway(), *links_);
  order_panels_ = std::make_unique<FrameOrderPanels>(*this, hooks_, page_, trading_->session());
  trade_window_ = std::make_unique<FrameTradeWindow>(hooks_, mailbox_, layout_, page_,
                                                     order_panels_->manager());
  MakeCommands();
  BindMenus();
  MakeBars();
  // Needs commands_, trade_window_ and pages_, the last of which MakeBars makes. The news likewise
  // needs the status bar for its ticker.
  input_filter_ =
      std::make_unique<InputFilter>(*this, hooks_, page_, *commands_, *pages_, *trade_window_);
  news_ = std::make_unique<FrameNews>(*this, hooks_, mailbox_, page_, *navigator_,
                                      status_bar_->ticker());
  news_->BindItems(*menus_, *commands_);
  mailbox_.On<RestartDemanded>([this](const auto&) { OnRestartDemanded(); });
}

// The reloader works with the subscriptions, and both the links and the dispatcher work with the
// reloader, so neither can be made before it. The links also need login_, which the constructor
// has made already.
void TMFrame::MakeQuoteRoad() {
  subscriptions_ = std::make_unique<SubscriptionPlanner>(hooks_, mailbox_, page_);
  reloader_ = std::make_unique<MarketReloader>(hooks_, mailbox_, page_, *subscriptions_);
  links_ = std::make_unique<LinkSupervisor>(hooks_, mailbox_, *login_, *reloader_);
  quotes_ = std::make_unique<QuoteDispatcher>(hooks_, mailbox_, page_, *subscriptions_, *reloader_);
  FeedHistoryAgents(hooks_, mailbox_);
  pulses_ = std::make_unique<ViewPulses>(hooks_, page_);
  alarms_ = std::make_unique<FrameAlarms>(hooks_, page_);
}

// The router takes alarms_, and the executor takes pulses_, so MakeQuoteRoad has to come first.
// The menus come last because they take the finished executor.
void TMFrame::MakeCommands() {
  settings_ = std::make_unique<SettingsCommands>(*this, hooks_, page_);
  view_router_ = std::make_unique<ViewRouter>(*this, hooks_, mailbox_, page_, *alarms_, *settings_);
  navigator_ = std::make_unique<ViewNavigator>(page_);
  commands_ = std::make_unique<CommandExecutor>(
      CommandTargets{*this, *view_router_, *navigator_, *pulses_});
  menus_ = std::make_unique<FrameMenus>(main_menu_, hooks_, *commands_);
}

// Binds the items whose parts exist by now. Those for the drawing tools, the pages and the bars
// follow in MakeBars, where their owners are made, and those for the news at the end of the
// constructor.
void TMFrame::BindMenus() {
  BindSystemMenu(*menus_, *menu_bar_, hooks_, page_, *navigator_, *links_);
  BindLookMenus(*menus_, *this, hooks_, page_);
  BindBlockMenu(*menus_, hooks_, *view_router_, *navigator_);
  BindAnalysisItems(*menus_, *navigator_);
  BindTrendItems(*menus_, *navigator_);
  BindOptionScreening(*menus_, *this, hooks_, page_);
  BindToolMenu(*menus_, *this, *navigator_, *pulses_);
  BindAlarmItems(*menus_, *commands_, *alarms_);
  BindTestTools(*menus_, *this);
  BindHelpMenu(*menus_);
  BindDialogItems(*menus_, *this, *login_, *settings_);
  BindOutsideMenus(*menus_, hooks_);
}

void TMFrame::MakeBars() {
  // Comes first, as the line tools take one of its buttons and the page commands its page bar.
  chrome_ = std::make_unique<FrameChrome>(hooks_, layout_, page_, *menu_bar_);
  line_tools_ = std::make_unique<FrameLineTools>(*this, hooks_, page_,
                                                 chrome_->tool_bar().Button(Tool::kDrawLines));
  line_tools_->BindItems(*menus_, *commands_);
  chart_trading_ = std::make_unique<FrameChartTrading>(mailbox_, page_, order_panels_->manager(),
                                                       trade_window_->window().lists().requests());
  status_bar_ = std::make_unique<FrameStatusBar>(hooks_, layout_, *links_, *navigator_, *settings_);
  quote_board_ = std::make_unique<QuoteBoard>(hooks_, mailbox_, layout_, page_);
  pages_ = std::make_unique<PageCommands>(*this, hooks_, page_, chrome_->page_bar(), *status_bar_);
  // Reaches the bars, the quote board and the pages through the frame, so all of them must exist
  // by now.
  BindChrome(*this);
}

TMFrame::~TMFrame() {
  // Messages are cut off before anything is taken down. The page goes next, while the router and
  // the chart trading it was made with are still there, since members are destroyed only after
  // this body. The table definitions are dropped once the page is gone.
  mailbox_.Close();
  SetFrameHandle(Handle::kNone);
  page_.Reset(nullptr);
  ForgetTableDefs();
  ForgetOpTableDef();
}

bool TMFrame::FormCreate() {
  // On false nothing below has run and phase_ is not kRunning, so a later FormClose skips the
  // saves, which use blocks_.
  if (!login_->RunLoginDialog(false)) return false;
  blocks_ = std::make_unique<TBlockGroup>();
  hooks_.creation.Run();
  menu_bar_->LayoutItems();
  phase_ = Phase::kRunning;
  return true;
}

void TMFrame::FormShow(const ViewFactory& view_kinds) {
  TChildView::CreateViewFonts();
  // The fonts are made before the page, and the page before the calls below that use it: the
  // keyboard proxies, the hook that binds the tool buttons, and the loading of the start page. The
  // window gets its place before show(), so it does not jump on the screen.
  page_.Reset(
      std::make_unique<TMultiViewMain>(*view_router_, chart_trading_->WithTrading(view_kinds)));
  layout_.Place(FramePlace::kPage, *page_);
  GiveKeyboardFromBars();
  hooks_.page_window_made.Run();
  LoadStartPage(*page_);
  RestoreWindowPlace(*this);
  show();
  page_->setFocus();
  Post(mailbox_.handle(), Msg::kAskForNotices);
}

// What is typed after a click on a bar is for the view that the bar commands.
void TMFrame::GiveKeyboardFromBars() {
  for (QWidget* bar : std::initializer_list<QWidget*>{&chrome_->tool_bar(), &chrome_->page_bar(),
                                                      status_bar_.get()}) {
    // A click gives the focus to the bar, and the proxy passes it on to the page. Without
    // ClickFocus the click would leave the focus where it was.
    bar->setFocusPolicy(Qt::ClickFocus);
    bar->setFocusProxy(page_.get());
  }
  menu_bar_->setFocusProxy(page_.get());
  trade_window_->entry().quick_deal_bar().setFocusProxy(page_.get());
}

void TMFrame::CloseForRestart() {
  // Set before FormClose emits Closed, so whoever hears that signal can already tell a restart
  // from an end. The question in closeEvent is not asked on this way.
  restart_requested_ = true;
  FormClose();
}

void TMFrame::OnRestartDemanded() {
  // The first demand asks the user; later ones are dropped, even after a refusal.
  if (std::exchange(restart_demanded_, true)) return;
  // Stops end with the program, and the demand comes over a plain link: the user may decline.
  constexpr int kCancel = 1;
  ShowUnasked({"因系统重要数据升级，客户端必须立刻重启，点击确定完成重启。", "提示",
               PromptIcon::kInformation, PromptButtons::kOkCancel, kCancel},
              [this] { CloseForRestart(); });
}

void TMFrame::closeEvent(QCloseEvent* event) {
  // The user is asked only when there is a running session with a page. Ignoring the event keeps
  // the window open; in the other cases it stays accepted and the close goes on.
  if (phase_ == Phase::kRunning && page_ && !FormCloseQuery(*page_, trading_->session())) {
    return event->ignore();
  }
  FormClose();
}

void TMFrame::resizeEvent(QResizeEvent*) {
  // The window is also resized before FormShow, when there is no page that the hook could concern.
  if (page_) hooks_.resized.Run();
}

// Nothing is deleted here: a restart may come while a view's menu or dialog is still running.
void TMFrame::FormClose() {
  // The exchange lets the saves run once, however often this is called, and not at all when the
  // login never got through.
  if (std::exchange(phase_, Phase::kClosed) == Phase::kRunning) {
    RunLastSaves([this] {
      hooks_.closing.Run();
      // Without a page the window was never shown by FormShow, so null is passed instead of the
      // frame.
      SaveFrameSettings(page_ ? this : nullptr);
      // The second table is saved only if the first one was; a failure of either makes the whole
      // save count as failed.
      SaveOrTell({kColumnsNotSaved, [] { return SaveTableDefs() && SaveOpTableDef(); }});
      // Blocks are written here only when their last save failed, as another try before the end.
      if (blocks_->last_save_failed()) SaveUserBlocksOrTell();
      if (page_) RememberPage(*page_);
    });
  }
  // The window disappears before Closed is emitted, so it is off the screen while the listeners do
  // their work.
  hide();
  Q_EMIT Closed();
}

}  // namespace vexa
