// What the trade window and its parts know of each other.
#pragma once

#include <QWidget>

#include "tradesession/session/trade_session.h"
#include "tradewindow/trade_pages.h"

namespace vexa {

// The window, as its lists, its order entry and its pages see it.
class TradeDesk : public QWidget {
  Q_OBJECT

 public:
  explicit TradeDesk(TradeSession& session) : session_(session) {}

  TradeSession& session() const { return session_; }

  virtual TradePage page() const = 0;
  // One that the user could choose. Nothing while locked or logged out; while the order tasks
  // show, it is the page that follows them.
  virtual void ShowPage(TradePage page) = 0;

  // For the user's own action: the keyboard goes into the order entry or, where that does not show,
  // to the page's main control. Nothing while the window is hidden.
  virtual void FocusTradeWindow() = 0;

  // Folds the order entry beside the lists away, or out again.
  void FoldOrderArea(bool folded);

  // The active chart or quote table turns to it, if the account's settings say so.
  void FollowInViews(STKPTR stock) {
    if (session_.settings().sync_contract) Q_EMIT StockChosen(stock);
  }

 Q_SIGNALS:
  void PageChanged(TradePage page);
  void StockChosen(STKPTR stock);

 private:
  TradeSession& session_;
};

// The order entry beside the lists, in whichever style the settings name. It gets the width of its
// sizeHint(), and the docked window is never lower than its minimumSizeHint() needs.
class OrderArea : public QWidget {
 public:
  virtual void FocusInput() = 0;
  virtual void FocusPriceField() = 0;
  // For a letter that was typed over the lists. False when no entry is open for it.
  virtual bool BeginCode(const QKeyEvent& letter) = 0;
  // Whether the keyboard is on the classic order buttons.
  virtual bool HasFocusOnButtons() const = 0;
  virtual HedgeFlag hedge() const = 0;

  // It is offered keys wherever the focus is, ahead of the hot keys and the views, for as long as
  // the session takes orders by hand.
  virtual bool TakeKey(QWidget& focus, const QKeyEvent& key) = 0;
};

// Observes a session for as long as it lives.
class SessionWatcher : protected TradeObserver {
 protected:
  explicit SessionWatcher(TradeSession& session) : watched_(session) { session.AddObserver(*this); }
  SessionWatcher(const SessionWatcher&) = delete;
  SessionWatcher& operator=(const SessionWatcher&) = delete;
  ~SessionWatcher() override { watched_.RemoveObserver(*this); }

 private:
  TradeSession& watched_;
};

// For one switch or share of the layout. It is in force at once; a failed save is told later.
void ChangeTradeSetting(TradeSession& session, TradeSettingField field, int value);

}  // namespace vexa
