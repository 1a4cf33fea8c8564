#include "tradewindow/entry/entry_fields.h"

#include <QApplication>

#include "core/settings/int_setting.h"
#include "orderentry/inputs/contract_box.h"
#include "orderentry/inputs/price_button.h"
#include "orderentry/inputs/price_kind_list.h"
#include "orderentry/inputs/volume_input.h"
#include "orderentry/panel_look.h"
#include "orderentry/popups/volume_select_layer.h"
#include "orderentry/rules/press_plan.h"
#include "platform/os/format.h"
#include "tradesession/book/trade_texts.h"
#include "tradewindow/lists/table/list_view.h"
#include "ui/controls/edits/field_keyboard.h"
#include "ui/controls/edits/grey_field.h"
#include "ui/layout/make.h"
#include "ui/window/keyboard.h"
#include "ui/window/press_note.h"

namespace vexa {
namespace {

constexpr IntSetting kOnlySpeculation{ConfigFile::kUserSetting, "Trade", "OnlySpeculation", 0};
constexpr IntSetting kAllowMaxVolumeQuery{ConfigFile::kTrading, "Option", "AllowQuaryMaxVol", 1};

constexpr int kEntryFieldFontHeight = 14;
enum PriceTypeRow { kLimitRow, kMarketRow };
constexpr int kLimitDigit = 1;
constexpr int kMarketDigit = 3;

void ShowContractHint(QLineEdit& edit) {
  QPalette palette = edit.palette();
  palette.setColor(QPalette::PlaceholderText, ToQColor(Color::kGray));
  edit.setPalette(palette);
  edit.setPlaceholderText(" 请选择合约");
}

}  // namespace

EntryFields::EntryFields(EntryTicket& ticket, const EntryFieldNames& names, ChosenBy chooser,
                         QWidget& face)
    : QObject(&face),
      ticket_(ticket),
      chooser_(chooser),
      contract_(Named(names.contract, new ContractBox(ticket.session(), ShortcutRule::kFirst))),
      volume_(new VolumeInput(names.volume, names.volume_spin, kMostEntryVolume)),
      price_(new StepInput(new TXPPriceEdit, names.price, names.price_spin)) {
  for (QWidget* field :
       std::initializer_list<QWidget*>{contract_, &volume_->edit(), &price_->edit()}) {
    field->setFont(BoldPanelFont(kEntryFieldFontHeight));
  }
  volume_->edit().LeaveLetters();
  price_->edit().LeaveLetters();
  ShowContractHint(*contract_->lineEdit());
  connect(contract_, &ContractBox::Edited, this, [this] {
    const bool is_typed = contract_->hasFocus();
    ticket_.TypeCode(contract_->currentText(), is_typed ? CodeFrom::kTyping : CodeFrom::kShortcut);
  });
  connect(contract_, &ContractBox::OnExit, this, &EntryFields::LeaveCode);
  // A typed code moves on by Enter and Tab only.
  connect(contract_, &QComboBox::activated, this, [this] {
    const bool moves_on = chooser_ == ChosenBy::kUser || !ticket_.IsClassic();
    if (moves_on && contract_->contract()) MoveKeyboard(*volume_);
  });

  // Also the number that stands there already.
  const auto take_volume = [this] { ticket_.SetVolumeText(volume_->edit().text()); };
  connect(&volume_->edit(), &QLineEdit::textEdited, this, take_volume);
  connect(volume_, &StepInput::Stepped, this, take_volume);
  connect(volume_->findChild<TVolumeSelectLayer*>(), &TVolumeSelectLayer::Picked, this,
          take_volume);

  TXPEdit* price = &price_->edit();
  connect(price, &QLineEdit::textEdited, &ticket, &EntryTicket::TypePrice);
  connect(price, &TXPEdit::OnExit, &ticket, &EntryTicket::LeavePrice);
  connect(price, &TXPEdit::OnClick, this, [price] {
    if (!ParseOrderPrice(price->text())) price->selectAll();
  });
  connect(price_, &StepInput::Stepped, this, &EntryFields::StepPrice);
  new GreyField(price_, [this] { ticket_.SetAtMarket(false); });

  connect(&ticket, &EntryTicket::Changed, this, &EntryFields::Show);
}

TXPComboBox* EntryFields::MakeHedgeBox(const char* name) {
  hedge_ = MakeComboBox(name);
  connect(&ticket_, &EntryTicket::Cleared, this,
          [this] { hedge_->setHidden(kOnlySpeculation.IsOn()); });
  connect(hedge_, &TXPComboBox::OnChange, this,
          [this] { ticket_.SetHedge(hedges_.at(hedge_->currentIndex())); });
  ShowHedges();
  return hedge_;
}

TXPComboBox* EntryFields::MakePriceTypeBox(const char* name, const char* kind_list_name) {
  price_type_ = MakeComboBox(name, {"1.限价", "3.市价"});
  connect(price_type_, &TXPComboBox::OnChange, this,
          [this] { ticket_.SetAtMarket(price_type_->currentIndex() == kMarketRow); });

  auto* kinds = new PriceKindList(*price_, kEntryPriceKinds, kind_list_name);
  connect(kinds, &PriceKindList::Picked, &ticket_, &EntryTicket::SetPriceKind);
  connect(&price_->edit(), &TXPEdit::OnClick, kinds,
          [this, kinds] { kinds->ShowUnder(*price_, ticket_.price_kind()); });
  return price_type_;
}

void EntryFields::PutInTabOrder() const {
  vexa::PutInTabOrder(
      std::array<QWidget*, 5>{hedge_, price_type_, contract_, &volume_->edit(), &price_->edit()});
}

QWidget* EntryFields::PriceField() const {
  return ticket_.at_market() ? static_cast<QWidget*>(price_type_) : &price_->edit();
}

bool EntryFields::TakePriceTypeDigit(const QWidget& focus, int digit) {
  if (&focus != price_type_) return false;
  if (digit == kLimitDigit) ticket_.SetAtMarket(false);
  return digit == kLimitDigit || digit == kMarketDigit;
}

void EntryFields::Show() {
  if (contract_->currentText() != ticket_.code_text()) contract_->ShowCode(ticket_.code_text());
  WriteInField(volume_->edit(), ticket_.volume_text());
  WriteInField(price_->edit(), ticket_.price_text());
  price_->setEnabled(!ticket_.at_market());
  if (price_type_) price_type_->setCurrentIndex(ticket_.at_market() ? kMarketRow : kLimitRow);
  if (hedge_) ShowHedges();
}

void EntryFields::ShowHedges() {
  // Not while the user has the list open, unless he would choose from the wrong one.
  const std::vector<HedgeFlag> offered = ticket_.OfferedHedges();
  if (std::exchange(hedges_, offered) != offered) {
    hedge_->clear();
    for (const HedgeFlag hedge : offered) hedge_->addItem(HedgeFlagName(hedge));
  }
  hedge_->setCurrentText(HedgeFlagName(ticket_.hedge()));
}

// A click on a list chooses a contract itself.
void EntryFields::LeaveCode() {
  if (!qobject_cast<TradeListView*>(QApplication::focusWidget())) ticket_.ApplyCode(chooser_);
}

// The focus goes first, since leaving the contract may reset the price.
void EntryFields::StepPrice(SpinDirection way) {
  price_->setFocus();
  ticket_.StepPrice(way);
}

void PlaceOnPress(OrderButton& button, EntryTicket& ticket, const EntryOrder& order,
                  std::function<bool()> place) {
  button.OnPress(
      ticket.session(), [&ticket] { return ticket.PressTarget(); },
      [&button, &ticket, &order, place = std::move(place)](const LotCounts&) {
        const QString why = ticket.HoldBack(order.direction, order.offset);
        if (!why.isEmpty()) return TellHeldBack(button, why);
        const int kept = ticket.LotsKeptFrom(order.direction, order.offset);
        if (place() && kept > 0) TellHeldBack(button, Format(kLotsAreKeptText, kept));
      });
}

void EnableAsMaxVolumeQuery(QWidget& button, const EntryTicket& ticket) {
  QObject::connect(&ticket, &EntryTicket::Cleared, &button,
                   [&button] { button.setEnabled(kAllowMaxVolumeQuery.IsOn()); });
}

}  // namespace vexa
