/*
 * Puts the main window together and takes it through its life: construction, login, showing and
 * close. The constructor creates the collaborators, which reach each other through the frame and
 * plug into its hooks. FormCreate logs in and runs the creation steps, and FormShow then makes the
 * page and shows the window. The phase tells how far this has come, and the close saves only from
 * a running frame. The end is announced by the Closed signal, and the object itself is left for
 * its owner to destroy.
 */
#include "shell/frame/main_frame.h"

#include <QCloseEvent>

#include "core/saving.h"
#include "core/settings/setting_changes.h"
#include "core/util_data.h"
#include "formula/zq_calc.h"
#include "marketdata/block/block_group.h"
#include "quote/columns/table_defs.h"
#include "shell/chrome/chrome_bindings.h"
#include "shell/chrome/frame_chrome.h"
#include "shell/chrome/page_commands.h"
#include "shell/commands/command_executor.h"
#include "shell/commands/input_filter.h"
#include "shell/commands/view_navigator.h"
#include "shell/frame/exit_question.h"
#include "shell/frame/frame_border.h"
#include "shell/frame/frame_settings.h"
#include "shell/frame/frame_timer.h"
#include "shell/frame/view_pulses.h"
#include "shell/frame/view_router.h"
#include "shell/link/link_supervisor.h"
#include "shell/link/login_flow.h"
#include "shell/menus/frame_menus.h"
#include "shell/menus/menu_bindings.h"
#include "shell/news/frame_news.h"
#include "shell/quote_board/quote_board.h"
#include "shell/quotes/history_feed.h"
#include "shell/quotes/market_reloader.h"
#include "shell/quotes/quote_dispatcher.h"
#include "shell/quotes/subscription_planner.h"
#include "shell/status_bar/frame_status_bar.h"
#include "shell/tools/frame_alarms.h"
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

void RememberPage(TMultiViewMain& page) {
  AutoSavePage(page);
  // A page without a file cannot be found again, and one already recorded needs no write.
  if (page.path().empty() || page.path() == LastPageFile()) return;
  // The path is copied into the lambda, so the save does not depend on the page.
  SaveOrTell({kSettingsNotSaved, [path = page.path()] { return SaveLastPageFile(path); }});
}

}  // namespace

TMFrame::TMFrame() : QWidget(nullptr, Qt::Window | Qt::FramelessWindowHint) {
  setObjectName("MFrame");
  setWindowTitle(BrandText("AppTitle", "Title"));
  SetFrameHandle(mailbox_.handle());
  // The options are loaded before the collaborators are made, so they can read them from the
  // start.
  LoadFrameOptions();
  ZqCalc_Init();
  LoadPageList();

  // The order matters from here on. Each constructor gets the half-built frame and may use only
  // what stands above it. It also settles the order of steps that share a stage, as StepList keeps
  // them in the order of adding.
  login_ = std::make_unique<LoginFlow>(*this);
  menu_bar_ = std::make_unique<EMenuBar>(main_menu_);
  border_ = std::make_unique<FrameBorder>(*this);
  timer_ = std::make_unique<FrameTimer>(hooks_);
  links_ = std::make_unique<LinkSupervisor>(*this);
  subscriptions_ = std::make_unique<SubscriptionPlanner>(*this);
  reloader_ = std::make_unique<MarketReloader>(*this);
  quotes_ = std::make_unique<QuoteDispatcher>(*this);
  FeedHistoryAgents(*this);
  pulses_ = std::make_unique<ViewPulses>(*this);
  alarms_ = std::make_unique<FrameAlarms>(*this);
  view_router_ = std::make_unique<ViewRouter>(*this);
  navigator_ = std::make_unique<ViewNavigator>(*this);
  commands_ = std::make_unique<CommandExecutor>(*this);
  menus_ = std::make_unique<FrameMenus>(*this);
  input_filter_ = std::make_unique<InputFilter>(*this);
  BindMainMenu(*this);
  chrome_ = std::make_unique<FrameChrome>(*this);
  status_bar_ = std::make_unique<FrameStatusBar>(*this);
  quote_board_ = std::make_unique<QuoteBoard>(*this);
  pages_ = std::make_unique<PageCommands>(*this);
  BindChrome(*this);
  news_ = std::make_unique<FrameNews>(*this);

  menu_bar_->SetTitle(BrandText("Parameter", "Caption"));
  Place(FramePlace::kCaption, *menu_bar_);
}

