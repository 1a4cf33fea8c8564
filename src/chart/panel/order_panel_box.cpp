#include "chart/panel/order_panel_box.h"

#include "chart/chart_view.h"

namespace vexa {

OrderPanelBox::OrderPanelBox(TDrawView& view, QWidget* parent) : QWidget(parent), view_(view) {
  setObjectName("MyOrderPanelBox");
  hide();
}

void OrderPanelBox::Attach(ChartTrading& trading) {
  panel_ = trading.MakeEmbeddedPanel(*this, view_.handle());
}

void OrderPanelBox::FollowChart() {
  if (panel_) panel_->Follow(view_.attr().stock);
}

void OrderPanelBox::FillPrice(double price) {
  if (panel_) panel_->FillPrice(view_.attr().stock, price);
}

int OrderPanelBox::WantedHeight() const {
  return panel_ && panel_->IsWanted() ? panel_->widget().height() : 0;
}

// Half a panel would hide what an order is about to do.
QRect OrderPanelBox::PlaceIn(QRect room, bool allowed) {
  if (!allowed || WantedHeight() == 0 || WantedHeight() > room.height()) {
    // Qt would pass the keyboard on to another pane.
    if (isAncestorOf(window()->focusWidget())) view_.setFocus();
    hide();
    return room;
  }
  QWidget& panel = panel_->widget();
  setGeometry({room.topLeft(), QSize(room.width(), panel.height())});
  panel.resize(size());
  show();
  room.setTop(std::min(room.top() + height(), room.bottom() + 1));
  return room;
}

}  // namespace vexa
