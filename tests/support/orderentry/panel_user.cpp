/*
 * Works an order panel as a user would and reads back what it shows. Controls are found by name,
 * text goes in as key presses, and a ladder cell is reached by its price. Orders are turned into
 * short lines that a test can compare.
 */
#include "support/orderentry/panel_user.h"

#include "orderentry/inputs/price_button.h"
#include "platform/os/format.h"
#include "support/ui/controls.h"
#include "support/ui/user.h"
#include "tradesession/book/trade_texts.h"

namespace vexa {

QString DescribeOrder(const OrderRequest& order) {
  const bool at_market = order.price_type == OrderPriceType::kAnyPrice;
  // %.8g drops trailing zeros, so 3200.0 reads @3200 and 3200.5 reads @3200.5.
  return Format("%s %s %s %d %s%s", order.instrument_id, TradeDirectionName(order.direction),
                OffsetFlagName(order.offset), order.volume,
                at_market ? "市价" : Format("@%.8g", order.price),
                order.hedge == HedgeFlag::kSpeculation ? "" : " " + HedgeFlagName(order.hedge));
}

QStringList DescribeOrders(const std::vector<OrderRequest>& orders) {
  QStringList texts;
  for (const OrderRequest& order : orders) texts.append(DescribeOrder(order));
  return texts;
}

QString ControlText(const QWidget& panel, const char* name) {
  const auto& control = Find<QWidget>(panel, name);
  // A combo box has its text under another property than the rest. A control with neither gives an
  // empty string.
  return control.property(qobject_cast<const QComboBox*>(&control) ? "currentText" : "text")
      .toString();
}

QString ButtonBand(const QWidget& panel, const char* button) {
  return Find<PriceButton>(panel, button).band();
}

void TypeOver(QWidget& panel, const char* name, const QString& text) {
  // Focus takes effect only in the active window, so the panel's window is made active first.
  if (!panel.isActiveWindow() || QApplication::activeWindow() != panel.window()) {
    ShowActive(*panel.window());
  }
  Find<QWidget>(panel, name).setFocus();
  // Selects the old text, so that typing replaces it. With nothing to type, Delete clears it.
  PressKey(Qt::Key_A, Qt::ControlModifier);
  text.isEmpty() ? PressKey(Qt::Key_Delete) : TypeText(text);
}

void ClickControl(QWidget& panel, const char* name) { Click(Find<QWidget>(panel, name)); }

LadderGrid& LadderOf(const QWidget& panel) { return Find<LadderGrid>(panel, "MsgDrawGrid1"); }

QPoint LadderSpot(LadderGrid& grid, LadderColumn column, double price) {
  const int row = grid.model().scale().RowOfPrice(price);
  // An empty rectangle means that the row is out of sight. Its number survives the scrolling, but
  // the rectangle has to be asked for again.
  if (grid.CellRect(column, row).IsEmpty()) grid.ScrollToPrice(price);
  return grid.CellRect(column, row).Center();
}

QString LadderText(const LadderGrid& grid, LadderColumn column, double price) {
  return QString::fromStdString(
      grid.painter().CellText({column, grid.model().scale().RowOfPrice(price)}));
}

}  // namespace vexa
