#include "tradewindow/lists/rows/order_rows.h"

#include "tradewindow/lists/rows/cell_texts.h"

namespace vexa {
namespace {

using ListedOrder = const ListRecord<CVexaOrderField>&;

constexpr RecordColumn<CVexaOrderField> kOrderColumns[] = {
    {{"委托时间", 70}, [](ListedOrder order) { return order->insert_time.ToQString(); }},
    {{"合约", 54}, [](ListedOrder order) { return order->instrument_id.ToQString(); }},
    {{"买卖", 40, DirectionTint},
     [](ListedOrder order) { return DirectionCell(order->direction); }},
    {{"开平", 40, OffsetTint}, [](ListedOrder order) { return OffsetCell(order->offset); }},
    {{"委托价格", 75},
     [](ListedOrder order) { return OrderPriceCell(order.record, order.contract); }},
    {{"委手", 47}, [](ListedOrder order) { return QString::number(order->volume); }},
    {{"成手", 47}, [](ListedOrder order) { return QString::number(order->traded_volume); }},
    {{.caption = "成交均价", .width = 90, .shown = false},
     [](ListedOrder order) {
       return OptionalPriceCell(order->average_fill_price, order.contract);
     }},
    {{"状态", 140}, [](ListedOrder order) { return OrderStatusText(order.record); }},
    {{.caption = "撤单时间", .width = 75, .shown = false},
     [](ListedOrder order) { return order->cancel_time.ToQString(); }},
    {{"备注", 105}, [](ListedOrder order) { return order->status_message.ToQString(); }},
    {{"投保", 0}, [](ListedOrder order) { return HedgeFlagShortName(order->hedge); }},
    {{"委托号", 80}, [](ListedOrder order) { return QString::number(order->order_number); }},
    {{"名称", 72}, [](ListedOrder order) { return ContractNameCell(order.contract); }},
    {{"系统号", 64}, [](ListedOrder order) { return order->order_sys_id.ToQString(); }},
};

}  // namespace

ListCatalog OrderRows::Catalog() { return {std::begin(kOrderColumns), std::end(kOrderColumns)}; }

void OrderRows::SetWorkingOnly(bool working_only) {
  if (std::exchange(working_only_, working_only) != working_only) Refill();
}

QString OrderRows::CellText(int row, int id) const {
  const CVexaOrderField* order = account() ? account()->book().FindOrder(KeyAt(row)) : nullptr;
  if (!order) return {};
  return TextOfColumn(kOrderColumns, id, {*order, ContractOf(order->instrument_id)});
}

void OrderRows::Refill() {
  if (!account()) return Assign({});
  std::vector<int> numbers;
  for (const CVexaOrderField& order : account()->book().orders()) {
    if (Shows(order)) numbers.push_back(order.order_number);
  }
  Assign({numbers.rbegin(), numbers.rend()});
}

bool OrderRows::Shows(const CVexaOrderField& order) const {
  return !working_only_ || IsOrderWorking(order);
}

void OrderRows::OnListReplaced(TradeList list) {
  if (list == TradeList::kOrders) Refill();
  if (list == TradeList::kFills) TouchAll();
}

void OrderRows::OnOrderChanged(const CVexaOrderField& order, RowChange change) {
  if (change == RowChange::kAdded) {
    if (Shows(order)) InsertRow(0, order.order_number);
  } else if (const int row = RowOf(order.order_number); row >= 0) {
    Shows(order) ? TouchRow(row) : RemoveRow(row);
  } else if (Shows(order)) {
    Refill();
  }
}

}  // namespace vexa
