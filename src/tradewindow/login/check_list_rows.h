// The stored stops and condition orders that would act as soon as the session is armed, in words.
#pragma once

#include "tradesession/session/trade_account.h"

namespace vexa {

struct ReviewedStop {
  PositionKey position;
  StopOrder entry;
};

struct CheckListRow {
  bool IsSeparator() const { return std::holds_alternative<std::monostate>(subject); }

  std::variant<std::monostate, ReviewedStop, ConditionKey> subject;
  QString kind = {};
  ContractCode contract = {};
  int volume = 0;
  QString trigger = {};
};

QString StopTriggerText(const StopOrder& entry);
// "当 最新价>=3500 时以 对手价 买开仓"
QString ConditionReviewText(const ConditionOrder& order, int decimals);

// The stops, a blank row, and the armed local conditions from the latest back.
std::vector<CheckListRow> CheckListRows(const TradeAccount& account);

}  // namespace vexa
