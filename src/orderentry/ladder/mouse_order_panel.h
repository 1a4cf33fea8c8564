// 快鼠下单: the price ladder with its side column. It opens or closes by itself.
#pragma once

#include "orderentry/order_panel.h"

namespace vexa {

class LadderGrid;
struct LadderWish;
class TXPButton;
class VolumeLabel;

class TMouseOrderPanel : public TOrderPanel {
  Q_OBJECT

 public:
  // Always floating.
  TMouseOrderPanel(OrderPanelMgr& manager, QWidget* frame);

  void Refresh() override;

 private:
  // Of the orders of a direction, and of the position that they open.
  struct SideLabels {
    TradeDirection direction;
    VolumeLabel* max_open;
    VolumeLabel* closable;
    VolumeLabel* profit;
  };

  QLayout* MakeSideColumn();
  QLayout* MakeOpenRow(const char16_t* caption, const SideLabels& labels, const char* spare_name);
  QLayout* MakePositionRow(const char16_t* caption, const SideLabels& labels);
  void UpdateProfitLoss();

  void Grant(const LadderWish& wish);
  void PlaceOrderAt(TradeDirection direction, double price);
  void ClosePositionBy(TradeDirection direction);
  // Null while nothing may be sent. The filter picks all of the contract and the hedge flag.
  OrderService* ServiceForOrders() const;
  OrderFilter OwnOrders() const;
  void OpenCondition();

  OrderPrice GetOrderPrice(TradeDirection direction) const override;
  void ResetOwnInputs(Typed typed) override;
  void FillOwnInputs(const OrderFill& fill) override;
  void UpdateLabels() override;
  void OnQuote() override;

  LadderGrid* grid_;
  SideLabels buy_labels_;
  SideLabels sell_labels_;
  TXPButton* cancel_all_;
};

}  // namespace vexa
