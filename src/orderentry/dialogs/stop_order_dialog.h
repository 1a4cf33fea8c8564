// The dialog for the stop-losses and take-profits of one position. They rest while it is open.
#pragma once

#include "orderentry/dialogs/account_dialog.h"
#include "tradesession/sheets/stop_sheet.h"

namespace vexa {

class StopSheetView;

class TSetStopOrderDlg : public AccountDialog {
  Q_OBJECT

 public:
  // The session takes orders by hand, and has that position.
  TSetStopOrderDlg(QWidget* owner, TradeSession& session, const PositionKey& position);
  ~TSetStopOrderDlg() override;

  const StopSheet& sheet() const { return sheet_; }

  void done(int result) override;

 protected:
  void showEvent(QShowEvent* event) override;

 private:
  TXPRadioButton* MakeUnitButton(const char* name, QStringView caption, StopUnit unit);
  void ChooseUnit(StopUnit unit);
  void Follow(const QString& remark);
  void DeleteAll();
  void WarnLater(const QString& text);
  bool ConfirmStopThatCannotFire(size_t row);
  bool Commit() override;
  void PutAside() override;
  bool MayGoOn() override;

  StopSheet sheet_;
  StopSheetView* view_;
  // By StopUnit.
  std::array<TXPRadioButton*, 3> units_{};
  QWidget* stops_;
  TXPButton* save_ = MakeOkButton("XPButton4", u"保存");
  int warnings_due_ = 0;
  Mailbox warnings_;
};

}  // namespace vexa
