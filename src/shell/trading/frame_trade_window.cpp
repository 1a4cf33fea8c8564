#include "shell/trading/frame_trade_window.h"

#include "core/settings/int_setting.h"
#include "orderentry/order_panel_mgr.h"
#include "orderentry/popups/hover_layer.h"
#include "shell/frame/frame_hooks.h"
#include "shell/frame/frame_layout.h"
#include "shell/frame/frame_page.h"
#include "shell/trading/frame_order_entry.h"
#include "tradewindow/entry/order_entry_area.h"
#include "tradewindow/entry/quick_deal_bar.h"
#include "tradewindow/frame/drag_bar.h"
#include "tradewindow/trade_dock.h"
#include "tradewindow/trade_window.h"
#include "ui/window/keyboard.h"
#include "ui/window/menu_bar.h"
#include "ui/window/press_note.h"
#include "views/panes/multi_view_main.h"

namespace vexa {
namespace {

constexpr IntSetting kOpenTradeWindowAtStart{ConfigFile::kSetting, "Parameter", "Directbysell", 1};
constexpr int kSecondsUntilLoginPageHides = 60;
constexpr std::chrono::seconds kWayThere{1};
// That a click was held back.
constexpr std::chrono::seconds kTimeToNotice{2};
constexpr std::chrono::milliseconds kTimeToRead{700};

}  // namespace

FrameTradeWindow::FrameTradeWindow(FrameHooks& hooks, Mailbox& mailbox, FrameLayout& layout,
                                   FramePage& page, OrderPanelMgr& panels)
    : SessionWatcher(panels.session()),
      frame_(layout.window()),
      page_(page),
      panels_(panels),
      session_(panels.session()),
      dock_(std::make_unique<TradeDock>(frame_, session_,
                                        [this]() -> std::optional<int> {
                                          if (!page_ || !page_->isVisible()) return std::nullopt;
                                          return page_->height();
                                        })),
      popups_(mailbox, session_) {
  layout.Place(FramePlace::kTradeDock, *dock_);
  entry_ = &InstallOrderEntry(hooks, mailbox, layout, page, panels, *dock_);
  connect(dock_.get(), &TradeDock::KeyboardLeaves, this, [this] {
    if (page_) MoveKeyboard(*page_);
  });
  connect(dock_.get(), &TradeDock::PlacementChanged, this, &FrameTradeWindow::OnPlacementChanged);
  connect(&window(), &TradeWindow::CloseWanted, this, &FrameTradeWindow::EndSession);
  connect(&window(), &TradeDesk::StockChosen, this, [this](STKPTR stock) {
    panels_.views().ShowInstrument(stock, TradeViews::OptionBoard::kLeave);
  });

  mailbox.On(Msg::kToggleTradeWindow, [this] { dock_->SetShown(!dock_->shown()); });
  mailbox.On<CaptionButtonPressed>([this](const CaptionButtonPressed& pressed) {
    if (pressed.button == CaptionButtonPressed::Button::kTradeWindow) Toggle();
  });
  hooks.creation.Add(CreationStage::kTradeWindow, [this] {
    window().PrepareTradeWindow();
    panels_.NotifyTradeWindowShown(false);
    if (kOpenTradeWindowAtStart.IsOn()) Post(FrameHandle(), Msg::kToggleTradeWindow);
  });
  hooks.page_window_made.Add([this] { page_->installEventFilter(&dock_->splitter()); });
  hooks.resized.Add([this] { dock_->FitToFrame(); });
  hooks.each_second.Add(SecondStage::kTradeWindow, [this](uint32_t) { HideIdleLoginPage(); });
  hooks.each_second.Add(SecondStage::kTrading, [this](uint32_t) { ActOnIdleUser(); });
  // Ahead of the session's close, which docks the window.
  hooks.closing.Add(CloseStage::kTimers, [this] { SaveAtClose(); });
}

FrameTradeWindow::~FrameTradeWindow() = default;

TradeWindow& FrameTradeWindow::window() const { return dock_->trade_window(); }

void FrameTradeWindow::Toggle() {
  // The click that ends here has hidden it already.
  if (const auto button = std::exchange(hidden_by_, nullptr); button && button->underMouse())
    return;
  dock_->SetShown(!dock_->shown());
  IsFunctionPage(window().page()) ? window().FocusClassicButtons() : window().FocusTradeWindow();
}

void FrameTradeWindow::OnPlacementChanged() {
  panels_.NotifyTradeWindowShown(dock_->docked());
  // The views have other rows now.
  Post(FrameHandle(), Msg::kRefreshSubscriptions);
}

void FrameTradeWindow::EndSession() {
  popups_.CloseAllThen([this] {
    session_.Close();
    dock_->SetShown(false);
  });
}

bool FrameTradeWindow::TakeKey(QWidget& focus, const QKeyEvent& key) {
  hidden_by_.clear();
  // Hidden under a password, the window would leave the rest of it to the search.
  if (Contains(&focus)) seconds_on_login_page_ = 0;
  return window().TakeKey(focus, key);
}

bool FrameTradeWindow::Contains(const QWidget* widget) const {
  return dock_->Contains(HoverLayer::StandsFor(widget));
}

void FrameTradeWindow::OnPress(const QWidget* target) {
  if (Contains(target)) seconds_on_login_page_ = 0;
  // An order from the bar would bring it back.
  const bool is_beside = !Contains(target) && !entry_->quick_deal_bar().HasOrderButton(target);
  const bool hides =
      dock_->shown() && dock_->floating() && session_.settings().float_ui_auto_hide && is_beside;
  hidden_by_ = hides ? target : nullptr;
  if (hides) dock_->SetShown(false);
}

bool FrameTradeWindow::HoldsBackClick(QWidget* target) {
  const bool follows_held = std::exchange(click_held_, {}).IsRunning(kTimeToNotice);
  if (!session_.AccountForOrders()) return false;
  if (window().isAncestorOf(target) && dock_->HasJustChanged()) {
    click_held_.Begin();
    TellHeldBack(*target, "交易窗口刚刚弹出或变动，点击未执行，请稍停再点");
    return true;
  }
  if (!entry_->quick_deal_bar().HasOrderButton(target)) return false;
  if (follows_held) told_to_check_.Begin();
  if (!told_to_check_.IsRunning(kTimeToRead)) return false;
  TellHeldBack(*target, "上次点击未执行，请核对合约后再按");
  return true;
}

void FrameTradeWindow::OnSessionClosed(const QString& failure) {
  reports_end_ = !failure.isEmpty();
  if (page_) page_->OnTradeLogin(false);
}

void FrameTradeWindow::OnStageChanged(TradeStage stage, const QString&) {
  reports_end_ = false;
  if (stage == TradeStage::kTrading) page_->OnTradeLogin(true);
}

void FrameTradeWindow::HideIdleLoginPage() {
  const auto has_pointer = [this] {
    return window().rect().contains(window().mapFromGlobal(QCursor::pos()));
  };
  const bool counts = dock_->shown() && window().page() == TradePage::kLogin && !reports_end_ &&
                      session_.stage() != TradeStage::kLoadingBook && !has_pointer() &&
                      !sleep_.TakeSleep();
  seconds_on_login_page_ = counts ? seconds_on_login_page_ + 1 : 0;
  // The pointer may be on its way there, and would meet what lies below.
  if (seconds_on_login_page_ < kSecondsUntilLoginPageHides || user_.IdleTime() < kWayThere) return;
  seconds_on_login_page_ = 0;
  dock_->SetShown(false);
}

void FrameTradeWindow::ActOnIdleUser() {
  if (!session_.AccountForOrders()) return;
  const TradeSettings& settings = session_.settings();
  const std::chrono::milliseconds idle = user_.IdleTime();
  window().ShowWaitingTasks(idle);
  if (settings.auto_lock_system > 0 && idle >= std::chrono::minutes(settings.auto_lock_system)) {
    session_.Lock();
  } else if (idle >= std::chrono::seconds(settings.focus_input_order) &&
             Contains(QApplication::focusWidget()) && !KeyboardIsInUse()) {
    // From its lists. What is typed elsewhere, such as a code over a quote table, is no order.
    window().FocusClassicButtons();
  }
}

void FrameTradeWindow::SaveAtClose() const {
  // A floating window hides at any click beside it, so that says nothing of what the user wants.
  kOpenTradeWindowAtStart.SetOrTell(dock_->shown() ||
                                    (dock_->floating() && session_.AccountForOrders()));
}

}  // namespace vexa