TMFrame::~TMFrame() {
  // Messages are shut off before anything they could reach is taken down.
  mailbox_.Close();
  SetFrameHandle(Handle::kNone);
  // The page holds a reference to the view router as its host, so it must go before the members
  // are destroyed.
  page_.reset();
  ForgetTableDefs();
}

bool TMFrame::FormCreate() {
  // After a failed login the phase is not kRunning, so a later FormClose saves nothing.
  if (!login_->RunLoginDialog(false)) return false;
  // The creation steps count on the blocks being there.
  blocks_ = std::make_unique<TBlockGroup>();
  hooks_.creation.Run();
  menu_bar_->LayoutItems();
  // Set last: a close during the steps above must not overwrite settings that were not fully read.
  phase_ = Phase::kRunning;
  return true;
}

void TMFrame::FormShow(ViewFactory view_kinds) {
  TChildView::CreateViewFonts();
  // The page comes after the fonts its views draw with, and stays hidden from the other methods,
  // which test page_, until now.
  page_ = std::make_unique<TMultiViewMain>(*view_router_, std::move(view_kinds));
  Place(FramePlace::kPage, *page_);
  // Listeners see the window while it is still without a page; LoadStartPage fills it next.
  hooks_.page_window_made.Run();
  LoadStartPage(*page_);
  // Placed before show(), so the window does not appear elsewhere first and then jump.
  RestoreWindowPlace(*this);
  show();
  page_->setFocus();
  // Posted rather than called, so the request is handled after this method has returned.
  Post(mailbox_.handle(), Msg::kAskForNotices);
}

void TMFrame::CloseForRestart() {
  // Set before FormClose, which emits Closed, so a receiver of that signal can already tell a
  // restart from an exit. The exit question is not asked on this path.
  restart_requested_ = true;
  FormClose();
}

void TMFrame::NotifyViews(const ViewNotice& notice) { view_router_->NotifyViews(notice); }

void TMFrame::ForEachView(const std::function<void(TMultiViewChild&)>& visit) const {
  if (!page_) return;
  // Goes from the last view to the first, and passes over those not yet initialised.
  for (size_t i = page_->views().size(); i-- > 0;) {
    TMultiViewChild& view = *page_->views()[i];
    if (view.initialised()) visit(view);
  }
}

void TMFrame::closeEvent(QCloseEvent* event) {
  // The user is asked only while there is a running frame with a page. A refusal ignores the
  // event, which keeps the window open.
  if (phase_ == Phase::kRunning && page_ && !FormCloseQuery(*page_)) return event->ignore();
  FormClose();
}

void TMFrame::resizeEvent(QResizeEvent*) {
  // Resizes before the page exists are not reported, so listeners can count on one.
  if (page_) hooks_.resized.Run();
}

// Nothing is deleted here: a restart may come while a view's menu or dialog is still running.
void TMFrame::FormClose() {
  // The exchange lets the saves run once. A second call, such as a window close after
  // CloseForRestart, finds kClosed and only hides and signals again.
  if (std::exchange(phase_, Phase::kClosed) == Phase::kRunning) {
    RunLastSaves([this] {
      // The closing steps come first, so what they still change is included in the saves below.
      hooks_.closing.Run();
      // Without a page the frame was never shown, and its geometry is not worth keeping.
      SaveFrameSettings(page_ ? this : nullptr);
      SaveOrTell({"保存栏目设置失败。  ", SaveTableDefs});
      // The blocks are written here only to make up for an earlier save that failed.
      if (blocks_->last_save_failed()) SaveUserBlocksOrTell();
      if (page_) RememberPage(*page_);
    });
  }
  hide();
  Q_EMIT Closed();
}

}  // namespace vexa
