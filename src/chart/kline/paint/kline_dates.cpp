/*
 * Finds where dates change along the visible part of the time axis. DateLabelsOf walks the visible
 * bars from left to right and places a label at each change that has room, while
 * FirstPositionOfToday searches the same bars for the start of the current trading day. The first
 * works with the times as shown, the second with trading dates.
 */
#include "chart/kline/paint/kline_dates.h"

#include "marketdata/history/kline_convert.h"
#include "marketdata/market/market_table.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr int kLeastDateDistance = 70;
constexpr int kLeastDateGap = 10;

// A month and a day, or a year and a month.
struct DateKey {
  bool operator==(const DateKey&) const = default;

  int larger = 0;
  int smaller = 0;
};

DateKey DateKeyAt(const KLineData& data, int position) {
  const PackedDateTime time = data.ShownTime(data.time_axis()[position]);
  return data.cycle().IsDayBased() ? DateKey{time.year(), time.month()}
                                   : DateKey{time.month(), time.day()};
}

// The date is taken from the last minute that the bar covers, not from its end time, and as the
// market's trading date rather than the calendar day.
PackedDateTime TradingDateOfBar(const TMarketData& market, PackedDateTime end) {
  const DateTimeFields last = LastMinuteOf(end, market, GetFridayExMinute(market));
  return market.ToTradingDate(last).ToPacked().Date();
}

}  // namespace

std::vector<DateLabel> DateLabelsOf(const KLineModel& model, const Font& font) {
  const KLineViewport& viewport = model.viewport();
  const Rect strip = model.layout().Dates();
  std::vector<DateLabel> labels;
  DateKey last_key;
  int labelled_larger = 0;
  int free_from = INT_MIN;
  for (int at = viewport.FirstVisibleBar() + 1; at <= viewport.LastVisibleBar(); ++at) {
    const DateKey key = DateKeyAt(model.data(), at);
    // The exchange comes first, so last_key moves on even when the label has no room. Otherwise
    // the next bar of the same day would pass for a beginning.
    if (std::exchange(last_key, key) == key || model.XOf(at) <= free_from) continue;
    // The month or year is written only when it differs from the last label's: 0329 may be
    // followed by 30, and then by 0401.
    const QString text = key.larger == labelled_larger
                             ? Format("%02u", key.smaller)
                             : Format("%02u%02u", key.larger, key.smaller);
    const int width = font.Width(text);
    // Centred on the bar, but kept inside the strip at the left.
    const int left = std::max(model.XOf(at) - width / 2, strip.left + 2);
    if (left + width >= strip.right) continue;
    labels.push_back({text, left});
    // Set only for labels that were placed, so a new month whose first label was skipped still
    // shows up on the next one.
    labelled_larger = key.larger;
    // A label 30 wide keeps the next bar 70 away from its left edge, one 65 wide keeps it 75 away.
    free_from = left + std::max(width + kLeastDateGap, kLeastDateDistance);
  }
  return labels;
}

std::optional<int> FirstPositionOfToday(const KLineModel& model) {
  const TMarketData* market = FindMarketByIndex(model.data().stock().market);
  if (!market || model.data().cycle().IsDayBased()) return std::nullopt;
  const int first = model.viewport().FirstVisibleBar();
  const auto shown = model.data().time_axis().subspan(first, model.viewport().VisibleBarCount());
  const PackedDateTime today = market->GetTradingDayDate().ToPacked().Date();
  // A binary search, which relies on trading dates never falling along the axis.
  const auto found = std::ranges::partition_point(
      shown, [&](PackedDateTime end) { return TradingDateOfBar(*market, end) < today; });
  // At the beginning there is no earlier day in view, and at the end today is not in view.
  if (found == shown.begin() || found == shown.end()) return std::nullopt;
  return first + static_cast<int>(found - shown.begin());
}

}  // namespace vexa
