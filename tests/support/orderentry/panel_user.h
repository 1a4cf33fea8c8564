// Works and reads an order panel, wherever it lies.
#pragma once

#include <QStringList>

#include "orderentry/ladder/ladder_grid.h"
#include "orderentry/order_panel.h"
#include "tradegw/requests.h"

namespace vexa {

// "rb2605 卖出 平仓 6 @3200", with "市价" for the price and any other hedge flag than 投机 behind
// it.
QString DescribeOrder(const OrderRequest& order);
QStringList DescribeOrders(const std::vector<OrderRequest>& orders);

// Of a label, an edit, a combo box or a button.
QString ControlText(const QWidget& panel, const char* name);
// What a price button shows above its caption.
QString ButtonBand(const QWidget& panel, const char* button);
// Types over what an edit or a combo box holds, by real keys.
void TypeOver(QWidget& panel, const char* name, const QString& text);
void ClickControl(QWidget& panel, const char* name);

LadderGrid& LadderOf(const QWidget& panel);
// In the grid. The row is scrolled into sight if it is not.
QPoint LadderSpot(LadderGrid& grid, LadderColumn column, double price);
QString LadderText(const LadderGrid& grid, LadderColumn column, double price);

}  // namespace vexa
