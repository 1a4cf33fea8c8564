// The dialog that makes or changes one condition order. Its compact view asks only for the
// condition, and sums the order up in a line.
#pragma once

#include <QTimer>

#include "orderentry/dialogs/account_dialog.h"
#include "orderentry/order_entry_peers.h"
#include "tradesession/sheets/condition_sheet.h"

namespace vexa {

class ConditionDetailPanel;
class ConditionTriggerPanel;
class ContractBox;

class TSetConditionOrderDlg : public AccountDialog {
  Q_OBJECT

 public:
  // One of the next two must follow.
  TSetConditionOrderDlg(QWidget* owner, TradeSession& session);
  ~TSetConditionOrderDlg() override;

  void SetupNewOrder(const ConditionDraft& draft);
  // A local one. It rests meanwhile.
  void LoadOrder(const ConditionOrder& order);

  // What it needs quotes of.
  STKPTR stock() const { return stock_; }

 private:
  const CContractInfo* contract() const;
  void LayOut();
  void SetTerms(const ConditionTerms& terms);
  ConditionTerms Terms() const;
  void SetFullView(bool full);
  void ShowOrderKind();
  void TakeContract();
  void UpdateSummary();
  void Focus(ConditionField field);

  bool Commit() override;
  bool Submit(const ConditionTerms& terms);
  void OnTradeQuote(STKPTR stock) override;
  void PutAside() override { resting_.reset(); }
  bool MayGoOn() override;
  void OnContractsChanged() override { UpdateSummary(); }

  TradeSession& trade_session_;
  std::optional<ConditionSheet> sheet_;
  std::optional<ConditionKey> edited_;
  std::optional<ConditionEdit> resting_;
  // The contract that the prices are for.
  ContractCode priced_code_;
  STKPTR stock_;
  // While OK waits for the first quote, as it is checked against that.
  std::optional<ConditionTerms> confirmed_;
  QTimer quote_wait_;
  bool full_view_ = true;

  QLabel* summary_ = Named("Label2", MakeLabel({}));
  QLabel* note_;
  ContractBox* contract_;
  QWidget* contract_row_ = nullptr;
  ConditionTriggerPanel* trigger_;
  TXPRadioButton* buy_ = MakeRadioButton("XPRadioButton1", u"买入", true);
  TXPRadioButton* sell_ = MakeRadioButton("XPRadioButton2", u"卖出");
  TXPRadioButton* open_ = MakeRadioButton("XPRadioButton3", u"开仓", true);
  TXPRadioButton* close_ = MakeRadioButton("XPRadioButton5", u"平仓");
  TXPRadioButton* close_today_ = MakeRadioButton("XPRadioButton4", u"平今");
  ConditionDetailPanel* details_;
  TXPButton* view_switch_ = MakeButton("XPButton3", {});
};

}  // namespace vexa
