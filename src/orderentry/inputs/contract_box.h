// The field for a contract's code. Its list leads from the products, by way of an option's series,
// to the contracts.
#pragma once

#include "orderentry/rules/contract_lists.h"
#include "ui/controls/lists/xp_combo_box.h"

namespace vexa {

class TradeSession;

class ContractBox : public TXPComboBox {
  Q_OBJECT

 public:
  ContractBox(const TradeSession& session, ShortcutRule shortcut_rule);

  // What the text names, if that is tradable.
  const CContractInfo* contract() const;
  // Also drops the list, which was about another contract.
  void ShowCode(const QString& code);

  void showPopup() override;

 Q_SIGNALS:
  // The user has typed or picked something.
  void Edited();
  // The text stands: a contract was picked, a code cannot go on, or the keyboard has left the box.
  // A short-cut has been replaced by its code.
  void Settled();

 private:
  // Whether a longer code begins with the text.
  bool MayGoOn() const;
  bool ReplaceShortcut();
  void TakeTyping();
  void TakePick(int index);
  void Leave();
  void Settle();
  void SetList(const ContractList& list);

  const TradeSession& session_;
  ShortcutRule shortcut_rule_;
  ContractLevel level_ = ContractLevel::kContracts;
  bool settled_ = true;
};

}  // namespace vexa
