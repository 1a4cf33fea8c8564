/*
 * Builds and paints the text line at the top of each pane. LegendOf chooses the entries: in chain
 * reach one for each formula in the pane's chain, otherwise those for the overlays, led by the
 * head's title if the data has any. LegendWriter fixes the position once, so that the values of
 * one line belong together. DrawLegends lays the entries out from left to right and writes their
 * places back through title_rect into the model's indicators and overlays, which is why it needs a
 * model it may change.
 */
#include "chart/kline/paint/kline_legends.h"

#include "core/settings/theme.h"
#include "indicator/chart_math.h"
#include "platform/os/format.h"
#include "views/view_paint.h"

namespace vexa {
namespace {

constexpr int kLegendTitleGap = 5;
constexpr int kLegendEntryGap = 4;
constexpr int kArbitrageGap = 10;
constexpr int kOverlayWordGap = 2;
// Of a sub-chart's values and of a ratio.
constexpr int kMostLegendDecimals = 4;
constexpr char kNoLegendValue[] = "---";
// By ArbitrageField.
constexpr const char* kArbitrageFieldNames[] = {"开盘价", "最高价", "最低价", "收盘价"};

Color LegendInk() { return ThemeColors[ThemeColor::kAxisText]; }

// Lines of other kinds add no value. An indicator made up of nothing else still gets an entry,
// from its title alone.
bool AppearsInLegend(const CVxIndexLine& line) {
  const DrawKind kind = line.GetDrawKind();
  return kind == DrawKind::kCurve || kind == DrawKind::kSticks || kind == DrawKind::kVolume;
}

// Sticks and volume take the plain ink even if they have a colour; a curve falls back to it when
// it has none.
Color LegendInkOf(const CVxIndexLine& line) {
  return line.GetDrawKind() == DrawKind::kCurve ? line.GetColor().value_or(LegendInk())
                                                : LegendInk();
}

// "MACD(12,26,9)".
QString FormulaTitle(const CVxIndex2& index, ChartCycle period) {
  // Hidden parameters are left out. If none remains, the name stands without parentheses.
  QStringList values;
  for (int i = 0; i < index.GetParamCount(); ++i) {
    if (!index.IsParamHidden(i)) values << QString::number(index.GetParamValue(i, period));
  }
  const QString name = index.GetFormulaName().ToQString();
  return values.isEmpty() ? name : name + u'(' + values.join(u',') + u')';
}

// "MA5" for the line "MA_N1_"; nothing unless its name holds that of a parameter.
std::optional<QString> NameByParameter(const CVxIndex2& index, const CVxIndexLine& line,
                                       ChartCycle period) {
  // "MA_N1_" splits into "MA", "N1" and an empty third part; with N1 at 5 this gives "MA5". A name
  // with a single underscore has two parts and is refused, which also keeps parts[1] within
  // bounds.
  const QStringList parts = line.GetName().split(u'_');
  for (int i = 0; parts.size() > 2 && i < index.GetParamCount(); ++i) {
    if (index.GetParamName(i) != parts[1]) continue;
    // A hidden parameter gives the raw name, yet it still counts as a match, so Indicator drops
    // the formula title here too.
    return index.IsParamHidden(i) ? line.GetName()
                                  : parts[0] + QString::number(index.GetParamValue(i, period));
  }
  return std::nullopt;
}

// Writes the entries for one position. It keeps references into the data and reads the name record
// at once, so the record must exist before it is made; LegendOf checks that.
class LegendWriter {
 public:
  LegendWriter(const KLineData& data, std::optional<int> position)
      : data_(data),
        position_(position),
        prices_(data.prices()),
        name_(*data.record()),
        period_(ToCalcPeriodCode(data.period())) {}

