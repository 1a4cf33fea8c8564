#include "orderentry/dialogs/price_spin.h"

#include <QApplication>
#include <QRegularExpression>
#include <QWheelEvent>

#include "orderentry/rules/order_numbers.h"
#include "tradesession/price_field.h"
#include "tradesession/trade_numbers.h"
#include "ui/controls/wheel.h"
#include "ui/layout/dialog.h"

namespace vexa {
namespace {

constexpr int kPriceSpinWidth = 88;
constexpr int kLongestPriceText = 49;

// Also one that is still being typed, or not begun.
bool IsPlainNumber(const QString& text) {
  static const QRegularExpression number(R"(^\s*-?[0-9]*\.?[0-9]*\s*$)");
  return number.match(text).hasMatch();
}

}  // namespace

PriceSpin::PriceSpin(const char* edit_name, const char* arrows_name, Contract contract, Start start)
    : edit_(Make<TXPPriceEdit>(edit_name)), contract_(std::move(contract)), start_(start) {
  auto* arrows = Make<TXPUpDown>(arrows_name);
  QBoxLayout* row = Row({Grow(edit_), arrows});
  row->setSpacing(0);
  SetContent(this, row, 0);
  setFixedWidth(kPriceSpinWidth);
  setFocusProxy(edit_);
  edit_->SetMaxLength(kLongestPriceText);

  connect(arrows, &TXPUpDown::OnChangingEx, this, [this](bool& allow, int, SpinDirection way) {
    allow = false;
    Step(way);
  });
  connect(edit_, &TXPEdit::OnChange, this, &PriceSpin::RefuseStrayPaste);
  connect(edit_, &TXPEdit::OnEnter, this, [this] { qApp->installEventFilter(this); });
  connect(edit_, &TXPEdit::OnExit, this, [this] { qApp->removeEventFilter(this); });
}

double PriceSpin::Price() const { return PriceInField(edit_->text()); }

void PriceSpin::SetPrice(double price) {
  const CContractInfo* contract = contract_();
  edit_->setText(FieldOfPrice(price, contract ? contract->PriceDecimals() : 0));
}

bool PriceSpin::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() != QEvent::Wheel || !watched->isWidgetType()) return false;
  if (static_cast<QWidget*>(watched)->window() != window() || !edit_->hasFocus()) return false;
  const int notches = TakeNotches(*static_cast<QWheelEvent*>(event), wheel_rest_);
  if (notches != 0) Step(notches > 0 ? SpinDirection::kUp : SpinDirection::kDown);
  event->accept();
  return true;
}

// A pasted "3,150" would look like a stop and count as none. Names are set by the program.
void PriceSpin::RefuseStrayPaste() {
  if (edit_->isModified() && IsPlainNumber(accepted_) && !IsPlainNumber(edit_->text())) {
    edit_->setText(accepted_);
  }
  accepted_ = edit_->text();
}

double PriceSpin::StepBase(const CContractInfo& contract, SpinDirection way) const {
  if (IsPriceSet(Price()) || start_ == Start::kAtOneTick) return Price();
  const QuotePrices quote = QuotePrices::Of(contract);
  const double tick = contract.price_tick;
  if (start_ == Start::kAtTheBook) return EntryStepBase(PriceKind::kOpposite, quote, tick, way);
  if (!IsPriceSet(quote.last)) return 0;
  return quote.last + (way == SpinDirection::kUp ? -tick : tick);
}

void PriceSpin::Step(SpinDirection way) {
  const CContractInfo* contract = contract_();
  if (!contract || !IsPriceSet(contract->price_tick)) return;
  const double tick = contract->price_tick;
  const double moved = StepBase(*contract, way) + (way == SpinDirection::kUp ? tick : -tick);
  const double price = FloorToTick(moved, tick);
  edit_->setText(FormatOrderPrice(IsPriceSet(price) ? price : 0, contract->PriceDecimals()));
  edit_->setFocus();
}

}  // namespace vexa
