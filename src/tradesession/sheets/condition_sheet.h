// The making or the change of one condition order: its checks, in their order, and its storing.
#pragma once

#include "tradesession/conditions/condition_terms.h"
#include "tradesession/session/trade_session.h"

namespace vexa {

enum class ConditionField { kContract, kPrice, kTrigger, kStopLoss, kTrailing, kTakeProfit };

// It holds no record, so it may outlast pushes, name tables and the session.
class ConditionSheet {
 public:
  struct Outcome {
    bool stored = false;
    // Otherwise what to correct, if that would help.
    std::optional<ConditionField> field = {};
  };

  // For a new order.
  ConditionSheet(TradeSession& session, HedgeFlag hedge);
  // The order keeps its hedge flag, and stays a local one.
  ConditionSheet(TradeSession& session, const ConditionOrder& edited);

  // As the account last left them.
  bool PrefersFullView() const;
  bool PrefersToday() const;

  // Tells the user what is wrong, and asks about prices between two ticks.
  Outcome Submit(const ConditionTerms& terms, bool in_full_view);

 private:
  const CContractInfo* FindContract(GbkView code) const;
  bool Store(ConditionOrder order);
  bool Recall(GbkView section, GbkView key) const;
  void Remember(GbkView section, GbkView key, bool value) const;

  TradeSession& session_;
  Handle login_;
  HedgeFlag hedge_;
  std::optional<ConditionKey> edited_;
};

}  // namespace vexa
