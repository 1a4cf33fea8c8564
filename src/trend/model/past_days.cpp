/*
 * Keeps the wanted past days of one instrument, reading them from files and requesting those that
 * are missing. Want sets the dates, ReadMissing loads what it can, and AskForNext sends one
 * request, whose answer comes to OnArrived and leads to the next. In a market with a night session
 * a file's name may mean either of two days, so Read compares the file's last minute with the day
 * bars. Until these can be used, reading waits and an early answer is put aside.
 */
#include "trend/model/past_days.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "core/no_value.h"
#include "marketdata/history/files/kline_files.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/market_table.h"

namespace vexa {
namespace {

// Two days are hardly ever this much alike, and a day bar is hardly ever corrected by as much.
constexpr double kMisfitOfUnknownDay = 0.1;

// The floor of 1 keeps two zeros from dividing by zero. For 100 and 98 the result is 0.02.
double RelativeDifference(double a, double b) {
  return std::abs(a - b) / std::max({std::abs(a), std::abs(b), 1.0});
}

}  // namespace

void PastDays::Want(STKPTR stock, std::vector<DateTimeFields> trading_dates) {
  const TMarketData* market = FindMarketByIndex(stock.market);
  const bool ambiguous = market && market->HasNightSession() && !trading_dates.empty();
  // Bars already held for the same instrument stay, together with the knowledge that they have
  // come.
  if (!ambiguous || !day_bars_ || !day_bars_->stock().SameInstrument(stock)) {
    day_bars_ = ambiguous ? HeldAgent(stock, {AgentKind::kDays, 1}, window_) : HeldAgent();
    day_bars_came_ = false;
    early_answer_.reset();
  }
  // KeyOf builds its keys from stock_, so this must come before the comparisons below. Days of
  // another instrument then match no wanted key and drop out.
  stock_ = stock;
  wanted_ = std::move(trading_dates);
  // Days that the server lacked before may be asked for again after each Want.
  lacking_.clear();
  const auto is_wanted = [this](const DayKey& key) {
    return std::ranges::any_of(wanted_, [&](const auto& date) { return KeyOf(date) == key; });
  };
  std::erase_if(read_, [&](const auto& entry) { return !is_wanted(entry.first); });
  // An awaited day that is no longer wanted would otherwise hold up the next request.
  if (awaited_ && !is_wanted(*awaited_)) awaited_.reset();
  ReadMissing();
  AskForNext();
}

// The pointer leads into read_ and is good until the day is dropped there, be it by Want, by
// Forget or by new day bars.
const PastDay* PastDays::Find(const DateTimeFields& trading_date) const {
  const auto found = read_.find(KeyOf(trading_date));
  return found == read_.end() ? nullptr : &found->second;
}

bool PastDays::OnArrived(STKPTR stock, PackedDateTime name) {
  if (!stock.SameInstrument(stock_)) return false;
  // OnHistoryChanged takes this answer up again once the day bars are there.
  if (!CanTellDaysApart()) {
    early_answer_ = name;
    return false;
  }
  const size_t count = read_.size();
  ReadMissing();
  const auto asked = std::ranges::find_if(
      wanted_, [this](const DateTimeFields& date) { return awaited_ == KeyOf(date); });
  // An answer under another name than the awaited one settles nothing, unless the awaited day has
  // been read meanwhile. It still counts as a change if the files yielded some other wanted day.
  if (asked == wanted_.end() || (!Find(*asked) && NameOf(*asked, naming_) != name.Date())) {
    return read_.size() != count;
  }
  if (!Find(*asked)) {
    // The answer bears the right name, yet the day could not be read. If there is a file under
    // that name, Read has found it to be another day's, so the server names by trading date, and
    // the same day is asked for again under its other name. Without a file, the server lacks the
    // day. The naming changes at most once and does not go back.
    const bool is_another =
        naming_ == Naming::kByEvening && day_bars_ &&
        LoadHisTrend(stock_, DateTimeFields::FromPacked(name), RequestId::kNone);
    is_another ? void(naming_ = Naming::kByTradingDate) : void(lacking_.insert(KeyOf(*asked)));
  }
  AskAgain();
  return true;
}

bool PastDays::OnHistoryChanged(const HistoryChanged& change) {
  if (!day_bars_ || change.agent != day_bars_.id() || change.live) return false;
  day_bars_came_ = true;
  // Days matched against the former bars may have been taken for the wrong ones, so they are read
  // anew.
  read_.clear();
  ReadMissing();
  // The early answer is cleared before it is handled, and day_bars_came_ is already set, so
  // OnArrived does not put it aside a second time.
  if (const auto name = std::exchange(early_answer_, std::nullopt)) OnArrived(stock_, *name);
  AskForNext();
  return true;
}

void PastDays::AskAgain() {
  awaited_.reset();
  AskForNext();
}

void PastDays::Forget() {
  read_.clear();
  awaited_.reset();
}

PastDays::DayKey PastDays::KeyOf(const DateTimeFields& trading_date) const {
  const IDS* name = GetNameRecord(stock_);
  return {GetMarketCode(stock_.market), name ? Gbk(name->code.view()) : Gbk(), trading_date};
}

PackedDateTime PastDays::NameOf(const DateTimeFields& trading_date, Naming naming) const {
  const TMarketData* market = FindMarketByIndex(stock_.market);
  const bool by_evening = market && naming == Naming::kByEvening;
  return (by_evening ? market->FromTradingDate(trading_date) : trading_date).ToPacked().Date();
}

bool PastDays::CanTellDaysApart() const {
  // Two days are compared, so two bars are the least that can help. Once the bars have been
  // delivered, or when nobody can be asked for them, whatever is there has to do.
  return !day_bars_ || day_bars_came_ || !HasHistoryRequester() ||
         day_bars_->GetBuffer<KLineBar>().size() >= 2;
}

void PastDays::ReadMissing() {
  if (!CanTellDaysApart()) return;
  for (const DateTimeFields& date : wanted_) {
    // The other name is tried only with day bars at hand, since without them Read accepts a file
    // unchecked.
    if (Find(date) || Read(date, naming_) || !day_bars_) continue;
    Read(date, naming_ == Naming::kByEvening ? Naming::kByTradingDate : Naming::kByEvening);
  }
}

bool PastDays::Read(const DateTimeFields& trading_date, Naming naming) {
  const auto name = DateTimeFields::FromPacked(NameOf(trading_date, naming));
  const auto stored = LoadHisTrend(stock_, name, RequestId::kNone);
  if (!stored) return false;
  if (day_bars_) {
    // The rival is the other day that this name could mean. With trading dates 11, 12 and 13 in a
    // row, 12 is wanted: the evening name 11 has the rival 11, and the trading date name 12 has
    // the rival 13. A tie goes to the wanted day.
    const DateTimeFields after = GetMarket(stock_.market)->ToTradingDate(name);
    const DateTimeFields& rival = after == trading_date ? name : after;
    const HisTrendRecord& last = stored->minutes.back();
    if (MisfitOf(trading_date.ToPacked(), last) > MisfitOf(rival.ToPacked(), last)) return false;
  }
  const TrendDayFigures& before = stored->header.day;
  PastDay day{FirstGiven({ValueOrZero(stored->reference_price), ValueOrZero(before.prev_close),
                          ValueOrZero(before.prev_settlement)})};
  day.minutes.reserve(stored->minutes.size());
  for (const HisTrendRecord& minute : stored->minutes)
    day.minutes.push_back(minute.ToTrendRecord());
  read_[KeyOf(trading_date)] = std::move(day);
  return true;
}

double PastDays::MisfitOf(PackedDateTime trading_date, const HisTrendRecord& last) const {
  const auto bars = day_bars_->GetBuffer<KLineBar>();
  const int index = FindKLineBarByTime(bars, trading_date.Date());
  if (index < 0) return kMisfitOfUnknownDay;
  // The bar counts in the instrument's volume unit, so it is scaled up to match the trend's
  // running total.
  const double volume = bars[index].volume * GetNameRecord(stock_)->VolumeUnit();
  // A volume of 98 against 100 and a close of 199 against 200 give 0.02 + 0.005 = 0.025, which
  // beats the 0.1 of a day without a bar.
  return RelativeDifference(volume, last.volume) +
         RelativeDifference(bars[index].close, last.price);
}

// A second request would take the place of the first while that is unsent.
void PastDays::AskForNext() {
  HistoryRequester* server = RequesterFor(asker_);
  if (awaited_ || !server) return;
  for (const DateTimeFields& date : std::views::reverse(wanted_)) {
    if (Find(date) || lacking_.contains(KeyOf(date))) continue;
    if (server->RequestDayTrend(stock_, NameOf(date, naming_), asker_)) awaited_ = KeyOf(date);
    // One request per call, even if it was refused. awaited_ is then still empty, so a later call
    // tries again.
    return;
  }
}

}  // namespace vexa
