#include "tradewindow/entry/quick_deal_bar.h"

#include <QBoxLayout>

#include "orderentry/inputs/contract_box.h"
#include "orderentry/inputs/price_button.h"
#include "orderentry/inputs/volume_input.h"
#include "platform/gui/free_place.h"
#include "tradewindow/entry/entry_keys.h"
#include "tradewindow/entry/entry_look.h"
#include "ui/layout/layout.h"
#include "ui/layout/make.h"
#include "ui/style/luminance.h"
#include "ui/window/keyboard.h"

namespace vexa {
namespace {

constexpr EntryFieldNames kBarFieldNames{"XPComboBox8", "XPEdit12", "XPUpDown1", "XPPriceEdit2",
                                         "XPUpDown2"};

constexpr int kQuickDealHeight = 22;
constexpr QMargins kQuickDealMargins(6, 0, 6, 0);
constexpr int kQuickDealSpacing = 3;
constexpr int kQuickDealGroupGap = 10;
constexpr int kQuickDealContractWidth = 132;
constexpr int kQuickDealVolumeWidth = 62;
constexpr int kQuickDealPriceWidth = 88;
constexpr int kQuickDealButtonWidth = 64;
constexpr int kQuickDealFontHeight = 14;

constexpr Color OffsetInkOf(OffsetFlag offset) {
  if (offset == OffsetFlag::kOpen) return Color::kRed;
  return offset == OffsetFlag::kCloseToday ? Color::kBlue : Color::kGreen;
}

// The side and the offset each have a colour of their own.
void PaintQuickDealCaption(Canvas& canvas, Rect face, const TXPButton& button,
                           const EntryOrder& order) {
  const Font font(button.font());
  const auto paint = [&](const QString& text, Color ink) {
    canvas.Text(face, text, button.isEnabled() ? ink : kEntryDisabledInk,
                kTextVCenter | kTextNoClip);
    face.left += font.Width(text);
  };
  face.left += (face.Width() - font.Width(button.text())) / 2;
  paint(button.text().first(1), EntryInkOf(order.direction));
  paint(button.text().sliced(1), OffsetInkOf(order.offset));
}

}  // namespace

QuickDealBar::QuickDealBar(EntryTicket& ticket)
    : ticket_(ticket), fields_(new EntryFields(ticket, kBarFieldNames, ChosenBy::kProgram, *this)) {
  setObjectName("PanelQuickDeal");
  setFixedHeight(kQuickDealHeight);
  KeepClearOfQuestions(*this);
  for (const EntryOrder& order : kEntryOrders) orders_.append(MakeOrderButton(order));

  QBoxLayout* row = Row({
      Sized(fields_->contract(), kQuickDealContractWidth, kFieldHeight),
      Gap(kQuickDealGroupGap),
      u"数量:",
      Sized(fields_->volume(), kQuickDealVolumeWidth, kFieldHeight),
      Gap(kQuickDealGroupGap),
      u"价格:",
      Sized(fields_->price(), kQuickDealPriceWidth, kFieldHeight),
      Gap(kQuickDealGroupGap),
      orders_[kKeyBuyOpen],
      orders_[kKeySellToday],
      orders_[kKeySellClose],
      Gap(kQuickDealGroupGap),
      orders_[kKeySellOpen],
      orders_[kKeyBuyToday],
      orders_[kKeyBuyClose],
  });
  row->setSpacing(kQuickDealSpacing);
  SetContent(this, row, 0);
  layout()->setContentsMargins(kQuickDealMargins);
  // A narrow frame cuts it off rather than grow.
  setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
}

OrderButton* QuickDealBar::MakeOrderButton(const EntryOrder& order) {
  auto* button = new OrderButton(order.bar_name, order.caption, kQuickDealFontHeight);
  connect(button, &TXPButton::OnDrawCaption, this, [button, &order](Canvas& canvas, Rect face) {
    PaintQuickDealCaption(canvas, face, *button, order);
  });
  // Until its order is out, a click leaves the keyboard in a field that may need correcting. The
  // digits that follow may be for a chart.
  button->setFocusPolicy(Qt::TabFocus);
  PlaceOnPress(*button, ticket_, order, [this, button, &order] {
    ticket_.LeavePrice();
    if (!ticket_.PlaceOrder(order.direction, order.offset)) return false;
    if (HoldsKeyboard(*this) && !button->hasFocus()) setFocus();
    Q_EMIT OrderSent();
    return true;
  });
  return Sized(button, kQuickDealButtonWidth, kQuickDealHeight);
}

void QuickDealBar::SetColor(Color color) {
  SetBackground(*this, color);
  for (QLabel* label : findChildren<QLabel*>(Qt::FindDirectChildrenOnly)) {
    SetTextColor(*label, IsDark(color) ? Color::kWhite : Color::kBlack);
  }
}

bool QuickDealBar::HasOrderButton(const QWidget* widget) const { return orders_.contains(widget); }

void QuickDealBar::FocusPrice() { MoveKeyboard(*fields_->price()); }

bool QuickDealBar::TakeKey(const QWidget& focus, const QKeyEvent& event) {
  const bool on_button = orders_.contains(&focus);
  const VirtualKey key = PlainKeyOf(event);
  switch (key) {
    case VirtualKey::kReturn:
      if (on_button) return false;
      [[fallthrough]];
    case VirtualKey::kRight:
    case VirtualKey::kLeft:
      // One that is held would run on to the order buttons.
      if (!event.isAutoRepeat()) MoveAlong(focus, key == VirtualKey::kLeft ? -1 : 1);
      return true;
    case VirtualKey::kUp:
    case VirtualKey::kDown:
      return Step(focus, key == VirtualKey::kUp ? SpinDirection::kUp : SpinDirection::kDown);
    default:
      break;
  }
  if (&focus != fields_->contract() && BeginsCode(event)) {
    TypeInto(*fields_->contract(), event);
    return true;
  }
  OrderButton* numbered = on_button ? orders_.value(DigitOfKey(key).value_or(0) - 1) : nullptr;
  if (numbered) MoveKeyboard(*numbered);
  return numbered != nullptr;
}

QList<QWidget*> QuickDealBar::Chain() const {
  QList<QWidget*> chain{fields_->contract(), &fields_->volume()->edit()};
  if (!ticket_.at_market()) chain.append(&fields_->price()->edit());
  for (OrderButton* button : orders_) chain.append(button);
  return chain;
}

void QuickDealBar::MoveAlong(const QWidget& focus, int steps) const {
  const QList<QWidget*> chain = Chain();
  if (QWidget* next = chain.value(chain.indexOf(&focus) + steps)) MoveKeyboard(*next);
}

// The contract's list takes these keys itself.
bool QuickDealBar::Step(const QWidget& focus, SpinDirection way) {
  if (auto* input = qobject_cast<StepInput*>(focus.parent())) Q_EMIT input->Stepped(way);
  return &focus != fields_->contract();
}

}  // namespace vexa
