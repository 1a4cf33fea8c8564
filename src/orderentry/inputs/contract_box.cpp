#include "orderentry/inputs/contract_box.h"

#include <QAbstractItemView>
#include <QLineEdit>
#include <QScrollBar>
#include <QTimer>

#include "tradesession/session/trade_session.h"

namespace vexa {
namespace {

constexpr int kContractRowsShown = 16;

}  // namespace

ContractBox::ContractBox(const TradeSession& session, ShortcutRule shortcut_rule)
    : session_(session), shortcut_rule_(shortcut_rule) {
  SetEditable();
  setInputMethodHints(Qt::ImhLatinOnly);
  setMaxVisibleItems(kContractRowsShown);
  setSizeAdjustPolicy(AdjustToMinimumContentsLengthWithIcon);
  connect(lineEdit(), &QLineEdit::textEdited, this, &ContractBox::TakeTyping);
  connect(this, &QComboBox::activated, this, &ContractBox::TakePick);
  connect(this, &TXPComboBox::OnExit, this, &ContractBox::Leave);
}

const CContractInfo* ContractBox::contract() const {
  const TradeAccount* account = session_.account();
  return account ? account->contracts().FindTradableContract(Gbk(currentText())) : nullptr;
}

void ContractBox::ShowCode(const QString& code) {
  settled_ = true;
  SetList({});
  setEditText(code);
}

void ContractBox::showPopup() {
  const TradeAccount* account = session_.account();
  SetList(account ? ListTradableProducts(account->contracts()) : ContractList());
  QComboBox::showPopup();
}

bool ContractBox::MayGoOn() const {
  const TradeAccount* account = session_.account();
  return account && BeginsLongerCode(account->contracts(), Gbk(currentText()));
}

bool ContractBox::ReplaceShortcut() {
  const TradeAccount* account = session_.account();
  if (!account) return false;
  const Gbk typed(currentText());
  const Gbk code = ResolveShortcut(account->contract_shortcuts(), typed, shortcut_rule_);
  if (code == typed) return false;
  setEditText(code.ToQString());
  return true;
}

// The short-cut "cu" must not break into "cu2703".
void ContractBox::TakeTyping() {
  settled_ = false;
  const bool abbreviated = !MayGoOn() && ReplaceShortcut();
  Q_EMIT Edited();
  if (contract() && (abbreviated || !MayGoOn())) Settle();
}

void ContractBox::Leave() {
  if (settled_) return;
  if (ReplaceShortcut()) Q_EMIT Edited();
  Settle();
}

void ContractBox::Settle() {
  settled_ = true;
  Q_EMIT Settled();
}

void ContractBox::TakePick(int index) {
  const TradeAccount* account = session_.account();
  if (account && level_ != ContractLevel::kContracts) {
    SetList(ListContracts(account->contracts(), level_, Gbk(itemText(index))));
    // The list that was picked from is still closing.
    QTimer::singleShot(0, this, [this] {
      if (isVisible()) QComboBox::showPopup();
    });
  }
  settled_ = false;
  Q_EMIT Edited();
  if (contract()) Settle();
}

void ContractBox::SetList(const ContractList& list) {
  const QString text = currentText();
  level_ = list.level;
  clear();
  addItems(list.texts);
  setCurrentIndex(-1);
  setEditText(text);
  if (count() == 0) return;
  view()->setMinimumWidth(view()->sizeHintForColumn(0) +
                          view()->verticalScrollBar()->sizeHint().width());
}

}  // namespace vexa
