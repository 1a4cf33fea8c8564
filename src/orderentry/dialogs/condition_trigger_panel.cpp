/*
 * Turns four radio buttons and their controls into a ConditionTrigger and back. The index of the
 * checked button is the way, so the order of ways_ must match ConditionWay. way decides which
 * price line counts: line() gives the server's for a server price and the local one for the rest.
 * Each button enables its own controls, and Focus uses that to find where the keyboard belongs.
 */
#include "orderentry/dialogs/condition_trigger_panel.h"

#include "core/settings/int_setting.h"
#include "tradesession/log/trade_time.h"
#include "ui/controls/edits/date_time_picker.h"
#include "ui/controls/edits/number_spin.h"
#include "ui/layout/dialog.h"

namespace vexa {
namespace {

constexpr IntSetting kAllowTimeConditions{ConfigFile::kTrading, "Option", "AllowConOrdTime", 1};
constexpr int kConfirmationsWidth = 38;
constexpr int kTriggerTimeWidth = 80;

// Trigger casts the chosen index to a PriceSource and SetTrigger goes the other way, so the items
// must stay in the order of that enum.
TXPComboBox* MakePriceSources(const char* name) {
  return MakeComboBox(name,
                      {PriceSourceName(PriceSource::kLast), PriceSourceName(PriceSource::kBid),
                       PriceSourceName(PriceSource::kAsk)});
}

// Index 1, "<=", is what Trigger and SetTrigger treat as falling.
TXPComboBox* MakeComparisons(const char* name) { return MakeComboBox(name, {">=", "<="}); }

}  // namespace

ConditionTriggerPanel::ConditionTriggerPanel(const PriceSpin::Contract& contract)
    : ways_{MakeRadioButton("XPRadioButton6", u"(本地)", true),
            MakeRadioButton("XPRadioButton7", u"(服务器)"),
            MakeRadioButton("XPRadioButton8", u"(本地) 时间到达"),
            MakeRadioButton("XPRadioButton9", u"(本地) 预设，手动发出")},
      local_{MakePriceSources("XPComboBox1"), MakeComparisons("XPComboBox2"),
             new PriceSpin("XPPriceEdit2", "XPUpDownP2", contract, PriceSpin::Start::kAtTheBook)},
      server_{MakePriceSources("XPComboBox5"), MakeComparisons("XPComboBox6"),
              new PriceSpin("XPPriceEdit6", "XPUpDown1", contract, PriceSpin::Start::kAtTheBook)},
      confirmations_(
          Sized(MakeNumberSpin("XPEdit2", "XPUpDown2", 1, ConditionTrigger::kMostConfirmations),
                kConfirmationsWidth)),
      time_(Named("DateTimePicker1", new TDateTimePicker(TDateTimePicker::Kind::kTime))) {
  Named("Panel4", this);
  const auto [local, server, timed, preset] = ways_;
  QWidget* in_a_row = Panel(Row({u"连续", confirmations_, u"笔"}));
  // The empty cell in the server's row keeps its comparison and price under the local ones, as
  // only the local way has a count.
  SetContent(this,
             Grid({{local, local_.source, in_a_row, local_.comparison, local_.price, Stretch()},
                   {server, server_.source, {}, server_.comparison, server_.price},
                   {Span(5, Row({timed, Sized(time_, kTriggerTimeWidth)}))},
                   {Span(5, Sized(preset, 0, kFieldHeight))}}),
             0);
  EnableWith(local, {local_.source, in_a_row, local_.comparison, local_.price});
  EnableWith(server, {server_.source, server_.comparison, server_.price});
  EnableWith(timed, {time_});
  // This stops the user from choosing the timed way. SetTrigger can still check the button, as Qt
  // lets code check a disabled one.
  timed->setEnabled(kAllowTimeConditions.IsOn());
  for (TXPRadioButton* button : ways_) {
    connect(button, &TXPRadioButton::OnClick, this, &ConditionTriggerPanel::WayChanged);
    // Qt sees to this only once one of them has had the keyboard.
    if (!button->isChecked()) button->setFocusPolicy(Qt::ClickFocus);
  }
  confirmations_->SetValue(ConditionTrigger::kUsualConfirmations);
  time_->setDisplayFormat("HH:mm:ss");
  SetTime(TradeTimeNow());
}

// With the third button checked the distance from the start is 2, and that is the way's code.
// ButtonOf is the reverse.
ConditionWay ConditionTriggerPanel::way() const {
  return static_cast<ConditionWay>(std::ranges::find_if(ways_, &QAbstractButton::isChecked) -
                                   ways_.begin());
}

// Every field is filled, whatever the way, so a reader must look at the way first. For a timed or
// preset order the source, comparison and price are those of the disabled local line. The picker
// has no date, so 14:30:00 means 14:30:00 on the current day of the trade clock, even if that has
// passed.
ConditionTrigger ConditionTriggerPanel::Trigger() const {
  const DateTimeFields today = TradeTimeNow().ToFields();
  const QTime time = time_->time();
  return {.way = way(),
          .source = static_cast<PriceSource>(line().source->currentIndex()),
          .confirmations = LimitedNumber(*confirmations_),
          .falling = line().comparison->currentIndex() == 1,
          .price = line().price->Price(),
          .time = CTime32::FromDateTime(today.year, today.month, today.day, time.hour(),
                                        time.minute(), time.second())};
}

// Only the local line is written; the server's keeps what it has. The time is taken over for a
// timed order alone, so otherwise the picker goes on showing the time at which the panel was made.
void ConditionTriggerPanel::SetTrigger(const ConditionTrigger& trigger) {
  ButtonOf(trigger.way)->setChecked(true);
  local_.source->setCurrentIndex(CodeOf(trigger.source));
  local_.comparison->setCurrentIndex(trigger.falling ? 1 : 0);
  local_.price->SetPrice(trigger.price);
  confirmations_->SetValue(trigger.confirmations);
  if (trigger.way == ConditionWay::kTime) SetTime(trigger.time);
}

void ConditionTriggerPanel::ForbidServer() {
  ButtonOf(ConditionWay::kServerPrice)->setEnabled(false);
}

void ConditionTriggerPanel::ForgetPrices() {
  // The list copies the lines, but a line is only pointers, so the real fields are cleared.
  for (const PriceLine& line : {local_, server_}) line.price->SetPrice(0);
}

// Behind the contract comes the price of the usual way. Its count is seldom changed, and must not
// get what is meant for the price.
std::vector<QWidget*> ConditionTriggerPanel::TabOrder(QWidget* contract) const {
  // Controls of the ways that are not chosen are listed too. They are disabled, and Tab passes
  // them by until their way is picked.
  const auto [local, server, timed, preset] = ways_;
  return {local,
          local_.source,
          confirmations_->edit(),
          local_.comparison,
          contract,
          &local_.price->edit(),
          server,
          server_.source,
          server_.comparison,
          &server_.price->edit(),
          timed,
          time_};
}

void ConditionTriggerPanel::Focus() {
  // The price is enabled only under its own way. For a timed order line() is the local line with
  // its price disabled, so the time gets the keyboard; a preset order has no field, so its button
  // does.
  if (line().price->isEnabled()) return line().price->FocusForChange();
  QWidget* control = way() == ConditionWay::kTime ? static_cast<QWidget*>(time_) : ButtonOf(way());
  control->setFocus(Qt::TabFocusReason);
}

// The date is dropped here, and Trigger puts the current one back.
void ConditionTriggerPanel::SetTime(CTime32 time) {
  const DateTimeFields fields = time.ToFields();
  time_->setTime(QTime(fields.hour, fields.minute, fields.second));
}

}  // namespace vexa
