/*
 * Reads, merges and cuts the files of bars, with a file's modification time as the record of how
 * current it is. StampOf() turns the market's time into such a stamp and MarketTimeOfFile() turns
 * it back, which lets WrittenBeforeToday() tell old files from the day's. Whoever rewrites a file
 * must set its time afterwards, and deletes the file if either step fails. Searching and merging
 * rely on bars in ascending time.
 */
#include "marketdata/history/files/kline_files.h"

#include <algorithm>

#include "core/process_values.h"
#include "marketdata/calendar/display_zone.h"
#include "marketdata/history/kline_convert.h"
#include "marketdata/market/trading_day.h"
#include "platform/os/files/file_time.h"

namespace vexa {
namespace {

constexpr int kSpareBars = 16;
constexpr size_t kDayBarsTrimmed = 5;

// Packed times are compared as plain numbers. Searches and merges share this order, and two bars
// count as the same when neither is earlier.
bool IsEarlier(const KLineBar& a, const KLineBar& b) { return a.time.value() < b.time.value(); }

FileTime StampOf(PackedDateTime local, const TMarketData& market) {
  return FileTimeOf(CReferMgr::GetInstance().ExchangeToUtc(market.index(), local));
}

FileTime StampOfNow(const TMarketData& market) {
  // Night times are normalized before the conversion, and MarketTimeOfFile() applies ToNightTime()
  // after the way back, so the two belong together.
  return StampOf(NormalizeNightTime(market.clock(), GetFridayExMinute(market)).ToPacked(), market);
}

// A night session goes with the day that follows it. More bars on one day than it has minutes
// cannot be right, so then none is kept.
size_t BarsBeforeLastDay(const RecordFile& file, const TMarketData& market) {
  // One bar more than a day can hold is enough to notice a day that is too long.
  const auto tail = file.ReadLast<KLineBar>(kMinutesPerDay + 1);
  const int friday_end = GetFridayExMinute(market);
  const auto day_of = [&](const KLineBar& bar) {
    return LastMinuteOf(bar.time, market, friday_end).ToYmd();
  };
  const auto on_last_day = [&](const KLineBar& bar) { return day_of(bar) == day_of(tail.back()); };
  const auto cut = std::find_if_not(tail.rbegin(), tail.rend(), on_last_day) - tail.rbegin();
  // With 1000 bars, 240 of them on the last day, 760 are kept. An empty file gives 0, and
  // tail.back() is then not evaluated.
  return cut > kMinutesPerDay ? 0 : file.Count() - cut;
}

}  // namespace

int FindKLineBarByTime(std::span<const KLineBar> bars, PackedDateTime time) {
  const KLineBar wanted{.time = time};
  const auto bar = std::lower_bound(bars.begin(), bars.end(), wanted, IsEarlier);
  // The search stops at the first bar that is not earlier, which may be a later one: with bars at
  // 9:30 and 9:32, a search for 9:31 stops at 9:32 and gives -1.
  return bar == bars.end() || IsEarlier(wanted, *bar) ? -1 : static_cast<int>(bar - bars.begin());
}

std::vector<KLineBar> ReadKLineFile(const LoadedStock& stock, KLineFileType type, int capacity) {
  // A capacity of 1000 and a longest day of 240 minutes leave 1000 - 240 - 16 = 744 bars. A
  // negative result has to become 0, or it would turn into a huge unsigned count.
  const int room = capacity - stock.market.LongestTradingDay() - kSpareBars;
  return KLineFile(stock.market, stock.name.code, type).ReadLast<KLineBar>(std::max(room, 0));
}

std::optional<DayBarPair> FindDayBar(STKPTR stock, const DateTimeFields& date) {
  const auto loaded = LoadedStock::Of(stock);
  if (!loaded) return std::nullopt;
  const auto bars =
      KLineFile(loaded->market, loaded->name.code, KLineFileType::kDay).Read<KLineBar>();
  const int index = FindKLineBarByTime(bars, date.ToPacked());
  if (index < 0) return std::nullopt;
  const KLineBar& found = bars[index];
  const KLineBar made_up{.close = found.open, .settlement = found.open};
  return DayBarPair{index > 0 ? bars[index - 1] : made_up, found};
}

std::vector<KLineBar> MergeBars(std::span<const KLineBar> stored, std::span<const KLineBar> bars) {
  std::vector<KLineBar> merged;
  auto old = stored.begin();
  for (const KLineBar& bar : bars) {
    while (old != stored.end() && IsEarlier(*old, bar)) merged.push_back(*old++);
    // After the loop the stored bar is no earlier than the new one, so this drops it just when the
    // times are equal. Stored 1, 2, 3 and new 2, 4 give 1, new 2, 3, 4.
    if (old != stored.end() && !IsEarlier(bar, *old)) ++old;
    merged.push_back(bar);
  }
  merged.insert(merged.end(), old, stored.end());
  return merged;
}

size_t MergeIntoKLineFile(const RecordFile& file, std::span<const KLineBar> bars,
                          const TMarketData& market, bool more_may_follow) {
  if (bars.empty()) return 0;
  const auto stored = file.ReadLast<KLineBar>(MaxDataRecords());
  // A short read means that stored bars are missing from memory, and rewriting the file from them
  // would lose those for good.
  if (stored.size() < std::min<size_t>(file.Count(), MaxDataRecords())) return 0;
  // Older bars do not bring the file up to date, and a part of the newer ones only up to the last.
  const auto status = StatusOf(file.path());
  FileTime stamp = StampOfNow(market);
  if (status && !stored.empty() && IsEarlier(bars.back(), stored.back())) {
    stamp = status->modified;
  } else if (status && more_may_follow) {
    // The earlier of the two, so a partial delivery cannot make the file look newer than it did.
    stamp = std::min(status->modified, StampOf(bars.back().time, market));
  }
  const std::vector<KLineBar> merged = MergeBars(stored, bars);
  // Written from the first record on, so stored bars beyond the newest MaxDataRecords() drop out
  // here.
  if (file.WriteFrom(0, ByteView::OfAll(merged)) && SetModifiedTime(file.path(), stamp)) {
    // Replaced bars do not count: 3 stored and 2 new, one of them of a stored time, merge into 4
    // and give 1.
    return merged.size() - stored.size();
  }
  RemoveFile(file.path());
  return 0;
}

void MarkKLineFileCurrent(const RecordFile& file, const TMarketData& market) {
  std::ignore = SetModifiedTime(file.path(), StampOfNow(market));
}

void TrimStaleKLineFile(const RecordFile& file, KLineFileType type, const TMarketData& market) {
  const auto status = StatusOf(file.path());
  // The old time is put back below, so a second call before the next merge would cut again.
  if (!status || !WrittenBeforeToday(file.path(), market)) return;
  // Taking the maximum first keeps the unsigned difference from wrapping: 3 bars give 0, 100 give
  // 95.
  const size_t kept = type == KLineFileType::kDay
                          ? std::max(file.Count(), kDayBarsTrimmed) - kDayBarsTrimmed
                          : BarsBeforeLastDay(file, market);
  // With a new time it would pass for today's, and its tail would never be asked for.
  if (!file.WriteFrom(kept, {}) || !SetModifiedTime(file.path(), status->modified)) {
    RemoveFile(file.path());
  }
}

void CutTodayOffKLineFile(const RecordFile& file, KLineFileType type, const TMarketData& market) {
  const auto bars = file.Read<KLineBar>();
  const auto today = std::ranges::partition_point(bars, [&](const KLineBar& bar) {
    return IsBeforeToday(bar, type == KLineFileType::kDay, market);
  });
  if (today == bars.end()) return;
  // With a time of today it would pass for complete, and that day would never be asked for.
  const size_t kept = today - bars.begin();
  // A function, not a value, because bars[kept - 1] exists only if a bar is kept; the test for 0
  // below comes first.
  const auto earlier = [&] { return StampOf(PackedDateTime(bars[kept - 1].time).Date(), market); };
  if (kept == 0 || !file.WriteFrom(kept, {}) || !SetModifiedTime(file.path(), earlier())) {
    RemoveFile(file.path());
  }
}

std::optional<DateTimeFields> MarketTimeOfFile(const Path& file, const TMarketData& market) {
  const auto status = StatusOf(file);
  if (!status) return std::nullopt;
  const auto utc = DateTimeFields::FromCalendarTime(
      ToCalendar(std::chrono::floor<std::chrono::seconds>(status->modified)));
  const auto local = CReferMgr::GetInstance().UtcToExchange(market.index(), utc.ToPacked());
  return ToNightTime(DateTimeFields::FromPacked(local), GetFridayExMinute(market),
                     market.HasNightSession(), market.info().close);
}

// What was fetched before the open, too: the day before may have been corrected in between.
bool WrittenBeforeToday(const Path& file, const TMarketData& market) {
  const auto written = MarketTimeOfFile(file, market);
  // False for a missing file. The second test catches a file of the same date that belongs to an
  // earlier trading day.
  return written && (written->ToYmd() < market.clock().ToYmd() ||
                     TradingDayAt(market, *written) < market.trading_day());
}

FileTime FileTimeOf(PackedDateTime utc) {
  return ToFileTime({utc.year(), utc.month(), utc.day(), utc.hour(), utc.minute()});
}

}  // namespace vexa
