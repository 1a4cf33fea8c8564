// How far a trading session has come.
#pragma once

namespace vexa {

// In their order. Those marked wait for the user, and go on by TradeSession::ConfirmStage.
enum class TradeStage {
  kLoggedOut,
  kConnecting,
  kInvestorText,  // *
  kBrokerNote,    // *
  kAskingNotices,
  kNotices,  // *
  kAskingStatement,
  kStatement,  // *
  kConfirmingStatement,
  kLoadingContracts,
  kLoadingBook,
  kLoadingBanks,
  kReview,  // * The stored stops and conditions, which do nothing until they are confirmed.
  kTrading,
};

struct TradeState {
  bool armed() const { return stage == TradeStage::kTrading; }
  // Stops, conditions, running tasks and waiting replacements do not mind the lock.
  bool TakesOrdersByHand() const { return armed() && !locked; }

  TradeStage stage = TradeStage::kLoggedOut;
  bool link_up = true;
  bool locked = false;
};

}  // namespace vexa
