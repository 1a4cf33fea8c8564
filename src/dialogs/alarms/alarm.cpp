/*
 * Keeps the user's alarms in one AlarmSettings and tests them against incoming quotes. CheckQuote
 * marks the alarms that a quote sets off, and Announce then queues their sounds and emits the
 * signals. Changes to the list pass through PlaceAlarm, which puts an alarm in the list or among
 * the waiting ones, and end in ReportChange. Loading and saving exchange the whole settings with
 * the alarm file.
 */
#include "dialogs/alarms/alarm.h"

#include "core/no_value.h"
#include "core/process_values.h"
#include "core/saving.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/trading_day.h"
#include "platform/os/files/file.h"
#include "platform/os/messages.h"

namespace vexa {
namespace {

Path AlarmFile() { return UserFolder() + "ALARM.SET"; }

// Decides whether the fifth limit is tested against open interest or against the amount. The first
// test is a range, so it depends on the order of StockKind: a kind inserted between the two
// futures bounds would count too.
bool HasOpenInterest(StockKind kind) {
  return (kind >= StockKind::kFuture && kind <= StockKind::kForeignFuture) ||
         kind == StockKind::kCurrency || kind == StockKind::kSpotContract;
}

// Outside its hours an instrument's quote still has the last price of the day, and is sent anew
// with each subscription. The last trade may come with the close.
bool BringsNewPrices(const IDS& record) {
  const TMarketData& market = *GetMarket(record.market);
  const StockTypeInfo& type = market.GetTypeInfo(record);
  const uint16_t minute = market.clock_minute();
  // The minute before is accepted as well: if minute 900 is no longer a trading minute but 899
  // was, a quote at 900 is still tested.
  return !AwaitsNextDay(market) && (type.IsTradingAt(minute) || type.IsTradingAt(minute - 1));
}

// At the limits' own precision, so that a price of 3500.1 reaches the limit 3500.1.
AlarmLimits FiguresOf(const QuoteRecord& quote, const IDS& record) {
  const float price = record.ToPrice(quote.last);
  const bool by_interest = HasOpenInterest(GetMarket(record.market)->GetTypeInfo(record).kind);
  const auto lots = [&](double volume) { return static_cast<float>(volume / record.VolumeUnit()); };
  // In the order of AlarmCondition. The price stands twice, for the upper and the lower limit.
  // Volumes become lots: 1200 with a unit of 100 is compared as 12.
  return {price, price, lots(quote.last_volume), lots(quote.volume),
          static_cast<float>(by_interest ? quote.open_interest : quote.amount)};
}

// No comparison holds against a limit that is not set.
uint32_t ReachedConditions(const AlarmLimits& figures, const AlarmLimits& limits) {
  uint32_t bits = 0;
  for (const AlarmConditionInfo& info : kAlarmConditions) {
    const float figure = figures[info.condition];
    const float limit = limits[info.condition];
    // Reaching a limit exactly is enough, and several can be reached at once: a price of 10 with
    // an upper limit of 10 and a lower limit of 12 gives 0x01 | 0x02 = 0x03.
    if (info.condition == kLowerPrice ? figure <= limit : figure >= limit) bits |= info.bit;
  }
  return bits;
}

}  // namespace

TAlarm::TAlarm(AlarmSounds::Player player) : sounds_(std::move(player)) { LoadAlarms(); }

void TAlarm::set_sound_on(bool on) {
  settings_.sound_on = on;
  // The list is the same as before, so the frame need not refresh its subscriptions.
  Q_EMIT Changed();
}

// The test for a full list comes first, because PlaceAlarm would keep a surplus alarm among the
// waiting ones. An alarm whose instrument is not found does go there, although the result is
// false.
bool TAlarm::AddAlarm(const AlarmData& alarm) { return !IsFull() && Append(alarm); }

// The index must be within the list. The copy in `edited` stays as it was while the caller changes
// the returned one.
AlarmData TAlarm::TakeForEdit(size_t index) {
  settings_.edited = alarms()[index];
  settings_.alarms.erase(settings_.alarms.begin() + index);
  ReportChange();
  return *settings_.edited;
}

bool TAlarm::PutBack(const AlarmData& edited) {
  // Emptied before Append reports the change, so that a save made in answer to it does not write
  // the alarm twice.
  settings_.edited.reset();
  return Append(edited);
}

bool TAlarm::DeleteAlarm(size_t index) {
  if (index >= alarms().size()) return false;
  settings_.alarms.erase(settings_.alarms.begin() + index);
  // The freed place may go to an alarm that had found the list full.
  PlaceWaitingAlarms();
  ReportChange();
  return true;
}

void TAlarm::Clear() {
  settings_.alarms.clear();
  // The waiting alarms go too, or they would come back with the next FindStocksAgain. One that is
  // being edited stays.
  settings_.waiting.clear();
  ReportChange();
}

void TAlarm::RearmAll() {
  for (AlarmData& alarm : settings_.alarms) alarm.Rearm();
  for (AlarmData& alarm : settings_.waiting) alarm.Rearm();
  ReportChange();
}

void TAlarm::CheckQuote(STKPTR stock, const QuoteRecord& quote) {
  if (ValueOrZero(quote.last) == 0) return;
  std::vector<const AlarmData*> hits;
  for (AlarmData& alarm : settings_.alarms) {
    if (!alarm.IsArmed() || !alarm.stock.SameInstrument(stock)) continue;
    const IDS* record = GetNameRecord(stock);
    // Leaving the whole loop is right here, since the answer depends on the instrument and would
    // be the same for the alarms that follow.
    if (!record || !BringsNewPrices(*record)) return;
    // The result is 0 when no limit is reached, and the alarm then simply stays armed.
    alarm.fired = ReachedConditions(FiguresOf(quote, *record), alarm.limits);
    if (alarm.IsArmed()) continue;
    alarm.fired_at = ChinaNow();
    alarm.last_when_fired = quote.last;
    hits.push_back(&alarm);
  }
  if (!hits.empty()) Announce(hits);
}

void TAlarm::FindStocksAgain() {
  // The list is emptied first and refilled in its old order, ahead of the waiting alarms, so that
  // these take only the places left over. Fired states are kept.
  for (const AlarmData& alarm : std::exchange(settings_.alarms, {})) PlaceAlarm(settings_, alarm);
  PlaceWaitingAlarms();
  ReportChange();
}

bool TAlarm::Append(const AlarmData& alarm) {
  const size_t count = alarms().size();
  PlaceAlarm(settings_, alarm);
  ReportChange();
  // No growth means that the alarm went to the waiting ones.
  return alarms().size() > count;
}

void TAlarm::PlaceWaitingAlarms() {
  for (const AlarmData& alarm : std::exchange(settings_.waiting, {})) PlaceAlarm(settings_, alarm);
}

void TAlarm::LoadAlarms() {
  // Drops the alarms but keeps both options, which remain in force if no file can be read.
  settings_ = {settings_.sound_on, settings_.popup_on};
  const Bytes file = ReadWholeFile(AlarmFile()).value_or(Bytes());
  if (auto decoded = DecodeAlarms(file)) {
    settings_ = std::move(*decoded);
  } else if (!file.empty()) {
    // Only a file with content that cannot be decoded is set aside; an absent or empty one is just
    // an empty list.
    SetAside(AlarmFile());
  }
  ReportChange();
}

bool TAlarm::SaveAlarms() const {
  const Bytes file = EncodeAlarms(settings_);
  // An absent file counts as the default settings, so none is written until something differs from
  // them, and an unchanged one is not written again.
  return ReadWholeFile(AlarmFile()).value_or(EncodeAlarms({})) == file ||
         SaveFile(AlarmFile(), file);
}

void TAlarm::Announce(const std::vector<const AlarmData*>& hits) {
  std::vector<Path> sounds;
  bool wants_default = false;
  for (const AlarmData* alarm : hits) {
    if (!sound_on()) break;
    if (PathExists(alarm->sound.view())) {
      sounds.emplace_back(alarm->sound.view());
    } else {
      // Noted once for all the hits: one alarm with its own sound and two without queue that
      // sound, the beep and a single default sound.
      wants_default = true;
    }
  }
  sounds.emplace_back(kAlarmBeep);  // Even with the sound off.
  if (wants_default) sounds.emplace_back(kDefaultAlarmSound);
  sounds_.Queue(sounds);
  // The hits point into the list, so they must not be used from here on: a handler of the signal
  // may change the list.
  ReportChange();
  Q_EMIT Fired();
}

void TAlarm::ReportChange() {
  Post(FrameHandle(), Msg::kRefreshSubscriptions);
  Q_EMIT Changed();
}

}  // namespace vexa
