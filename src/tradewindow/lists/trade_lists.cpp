/*
 * Owns the four list panels, which share one context, and passes the window's requests on to the
 * panel that serves them. The panels are built with the object and deleted with it, although the
 * window may place them under other widgets meanwhile. Failures of a list are told here only when
 * its own page is not in front.
 */
#include "tradewindow/lists/trade_lists.h"

#include "platform/os/unasked.h"
#include "tradewindow/lists/panels/condition_list_panel.h"
#include "tradewindow/lists/panels/fill_list_panel.h"
#include "tradewindow/lists/panels/order_list_panel.h"
#include "tradewindow/lists/panels/position_list_panel.h"

namespace vexa {

// The panels are built from context_, so it must stay declared before them.
TradeLists::TradeLists(TradeDesk& desk)
    : SessionWatcher(desk.session()),
      context_{desk},
      positions_(new PositionListPanel(context_)),
      orders_(new OrderListPanel(context_)),
      fills_(new FillListPanel(context_)),
      conditions_(new ConditionListPanel(context_)) {}

// A panel that a parent widget has already deleted reads as null in its QPointer, and deleting
// null does nothing. The panels go here, while context_ still exists.
TradeLists::~TradeLists() {
  delete conditions_;
  delete fills_;
  delete orders_;
  delete positions_;
}

// The array has to follow the codes of ListPlace.
QWidget& TradeLists::panel(ListPlace place) const {
  QWidget* const panels[kListPlaceCount] = {positions_, orders_, fills_, conditions_};
  return *panels[CodeOf(place)];
}

void TradeLists::CancelAllOrders() { orders_->OnOrderCancelAllClick(); }

void TradeLists::RevealPositionRows(GbkView code) { positions_->RevealPositionRows(code); }

void TradeLists::KeepContract(GbkView code) { positions_->KeepContract(code); }

void TradeLists::ReturnTo(GbkView code) { positions_->ReturnTo(code); }

void TradeLists::ShowNewCondition() {
  context_.desk.ShowPage(TradePage::kConditions);
  conditions_->ShowNewest();
}

void TradeLists::OnListFailed(TradeList list, const QString& text, bool by_hand) {
  // By list. Its own page shows it.
  constexpr TradePage kOwnPages[] = {TradePage::kOrders, TradePage::kFills, TradePage::kPositions};
  // Failures not caused by hand are dropped here.
  if (!by_hand || context_.desk.page() == kOwnPages[CodeOf(list)]) return;
  ShowUnasked(text, "提示", PromptIcon::kError);
}

}  // namespace vexa
