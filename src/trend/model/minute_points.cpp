/*
 * Turns a day's minute records, whose volumes and amounts are running totals, into chart points
 * with the quantity of each minute. MinuteRun takes differences of the totals, carries prices over
 * gaps and passes each minute on to one averager, whose sums rely on that order. OnJoinedAxis then
 * spreads a finished run over a wider axis.
 */
#include "trend/model/minute_points.h"

#include <algorithm>

#include "core/no_value.h"
#include "marketdata/history/running_average.h"
#include "marketdata/market/market_data.h"
#include "marketdata/market/market_table.h"
#include "platform/os/numbers.h"

namespace vexa {
namespace {

// Beyond any market's turnover, and small enough for sums of products to stay finite.
constexpr double kLargestQuantity = 1e18;

// Fed a day's minutes in order.
class MinuteAverager {
 public:
  MinuteAverager(const IDS& name, AverageRule rule) : name_(name), rule_(rule) {}

  // The average after this minute, in which `traded` changed hands; 0 when it tells none.
  int32_t After(const TrendRecord& minute, int32_t price, double traded) {
    if (!rule_) return ValueOrZero(minute.average);
    if (*rule_ == AveragePriceMethod::kAmount) {
      // The record's totals already run from the start of the day, so nothing is summed up here.
      const RunningAverage sums{SoundQuantity(minute.amount), SoundQuantity(minute.volume)};
      return SaturateCast<int32_t>(sums.Price(name_));
    }
    const bool by_volume = *rule_ == AveragePriceMethod::kAccumulatedAmount;
    // A minute without trades weighs 0 under either method, so a carried price does not pull the
    // average. For 100 with 30 traded and 120 with 10, weighting by volume gives 4200 / 40 = 105,
    // and equal weights give 110.
    const double weight = by_volume || traded == 0 ? traded : 1;
    weighted_ += price * weight;
    weights_ += weight;
    return weights_ > 0 ? SaturateCast<int32_t>(weighted_ / weights_) : 0;
  }

 private:
  // Held by reference, so the instrument's record must outlive the averager.
  const IDS& name_;
  AverageRule rule_;
  double weighted_ = 0;
  double weights_ = 0;
};

}  // namespace

AverageRule ChosenAverageRule() {
  const FrameOptions& options = FrameOptions::Current();
  return options.server_average_price ? AverageRule() : options.average_price_method;
}

std::span<const TrendRecord> WithinAxis(std::span<const TrendRecord> minutes,
                                        const TrendAxis& axis) {
  return minutes.first(std::min<size_t>(minutes.size(), axis.point_count()));
}

TrendRun MinuteRun(std::span<const TrendRecord> minutes, const IDS& name, AverageRule rule) {
  const auto has_price = [](const TrendRecord& minute) { return ValueOrZero(minute.price) != 0; };
  const auto has_volume = [](const TrendRecord& minute) { return minute.volume > 0; };
  const bool averaged = !IsIndexInstrument(name) && std::ranges::any_of(minutes, has_volume);

  // Without any price this is the number of minutes, the loop below has nothing to visit, and the
  // run stays empty.
  TrendRun run{static_cast<int>(std::ranges::find_if(minutes, has_price) - minutes.begin())};
  run.points.reserve(minutes.size());
  MinuteAverager averager(name, rule);
  TrendPoint point;
  double total = 0;
  for (const TrendRecord& minute : minutes.subspan(run.first)) {
    // A total that falls or is unsound counts as no trade and leaves the highest one standing:
    // 100, 0, 130 give 100, 0, 30.
    const double traded = std::max(SoundQuantity(minute.volume) - total, 0.0);
    total += traded;
    point.volume = traded / name.VolumeUnit();
    if (has_price(minute)) point.price = minute.price;
    if (minute.open_interest != 0) point.open_interest = minute.open_interest;
    const int32_t average = averaged ? averager.After(minute, point.price, traded) : 0;
    if (average != 0) point.average = average;
    run.points.push_back(point);
  }
  return run;
}

TrendRun OnJoinedAxis(const TrendRun& run, const TrendAxis& own, const TrendAxis& joined) {
  TrendRun placed{joined.PointOf(own, run.first)};
  TrendPoint idle;
  for (int slot = run.first; const TrendPoint& point : run.points) {
    // Copies of the last point fill the slots in which only others trade. If they trade for 90
    // minutes of this one's pause, own slots 120 and 121 end up 91 apart, with 90 copies between
    // them.
    placed.points.resize(joined.PointOf(own, slot++) - placed.first, idle);
    placed.points.push_back(point);
    idle = point;
    idle.volume = 0;
  }
  return placed;
}

bool IsIndexInstrument(const IDS& name) {
  const TMarketData* market = FindMarketByIndex(name.market);
  return market && market->IsIndexType(name.type);
}

// NaN fails both comparisons and so becomes 0 too.
double SoundQuantity(double stored) { return stored > 0 && stored < kLargestQuantity ? stored : 0; }

}  // namespace vexa
