#include "orderentry/rules/press_texts.h"

#include "platform/os/format.h"
#include "tradesession/book/trade_texts.h"

namespace vexa {

QString HeldText(PositionDirection side, int lots, const QString& flag) {
  return Format("持有%s%s%d手", flag, side == PositionDirection::kLong ? "多仓" : "空仓", lots);
}

QString NoneToCloseText(const TradeBook& book, GbkView code, HedgeFlag hedge, const QString& text) {
  for (const InvestorPosition_Lite& held : book.positions()) {
    if (held.hedge == hedge || held.volume < 1 || !SameContract(held.instrument_id, code)) continue;
    return HeldText(held.direction, held.volume, HedgeFlagName(held.hedge)) + "，平仓请双击该持仓";
  }
  return text;
}

QString MayOpenText(const TradeAccount& account,
                    const std::function<bool(const ContractCode&)>& picks) {
  int lots = 0;
  for (const CVexaOrderField& order : account.book().orders()) {
    const bool opens = !IsClosing(order.offset) && IsOrderWorking(order) &&
                       !account.tasks().IsGivenUp(order.order_number);
    if (opens && picks(order.instrument_id)) lots = AddLots(lots, PendingVolume(order));
  }
  return lots > 0 ? Format("另有 %d 手的开仓委托还未成交，可能继续开仓。", lots) : QString();
}

}  // namespace vexa
