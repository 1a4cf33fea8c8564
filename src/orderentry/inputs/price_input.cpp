#include "orderentry/inputs/price_input.h"

#include <QKeyEvent>

#include "orderentry/inputs/price_kind_list.h"
#include "orderentry/panel_look.h"
#include "orderentry/rules/order_numbers.h"
#include "tradesession/context/trade_numbers.h"
#include "ui/controls/edits/field_keyboard.h"

namespace vexa {
namespace {

// Names are longer than prices.
constexpr int kKindNameHeight = 13;

}  // namespace

PriceInput::PriceInput(std::span<const PriceKind> offered)
    : StepInput(new TXPPriceEdit, "XPEditPrice", "XPUpDownPrice"),
      list_(new PriceKindList(*this, offered)) {
  connect(&edit(), &TXPEdit::OnChange, this, &PriceInput::ReadText);
  connect(&edit(), &TXPEdit::OnClick, this, &PriceInput::OpenList);
  connect(list_, &PriceKindList::Picked, this, &PriceInput::SetKind);
  SetKind(kind_);
}

void PriceInput::SetKind(PriceKind kind) { WriteInField(edit(), GetPriceTypeName(kind)); }

void PriceInput::SetPrice(double price, int decimals) {
  if (IsPriceSet(price)) WriteInField(edit(), FormatOrderPrice(price, decimals));
}

OrderPrice PriceInput::PriceFor(TradeDirection direction, const CContractInfo& contract,
                                int adjust_ticks) const {
  if (kind_ == PriceKind::kMarket) return OrderPrice::Market();
  if (kind_ == PriceKind::kTyped) {
    return OrderPrice::Limit(std::max(ParseOrderPrice(edit().text()).value_or(0), 0.0));
  }
  return OrderPrice::Limit(PriceOfKind(kind_, direction, contract, {adjust_ticks}));
}

// Wherever the caret is, a number takes the place of a kind's name. Behind it, it would be lost,
// and leave an order at the market.
bool PriceInput::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() == QEvent::KeyPress && kind_ != PriceKind::kTyped) {
    const QString typed = static_cast<QKeyEvent*>(event)->text();
    if (!typed.isEmpty() && typed[0].isDigit()) edit().selectAll();
  }
  return StepInput::eventFilter(watched, event);
}

void PriceInput::ReadText() {
  const auto* named = std::ranges::find(kPanelPriceKinds, edit().text(), GetPriceTypeName);
  kind_ = named != std::end(kPanelPriceKinds) ? *named : PriceKind::kTyped;
  edit().setFont(BoldPanelFont(kind_ == PriceKind::kTyped ? kPanelNumberHeight : kKindNameHeight));
  Q_EMIT Changed();
}

// A name is replaced as a whole.
void PriceInput::OpenList() {
  if (kind_ != PriceKind::kTyped) edit().selectAll();
  list_->ShowUnder(*this, kind_);
}

}  // namespace vexa
