// What all the trade lists work with, and what they ask of the order entry and the dialogs.
#pragma once

#include "tradesession/orders/list_actions.h"
#include "tradewindow/lists/trade_list_mgr.h"
#include "tradewindow/trade_desk.h"

namespace vexa {

// They come only while the session takes orders by hand.
class TradeListRequests : public QObject {
  Q_OBJECT

 Q_SIGNALS:
  // The user has chosen a row, perhaps the one that was selected already. Some rows sum up several
  // positions, and that of a position marks it.
  void ChooseContract(const Gbk& code, std::optional<PositionKey> position, bool is_marked = false);
  void PrepareClosingOrder(const ClosingOrder& order);
  // Of a position whose lots orders hold. The next press on a panel must not open against it.
  void PointAtFrozenLots(const ClosingOrder& order);
  // A quick action has gone out there.
  void ActedIn(const ContractCode& code);

  // Whoever answers these runs the dialog before returning. The contract is tradable.
  void EditPositionStops(const PositionKey& position);
  void EditConditionOrder(ConditionKey condition);
};

struct ListContext {
  TradeDesk& desk;
  TradeListRequests requests;
  TradeListMgr columns;
};

}  // namespace vexa
