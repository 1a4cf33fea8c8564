#include "tradewindow/trade_dialogs.h"

#include "orderentry/dialogs/condition_order_dialog.h"
#include "orderentry/dialogs/stop_order_dialog.h"
#include "platform/gui/modal.h"
#include "tradewindow/lists/trade_lists.h"
#include "tradewindow/pages/work_page.h"
#include "tradewindow/settings/trade_settings_dialog.h"
#include "tradewindow/trade_window.h"
#include "views/modal_scope.h"

namespace vexa {
namespace {

bool RunTradeDialog(QDialog* dialog) {
  const ModalScope modal;
  return RunModal(dialog) == QDialog::Accepted;
}

}  // namespace

TradeDialogs::TradeDialogs(TradeWindow& window, QWidget& owner)
    : QObject(&window), window_(window), owner_(owner) {
  const TradeListRequests* requests = &window.lists().requests();
  connect(requests, &TradeListRequests::EditConditionOrder, this,
          &TradeDialogs::EditConditionOrder);
  connect(requests, &TradeListRequests::EditPositionStops, this, &TradeDialogs::EditPositionStops);
  connect(&window, &TradeWindow::SettingsDialogWanted, this, &TradeDialogs::EditSettings);
}

bool TradeDialogs::CreateConditionOrder(const ConditionDraft& draft) {
  if (!window_.session().AccountForOrders()) return false;
  auto* dialog = new TSetConditionOrderDlg(&owner_, window_.session());
  dialog->SetupNewOrder(draft);
  return RunTradeDialog(dialog);
}

void TradeDialogs::EditConditionOrder(ConditionKey key) {
  const TradeAccount* account = window_.session().AccountForOrders();
  const ConditionOrder* order = account ? account->conditions().Find(key) : nullptr;
  if (!order) return;
  auto* dialog = new TSetConditionOrderDlg(&owner_, window_.session());
  dialog->LoadOrder(*order);
  RunTradeDialog(dialog);
}

void TradeDialogs::EditPositionStops(const PositionKey& key) {
  const TradeAccount* account = window_.session().AccountForOrders();
  if (!account || !account->book().FindPosition(key)) return;
  RunTradeDialog(new TSetStopOrderDlg(&owner_, window_.session(), key));
}

void TradeDialogs::EditSettings() {
  if (!window_.session().AccountForOrders()) return;
  const QPointer<QObject> alive(this);
  auto* dialog = new TOptionDlg(&owner_, window_.session(), window_.lists().columns());
  if (RunTradeDialog(dialog) && alive) Q_EMIT SettingsAccepted();
}

}  // namespace vexa
