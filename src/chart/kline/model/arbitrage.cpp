/*
 * Pairs bars of the partner with the chart's own bars of the same time and turns the two prices
 * into a spread and a ratio. ComputeArbitrage drops the points from `first` on, has AddPoint build
 * them again and writes them into the formula's lines. A point also carries the ranges of all
 * points up to it, so the last one tells whether the scale has moved.
 */
#include "chart/kline/model/arbitrage.h"

#include "marketdata/history/files/kline_files.h"

namespace vexa {
namespace {

constexpr double kNarrowestArbitrageRange = 0.0001;

int32_t PriceOfField(const KLineBar& bar, ArbitrageField field) {
  switch (field) {
    case ArbitrageField::kOpen:
      return bar.open;
    case ArbitrageField::kHigh:
      return bar.high;
    case ArbitrageField::kLow:
      return bar.low;
    default:
      return bar.close;
  }
}

}  // namespace

void ArbitrageLines::ComputeArbitrage(const KLineData& data, CVxIndex2& formula, size_t first) {
  const KLineOverlay& partner = *data.partner();
  const IDS* own_name = data.record();
  const IDS* partner_name = GetNameRecord(partner.stock);
  const auto bars = partner.bars();
  formula.Calculate(CVxDataReady(partner.stock, partner_name, data.period(), bars), first);

  const Ranges before = points_.empty() ? Ranges() : points_.back().so_far;
  // The points before `first` must be there from the last call, or resize would fill the gap with
  // zeros.
  points_.resize(first);
  for (const KLineBar& bar : bars.subspan(first)) {
    const int own = FindKLineBarByTime(data.bars(), bar.time);
    // Without a matching bar the point is neutral: spread 0, ratio 1.
    if (own < 0 || !own_name || !partner_name) {
      AddPoint(1, 1);
    } else {
      AddPoint(
          data.prices().Value(*own_name, PriceOfField(data.bars()[own], partner.price_field)),
          partner_name->ToPrice(PriceOfField(bar, partner.price_field)) * partner.price_factor);
    }
  }

  const auto lines = formula.lines();
  const bool ratio_alone = partner.display_mode == ArbitrageMode::kRatio;
  for (size_t i = first; i < points_.size(); ++i) {
    lines[0].SetValue(0, static_cast<int>(i), ratio_alone ? points_[i].ratio : points_[i].spread);
  }
  lines[1].SetHidden(partner.display_mode != ArbitrageMode::kBoth);
  if (lines[1].IsHidden() || points_.empty()) return;
  // The ratio's place depends on both full ranges, so when either has moved, the points before
  // `first` are written again too.
  WriteRatioOnSpreadScale(lines[1], points_.back().so_far == before ? first : 0);
}

void ArbitrageLines::AddPoint(double own, double other) {
  const double spread = own - other;
  const double ratio = other == 0 ? 0 : own / other;
  Ranges ranges{{spread, spread}, {ratio, ratio}};
  if (!points_.empty()) {
    const Ranges& earlier = points_.back().so_far;
    ranges = {earlier.spread.United(ranges.spread), earlier.ratio.United(ranges.ratio)};
  }
  points_.push_back({spread, ratio, ranges});
}

void ArbitrageLines::WriteRatioOnSpreadScale(CVxIndexLine& line, size_t first) const {
  const auto& [spread, ratio] = points_.back().so_far;
  // A spread from 2 to 6 and a ratio from 1.0 to 1.2 give 4 / 0.2 = 20, so a ratio of 1.1 is drawn
  // at 2 + 0.1 * 20 = 4. The floor keeps a flat ratio from dividing by zero.
  const double stretch = std::max(spread.Span(), kNarrowestArbitrageRange) /
                         std::max(ratio.Span(), kNarrowestArbitrageRange);
  for (size_t i = first; i < points_.size(); ++i) {
    line.SetValue(0, static_cast<int>(i), spread.min + (points_[i].ratio - ratio.min) * stretch);
  }
}

}  // namespace vexa
