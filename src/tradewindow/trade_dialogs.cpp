#include "tradewindow/trade_dialogs.h"

#include "orderentry/dialogs/condition_order_dialog.h"
#include "orderentry/dialogs/stop_order_dialog.h"
#include "tradewindow/lists/trade_lists.h"
#include "tradewindow/settings/trade_settings_dialog.h"
#include "tradewindow/trade_window.h"
#include "views/modal_scope.h"

namespace vexa {

TradeDialogs::TradeDialogs(TradeWindow& window, QWidget& owner)
    : QObject(&window), SessionWatcher(window.session()), window_(window), owner_(owner) {
  const TradeListRequests* requests = &window.lists().requests();
  connect(requests, &TradeListRequests::EditConditionOrder, this,
          &TradeDialogs::EditConditionOrder);
  connect(requests, &TradeListRequests::EditPositionStops, this, &TradeDialogs::EditPositionStops);
  connect(&window, &TradeWindow::SettingsDialogWanted, this, &TradeDialogs::EditSettings);
}

TradeDialogs::~TradeDialogs() { delete aside_.dialog; }

bool TradeDialogs::Run(AccountDialog* dialog, std::function<void()> accepted, Opened opened) {
  const QPointer<QObject> alive(this);
  const QPointer<AccountDialog> kept(dialog);
  const ModalScope modal;
  const bool is_accepted = RunModalAndKeep(*dialog, opened) == QDialog::Accepted;
  if (!alive || !kept || !kept->put_aside()) {
    delete kept;
    return is_accepted;
  }
  aside_ = {kept, std::move(accepted)};
  OnLockChanged(window_.session().locked());
  return false;
}

void TradeDialogs::OnLockChanged(bool locked) {
  if (!locked && aside_.dialog) PostTask(mailbox_.handle(), [this] { BringBack(); });
}

void TradeDialogs::BringBack() {
  if (!aside_.dialog || !window_.session().AccountForOrders()) return;
  const Aside back = std::exchange(aside_, {});
  if (!back.dialog->TakeUp()) {
    delete back.dialog;
  } else if (Run(back.dialog, back.accepted, Opened::kByProgram)) {
    back.accepted();
  }
}

void TradeDialogs::OnSessionClosed(const QString&) { delete aside_.dialog; }

bool TradeDialogs::CreateConditionOrder(const ConditionDraft& draft) {
  if (!window_.session().AccountForOrders()) return false;
  TSetConditionOrderDlg& dialog = MakeConditionDialog();
  dialog.SetupNewOrder(draft);
  return Run(&dialog, [this] { window_.lists().ShowNewCondition(); });
}

void TradeDialogs::EditConditionOrder(ConditionKey key) {
  const TradeAccount* account = window_.session().AccountForOrders();
  const ConditionOrder* order = account ? account->conditions().Find(key) : nullptr;
  if (!order) return;
  TSetConditionOrderDlg& dialog = MakeConditionDialog();
  dialog.LoadOrder(*order);
  Run(&dialog);
}

TSetConditionOrderDlg& TradeDialogs::MakeConditionDialog() {
  condition_ = new TSetConditionOrderDlg(&owner_, window_.session());
  return *condition_;
}

STKPTR TradeDialogs::ConditionStock() const { return condition_ ? condition_->stock() : STKPTR(); }

void TradeDialogs::EditPositionStops(const PositionKey& key) {
  const TradeAccount* account = window_.session().AccountForOrders();
  if (!account || !account->book().FindPosition(key)) return;
  Run(new TSetStopOrderDlg(&owner_, window_.session(), key));
}

void TradeDialogs::EditSettings() {
  if (!window_.session().AccountForOrders()) return;
  const QPointer<QObject> alive(this);
  auto* dialog = new TOptionDlg(&owner_, window_.session(), window_.lists().columns());
  const auto accepted = [this, before = window_.session().settings()] {
    Q_EMIT SettingsAccepted();
    window_.TakeSettings(before);
  };
  if (Run(dialog, accepted) && alive) Q_EMIT SettingsAccepted();
}

}  // namespace vexa
