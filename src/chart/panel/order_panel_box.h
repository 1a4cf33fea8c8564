// The place of the embedded order panel, between the quote block and the page below it.
#pragma once

#include <QWidget>

#include "chart/trade/chart_trading.h"

namespace vexa {

class TDrawView;

class OrderPanelBox : public QWidget {
 public:
  OrderPanelBox(TDrawView& view, QWidget* parent);

  void Attach(ChartTrading& trading);
  // The panel goes at once, even under its own question.
  void Close() { panel_.reset(); }

  // These give it the instrument of the quote block.
  void FollowChart();
  void FillPrice(double price);
  // Whether an Enter in the chart was still meant for the panel.
  bool TakesEnter() { return panel_ && panel_->TakesEnter(); }

  // 0 while no panel is wanted.
  int WantedHeight() const;
  // Takes the top of `room` if the panel is wanted and fits, and returns what is left.
  QRect PlaceIn(QRect room, bool allowed);

 private:
  TDrawView& view_;
  std::unique_ptr<ChartOrderPanel> panel_;
};

}  // namespace vexa
