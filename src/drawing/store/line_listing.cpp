/*
 * Turns a stored line record into a row of texts for a list. The record is checked first, because
 * the helpers index a table by its period and read its anchors without tests of their own. Stamps
 * are brought to the market's time and from there to the user's zone before they are written out.
 */
#include "drawing/store/line_listing.h"

#include "core/settings/cycle_order.h"
#include "formula/catalogue.h"
#include "marketdata/market/shown_facts.h"
#include "platform/os/format.h"
#include "platform/os/numbers.h"

namespace vexa {
namespace {

// Indexed by a record's period, with the intraday chart at 0. The assertion below catches a
// missing name, not a swapped one.
constexpr const char* kLinePeriodNames[] = {"分时图", "1分",  "3分",    "任意分", "5分",
                                            "15分",   "30分", "60分",   "日线",   "周线",
                                            "月线",   "季线", "任意天", "120分",  "240分"};
static_assert(std::size(kLinePeriodNames) == kChartCycleCount);

QString DescribeAnchors(const LKEEPER_VSL7& record, const IDS& instrument) {
  const std::vector<LineAnchor> anchors = ToDrawnLine(record).anchors;
  QStringList parts;
  for (const auto& [market_time, price] : anchors) {
    const PackedDateTime stamp = record.owner().ToShownTime(market_time);
    const bool last = parts.size() + 1 == std::ssize(anchors);
    const QString value = instrument.decimals > 0 ? Format("%.*f", int{instrument.decimals}, price)
                                                  : QString::number(SaturateCast<qint64>(price));
    const QString time =
        record.owner().IsDayBased()
            ? Format("%04d%02d%02d", stamp.year(), stamp.month(), stamp.day())
            : Format("%02d%02d%02d%02d", stamp.month(), stamp.day(), stamp.hour(), stamp.minute());
    // The first anchor is named before this is looked at, so a line with a single anchor has a
    // start and no end.
    const char* later_name = last ? "终点" : "第二点";
    parts.append(Format("%s%s%s，时间%s", parts.isEmpty() ? "起点" : later_name,
                        record.pane == 0 ? "价格" : "数值", value, time));
  }
  return parts.join("；\r\n");
}

QString DescribeLinePage(const LKEEPER_VSL7& record) {
  const char* period = kLinePeriodNames[record.period];
  const TLine line = ToDrawnLine(record);
  if (record.period == kIntradayLinePeriod) return period;
  if (line.pane == 0) return Format("%s主图", period);
  // A sub-chart goes by its formula's name or, if none is found, by its pane number.
  const FormulaDescriptor* formula = ZqCalc_GetIndexByNo(line.formula);
  return formula ? Format("%s %s", period, formula->name) : Format("%s副图%d", period, line.pane);
}

}  // namespace

std::optional<QStringList> DescribeLineRecord(const LKEEPER_VSL7& record) {
  const IDS* instrument = record.owner().FindRecord();
  if (!instrument || !IsPossibleLine(record)) return std::nullopt;
  // The order must be that of LineColumn. The kind is known here, since IsPossibleLine refuses
  // unknown ones.
  return QStringList{FindDrawingKind(record.kind)->name,
                     record.visible ? "显示" : "隐藏",
                     DescribeAnchors(record, *instrument),
                     DisplayCode(STKPTR::FromNameRecord(instrument)).ToQString(),
                     instrument->name.ToQString(),
                     DescribeLinePage(record)};
}

}  // namespace vexa
