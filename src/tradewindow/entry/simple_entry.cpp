#include "tradewindow/entry/simple_entry.h"

#include <QBoxLayout>

#include "core/process_values.h"
#include "core/settings/int_setting.h"
#include "orderentry/inputs/contract_box.h"
#include "orderentry/inputs/price_button.h"
#include "orderentry/inputs/volume_input.h"
#include "orderentry/panel_look.h"
#include "tradesession/book/trade_texts.h"
#include "tradewindow/entry/entry_keys.h"
#include "tradewindow/entry/entry_look.h"
#include "ui/layout/layout.h"
#include "ui/layout/make.h"
#include "ui/window/keyboard.h"
#include "ui/window/press_note.h"

namespace vexa {
namespace {

constexpr EntryFieldNames kSimpleFieldNames{"ComboBox1001", "XPEdit1001", "UpDown1001",
                                            "XPEdit1002", "XPUpDown1003"};
constexpr IntSetting kShowCloseYesterday{ConfigFile::kTrading, "Option", "ShowCloseYesday", 0};

struct EntryModeLook {
  const char* caption;
  Color ink;
  Color ground = Color::kWhite;
};

// By mode. The last two are offered only where a chart's double click orders.
constexpr EntryModeLook kEntryModeLooks[] = {
    {"1.开仓", Color::kBlack},
    {"2.平今", Color::kBlue, ToColor(0xFCECDF)},
    {"3.平仓", ToColor(0xD200D2), ToColor(0xD8E9EC)},
    {"4.买开", Color::kRed},
    {"5.卖开", Color::kGreen},
};
constexpr int kPlainModeCount = 3;
constexpr int kModeFontHeight = 13;

constexpr QSize kSimpleButtonSize(86, 68);
constexpr int kSimpleButtonFontHeight = 23;
constexpr int kBuyDigit = 1;
constexpr int kSellDigit = 3;

}  // namespace

SimpleEntry::SimpleEntry(EntryTicket& ticket)
    : ticket_(ticket),
      fields_(new EntryFields(ticket, kSimpleFieldNames, ChosenBy::kUser, *this)),
      modes_(MakeComboBox("ComboBox1002")),
      auto_offset_(MakeCheckBox("XPCheckBox2", u"自动")),
      query_(MakeButton("XPButton1026", u"查可开数量", &ticket, &EntryTicket::QueryMaxOpenVolume)),
      message_(Named("Label1005", MakeLabel(u""))),
      buy_(MakeOrderButton("XPButton1032", TradeDirection::kBuy)),
      sell_(MakeOrderButton("XPButton1033", TradeDirection::kSell)) {
  setObjectName("Panel1012");
  FillModes();
  EnableAsMaxVolumeQuery(*query_, ticket_);
  auto_offset_->hide();
  connect(auto_offset_, &QCheckBox::toggled, modes_, &QWidget::setDisabled);

  QBoxLayout* inputs = Column({
      Row({Grow(fields_->contract()),
           Sized(fields_->MakeHedgeBox("ComboBoxHedge2"), kEntryHedgeWidth)}),
      Row({Grow(modes_), auto_offset_, query_}),
      fields_->volume(),
      Row({Sized(fields_->MakePriceTypeBox("ComboBox1005", "XPListBox1012"), kEntryPriceTypeWidth),
           Grow(fields_->price())}),
      message_,
      Row({MakeButton("XPButton1002", u"复  位", &ticket, &EntryTicket::Reset),
           MakeButton("XPButton128", u"条件单", this, &SimpleEntry::ConditionOrderWanted)}),
  });
  SetContent(this, Row({Grow(inputs), Column({buy_, sell_})}), kPanelMargin);
  fields_->PutInTabOrder();

  connect(&ticket, &EntryTicket::Changed, this, &SimpleEntry::Show);
  Show();
}

PriceButton* SimpleEntry::MakeOrderButton(const char* name, TradeDirection direction) {
  auto* button = new PriceButton(name, TradeDirectionName(direction), EntryInkOf(direction));
  button->setFixedSize(kSimpleButtonSize);
  button->setFont(BoldPanelFont(kSimpleButtonFontHeight));
  button->SetBandFont(Font(u"system", kPanelNumberHeight));
  button->OnPress(
      ticket_.session(), [this] { return ticket_.PressTarget(); },
      [this, button, direction](const LotCounts&) {
        const QString why = ticket_.HoldBackInMode(direction);
        why.isEmpty() ? PlaceOrder(direction) : TellHeldBack(*button, why);
      });
  return button;
}

void SimpleEntry::FillModes() {
  for (const EntryModeLook& look : kEntryModeLooks) {
    if (modes_->count() == kPlainModeCount && GrapPriceMode() != PriceGrab::kSingleClick) break;
    modes_->addItem(look.caption);
  }
  connect(&ticket_, &EntryTicket::Cleared, this, [this] {
    const int row = CodeOf(EntryMode::kCloseToday);
    modes_->setItemText(row, kShowCloseYesterday.IsOn() ? "2.平仓" : kEntryModeLooks[row].caption);
  });
  modes_->setFont(BoldPanelFont(kModeFontHeight));
  connect(modes_, &TXPComboBox::OnChange, this,
          [this] { ticket_.SetMode(static_cast<EntryMode>(modes_->currentIndex())); });
  connect(modes_, &TXPComboBox::OnDrawItem, this,
          [this](Canvas& canvas, int index, const Rect& row, ItemState state) {
            const Color ink = state.selected ? Color::kHighlightText : kEntryModeLooks[index].ink;
            canvas.Text(row, modes_->itemText(index), ink, kTextVCenter);
          });
}

void SimpleEntry::Show() {
  const EntryMode mode = ticket_.mode();
  modes_->setCurrentIndex(CodeOf(mode));
  SetBackground(*this, kEntryModeLooks[CodeOf(mode)].ground);
  query_->setVisible(mode != EntryMode::kCloseToday && mode != EntryMode::kClose);
  message_->setText(ticket_.message().text);
  SetTextColor(*message_, ticket_.message().is_warning ? Color::kRed : Color::kBlue);
  buy_->setEnabled(ticket_.Offers(TradeDirection::kBuy));
  sell_->setEnabled(ticket_.Offers(TradeDirection::kSell));
  ShowPrices();
}

void SimpleEntry::ShowPrices() {
  buy_->SetBand(ticket_.ButtonPrice(TradeDirection::kBuy));
  sell_->SetBand(ticket_.ButtonPrice(TradeDirection::kSell));
}

void SimpleEntry::PlaceOrder(TradeDirection direction) {
  if (auto_offset_->isChecked()) return ticket_.PlaceAutoOffsetOrder(direction);
  ticket_.PlaceOrderInMode(direction);
}

void SimpleEntry::ClickOrderButtonForMode() {
  const std::optional<TradeDirection> only = ticket_.OnlyButtonOffered();
  if (only && !ticket_.IsClassic()) PlaceOrder(*only);
}

void SimpleEntry::mousePressEvent(QMouseEvent*) { MoveKeyboard(*fields_->contract()); }

bool SimpleEntry::TakeKey(const QWidget& focus, const QKeyEvent& event) {
  if (IsHeldMove(event)) return true;
  const VirtualKey key = PlainKeyOf(event);
  switch (key) {
    case VirtualKey::kReturn:
      return MoveOn(focus);
    case VirtualKey::kDown:
      if (!MoveOn(focus)) MakeFocusMove(focus, {{buy_, sell_}});
      return true;
    case VirtualKey::kUp:
      MoveUp(focus);
      return true;
    case VirtualKey::kLeft:
    case VirtualKey::kRight:
      return !qobject_cast<StepInput*>(focus.parent());
    default:
      return DigitOfKey(key) && TakeDigit(focus, *DigitOfKey(key));
  }
}

bool SimpleEntry::MoveOn(const QWidget& focus) const {
  QWidget* volume = &fields_->volume()->edit();
  QWidget* price = &fields_->price()->edit();
  return MakeFocusMove(focus, {{fields_->contract(), modes_},
                               {modes_, volume},
                               {volume, fields_->price_type()},
                               {fields_->price_type(), price->isEnabled() ? price : buy_},
                               {price, buy_}});
}

void SimpleEntry::MoveUp(const QWidget& focus) const {
  QWidget* volume = &fields_->volume()->edit();
  MakeFocusMove(focus, {{modes_, fields_->contract()},
                        {volume, modes_},
                        {fields_->price_type(), volume},
                        {&fields_->price()->edit(), fields_->price_type()},
                        {buy_, fields_->PriceField()},
                        {sell_, buy_}});
}

bool SimpleEntry::TakeDigit(const QWidget& focus, int digit) {
  if (&focus == modes_ && digit >= 1 && digit <= kPlainModeCount) {
    ticket_.EnterMode(static_cast<EntryMode>(digit - 1));
    return true;
  }
  return (digit == kBuyDigit && MakeFocusMove(focus, {{sell_, buy_}})) ||
         (digit == kSellDigit && MakeFocusMove(focus, {{buy_, sell_}})) ||
         fields_->TakePriceTypeDigit(focus, digit);
}

}  // namespace vexa
