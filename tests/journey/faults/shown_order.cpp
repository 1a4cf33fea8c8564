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

// It has a button of its own for closing.
bool IsTriple(const QWidget& entry) {
  return entry.findChild<QAbstractButton*>("XPButtonClose") != nullptr;
}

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

ShownOrder::Deed DeedOf(const QAbstractButton& button, const QWidget& entry) {
  const auto is_chosen = [&](const char* name) {
    const auto* choice = entry.findChild<QAbstractButton*>(name);
    return choice && choice->isChecked();
  };
  if (is_chosen("XPRadioButton4") || button.text().contains(u'平'))
    return ShownOrder::Deed::kCloses;
  const bool opens =
      is_chosen("XPRadioButton3") || button.text().endsWith("开仓") || IsTriple(entry);
  return opens ? ShownOrder::Deed::kOpens : ShownOrder::Deed::kAuto;
}

// On the button, beside 卖价 and 买价, or in the form.
QString PriceFor(const QAbstractButton& button, const QWidget& entry,
                 std::optional<TradeDirection> side) {
  if (const auto* priced = qobject_cast<const PriceButton*>(&button)) return priced->band();
  if (button.text() == "下 单") return Find<QLineEdit>(entry, "XPPriceEdit1").text();
  return Find<QLabel>(entry, side == TradeDirection::kBuy ? "Label36" : "Label20").text();
}

}  // namespace

int ShownOrder::Closes() const {
  const bool only_opens = deed == Deed::kOpens || deed == Deed::kLocks;
  return only_opens ? 0 : std::min(lots, closable);
}

int ShownOrder::Opens() const {
  switch (deed) {
    case Deed::kOpens:
      return lots;
    case Deed::kCloses:
    case Deed::kSweeps:
      return 0;
    case Deed::kAuto:
    case Deed::kLadder:
      return lots - Closes();
    case Deed::kReverses:
      return closable;
    case Deed::kLocks:
      return std::max(held - locked, 0);
  }
  return 0;
}

void ShownOrder::SettleBounds() {
  closes.least = closes.most = Closes();
  opens.least = opens.most = std::min(Opens(), opens_shown);
}

const char* ShownOrder::FaultOf(std::span<const OrderRequest> sent) const {
  int closed = 0;
  int opened = 0;
  for (const OrderRequest& order : sent) {
    if (order.instrument_id.ToQString() != contract) return "another contract";
    if (order.direction != side.value_or(order.direction)) return "the other side";
    if (!SamePrice(order.price, price.value_or(order.price))) return "another price";
    (IsClosing(order.offset) ? closed : opened) += order.volume;
  }
  if (closed > closes.most) return "closes more than there is";
  if (opened > opens.most) return "opens what it may not";
  if (closed < closes.least) return "closes less than there is";
  if (opened < opens.least) return "opens less than was shown";
  return nullptr;
}

QString ShownOrder::Text() const {
  return Format("%s %s %d @%.8g, closes %d to %d, opens %d to %d", contract,
                side ? TradeDirectionName(*side) : "平仓", lots, price.value_or(0), closes.least,
                closes.most, opens.least, opens.most);
}

PositionKey ShownOrder::position() const {
  return {Gbk(contract).view(), SideClosedBy(side.value_or(TradeDirection::kSell))};
}

const QWidget& EntryAround(const QWidget& button) {
  const QWidget* entry = button.parentWidget();
  while (!entry->findChild<ContractBox*>()) entry = entry->parentWidget();
  return *entry;
}

ShownOrder ReadShownOrder(const QAbstractButton& button) {
  const QWidget& entry = EntryAround(button);
  const std::optional<TradeDirection> side = SideOn(button, entry);
  const QString price = PriceFor(button, entry, side);
  const ShownOrder::Deed deed = DeedOf(button, entry);
  return {.button = &button,
          .entry = &entry,
          .contract = entry.findChild<ContractBox*>()->currentText(),
          .side = side,
          .deed = deed,
          .locks = deed == ShownOrder::Deed::kOpens && IsTriple(entry),
          .lots = entry.findChild<VolumeInput*>()->edit().text().toInt(),
          .price = price == "锁仓中" ? std::nullopt : std::optional(price.toDouble())};
}

}  // namespace vexa