  // The title goes in last though it stands first: whether it is needed is known after the loop.
  // One line named by its parameter is enough to drop it, since "MA5:" already tells the setting.
  // In a period that the indicator does not support, the title is all that remains.
  LegendEntry Indicator(CVxIndex2& index, int pane) const {
    LegendEntry entry{{}, &index.title_rect};
    bool titled = true;
    for (const CVxIndexLine& line : index.lines()) {
      if (!AppearsInLegend(line) || !index.SupportsPeriod(data_.period())) continue;
      // A name that is empty or starts with '#' is not written; its value stands without a label.
      const bool named = !line.GetName().isEmpty() && !line.GetName().startsWith(u'#');
      const auto by_parameter = named ? NameByParameter(index, line, period_) : std::nullopt;
      titled = titled && !by_parameter;
      const QString label = named ? by_parameter.value_or(line.GetName()) + u':' : QString();
      entry.runs.push_back({label + ValueText(line, pane) + u' ', LegendInkOf(line)});
    }
    if (titled) {
      entry.runs.insert(entry.runs.begin(),
                        {FormulaTitle(index, period_), LegendInk(), kLegendTitleGap});
    }
    // There is a last run in either case: titled turns false only in a pass that also adds a run,
    // and otherwise the title has just been inserted.
    entry.runs.back().gap += kLegendEntryGap;
    return entry;
  }

  LegendEntry OverlaidChart(CVxIndex2& index) const {
    return {{{FormulaTitle(index, period_) + "  叠加 ", LegendInk()}}, &index.title_rect};
  }

  // Needs an overlay that has an indicator, whose first line lends the name its colour. The spread
  // stays "---" unless both instruments have a bar at the position.
  LegendEntry Overlay(KLineOverlay& overlay, const IDS& other) const {
    const auto lines = overlay.indicator->lines();
    const Color first_color = ThemeColors[ThemeColor::kLine1];
    const Color color = lines.empty() ? first_color : lines[0].GetColor().value_or(first_color);
    TextRun spread{kNoLegendValue, LegendInk(), kLegendEntryGap + kOverlayWordGap};
    // Looked up separately, because the same position can be a different index in each
    // instrument's bars.
    const int own_bar = BarOf(data_.bars());
    const int other_bar = BarOf(overlay.bars());
    if (own_bar >= 0 && other_bar >= 0) {
      // Own close 3500, the other's 1700 and a factor of 2 give 3500 - 3400 = 100, in the rising
      // colour. A spread of exactly zero takes the falling one.
      const double value = prices_.Value(name_, data_.bars()[own_bar].close) -
                           other.ToPrice(overlay.bars()[other_bar].close) * overlay.price_factor;
      spread.text = Format("%.*f", prices_.Decimals(name_), value);
      spread.color = ThemeColors[value > 0 ? ThemeColor::kRising : ThemeColor::kFalling];
    }
    return {{{other.name.ToQString(), color, kOverlayWordGap},
             {"价差:", LegendInk(), kOverlayWordGap},
             spread},
            &overlay.title_rect};
  }

  LegendEntry Arbitrage(const KLineModel& model, KLineOverlay& partner, const IDS& other) const {
    const CVxIndex2& index = model.panes().Head(0);
    const int point = BarOf(partner.bars());
    const bool ratio = partner.display_mode == ArbitrageMode::kRatio;
    LegendEntry entry{{}, &partner.title_rect};
    const auto add = [&](const QString& title, int line, double value, int most_decimals) {
      // The value's own count of decimals, within limits: three decimals with at most 2 allowed
      // give 2, and seven in a ratio give 4.
      const int decimals =
          std::clamp(CountDecimals(value), 0, std::min(most_decimals, kMostLegendDecimals));
      entry.runs.push_back({title, LegendInk(), kArbitrageGap});
      entry.runs.push_back(
          {Format("%.*f", decimals, value), LegendInkOf(index.lines()[line]), kArbitrageGap});
    };
    // Only pure ratio mode writes "/" here; the mode with both starts with the difference. With a
    // factor of 1 the difference may need the finer decimals of the two instruments, otherwise
    // those of the chart's own are used.
    add(Format("%s(%s) %s%s%s", index.GetDisplayName(),
               kArbitrageFieldNames[static_cast<size_t>(partner.price_field)], name_.name,
               ratio ? "/" : "-", other.name),
        0, index.lines()[0].GetValue(0, point),
        ratio                       ? kMostLegendDecimals
        : partner.price_factor == 1 ? std::max(prices_.Decimals(name_), int{other.decimals})
                                    : prices_.Decimals(name_));
    if (partner.display_mode == ArbitrageMode::kBoth) {
      add(Format("%s/%s", name_.name, other.name), 1, model.arbitrage().RatioAt(point),
          kMostLegendDecimals);
    }
    return entry;
  }

