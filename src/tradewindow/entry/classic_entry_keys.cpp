// The keys of the classic entry.
#include <QKeyEvent>

#include "orderentry/inputs/contract_box.h"
#include "orderentry/inputs/price_button.h"
#include "orderentry/inputs/volume_input.h"
#include "tradewindow/entry/classic_entry.h"
#include "tradewindow/entry/entry_keys.h"
#include "ui/window/keyboard.h"
#include "ui/window/press_note.h"
#include "ui/window/user_watch.h"

namespace vexa {
namespace {

constexpr int kCancelAllDigit = 0;
constexpr int kConditionDigit = 8;

void PressByKey(TXPButton& button, const QKeyEvent& key) {
  if (!button.isEnabled()) return TellHeldBack(button, "该按键当前不可用，操作未执行");
  auto* order = qobject_cast<OrderButton*>(&button);
  order ? order->PressByKey(key) : button.click();
}

}  // namespace

bool ClassicEntry::TakeKey(const QWidget& focus, const QKeyEvent& event) {
  if (IsHeldMove(event)) return true;
  const VirtualKey key = PlainKeyOf(event);
  switch (key) {
    case VirtualKey::kReturn:
      return MoveOn(focus);
    case VirtualKey::kDown:
      MoveDown(focus);
      return true;
    case VirtualKey::kUp:
      MoveUp(focus);
      return true;
    case VirtualKey::kLeft:
    case VirtualKey::kRight:
      return MoveSideways(focus, key);
    case VirtualKey::kAdd:
    case VirtualKey::kEquals:
      HasFocusOnButtons() ? FocusContract() : FocusButtons();
      return true;
    default:
      break;
  }
  if (TXPButton* button = HasFocusOnButtons() ? ButtonOfKey(key) : nullptr) {
    if (event.isAutoRepeat()) return true;
    UserIsAt(*pad_) ? PressByKey(*button, event) : TellHeldBack(*pad_, "刚在别处输入，按键未执行");
    return true;
  }
  if (HasFocusOnButtons() && BeginsCode(event)) {
    TypeInto(*fields_->contract(), event);
    return true;
  }
  const std::optional<int> digit = DigitOfKey(key);
  return digit && fields_->TakePriceTypeDigit(focus, *digit);
}

bool ClassicEntry::MoveOn(const QWidget& focus) const {
  QWidget* volume = &fields_->volume()->edit();
  QWidget* price = &fields_->price()->edit();
  return MakeFocusMove(focus, {{funds_, fields_->contract()},
                               {fields_->contract(), volume},
                               {volume, fields_->PriceField()},
                               {fields_->price_type(), price->isEnabled() ? price : PadRest()},
                               {price, PadRest()}});
}

void ClassicEntry::MoveDown(const QWidget& focus) const {
  if (MoveOn(focus)) return;
  MakeFocusMove(focus, {{orders_[kKeySellOpen], orders_[kKeyBuyOpen]},
                        {orders_[kKeyBuyToday], orders_[kKeySellToday]},
                        {orders_[kKeyBuyClose], orders_[kKeySellClose]},
                        {orders_[kKeyBuyOpen], cancel_all_},
                        {orders_[kKeySellToday], query_},
                        {orders_[kKeySellClose], query_}});
}

void ClassicEntry::MoveUp(const QWidget& focus) const {
  QWidget* volume = &fields_->volume()->edit();
  MakeFocusMove(focus, {{funds_, fields_->contract()},
                        {volume, fields_->contract()},
                        {fields_->price_type(), volume},
                        {&fields_->price()->edit(), volume},
                        {orders_[kKeySellOpen], fields_->PriceField()},
                        {orders_[kKeyBuyToday], fields_->PriceField()},
                        {orders_[kKeyBuyClose], fields_->PriceField()},
                        {orders_[kKeyBuyOpen], orders_[kKeySellOpen]},
                        {orders_[kKeySellToday], orders_[kKeyBuyToday]},
                        {orders_[kKeySellClose], orders_[kKeyBuyClose]},
                        {cancel_all_, orders_[kKeyBuyOpen]},
                        {query_, orders_[kKeySellToday]}});
}

bool ClassicEntry::MoveSideways(const QWidget& focus, VirtualKey key) const {
  // These move their caret or step their number themselves.
  if (&focus == fields_->contract() || qobject_cast<StepInput*>(focus.parent())) return false;
  const std::pair<QWidget*, QWidget*> neighbours[] = {
      {orders_[kKeySellOpen], orders_[kKeyBuyToday]},
      {orders_[kKeyBuyToday], orders_[kKeyBuyClose]},
      {orders_[kKeyBuyOpen], orders_[kKeySellToday]},
      {orders_[kKeySellToday], orders_[kKeySellClose]},
      {cancel_all_, query_}};
  for (auto [from, to] : neighbours) {
    if (key == VirtualKey::kLeft) std::swap(from, to);
    if (from == &focus) MoveKeyboard(*to);
  }
  return true;
}

TXPButton* ClassicEntry::ButtonOfKey(VirtualKey key) const {
  if (key == VirtualKey::kPeriod || key == VirtualKey::kDecimal) return query_;
  const std::optional<int> digit = DigitOfKey(key);
  if (digit == kCancelAllDigit) return cancel_all_;
  if (digit == kConditionDigit) return condition_;
  return digit && *digit <= std::ssize(orders_) ? orders_[*digit - 1] : nullptr;
}

}  // namespace vexa
