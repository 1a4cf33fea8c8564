// How the windows learn what the trading session has done.
#pragma once

#include <vector>

#include "marketdata/market/stk_ptr.h"
#include "platform/os/messages.h"
#include "platform/os/prompt.h"
#include "tradegw/trade_reply.h"
#include "tradesession/context/position_key.h"
#include "tradesession/context/trade_state.h"

namespace vexa {

enum class TradeList { kOrders, kFills, kPositions };
enum class RowChange { kAdded, kChanged, kRemoved };

// What the session has to say, and where the keyboard goes afterwards. The answer to what the user
// has just done is a box. All else leaves the keyboard where it is, whatever he is doing.
struct TradeNotice {
  enum class Focus { kStays, kTradeWindow, kPriceField };

  Prompt prompt;
  Focus focus = Focus::kStays;
  // As for ShowUnasked.
  QString subject = {};
};

// Most events come from the middle of a step. There an observer may read the account, ask the
// broker things and close its own windows, but must neither run the event loop nor close the
// session. What it is handed lasts for the call.
class TradeObserver {
 public:
  virtual ~TradeObserver() = default;

  // With the text of the stage's page, or else of the login's status line; that may change several
  // times in a stage. Empty from kReview on.
  virtual void OnStageChanged(TradeStage, const QString& /*text*/) {}
  // The broker has accepted the login: there is an account, with its settings and nothing else.
  virtual void OnAccountOpened() {}
  // Before the logout. The account, if the login got that far, is still there.
  virtual void OnSessionClosing() {}
  // `failure` is empty when the user wanted it.
  virtual void OnSessionClosed(const QString& /*failure*/) {}
  virtual void OnLinkChanged(bool /*up*/) {}
  virtual void OnQuoteLinkChanged(bool /*up*/) {}
  virtual void OnLockChanged(bool /*locked*/) {}
  // Also the defaults of products.
  virtual void OnSettingsChanged() {}

  // The table was built anew: handles and pointers into it are stale, codes are not.
  virtual void OnContractsChanged() {}
  virtual void OnListAsked(TradeList) {}
  // Frozen volumes and stops are up to date by then; new fills change the orders' average prices.
  virtual void OnListReplaced(TradeList) {}
  // A fill also changes its order.
  virtual void OnOrderChanged(const CVexaOrderField&, RowChange) {}
  // Before it is applied to the position.
  virtual void OnFillAdded(const Trade_Lite&) {}
  virtual void OnPositionChanged(const PositionKey&, RowChange) {}
  virtual void OnStopsChanged(const PositionKey&) {}
  virtual void OnConditionsChanged() {}
  virtual void OnFundsChanged() {}
  virtual void OnCancelFailed(int /*order_number*/) {}
  // The user has sent one. It may still wait to leave.
  virtual void OnOrderByHand(GbkView /*code*/, OffsetFlag /*offset*/) {}
  // By hand, and not even sent or without an answer counts, too.
  virtual void OnOrderRefused(GbkView /*code*/, OffsetFlag /*offset*/) {}
  // What CollectChartOrderMarks gives may have changed.
  virtual void OnMarksChanged() {}
  // Every quote while there is an account, after the stops have seen it, and each that is cleared.
  // Allocate nothing.
  virtual void OnTradeQuote(STKPTR) {}

  // Whenever the runner's log or state has changed.
  virtual void OnTasksChanged() {}

  // These three come outside any step, so they may open a box.
  virtual void OnNotice(const TradeNotice&) {}
  // A refresh after the login has ended at that list. The old rows stay.
  virtual void OnListFailed(TradeList, const QString& /*text*/, bool /*by_hand*/) {}
  // What the session only passes on: statements after the login, funds (each currency, the text
  // and failures), maximum volumes, position detail and the margin centre's token.
  virtual void OnQueryReply(const TradeReply&) {}
};

// The observers of a session. They may come and go during an event.
class TradeEvents {
 public:
  void Add(TradeObserver& observer) { observers_.push_back(&observer); }
  void Remove(TradeObserver& observer);

  template <typename Event, typename... Args>
  void Tell(Event event, const Args&... args) const {
    for (size_t i = 0; i < observers_.size(); ++i) {
      if (observers_[i]) (observers_[i]->*event)(args...);
    }
  }

  // From the event loop.
  template <typename Event, typename... Args>
  void TellLater(Event event, Args... args) const {
    PostTask(mailbox_.handle(), [=, this] { Tell(event, args...); });
  }

  void Notify(const QString& text, const QString& caption, PromptIcon icon,
              TradeNotice::Focus focus = TradeNotice::Focus::kStays) const;

 private:
  // One that has left leaves a null.
  std::vector<TradeObserver*> observers_;
  Mailbox mailbox_;
};

}  // namespace vexa
