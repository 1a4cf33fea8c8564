// Prices and times of the intraday chart, as the lines that lie over it need them.
#include "drawing/model/line_context.h"
#include "trend/trend_chart.h"

namespace vexa {

// The scene counts in stored prices, that is, the price times the divisor of the name. YToPrice
// undoes the same scaling.
int TRendForm::PriceToY(double price) const {
  // The product may fall short of a stored price by a hair, and be cut to the row below its own.
  constexpr double kHairsPerUnit = 1024;
  // With a divisor of 100, 0.29 comes out as 28.999999999999996. Rounded to the nearest 1/1024 it
  // is exactly 29, while a price between two stored ones keeps its fraction.
  return scene().YOf(std::round(price * scene().name().divisor * kHairsPerUnit) / kHairsPerUnit);
}

double TRendForm::YToPrice(int y) const {
  const uint32_t divisor = scene().name().divisor;
  return divisor != 0 ? scene().PriceAt(y) / divisor : 0;
}

// The two functions hold `this` and read the scene when they are called, while the area and the
// range are fixed now. So the pane must not outlive the form, and has to be fetched again when the
// scale changes.
std::optional<PricePane> TRendForm::GetPricePane() const {
  const TrendPriceScale& scale = scene().scale();
  if (scale.empty() || GetChartRect().IsEmpty()) return std::nullopt;
  const IDS& name = scene().name();
  return PricePane{.area = GetChartRect().Adjusted(0, 0, 0, 1),
                   .range = {name.ToPrice(scale.bottom), name.ToPrice(scale.top)},
                   // That of the percentages: a scale on the other one would cover the labels.
                   .axis_at_right = true,
                   .y_of = [this](double price) { return PriceToY(price); },
                   .price_at = [this](int y) { return YToPrice(y); }};
}

std::optional<TRendForm::TableDay> TRendForm::LastShownDay() const {
  const std::vector<TrendAxis> axes = days_.Axes();
  if (attr_.InTickMode() || axes.empty()) return std::nullopt;
  TableDay day{axes.back()};
  // Slots run on through all the shown days: two earlier days of 240 points each add 480 to the
  // first slot of the last one. The check for no axes above keeps `size() - 1` from wrapping.
  for (const TrendAxis& axis : std::span(axes).first(axes.size() - 1)) {
    day.first_slot += axis.point_count();
  }
  return day;
}

std::vector<TrendMinute> TRendForm::MinuteTable() const {
  std::vector<TrendMinute> table;
  const std::optional<TableDay> day = LastShownDay();
  const int count = day ? day->axis.point_count() : 0;
  table.reserve(count);
  for (int point = 0; point < count; ++point) {
    const int minute = day->axis.MinuteAt(point);
    // Minute 570 of the day becomes 9 and 30, which GetChartStartTime puts together again.
    table.push_back(
        {scene().XOf(day->first_slot + point), minute / kMinutesPerHour, minute % kMinutesPerHour});
  }
  return table;
}

std::optional<PackedDateTime> TRendForm::GetChartStartTime(const TrendMinute& entry) const {
  const std::optional<TableDay> day = LastShownDay();
  if (!day) return std::nullopt;
  return day->axis.TimeOf(entry.hour * kMinutesPerHour + entry.minute).ToPacked();
}

bool TRendForm::BuildLineContext(CLineContext& context, int pane) const {
  if (pane != 0 || !TakesLines() || scene().scale().empty()) return false;
  // Filled once and then reused. Only the first list is tested, so whatever moves the points has
  // to empty both.
  if (minute_xs_.empty()) {
    for (const TrendMinute& entry : MinuteTable()) {
      minute_xs_.push_back(entry.x);
      // There is an entry only if LastShownDay found a day, and it finds the same one here, so the
      // time has a value.
      minute_times_.push_back(*GetChartStartTime(entry));
    }
  }
  context.rect = GetChartRect();
  // The divisor is read from the context and not set here, so it has to be right before the call.
  context.range = {scene().scale().bottom / context.divisor, scene().scale().top / context.divisor};
  context.bar_times = minute_times_;
  context.minute_xs = minute_xs_;
  context.row_of = [this](double price) { return PriceToY(price); };
  context.shown_bars = context.BarCount();
  context.bar_width = scene().plot().pitch;
  return true;
}

}  // namespace vexa
