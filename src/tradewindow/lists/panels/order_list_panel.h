// The order list, with its filter, and what cancels its orders or acts on lots that they opened.
#pragma once

#include "tradewindow/lists/panels/list_panel.h"
#include "tradewindow/lists/panels/order_cell_editor.h"
#include "tradewindow/lists/panels/unseen_choice.h"
#include "tradewindow/lists/rows/order_rows.h"

namespace vexa {

class OrderListPanel : public ListPanel {
 public:
  explicit OrderListPanel(ListContext& context);

  void OnOrderCancelAllClick();

 protected:
  void contextMenuEvent(QContextMenuEvent* event) override;

 private:
  OrderRows& rows() const { return static_cast<OrderRows&>(list().rows()); }
  std::vector<int> Selection() const { return rows().KeysAt(list().SelectedRows()); }
  const CVexaOrderField* OrderAt(int row) const;

  TXPPushRadioButton* MakeFilterButton(const char* name, const QString& caption, bool working_only);
  void ShowFilterOfPage();
  void StoreFilterOfPage(bool working_only);

  void ShowMenu(QPoint global);
  void OnCellClick(int row, int id);
  void OnDoubleClick(int row);
  // What has only just been scrolled into view is left alone.
  void CancelOnceSeen(const std::vector<int>& numbers);
  void CancelOrders(const std::vector<int>& numbers);
  void CancelAfterDoubleClick(int number);
  // True when a cancel could not be sent.
  bool ReportFailure(const CancelReport& report);
  void RunQuickAction(const std::vector<int>& numbers, QuickAction action);

  TXPButton* cancel_ = MakeBarButton("XPButton1", u"撤单", [this] {
    unseen_.Show(Selection());
    CancelOnceSeen(Selection());
  });
  TXPButton* cancel_all_ =
      MakeBarButton("XPButton3", u"全部撤单", [this] { OnOrderCancelAllClick(); });
  UnseenChoice<int> unseen_{list(), "委托"};
  TXPPushRadioButton* all_ = MakeFilterButton("XPPushRadioButton4", "全部", false);
  TXPPushRadioButton* working_ = MakeFilterButton("XPPushRadioButton3", "可撤", true);
  OrderCellEditor* price_editor_ = new OrderCellEditor(session(), list(), OrderRows::kPrice);
  OrderCellEditor* volume_editor_ = new OrderCellEditor(session(), list(), OrderRows::kVolume);
};

}  // namespace vexa
