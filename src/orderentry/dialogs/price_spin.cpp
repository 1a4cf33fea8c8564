/*
 * Steps a price field by the tick of whatever contract the callback gives at that moment. An arrow
 * or the wheel reaches Step, which asks StepBase where to start, moves one tick and rounds down to
 * the tick grid. The start only matters while the field holds no price.
 */
#include "orderentry/dialogs/price_spin.h"

#include "orderentry/rules/order_numbers.h"
#include "tradesession/context/price_field.h"
#include "tradesession/context/trade_numbers.h"
#include "ui/controls/edits/field_keyboard.h"

namespace vexa {
namespace {

constexpr int kPriceSpinWidth = 88;
constexpr int kLongestPriceText = 49;

}  // namespace

PriceSpin::PriceSpin(const char* edit_name, const char* arrows_name, Contract contract, Start start)
    : StepInput(new TXPPriceEdit, edit_name, arrows_name, SteppedBy::kWheel),
      contract_(std::move(contract)),
      start_(start) {
  setFixedWidth(kPriceSpinWidth);
  edit().SetMaxLength(kLongestPriceText);
  connect(this, &StepInput::Stepped, this, &PriceSpin::Step);
}

double PriceSpin::Price() const { return PriceInField(edit().text()); }

void PriceSpin::SetPrice(double price) {
  const CContractInfo* contract = contract_();
  edit().setText(FieldOfPrice(price, contract ? contract->GetPriceDecimals() : 0));
}

void PriceSpin::FocusForChange() {
  edit().setFocus(Qt::TabFocusReason);
  edit().selectAll();
}

double PriceSpin::StepBase(const CContractInfo& contract, SpinDirection way) const {
  if (IsPriceSet(Price()) || start_ == Start::kAtOneTick) return Price();
  const QuotePrices quote = QuotePrices::Of(contract);
  const double tick = contract.price_tick;
  if (start_ == Start::kAtTheBook) return EntryStepBase(PriceKind::kOpposite, quote, tick, way);
  if (!IsPriceSet(quote.last)) return 0;
  // One tick short of the target, since Step adds it back: with a last price of 100 and a tick of
  // 1, up starts at 99 and down at 101, and both land on 100.
  return quote.last + (way == SpinDirection::kUp ? -tick : tick);
}

void PriceSpin::Step(SpinDirection way) {
  const CContractInfo* contract = contract_();
  if (!contract || !IsPriceSet(contract->price_tick)) return;
  const double tick = contract->price_tick;
  const double moved = StepBase(*contract, way) + (way == SpinDirection::kUp ? tick : -tick);
  // A price off the grid is pulled onto it: 100.3 with a tick of 0.5 goes up to 100.8, then down
  // to 100.5.
  const double price = FloorToTick(moved, tick);
  WriteInField(edit(),
               FormatOrderPrice(IsPriceSet(price) ? price : 0, contract->GetPriceDecimals()));
}

}  // namespace vexa
