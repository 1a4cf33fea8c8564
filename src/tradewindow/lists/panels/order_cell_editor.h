// An edit with a spin that lies over an order's price or volume, and changes the order.
//
// Enter accepts, and so does the user's moving the focus. Whatever else ends the edit sends
// nothing: a half-typed value must not go out because a stop has fired or the window has locked.
#pragma once

#include "orderentry/inputs/step_input.h"
#include "tradewindow/lists/rows/order_rows.h"
#include "tradewindow/lists/table/list_view.h"

namespace vexa {

class OrderCellEditor : public QWidget, private SessionWatcher {
 public:
  // `list` shows OrderRows, and owns the editor.
  OrderCellEditor(TradeSession& session, TradeListView& list, OrderRows::ColumnId column);

  // Nothing while that order's row or the column is hidden.
  void Open(int order_number);
  // Sends nothing.
  void Close();

 protected:
  // Of the edit, and of the application while a click that has left the edit goes on.
  bool eventFilter(QObject* watched, QEvent* event) override;
  void hideEvent(QHideEvent* event) override;
  // The list below must not act on what the edit has left over. Only a letter is more than that: it
  // ends the edit, and goes on to begin a contract's code.
  void keyPressEvent(QKeyEvent* event) override;

 private:
  bool edits_price() const { return column_ == OrderRows::kPrice; }
  const CVexaOrderField* Order() const;
  const CContractInfo* Contract() const;
  Rect CellRect() const;
  QString FieldText(double price) const;

  bool TakeKey(int key);
  void OnFocusLost(Qt::FocusReason reason);
  void AcceptAfterClick();
  void Step(SpinDirection way);
  void FollowRow();
  void Accept();

  void OnLockChanged(bool) override { Close(); }
  void OnSessionClosing() override { Close(); }

  TradeSession& session_;
  TradeListView& list_;
  OrderRows::ColumnId column_;
  StepInput* input_;
  TXPEdit* edit_;
  // Set while it is open.
  std::optional<int> order_number_;
  QString first_text_;
  int first_traded_ = 0;
  bool was_cancelled_ = false;
};

}  // namespace vexa
