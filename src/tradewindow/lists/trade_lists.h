// The four lists of the trade window, each with its buttons and menus. They follow the session by
// themselves; the window places them, and their requests are for the order entry and the dialogs.
#pragma once

#include <QPointer>

#include "tradewindow/lists/list_context.h"

namespace vexa {

class ConditionListPanel;
class FillListPanel;
class OrderListPanel;
class PositionListPanel;

class TradeLists : private SessionWatcher {
 public:
  explicit TradeLists(TradeDesk& desk);
  // Deletes the panels, wherever they have been placed.
  ~TradeLists() override;

  QWidget& panel(ListPlace place) const;
  TradeListRequests& requests() { return context_.requests; }
  TradeListMgr& columns() { return context_.columns; }

  // Asks nothing.
  void CancelAllOrders();
  void RevealPositionRows(GbkView code);
  void KeepContract(GbkView code);
  void ReturnTo(GbkView code);
  // On its page, with the keyboard in the list.
  void ShowNewCondition();

 private:
  void OnAccountOpened() override { context_.columns.LoadAndApply(); }
  void OnListFailed(TradeList list, const QString& text, bool by_hand) override;

  ListContext context_;
  QPointer<PositionListPanel> positions_;
  QPointer<OrderListPanel> orders_;
  QPointer<FillListPanel> fills_;
  QPointer<ConditionListPanel> conditions_;
};

}  // namespace vexa
