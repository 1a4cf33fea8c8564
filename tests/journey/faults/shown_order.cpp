#include "journey/faults/shown_order.h"

#include <QAbstractButton>
#include <QLabel>
#include <QLineEdit>

#include "orderentry/inputs/contract_box.h"
#include "orderentry/inputs/price_button.h"
#include "orderentry/inputs/volume_input.h"
#include "platform/os/format.h"
#include "support/ui/controls.h"
#include "tradesession/book/trade_texts.h"
#include "tradesession/trade_numbers.h"

namespace vexa {
namespace {

std::optional<TradeDirection> SideOn(const QAbstractButton& button, const QWidget& entry) {
  const bool has_form = button.text() == "下 单";
  const QString name = button.objectName();
  if (has_form ? Find<QAbstractButton>(entry, "XPRadioButton1").isChecked()
               : button.text().startsWith(u'买') || name == "XPButtonBuy") {
    return TradeDirection::kBuy;
  }
  const bool sells = has_form || button.text().startsWith(u'卖') || name == "XPButtonSell";
  return sells ? std::optional(TradeDirection::kSell) : std::nullopt;
}

std::optional<bool> ClosesBy(const QAbstractButton& button, const QWidget& entry) {
  const auto is_chosen = [&](const char* name) {
    const auto* choice = entry.findChild<QAbstractButton*>(name);
    return choice && choice->isChecked();
  };
  // 三键下单 has a button of its own for closing.
  const bool opens =
      entry.findChild<QAbstractButton*>("XPButtonClose") && !button.text().contains(u'平');
  if (is_chosen("XPRadioButton3") || button.text().endsWith("开仓") || opens) return false;
  // The panels' 平仓 may open the rest.
  if (is_chosen("XPRadioButton4") || button.text().mid(1).startsWith(u'平')) return true;
  return std::nullopt;
}

// On the button, beside 卖价 and 买价, or in the form.
QString PriceFor(const QAbstractButton& button, const QWidget& entry,
                 std::optional<TradeDirection> side) {
  if (const auto* priced = qobject_cast<const PriceButton*>(&button)) return priced->band();
  if (button.text() == "下 单") return Find<QLineEdit>(entry, "XPPriceEdit1").text();
  return Find<QLabel>(entry, side == TradeDirection::kBuy ? "Label36" : "Label20").text();
}

}  // namespace

bool ShownOrder::Covers(std::span<const OrderRequest> sent) const {
  int lots_left = lots;
  for (const OrderRequest& order : sent) {
    if (order.instrument_id.ToQString() != contract) return false;
    if (order.direction != side.value_or(order.direction)) return false;
    if (IsClosing(order.offset) != closes.value_or(IsClosing(order.offset))) return false;
    if (!SamePrice(order.price, price.value_or(order.price))) return false;
    lots_left -= order.volume;
  }
  return lots_left == 0 || (may_end_early && lots_left > 0);
}

QString ShownOrder::Text() const {
  const char* offset = closes ? (*closes ? "平" : "开") : "";
  return Format("%s %s%s %d @%.8g", contract, side ? TradeDirectionName(*side) : "平仓", offset,
                lots, price.value_or(0));
}

const QWidget& EntryAround(const QWidget& button) {
  const QWidget* entry = button.parentWidget();
  while (!entry->findChild<ContractBox*>()) entry = entry->parentWidget();
  return *entry;
}

ShownOrder ReadShownOrder(const QAbstractButton& button) {
  const QWidget& entry = EntryAround(button);
  const std::optional<TradeDirection> side = SideOn(button, entry);
  return {.contract = entry.findChild<ContractBox*>()->currentText(),
          .side = side,
          .closes = ClosesBy(button, entry),
          .lots = entry.findChild<VolumeInput*>()->edit().text().toInt(),
          .price = PriceFor(button, entry, side).toDouble()};
}

}  // namespace vexa
