// The main window. It owns its collaborators and orders their start and end; the work is theirs.
//
// A collaborator is made with the frame, before the login. It is handed what it uses, never the
// frame, and registers with the hooks and the mailbox; what needs the markets waits for its
// creation step. The accessors are for this folder, the start-up and the tests.
#pragma once

#include <memory>

#include <QWidget>

#include "platform/os/messages.h"
#include "shell/frame/frame_hooks.h"
#include "shell/frame/frame_layout.h"
#include "shell/frame/frame_page.h"
#include "ui/window/menu_item.h"

namespace vexa {

class CommandExecutor;
class EMenuBar;
class FrameAlarms;
class FrameBorder;
class FrameChartTrading;
class FrameChrome;
class FrameGateway;
class FrameLineTools;
class FrameMenus;
class FrameNews;
class FrameOrderPanels;
class FrameStatusBar;
class FrameTimer;
class FrameTradeWindow;
class FrameTrading;
class InputFilter;
class LinkSupervisor;
class LoginFlow;
class MarketReloader;
class PageCommands;
class QuoteBoard;
class QuoteDispatcher;
class SettingsCommands;
class SubscriptionPlanner;
class TBlockGroup;
class TMultiViewMain;
class ViewFactory;
class ViewNavigator;
class ViewPulses;
class ViewRouter;

class TMFrame : public QWidget {
  Q_OBJECT

 public:
  TMFrame();
  ~TMFrame() override;

  // Runs the login and then the creation steps. False when the user has quit, or there is no data
  // to browse; the frame is then not to be shown.
  [[nodiscard]] bool FormCreate();
  // Opens the page window with the last page, and shows the frame where it was last.
  void FormShow(const ViewFactory& view_kinds);
  // Saves everything and closes, without a question.
  void FormClose();
  // The same, to be started again.
  void CloseForRestart();
  bool RestartRequested() const { return restart_requested_; }

  FrameHooks& hooks() { return hooks_; }
  // Behind FrameHandle().
  Mailbox& mailbox() { return mailbox_; }
  TMainMenu& main_menu() { return main_menu_; }
  EMenuBar& menu_bar() const { return *menu_bar_; }
  // Null until the frame is shown.
  TMultiViewMain* page() const { return page_.get(); }

  LoginFlow& login() const { return *login_; }
  FrameTimer& timer() const { return *timer_; }
  LinkSupervisor& links() const { return *links_; }
  SubscriptionPlanner& subscriptions() const { return *subscriptions_; }
  ViewPulses& pulses() const { return *pulses_; }
  FrameAlarms& alarms() const { return *alarms_; }
  FrameGateway& gateway() const { return *gateway_; }
  FrameTrading& trading() const { return *trading_; }
  FrameOrderPanels& order_panels() const { return *order_panels_; }
  FrameTradeWindow& trade_window() const { return *trade_window_; }
  ViewNavigator& navigator() const { return *navigator_; }
  CommandExecutor& commands() const { return *commands_; }
  FrameMenus& menus() const { return *menus_; }
  FrameChrome& chrome() const { return *chrome_; }
  FrameStatusBar& status_bar() const { return *status_bar_; }
  QuoteBoard& quote_board() const { return *quote_board_; }
  PageCommands& pages() const { return *pages_; }

 Q_SIGNALS:
  // Everything is saved; the program may end.
  void Closed();

 protected:
  void closeEvent(QCloseEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;

 private:
  enum class Phase { kStarting, kRunning, kClosed };

  void MakeQuoteRoad();
  void MakeCommands();
  void BindMenus();
  void MakeBars();
  void GiveKeyboardFromBars();
  void OnRestartDemanded();

  Phase phase_ = Phase::kStarting;
  bool restart_demanded_ = false;
  bool restart_requested_ = false;
  FrameHooks hooks_;
  Mailbox mailbox_;
  FrameLayout layout_{*this};
  // Emptied first, as its views may call on any collaborator until they are gone.
  FramePage page_{hooks_};
  TMainMenu main_menu_;

  // Made from the top down and destroyed from the bottom up. The first holds the markets.
  std::unique_ptr<LoginFlow> login_;
  std::unique_ptr<TBlockGroup> blocks_;
  std::unique_ptr<EMenuBar> menu_bar_;
  std::unique_ptr<FrameBorder> border_;
  std::unique_ptr<FrameTimer> timer_;
  std::unique_ptr<SubscriptionPlanner> subscriptions_;
  std::unique_ptr<MarketReloader> reloader_;
  std::unique_ptr<LinkSupervisor> links_;
  std::unique_ptr<QuoteDispatcher> quotes_;
  std::unique_ptr<ViewPulses> pulses_;
  std::unique_ptr<FrameAlarms> alarms_;
  std::unique_ptr<FrameGateway> gateway_;
  std::unique_ptr<FrameTrading> trading_;
  std::unique_ptr<FrameOrderPanels> order_panels_;
  std::unique_ptr<FrameTradeWindow> trade_window_;
  std::unique_ptr<SettingsCommands> settings_;
  std::unique_ptr<ViewRouter> view_router_;
  std::unique_ptr<ViewNavigator> navigator_;
  std::unique_ptr<CommandExecutor> commands_;
  std::unique_ptr<FrameMenus> menus_;
  std::unique_ptr<FrameChrome> chrome_;
  std::unique_ptr<FrameLineTools> line_tools_;
  std::unique_ptr<FrameChartTrading> chart_trading_;
  std::unique_ptr<FrameStatusBar> status_bar_;
  std::unique_ptr<QuoteBoard> quote_board_;
  std::unique_ptr<PageCommands> pages_;
  std::unique_ptr<InputFilter> input_filter_;
  std::unique_ptr<FrameNews> news_;
};

}  // namespace vexa
