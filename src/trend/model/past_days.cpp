#include "trend/model/past_days.h"

#include <algorithm>
#include <ranges>

#include "core/no_value.h"
#include "marketdata/history/files/history_files.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/market_table.h"

namespace vexa {

void PastDays::Want(STKPTR stock, std::vector<DateTimeFields> trading_dates) {
  stock_ = stock;
  wanted_ = std::move(trading_dates);
  const auto is_wanted = [this](const DayKey& key) {
    return std::ranges::any_of(wanted_, [&](const auto& date) { return KeyOf(date) == key; });
  };
  std::erase_if(read_, [&](const auto& entry) { return !is_wanted(entry.first); });
  if (awaited_ && !is_wanted(*awaited_)) awaited_.reset();
  for (const DateTimeFields& date : wanted_) {
    if (!Find(date) && awaited_ != KeyOf(date)) Read(date);
  }
  AskForNext();
}

const PastDay* PastDays::Find(const DateTimeFields& trading_date) const {
  const auto found = read_.find(KeyOf(trading_date));
  return found == read_.end() ? nullptr : &found->second;
}

bool PastDays::OnArrived(STKPTR stock, PackedDateTime evening) {
  if (!stock.SameInstrument(stock_)) return false;
  const auto date = std::ranges::find(
      wanted_, evening.Date(), [this](const auto& wanted) { return EveningOf(wanted).ToPacked(); });
  if (date == wanted_.end()) return false;
  if (!Read(*date)) lacking_.insert(KeyOf(*date));
  if (awaited_ == KeyOf(*date)) AskAgain();
  return true;
}

void PastDays::AskAgain() {
  awaited_.reset();
  AskForNext();
}

void PastDays::Forget() {
  read_.clear();
  lacking_.clear();
  awaited_.reset();
}

PastDays::DayKey PastDays::KeyOf(const DateTimeFields& trading_date) const {
  const IDS* name = GetNameRecord(stock_);
  return {GetMarketCode(stock_.market), name ? Gbk(name->code.view()) : Gbk(), trading_date};
}

DateTimeFields PastDays::EveningOf(const DateTimeFields& trading_date) const {
  const TMarketData* market = FindMarketByIndex(stock_.market);
  return market ? market->FromTradingDate(trading_date) : trading_date;
}

bool PastDays::Read(const DateTimeFields& trading_date) {
  const auto stored = LoadHisTrend(stock_, EveningOf(trading_date), RequestId::kNone);
  if (!stored) return false;
  const TrendDayFigures& before = stored->header.day;
  PastDay day{FirstGiven({ValueOrZero(stored->reference_price), ValueOrZero(before.prev_close),
                          ValueOrZero(before.prev_settlement)})};
  day.minutes.reserve(stored->minutes.size());
  for (const HisTrendRecord& minute : stored->minutes)
    day.minutes.push_back(minute.ToTrendRecord());
  read_[KeyOf(trading_date)] = std::move(day);
  return true;
}

// A second request would take the place of the first while that is unsent.
void PastDays::AskForNext() {
  HistoryRequester* server = RequesterFor(asker_);
  if (awaited_ || !server) return;
  for (const DateTimeFields& date : std::views::reverse(wanted_)) {
    if (Find(date) || lacking_.contains(KeyOf(date))) continue;
    if (server->RequestDayTrend(stock_, EveningOf(date).ToPacked(), asker_)) awaited_ = KeyOf(date);
    return;
  }
}

}  // namespace vexa
