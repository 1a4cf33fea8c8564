// The trade window in the main frame: when it opens and hides by itself, what the idle user's
// settings ask for, and the input that it takes ahead of the views.
#pragma once

#include <memory>

#include <QObject>
#include <QPointer>

#include "platform/os/sleep_watch.h"
#include "shell/trading/open_popups.h"
#include "tradewindow/fill_sound.h"
#include "tradewindow/trade_desk.h"
#include "ui/window/time_to_see.h"
#include "ui/window/user_watch.h"

namespace vexa {

class FrameLayout;
struct FrameHooks;
class FramePage;
class OrderEntryArea;
class OrderPanelMgr;
class TradeDock;
class TradeWindow;

class FrameTradeWindow : public QObject, private SessionWatcher {
 public:
  FrameTradeWindow(FrameHooks& hooks, Mailbox& mailbox, FrameLayout& layout, FramePage& page,
                   OrderPanelMgr& panels);
  ~FrameTradeWindow() override;

  TradeDock& dock() const { return *dock_; }
  TradeWindow& window() const;
  OrderEntryArea& entry() const { return *entry_; }

  // As its hot key does: the keyboard goes where the user will want to type.
  void Toggle();

  // These are for the frame's input filter. True when the input is used up.
  bool TakeKey(QWidget& focus, const QKeyEvent& key);
  // Neither the hot keys that are not function keys, nor the search, nor the views' wheel work
  // there.
  bool Contains(const QWidget* widget) const;
  // On the frame or one of its children.
  void OnPress(const QWidget* target);
  // The window has only just come there or changed by itself, so the click was meant for what lay
  // there before. It may have been to choose what the bar orders next.
  bool HoldsBackClick(QWidget* target);

 private:
  void OnPlacementChanged();
  void EndSession();
  void OnSessionClosed(const QString& failure) override;
  void OnStageChanged(TradeStage stage, const QString& text) override;
  void HideIdleLoginPage();
  void ActOnIdleUser();
  void SaveAtClose() const;

  QWidget& frame_;
  FramePage& page_;
  OrderPanelMgr& panels_;
  TradeSession& session_;
  std::unique_ptr<TradeDock> dock_;
  OrderEntryArea* entry_ = nullptr;
  OpenPopups popups_;
  FillSound fill_sound_{session_};
  // What the latest press, which hid the floating window, was on.
  QPointer<const QWidget> hidden_by_;
  TimeToSee click_held_;
  TimeToSee told_to_check_;
  int seconds_on_login_page_ = 0;
  SleepWatch sleep_;
  // The login page says why no stop is watched any longer.
  bool reports_end_ = false;
  UserWatch user_;
};

}  // namespace vexa
