/*
 * Turns the events of a share into adjusted prices and into text for the user. LoadWeights reads
 * the stored events and asks for newer ones, and the constructor sorts them by date, which every
 * later search relies on. Adjust splits the events at each bar's day: forward applies those after
 * it, backward undoes those up to it. RecordsIn serves the questions about a range of dates.
 */
#include "chart/kline/model/ex_rights.h"

#include <algorithm>
#include <ranges>

#include <QStringList>

#include "marketdata/history/files/history_files.h"
#include "marketdata/history/kline_convert.h"
#include "marketdata/history/loaded_stock.h"
#include "net/info/info_client.h"
#include "net/link/clients.h"
#include "platform/os/format.h"
#include "platform/os/numbers.h"

namespace vexa {
namespace {

constexpr StockKind kOrdinaryShare{20};
constexpr size_t kMaxEventsTold = 3;
// Every ratio and the dividend are per so many shares.
constexpr double kSharesHeld = 10;

double SharesOf(uint32_t stored) { return static_cast<double>(stored) / WeightRecord::kRatioScale; }

double SharesAfter(const WeightRecord& event) {
  return kSharesHeld + SharesOf(event.bonus_shares) + SharesOf(event.rights_shares) +
         SharesOf(event.transferred_shares);
}

double PaidForRights(const WeightRecord& event) {
  return SharesOf(event.rights_shares) * event.rights_price;
}

// The value of ten shares stays the same through the event. At a price of 1200, a dividend of 600
// and two bonus shares, it is (12000 - 600) / 12 = 950.
double PriceAfter(const WeightRecord& event, double price) {
  return (PaidForRights(event) + kSharesHeld * price - event.dividend) / SharesAfter(event);
}

// Solves PriceAfter for the old price: (12 * 950 + 600) / 10 = 1200.
double PriceBefore(const WeightRecord& event, double price) {
  return (SharesAfter(event) * price - PaidForRights(event) + event.dividend) * (1 / kSharesHeld);
}

template <auto kConvert>
void ConvertPrices(KLineBar& bar, const WeightRecord& event) {
  // The price is stored as an integer again after each event, so the next event starts from the
  // converted value.
  bar.open = SaturateCast<int32_t>(kConvert(event, bar.open));
  bar.high = SaturateCast<int32_t>(kConvert(event, bar.high));
  bar.low = SaturateCast<int32_t>(kConvert(event, bar.low));
  bar.close = SaturateCast<int32_t>(kConvert(event, bar.close));
}

PackedDateTime DateOfEvent(const WeightRecord& event) { return event.date; }

QStringList DescribeEvent(const WeightRecord& event, const IDS& name) {
  const PackedDateTime date = event.date;
  QStringList lines{Format("除权日 %04d-%02d-%02d", date.year(), date.month(), date.day())};
  const auto add_shares = [&](const char* format, uint32_t stored) {
    if (stored != 0) lines << Format(format, SharesOf(stored));
  };
  const auto add_money = [&](const char* format, int32_t stored) {
    if (stored != 0) lines << Format(format, int{name.decimals}, name.ToPrice(stored));
  };
  add_shares("每10股送%.3f股", event.bonus_shares);
  add_shares("每10股配%.3f股", event.rights_shares);
  add_money("配股价%.*f元", event.rights_price);
  add_money("每10股送红利%.*f元", event.dividend);
  add_shares("每10股转增%.3f股", event.transferred_shares);
  // The first line is the date. The share capital is told only when the event brought neither
  // shares nor money.
  if (lines.size() > 1) return lines;

  if (event.float_shares != 0)
    lines << Format("上市后流通股本%u万股", uint32_t{event.float_shares});
  if (event.total_shares != 0) lines << Format("上市后总股本%u万股", uint32_t{event.total_shares});
  return lines;
}

}  // namespace

// Starts right after the previous position, so an event that falls between two bars belongs to the
// later one. Weekly bars of the 5th and the 12th give the 6th to the end of the 12th. The axis
// must not be empty, and `last` must lie on it.
TimeRange RangeOfPositions(std::span<const PackedDateTime> axis, size_t first, size_t last,
                           bool day_based) {
  if (!day_based) return {first > 0 ? MinuteAfter(axis[first - 1]) : axis[0], axis[last]};
  return {first > 0 ? PackedDateNextDay(axis[first - 1].Date()) : axis[0].Date(),
          axis[last].WithTime(kHoursPerDay - 1, kMinutesPerHour - 1)};
}

WeightTable::WeightTable(std::vector<WeightRecord> records) : records_(std::move(records)) {
  // Events of one date keep the order in which they were given.
  std::ranges::stable_sort(records_, {}, DateOfEvent);
}

WeightTable WeightTable::LoadWeights(STKPTR stock, RequestId asker) {
  const auto share = LoadedStock::Of(stock);
  if (!share || share->market.kind() != MarketKind::kDomesticStocks ||
      share->market.GetTypeInfo(share->name).kind != kOrdinaryShare) {
    return {};
  }
  if (NormalClient) NormalClient->RequestWeights(stock, asker);
  // This is what the file holds now; the request above does not hold it up.
  return WeightTable(
      HistoryFile(share->market, share->name.code, HistoryFileKind::kWeights).Read<WeightRecord>());
}

void WeightTable::Adjust(std::span<KLineBar> bars, ExRights mode) const {
  if (mode == ExRights::kForward) AdjustBarsForward(bars);
  if (mode == ExRights::kBackward) AdjustBarsBackward(bars);
}

void WeightTable::AdjustBarsForward(std::span<KLineBar> bars) const {
  for (KLineBar& bar : bars) {
    // With events on the 5th and the 10th, a bar of the 7th has a count of 1. Forward applies only
    // the second event to it, and backward undoes only the first.
    for (const WeightRecord& event : std::span(records_).subspan(CountUpTo(bar))) {
      ConvertPrices<PriceAfter>(bar, event);
    }
  }
}

void WeightTable::AdjustBarsBackward(std::span<KLineBar> bars) const {
  for (KLineBar& bar : bars) {
    // Goes from the latest event to the earliest, since each one has to be undone from the level
    // it led to.
    for (size_t i = CountUpTo(bar); i > 0; --i) ConvertPrices<PriceBefore>(bar, records_[i - 1]);
  }
}

size_t WeightTable::CountUpTo(const KLineBar& bar) const {
  const PackedDateTime time = bar.time;
  // Compares whole days, so a minute bar early on the day of an event already counts as after it.
  const auto day_of = [](const WeightRecord& event) { return DateOfEvent(event).Date(); };
  return std::ranges::upper_bound(records_, time.Date(), {}, day_of) - records_.begin();
}

std::span<const WeightRecord> WeightTable::RecordsIn(TimeRange range) const {
  const auto first = std::ranges::lower_bound(records_, range.from, {}, DateOfEvent);
  // Searching on from `first` makes a range whose end lies before its start come out empty.
  // AdjustMixedBars passes such a range for a bar with a single day.
  return {first, std::ranges::upper_bound(first, records_.end(), range.to, {}, DateOfEvent)};
}

QString WeightTable::FormatWeightText(TimeRange range, const IDS& name) const {
  const auto events = RecordsIn(range);
  QStringList texts;
  for (const WeightRecord& event : events.first(std::min(events.size(), kMaxEventsTold))) {
    texts << DescribeEvent(event, name).join("\r\n");
  }
  return texts.join("\r\n\r\n");
}

}  // namespace vexa
