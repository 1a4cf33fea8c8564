// Asks for the orders, the fills, the positions and the funds, one after the other: at the login,
// after a lost link or an order without an answer, and at the user's wish.
#pragma once

#include "tradesession/context/trade_context.h"
#include "tradesession/stops/stop_store.h"

namespace vexa {

class RefreshSequence {
 public:
  // With the text of what failed, if anything did.
  using Ending = std::function<void(const std::optional<QString>& failure)>;

  RefreshSequence(const TradeContext& context, StopStore& stops)
      : context_(context), stops_(stops) {}

  bool running() const { return step_ != Step::kIdle; }
  // While one runs, the user is told to wait.
  void StartByHand();
  // One query at a time; a wish that comes meanwhile is met afterwards.
  void RequestAccountQuery();

  // The rest is for the session's own parts.

  // Its progress goes to the status line, and its failures to `ending` alone.
  void StartAtLogin(Ending ending);
  // One that is running may have asked too early, so another follows it.
  void Start();

  bool IsWaitingFor(TradeList list) const { return step_ == StepOf(list); }
  void ShowProgress(size_t records) const;
  void OnListEnded();
  void OnListFailed(const QString& text);
  // The text or the failure.
  void OnFundsEnded(const TradeReply& reply);

 private:
  enum class Step { kOrders, kFills, kPositions, kFunds, kIdle };

  static Step StepOf(TradeList list) { return static_cast<Step>(list); }
  void Ask(Step step);
  TradeResult Query() const;
  void ShowStatus(const QString& tail) const;
  void End(const std::optional<QString>& failure);

  const TradeContext& context_;
  StopStore& stops_;

  Step step_ = Step::kIdle;
  bool by_hand_ = false;
  bool wanted_again_ = false;
  Ending login_ending_;
  bool asking_funds_ = false;
  bool funds_wanted_again_ = false;
};

}  // namespace vexa
