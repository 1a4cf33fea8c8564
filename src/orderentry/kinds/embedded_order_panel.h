// 嵌入式下单: the small panel beside a chart. It trades that chart's instrument only, and chooses
// by itself whether an order opens or closes.
#pragma once

#include "orderentry/kinds/price_kind_panel.h"

class QLabel;

namespace vexa {

class OrderButton;
class VolumeLabel;

class TEmbeddedOrderPanel : public PriceKindPanel {
  Q_OBJECT

 public:
  // `view` gets Msg::kEmbeddedPanelWanted whenever IsWanted() has changed.
  TEmbeddedOrderPanel(OrderPanelMgr& manager, QWidget& box, Handle view);

  // While it can trade, and the trade window is out of the way.
  bool IsWanted() const;
  // It keeps its inputs if it has that contract already.
  void FollowChart(STKPTR stock);
  // With the contract that they are for.
  void TakeInputsOf(const TEmbeddedOrderPanel& other);
  // Whether an Enter in the chart is one too many after a press here, which the user is told.
  bool TakesEnter();

 protected:
  void showEvent(QShowEvent*) override { Refresh(); }
  void paintEvent(QPaintEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;

 private:
  struct Side {
    TradeDirection direction;
    QLabel* caption;
    VolumeLabel* open;
    VolumeLabel* close;
  };

  OrderButton* MakeSideButton(TradeDirection direction);
  QLayout* MakeSideRow(const Side& side);
  QLayout* MakeTools();
  PanelOrder ClosingOrder(TradeDirection direction) const;
  // Of both sides.
  int ClosableLots() const;
  void CloseAll();
  void CloseBothSides();
  void UpdateButtonCaptions();
  void ReportWanted();
  void OnInputComes(const QInputEvent& input);

  void UpdateLabels() override;
  void OnTradeWindowShown(bool) override { ReportWanted(); }
  void ApplyColourScheme() override;

  Handle view_;
  bool reported_wanted_ = false;
  // The user has pressed here or typed into a field, and has done nothing else since but answer and
  // tap Enter.
  bool in_hand_ = false;
  TimeToSee last_input_;
  Side buy_;
  Side sell_;
  OrderButton* close_all_;
  OrderButton* cancel_all_;
};

}  // namespace vexa