 private:
  // Without a position the last bar counts, which is -1 for an instrument without bars. Callers
  // must expect a negative index.
  int BarOf(std::span<const KLineBar> bars) const {
    return position_ ? data_.BarAt(*position_, bars) : static_cast<int>(bars.size()) - 1;
  }

  QString ValueText(const CVxIndexLine& line, int pane) const {
    const int bar = BarOf(data_.bars());
    if (!line.HasValue(0, bar)) return kNoLegendValue;
    const double value = line.GetValue(0, bar);
    // Applies to lines that keep the default decimals: the instrument's own in the main pane, four
    // in a sub-chart. A line that sets its decimals keeps them.
    const int usual = pane == 0 ? prices_.Decimals(name_) : kMostLegendDecimals;
    return Format("%.*f", line.GetDecimals() == kDefaultDecimals ? usual : line.GetDecimals(),
                  value);
  }

  const KLineData& data_;
  std::optional<int> position_;
  const PriceDisplay& prices_;
  const IDS& name_;
  ChartCycle period_;
};

}  // namespace

std::vector<LegendEntry> LegendOf(KLineModel& model, int pane, std::optional<int> position) {
  if (!model.data().record()) return {};
  const LegendWriter writer(model.data(), position);
  std::vector<LegendEntry> entries;
  if (model.ShownReach(pane) == ChainReach::kChain) {
    for (CVxIndex2* index : model.panes().Chain(pane)) {
      entries.push_back(writer.Indicator(*index, pane));
    }
    return entries;
  }
  if (model.data().HasOverlays()) entries.push_back(writer.OverlaidChart(model.panes().Head(0)));
  for (KLineOverlay& overlay : model.overlays()) {
    // An overlay without a name record is passed over, and the others move up.
    const IDS* other = GetNameRecord(overlay.stock);
    if (!other) continue;
    // Having an indicator is what tells an overlaid instrument from an arbitrage partner.
    entries.push_back(overlay.indicator ? writer.Overlay(overlay, *other)
                                        : writer.Arbitrage(model, overlay, *other));
  }
  return entries;
}

void DrawLegends(Canvas& canvas, KLineModel& model, std::optional<int> position) {
  canvas.SetFont(FontOf(ThemeFont::kLegend));
  for (int pane = 0; pane < model.panes().count(); ++pane) {
    const Rect plot = model.layout().Plot(pane);
    // In a low pane the band ends with the pane, so that clearing it does not reach into the next
    // one.
    const int bottom = std::min(plot.top + kPlotLegendBand, model.layout().Pane(pane).bottom);
    const Rect band(plot.left + 2, plot.top + 3, plot.right - 1, bottom);
    if (band.IsEmpty()) continue;
    canvas.Fill(band, ThemeColors[ThemeColor::kBackground]);
    int x = band.left;
    for (const LegendEntry& entry : LegendOf(model, pane, position)) {
      // The call still gets the old x, which then becomes `left`, while x moves on to the next
      // entry. From 100, a text 80 wide with a gap of 4 gives x = 184, and the title's right edge
      // is 180.
      const int left = std::exchange(x, DrawTextRuns(canvas, band, x, entry.runs));
      *entry.title_rect = {left, band.top, x - entry.runs.back().gap, band.bottom};
    }
  }
}

// Stops before the first run that would begin at or past the right edge. A run cut off there still
// counts with its full width, so the result may lie beyond the band.
int DrawTextRuns(Canvas& canvas, const Rect& band, int x, std::span<const TextRun> runs) {
  for (const TextRun& run : runs) {
    if (x >= band.right) break;
    canvas.Text({x, band.top, band.right, band.bottom}, run.text, run.color, kTextLeft);
    x += canvas.TextWidth(run.text) + run.gap;
  }
  return x;
}

}  // namespace vexa
