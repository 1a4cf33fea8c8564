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
#include "tradesession/context/trade_numbers.h"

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
      button.text() == "买开" ||
      (entry.findChild<QAbstractButton*>("XPButtonClose") && !button.text().contains(u'平'));
  if (is_chosen("XPRadioButton3") || button.text().endsWith("开仓") || opens) return false;
  // The panels' 平仓 may open the rest.
  if (is_chosen("XPRadioButton4") || button.text().mid(1).startsWith(u'平')) return true;
  return std::nullopt;
}

// 三键下单 names what is held.
bool AddsBy(const QAbstractButton& button, const QWidget& entry) {
  const auto* close = entry.findChild<PriceButton*>("XPButtonClose");
  return close && close != &button &&
         (button.text().startsWith(u'加') || close->band() == "锁仓中");
}

// On the button, beside 卖价 and 买价, or in the form.
QString PriceFor(const QAbstractButton& button, const QWidget& entry,
                 std::optional<TradeDirection> side) {
  if (const auto* priced = qobject_cast<const PriceButton*>(&button)) return priced->band();
  if (button.text() == "下 单") return Find<QLineEdit>(entry, "XPPriceEdit1").text();
  return Find<QLabel>(entry, side == TradeDirection::kBuy ? "Label36" : "Label20").text();
}

}  // namespace

int ShownOrder::LotsOpened() const {
  switch (takes) {
    case Takes::kItsLots:
      if (closes && !locks) return *closes ? 0 : lots;
      return std::max(lots - closable, 0);
    case Takes::kAllToClose:
      return 0;
    case Takes::kAllToReverse:
      return closable;
    case Takes::kAllToLock:
      return held;
  }
  return 0;
}

int ShownOrder::LotsDue() const {
  if (goes_by_lots && closable == 0) return 0;
  const int opens = std::min(LotsOpened(), may_open);
  if (takes == Takes::kItsLots) return lots - LotsOpened() + opens;
  return takes == Takes::kAllToLock ? opens : closable + opens;
}

bool ShownOrder::Covers(std::span<const OrderRequest> sent) const {
  int lots_left = LotsDue();
  int may_still_open = may_open;
  for (const OrderRequest& order : sent) {
    if (order.instrument_id.ToQString() != contract) return false;
    if (order.direction != side.value_or(order.direction)) return false;
    if (IsClosing(order.offset) != closes.value_or(IsClosing(order.offset))) return false;
    if (!SamePrice(order.price, price.value_or(order.price))) return false;
    lots_left -= order.volume;
    if (!IsClosing(order.offset)) may_still_open -= order.volume;
  }
  if (may_still_open < 0 && !locks) return false;
  // Of a close, what is left when some have gone.
  if (takes == Takes::kItsLots && closes == true && lots - lots_left == closable) return true;
  return lots_left == 0 || (may_end_early && lots_left > 0);
}

QString ShownOrder::Text() const {
  const char* offset = closes ? (*closes ? "平" : "开") : "";
  return Format("%s %s%s %d @%.8g, %d due", contract, side ? TradeDirectionName(*side) : "平仓",
                offset, lots, price.value_or(0), LotsDue());
}

const QWidget& EntryAround(const QWidget& button) {
  const QWidget* entry = button.parentWidget();
  while (!entry->findChild<ContractBox*>()) entry = entry->parentWidget();
  return *entry;
}

ShownOrder ReadShownOrder(const QAbstractButton& button) {
  const QWidget& entry = EntryAround(button);
  const std::optional<TradeDirection> side = SideOn(button, entry);
  const std::optional<bool> closes = ClosesBy(button, entry);
  const QString price = PriceFor(button, entry, side);
  return {.contract = entry.findChild<ContractBox*>()->currentText(),
          .side = side,
          .goes_by_lots = !side,
          .closes = closes,
          .locks = closes == false && entry.findChild<QAbstractButton*>("XPButtonClose"),
          .adds = AddsBy(button, entry),
          .lots = entry.findChild<VolumeInput*>()->edit().text().toInt(),
          .price = price == "锁仓中" ? std::nullopt : std::optional(price.toDouble())};
}

}  // namespace vexa
