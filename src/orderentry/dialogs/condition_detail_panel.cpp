/*
 * Runs the fields for the terms of a conditional order: price, volume, validity, time-out and
 * stops. SetTerms fills them and ReadTerms collects them again. The price field holds either a
 * number or the name of a price kind, and HoldsNumber decides which; the arrow keys, the pop-up
 * list, the repair on leaving the field and the change between local and server orders all depend
 * on that. Each price change also decides whether the time-out row shows.
 */
#include "orderentry/dialogs/condition_detail_panel.h"

#include <QKeyEvent>

#include "orderentry/inputs/price_kind_list.h"
#include "orderentry/popups/volume_select_layer.h"
#include "ui/controls/edits/field_keyboard.h"
#include "ui/controls/edits/number_spin.h"
#include "ui/layout/dialog.h"

namespace vexa {
namespace {

constexpr int kMostConditionVolume = 9999;
constexpr int kLongestConditionTimeOut = 32'767;
constexpr int kConditionFieldWidth = 88;
constexpr int kConditionFieldGap = 10;
constexpr TVolumeSelectLayer::Volumes kConditionVolumes = {1, 2, 3, 4, 5, 10, 15, 20, 50};

// These are the kinds offered for local orders, and also names that MendPrice accepts as they
// stand.
constexpr PriceKind kLocalConditionKinds[] = {PriceKind::kOpposite, PriceKind::kOppositePlusOne,
                                              PriceKind::kOppositePlusTwo, PriceKind::kQueue,
                                              PriceKind::kMarket};
constexpr PriceKind kServerConditionKinds[] = {PriceKind::kMarket};

bool BeginsWithKind(const QString& text, PriceKind kind) {
  return text.startsWith(GetPriceTypeName(kind));
}

// The rows below stay where they are while it is hidden.
QWidget* KeepingItsPlace(QWidget* row) {
  QSizePolicy policy = row->sizePolicy();
  policy.setRetainSizeWhenHidden(true);
  row->setSizePolicy(policy);
  return row;
}

}  // namespace

QLabel* MakeConditionCaption(QStringView text) {
  return Sized(MakeLabel(text), kConditionCaptionWidth, kFieldHeight);
}

ConditionDetailPanel::ConditionDetailPanel(const PriceSpin::Contract& contract, PriceKind fallback)
    : fallback_(fallback),
      price_(new PriceSpin("XPPriceEdit1", "XPUpDownP1", contract, PriceSpin::Start::kAtTheBook)),
      price_list_(new PriceKindList(*this, kLocalConditionKinds)),
      volume_(MakeNumberSpin("XPEdit3", "XPUpDown3", 1, kMostConditionVolume)),
      seconds_(MakeNumberSpin("XPEdit14", "XPUpDown14", 1, kLongestConditionTimeOut)),
      stop_loss_(
          new PriceSpin("XPPriceEdit3", "XPUpDownP3", contract, PriceSpin::Start::kAtTheBook)),
      trailing_(
          new PriceSpin("XPPriceEdit4", "XPUpDownP4", contract, PriceSpin::Start::kAtOneTick)),
      take_profit_(
          new PriceSpin("XPPriceEdit5", "XPUpDownP5", contract, PriceSpin::Start::kAtTheBook)) {
  Named("Panel3", this);
  const auto caption = MakeConditionCaption;
  const LayoutItem gap = Gap(kConditionFieldGap);
  // The empty caption keeps this row in line with the captioned ones.
  time_out_row_ = KeepingItsPlace(
      Panel(Row({caption({}), times_out_, seconds_, u"秒内未成交则撤单", reorder_})));
  stops_row_ = KeepingItsPlace(Panel(Row({caption(u"止损:"), stop_loss_, gap, caption(u"浮动:"),
                                          trailing_, gap, caption(u"止盈:"), take_profit_})));
  SetContent(this,
             Column({Row({caption(u"价格:"), price_, gap, caption(u"数量:"),
                          Sized(volume_, kConditionFieldWidth), gap, caption(u"有效:"),
                          Sized(validity_, kConditionFieldWidth)}),
                     time_out_row_, stops_row_}),
             0);
  EnableWith(times_out_, {seconds_, reorder_});
  // Connected after the rows are built, because a price change shows or hides time_out_row_.
  ConnectPrice();
  ConnectVolume();
}

// Watches the price field. While that holds a name, Up and Down step through the kinds and the key
// goes no further; while it holds a number, the key passes on to the field.
bool ConditionDetailPanel::eventFilter(QObject*, QEvent* event) {
  if (event->type() != QEvent::KeyPress || HoldsNumber()) return false;
  const int key = static_cast<QKeyEvent*>(event)->key();
  if (key != Qt::Key_Up && key != Qt::Key_Down) return false;
  price_list_->PickFrom(price_text(), key == Qt::Key_Down ? +1 : -1);
  return true;
}

void ConditionDetailPanel::ConnectPrice() {
  TXPEdit* edit = &price_->edit();
  edit->installEventFilter(this);
  connect(edit, &TXPEdit::OnClick, this, &ConditionDetailPanel::OpenPriceList);
  connect(edit, &TXPEdit::OnExit, this, &ConditionDetailPanel::MendPrice);
  connect(edit, &TXPEdit::OnChange, this, [this] {
    price_list_->hide();
    ShowTimeOutIfAllowed();
    Q_EMIT PriceOrVolumeChanged();
  });
  connect(price_list_, &PriceKindList::Picked, this, &ConditionDetailPanel::SetPriceKind);
}

void ConditionDetailPanel::ConnectVolume() {
  auto* picker = Named("PanelVolumePicker1",
                       new TVolumeSelectLayer(*this, kConditionVolumes, "XPButtonVolumePicker"));
  connect(picker, &TVolumeSelectLayer::Picked, volume_, &SpinEdit::SetValue);
  // The picker is a local pointer, so the lambdas must capture it by copy to use it after this
  // method returns.
  connect(volume_->edit(), &TXPEdit::OnClick, this, [=, this] { picker->ShowAt(*volume_); });
  // Any change of the volume closes the picker, whether it was picked or typed.
  connect(volume_, &SpinEdit::OnChange, this, [=, this] {
    picker->hide();
    Q_EMIT PriceOrVolumeChanged();
  });
}

// Index 1 of the validity list means today only. A time-out of 0 means none: the box is cleared,
// yet the seconds get the usual value so that a sensible number is there once the box is ticked.
void ConditionDetailPanel::SetTerms(const ConditionTerms& terms) {
  price_->edit().setText(terms.price_text);
  volume_->SetValue(terms.volume);
  validity_->setCurrentIndex(terms.for_today ? 1 : 0);
  times_out_->setChecked(terms.time_out > 0);
  seconds_->SetValue(terms.time_out > 0 ? terms.time_out : kUsualTimeOut);
  reorder_->setChecked(terms.reorder);
  stop_loss_->SetPrice(terms.stop_loss);
  trailing_->SetPrice(terms.trailing_distance);
  take_profit_->SetPrice(terms.take_profit);
}

// Writes only the terms that this panel edits and leaves the rest of the structure alone. Rows
// that are hidden are read like the others.
void ConditionDetailPanel::ReadTerms(ConditionTerms& terms) const {
  terms.price_text = price_text();
  terms.volume = LimitedNumber(*volume_);
  terms.for_today = validity_->currentIndex() == 1;
  terms.time_out = times_out_->isChecked() ? LimitedNumber(*seconds_) : 0;
  terms.reorder = reorder_->isChecked();
  terms.stop_loss = stop_loss_->Price();
  terms.trailing_distance = trailing_->Price();
  terms.take_profit = take_profit_->Price();
}

// A turn from local to server keeps the price name in local_price_ and shows the market kind; the
// turn back restores the kept name, or the market kind if there is none. A typed number survives
// both turns. Calls that do not change the side leave the price alone but still update the rows.
void ConditionDetailPanel::SetOrderKind(bool for_server, bool opens) {
  const bool turns = std::exchange(for_server_, for_server) != for_server;
  // The two arrays differ in length, so one is made a span to give both branches a common type.
  price_list_->SetKinds(for_server ? std::span<const PriceKind>(kServerConditionKinds)
                                   : kLocalConditionKinds);
  if (turns && !HoldsNumber()) {
    // Has to be read before the field is overwritten below.
    if (for_server) local_price_ = price_text();
    const QString market = GetPriceTypeName(PriceKind::kMarket);
    WriteInField(price_->edit(), for_server || local_price_.isEmpty() ? market : local_price_);
  }
  ShowTimeOutIfAllowed();
  // Stops are offered only for local orders that open a position.
  stops_row_->setVisible(opens && !for_server);
}

// The seconds field is not among these.
std::vector<QWidget*> ConditionDetailPanel::TypedFields() const {
  return {&price_->edit(), volume_->edit(), &stop_loss_->edit(), &trailing_->edit(),
          &take_profit_->edit()};
}

// A field that is not in the table leaves the focus where it is.
void ConditionDetailPanel::Focus(ConditionField field) {
  const std::pair<ConditionField, PriceSpin*> spins[] = {
      {ConditionField::kPrice, price_},
      {ConditionField::kStopLoss, stop_loss_},
      {ConditionField::kTrailing, trailing_},
      {ConditionField::kTakeProfit, take_profit_}};
  for (const auto& [its_field, spin] : spins) {
    if (its_field == field) spin->FocusForChange();
  }
}

void ConditionDetailPanel::ForgetPrices() {
  SetPriceKind(for_server_ ? PriceKind::kMarket : fallback_);
  // Replaces the kept name as well; otherwise a later turn from server to local would bring the
  // old price back.
  local_price_ = GetPriceTypeName(fallback_);
  for (PriceSpin* stop : {stop_loss_, trailing_, take_profit_}) stop->SetPrice(0);
}

// Compares only the beginning, so a longer text that starts with either name also passes.
bool ConditionDetailPanel::PriceAllowsTimeOut(const QString& text) {
  return BeginsWithKind(text, PriceKind::kOpposite) || BeginsWithKind(text, PriceKind::kQueue);
}

// Text that IsBrokenNumber recognises counts as a number although it yields no price, so MendPrice
// does not overwrite it with a name.
bool ConditionDetailPanel::HoldsNumber() const {
  return price_->Price() != 0 || IsBrokenNumber(price_text());
}

void ConditionDetailPanel::SetPriceKind(PriceKind kind) {
  WriteInField(price_->edit(), GetPriceTypeName(kind));
}

// A name is replaced as a whole.
void ConditionDetailPanel::OpenPriceList() {
  if (!HoldsNumber()) price_->edit().selectAll();
  price_list_->ShowUnder(*price_,
                         HoldsNumber() ? PriceKind::kTyped : ParsePriceTypeName(price_text()));
}

// Runs when the price field is left. Numbers and exact names of local kinds stay, and so do the
// two limit prices, although the list does not offer them. Anything else, such as a name cut short
// or an empty field, becomes the fallback kind.
void ConditionDetailPanel::MendPrice() {
  const auto is_named = [text = price_text()](PriceKind kind) {
    return text == GetPriceTypeName(kind);
  };
  if (HoldsNumber() || std::ranges::any_of(kLocalConditionKinds, is_named)) return;
  if (!is_named(PriceKind::kLimitUp) && !is_named(PriceKind::kLimitDown)) SetPriceKind(fallback_);
}

void ConditionDetailPanel::ShowTimeOutIfAllowed() {
  // Server orders never show the row, whatever the price text says.
  time_out_row_->setVisible(!for_server_ && PriceAllowsTimeOut(price_text()));
}

}  // namespace vexa
