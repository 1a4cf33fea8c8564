// The content of the trade window: its pages, and the tree or the tabs that lead to them. It shows
// what the session does and keeps no trading state. TradeDock says where it lies.
#pragma once

#include <chrono>
#include <memory>

#include <QPointer>
#include <QTimer>

#include "tradewindow/trade_desk.h"

class QStackedWidget;

namespace vexa {

class BankTransferPage;
class CheckListPage;
class NoticePage;
class OrderTaskPage;
class PageNavigator;
class QueryPage;
class TradeLists;
class TradeLoginPage;
class WorkPage;

class TradeWindow : public TradeDesk, private SessionWatcher {
  Q_OBJECT

 public:
  explicit TradeWindow(TradeSession& session);
  ~TradeWindow() override;

  // Reads the seats, the servers and the saved logins, and shows the login page.
  void PrepareTradeWindow();
  // Tabs in place of the tree.
  void SetFloating(bool floating);

  // Where the lists and the order entry lie.
  WorkPage& work_page() const { return *work_; }
  TradeLists& lists() const { return *lists_; }

  TradePage page() const override { return page_; }
  void ShowPage(TradePage page) override;
  void FocusTradeWindow() override;
  // For a click where nothing takes the keyboard. It stays where it is in the window already, and
  // goes to no order button.
  void TakeKeyboard();
  // Onto the classic order buttons if they show, and nowhere otherwise.
  void FocusClassicButtons();
  // For each second, with the time since the user's last input.
  void ShowWaitingTasks(std::chrono::milliseconds idle);

  // Ends in CloseWanted. It asks first, unless still logging in.
  void OnTradeCloseClick();
  // After the settings dialog, with those from before it.
  void TakeSettings(const TradeSettings& before);

  // For a key that is on its way to `focus`, wherever that is. True when it is used up.
  bool TakeKey(QWidget& focus, const QKeyEvent& key);

 Q_SIGNALS:
  void ShowWanted();
  // The user wants the session ended and the window hidden.
  void CloseWanted();
  // Whoever answers it runs the dialog before returning.
  void SettingsDialogWanted();

 protected:
  void mousePressEvent(QMouseEvent*) override { TakeKeyboard(); }
  // In the main window, Tab would lead on to views that keep it.
  bool focusNextPrevChild(bool next) override;

 private:
  QWidget& WidgetOf(TradePage page) const;
  void SetPage(TradePage page);
  void OpenPage(TradePage page);
  void FocusPage();
  // For the user.
  void Choose(TradePage page);
  void OpenTradeSettings();
  bool TakeFunctionKey(const QKeyEvent& key);
  bool TakeReturn(const QWidget& focus, const QKeyEvent& key);

  // These are in trade_window_tasks.cpp.
  bool HasNewTasks() const;
  bool HasFailedUnseen() const;
  bool TasksMayShow(std::chrono::milliseconds idle) const;
  void CheckTasks();
  void LeaveTasksAside();
  void OpenTaskPage();
  void TellOfFailures() const;
  void LeaveEndedTasks();
  void LeaveTasksFor(TradePage page);
  void OnTasksChanged() override;

  void OnStageChanged(TradeStage stage, const QString& text) override;
  void OnSessionClosed(const QString& failure) override;
  void OnLockChanged(bool locked) override;
  void OnNotice(const TradeNotice& notice) override;

  TradePage page_ = TradePage::kLogin;
  TradePage page_after_tasks_ = TradePage::kTrade;
  QPointer<QWidget> focus_before_tasks_;
  // Of those that the user has seen there. Only more of them bring the page back by itself.
  int known_tasks_ = 0;
  int known_failures_ = 0;
  QTimer task_check_;

  PageNavigator* navigator_;
  QStackedWidget* pages_;
  TradeLoginPage* login_;
  NoticePage* notice_;
  CheckListPage* review_;
  OrderTaskPage* tasks_;
  WorkPage* work_;
  QueryPage* query_;
  QWidget* help_;
  BankTransferPage* bank_;
  QWidget* password_;
  std::unique_ptr<TradeLists> lists_;
};

}  // namespace vexa
