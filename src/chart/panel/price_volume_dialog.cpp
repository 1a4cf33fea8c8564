/*
 * Asks which trades a price and volume distribution counts: the least lots, and all times, the
 * latest minutes or a span between two times. The range holds minutes in the exchange's time,
 * while the pickers show them moved by zone_shift_. Fill converts one way and Entered the other.
 * Commit checks the entry against the trading hours before it writes to range_, which is the
 * parameter that Ask returns.
 */
#include "chart/panel/price_volume_dialog.h"

#include "marketdata/calendar/display_zone.h"
#include "platform/gui/modal.h"
#include "platform/os/prompt.h"
#include "ui/controls/edits/date_time_picker.h"
#include "ui/controls/edits/number_spin.h"
#include "views/modal_scope.h"
#include "views/records/stored_names.h"

namespace vexa {
namespace {

constexpr QSize kRangeDialogSize(319, 224);
constexpr int kUsualLatestMinutes = 30;

TDateTimePicker* MakeClockPicker(const char* name) {
  TDateTimePicker* picker = Named(name, new TDateTimePicker(TDateTimePicker::Kind::kTime));
  picker->setDisplayFormat("HH:mm");
  return picker;
}

QTime ClockTimeOf(int minute) {
  // Minutes past midnight wrap round: 1500 becomes 60, shown as 01:00. A negative one such as -60
  // gives 23:00, as addSecs wraps as well.
  return QTime(0, 0).addSecs(minute % kMinutesPerDay * kSecondsPerMinute);
}

int ClockMinuteOf(QTime time) { return time.hour() * kMinutesPerHour + time.minute(); }

// From the exchange's time to that in the zone that the user has chosen.
int MinutesToShownTime(uint8_t market) {
  // The hour shown for the exchange's midnight is the shift itself: an hour of 1 moves all times
  // by 60 minutes.
  return CReferMgr::GetInstance().ExchangeHourToDisplay(market, 0) * kMinutesPerHour;
}

}  // namespace

std::optional<PriceVolumeRange> TPriceVolumeSettingDialog::Ask(QWidget& owner, STKPTR stock,
                                                               PriceVolumeRange range) {
  const auto loaded = LoadedStock::Of(stock);
  // A stock that is not loaded gives the same empty result as a cancelled dialog.
  if (!loaded) return std::nullopt;
  const ModalScope modal;
  if (RunModal(new TPriceVolumeSettingDialog(owner, *loaded, range)) != Accepted) return {};
  return range;
}

TPriceVolumeSettingDialog::TPriceVolumeSettingDialog(QWidget& owner, const LoadedStock& stock,
                                                     PriceVolumeRange& range)
    : Dialog(&owner, "PriceVolumeSettingDialog", u"价量分布图设置"),
      range_(range),
      stock_text_(StockTextOf(stock.stock)),
      hours_(TradingHours::Of(stock)),
      zone_shift_(MinutesToShownTime(stock.stock.market)),
      start_(MakeClockPicker("StartTime")),
      end_(MakeClockPicker("EndTime")) {
  SetLayout(Column({
                Grow(Group(u" 统计范围 ", Form({
                                              {u"数量:  ≥", Row({lots_, u"手"})},
                                              {u"时间:", all_},
                                              {{}, Row({latest_, minutes_, u"分钟"})},
                                              {{}, Row({between_, start_, u"到", end_})},
                                          }))),
                OkCancelRow("OK", "CANCEL", as_default_),
            }),
            kRangeDialogSize);
  Fill();
  // Connected after Fill, so that filling in the fields does not count as a choice. From then on,
  // editing a field ticks the option it belongs to.
  connect(minutes_, &SpinEdit::OnChange, this, [this] { latest_->setChecked(true); });
  for (const auto* picker : {start_, end_}) {
    connect(picker, &TDateTimePicker::timeChanged, this, [this] { between_->setChecked(true); });
  }
}

void TPriceVolumeSettingDialog::Fill() {
  const bool latest = range_.time == PriceVolumeRange::Time::kLatest;
  const bool between = range_.time == PriceVolumeRange::Time::kBetween;
  lots_->SetValue(range_.least_lots);
  // An option that is not in use still gets usable values: 30 minutes here, and the first open and
  // last close below.
  minutes_->SetValue(latest ? range_.first : kUsualLatestMinutes);
  start_->setTime(ClockTimeOf((between ? range_.first : hours_.first_open) + zone_shift_));
  end_->setTime(ClockTimeOf((between ? range_.last : hours_.last_close) + zone_shift_));
  (latest ? latest_ : between ? between_ : all_)->setChecked(true);
}

PriceVolumeRange TPriceVolumeSettingDialog::Entered() const {
  using enum PriceVolumeRange::Time;
  const int lots = std::max(TypedNumber(*lots_), 0);
  if (all_->isChecked()) return {lots, kAll};
  if (latest_->isChecked()) return {lots, kLatest, std::max(TypedNumber(*minutes_), 0)};
  const auto exchange_minute = [this](const TDateTimePicker* picker) {
    // The added day keeps the remainder from going negative: 00:30 shown with a shift of 60 is 30
    // + 1440 - 60 = 1410, or 23:30 at the exchange.
    return (ClockMinuteOf(picker->time()) + kMinutesPerDay - zone_shift_) % kMinutesPerDay;
  };
  return {lots, kBetween, exchange_minute(start_), exchange_minute(end_)};
}

bool TPriceVolumeSettingDialog::Commit() {
  // The stock is looked up again by its text, as it may have gone while the dialog was open.
  // Rejecting then makes Ask return nothing.
  if (!FindStockByText(stock_text_)) {
    reject();
    return false;
  }
  const PriceVolumeRange entered = Entered();
  const QStringList faults = hours_.FaultsOf(entered);
  // Each fault is shown in turn, and range_ stays as it was while there are any.
  for (const QString& fault : faults) ShowWarning(fault, "提示");
  if (!faults.isEmpty()) return false;
  range_ = hours_.OnTradingDay(entered);
  // The default is saved from range_, so it has the form that OnTradingDay gave it, not the raw
  // entry.
  if (as_default_->isChecked()) range_.SaveAsDefault();
  return true;
}

}  // namespace vexa
