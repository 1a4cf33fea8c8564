/*
 * Puts the chart's instrument, period, quote and bars into words. The title, the quote and the
 * data window look the instrument up anew on each call and come back empty if it is not loaded.
 * DataWindowOf starts from the dashes of EmptyDataWindow and replaces the rows it has figures for,
 * coloured against the reference that ChangeOfBar finds. Bar times pass through ShownTime before
 * they are written, but are compared with the trading day as stored.
 */
#include "chart/kline/paint/kline_texts.h"

#include "core/large_units.h"
#include "core/no_value.h"
#include "core/settings/theme.h"
#include "marketdata/calendar/display_zone.h"
#include "marketdata/history/loaded_stock.h"
#include "marketdata/market/shown_facts.h"
#include "platform/os/format.h"
#include "views/view_paint.h"

namespace vexa {
namespace {

// By ChartCycle. The free ones take their length.
constexpr const char* kKLinePeriodNames[] = {"即时", "1分",  "3分",  "%u分",  "5分",
                                             "15分", "30分", "60分", "日线",  "周线",
                                             "月线", "季线", "%u天", "120分", "240分"};
// Catches a missing name, but not a wrong order: the names must follow the enumerators one by one.
static_assert(std::size(kKLinePeriodNames) == kChartCycleCount);
// By ExRights.
constexpr const char* kExRightsSuffixes[] = {"", " 前复权", " 后复权"};
// Begins with Sunday, so index 1 is Monday.
constexpr QStringView kWeekdayCharacters = u"日一二三四五六";
constexpr char kNoBarValue[] = "------";
constexpr int kTitleQuoteGap = 8;

QString KLineInstrumentText(const LoadedStock& stock) {
  return NameAndCode(stock.name, ToUpper(DisplayCode(stock.stock)));
}

// What the change of a bar is measured between.
struct BarChange {
  // Zero means that there is none; the change and the percentage then keep their dashes.
  int32_t reference = 0;
  int32_t price = 0;
};

// Today's daily bar is measured as its quote is, by the instrument's reference price. Other daily
// bars take the reference that the bar before yields, and other periods take that bar's close.
BarChange ChangeOfBar(const KLineData& data, const LoadedStock& stock, int index) {
  const KLineBar& bar = data.bars()[index];
  const bool daily = data.cycle().cycle == ChartCycle::kDay;
  if (daily && ComparePackedDate(bar.time, stock.market.GetTradingDayDate().ToPacked()) == 0) {
    // Adjusted backward, today's bar is on another level than its quote.
    const bool as_quoted = data.ex_rights() != ExRights::kBackward || data.weights().empty();
    // The last price of the quote goes first; the bar's close stands in when the quote has none.
    if (as_quoted) return {GetRefPrice(&stock.name), FirstGiven({stock.quote.last, bar.close})};
  }
  // The first bar has nothing before it to be measured against.
  if (index == 0) return {0, bar.close};
  const KLineBar& before = data.bars()[index - 1];
  return {daily ? GetBarRefPrice(before, &stock.name) : before.close, bar.close};
}

// Indexes into the window's rows, so the order must match the captions in EmptyDataWindow. The
// settlement has to stay last, because it is removed from the end.
enum DataWindowRow {
  kOpenRow,
  kHighRow,
  kLowRow,
  kCloseRow,
  kVolumeRow,
  kAmountRow,
  kChangeRow,
  kPercentRow,
  kSettlementRow
};

DataWindow EmptyDataWindow(const LoadedStock& stock, BarCycle cycle) {
  const MarketKind kind = stock.market.kind();
  // The same row holds open interest for futures, ordered quantity on a spot market and turnover
  // elsewhere.
  const char* amount = IsFuturesKind(kind)         ? "持    仓"
                       : kind == MarketKind::kSpot ? "订 货 量"
                                                   : "成交金额";
  DataWindow window{.heading = kNoBarValue};
  for (const char* caption : {"开    盘", "最    高", "最    低", "收    盘", "成 交 量", amount,
                              "涨    跌", "幅    度", "结    算"}) {
    window.rows.push_back({caption, kNoBarValue, ThemeColors[ThemeColor::kFigure]});
  }
  const bool settles =
      stock.InFuturesMarket() && cycle.cycle == ChartCycle::kDay && UsesSettlementRef(&stock.name);
  // Settlement is kept for daily bars of futures that are measured by it. DataWindowOf sets the
  // row regardless and relies on its bounds check.
  if (!settles) window.rows.pop_back();
  return window;
}

}  // namespace

QString KLinePeriodText(BarCycle cycle) {
  // The multiplier is handed over for each period but appears only where the name has a "%u": 7
  // with "%u分" gives "7分".
  return Format(kKLinePeriodNames[static_cast<size_t>(cycle.cycle)], cycle.multiplier);
}

QString KLineTitle(const KLineData& data) {
  const auto stock = LoadedStock::Of(data.stock());
  if (!stock) return {};
  return Format("%s<%s%s>", KLineInstrumentText(*stock), KLinePeriodText(data.cycle()),
                kExRightsSuffixes[static_cast<size_t>(data.ex_rights())]);
}

std::vector<TextRun> TitleQuoteOf(const KLineData& data) {
  const auto stock = LoadedStock::Of(data.stock());
  if (!stock) return {};
  const QuoteRecord& quote = stock->quote;
  // The previous settlement goes before the previous close. The label further down is chosen by
  // the kind of instrument, not by which of the two was given.
  const int32_t reference = FirstGiven({quote.prev_settlement, quote.prev_close});
  std::vector<TextRun> runs;
  // Adds a label and a price as two runs, so that only the price is coloured by its direction. A
  // missing price counts as zero and is written "---", without the percentage.
  const auto add = [&](const QString& label, int32_t stored, const QString& suffix = {}) {
    const int32_t price = ValueOrZero(stored);
    const QString text = data.prices().Text(stock->name, price);
    runs.push_back({label, ThemeColors[ThemeColor::kChartText]});
    runs.push_back({price ? text + suffix : "---", UpDownColor(price, reference), kTitleQuoteGap});
  };

  const PackedTickTime time =
      CReferMgr::GetInstance().TickTimeToDisplay(stock->stock.market, quote.time);
  // Has no value when no percentage can be formed; the last price then stands alone.
  const auto change = PercentChange(quote.last, reference);
  add(Format("[%02d:%02d:%02d] 最新:", time.hour(), time.minute(), time.second()), quote.last,
      change ? Format(" %+.2f%%", *change) : QString());
  add("今开:", quote.open);
  add("最高:", quote.high);
  add("最低:", quote.low);
  const bool settles = stock->InFuturesMarket() || stock->type().kind == StockKind::kForeignFuture;
  add(settles ? "昨结:" : "昨收:", reference);
  return runs;
}

// The position must lie on the time axis. An intraday bar is written from just after the previous
// position's time to its own: 09:30 followed by 09:35 gives "09:30:01~09:35:00", with the day of
// the end.
QString PositionDateText(const KLineData& data, int position) {
  const PackedDateTime end = data.ShownTime(data.time_axis()[position]);
  if (data.cycle().IsDayBased()) {
    return Format("%u-%02u-%02u(%s)", end.year(), end.month(), end.day(),
                  kWeekdayCharacters.mid(PackedDayOfWeek(end), 1));
  }
  const QString day = Format("%02u-%02u ", end.month(), end.day());
  // The first position has no predecessor to start from, so only its end is written.
  if (position == 0) return day + Format("%02u:%02u", end.hour(), end.minute());
  const PackedDateTime start = data.ShownTime(data.time_axis()[position - 1]);
  return day + Format("%02u:%02u:01~%02u:%02u:00", start.hour(), start.minute(), end.hour(),
                      end.minute());
}

DataWindow DataWindowOf(const KLineData& data, std::optional<int> position) {
  const auto stock = LoadedStock::Of(data.stock());
  if (!stock) return {};
  DataWindow window = EmptyDataWindow(*stock, data.cycle());
  // No position is passed on as -1. Whenever the index comes back negative, the window keeps its
  // dashes.
  const int index = data.BarAt(position.value_or(-1), data.bars());
  if (index < 0) return window;

  const KLineBar& bar = data.bars()[index];
  const PackedDateTime time = data.ShownTime(bar.time);
  window.heading =
      data.cycle().IsDayBased()
          ? Format("%04d%02d%02d", time.year(), time.month(), time.day())
          : Format("%02d%02d%02d%02d", time.month(), time.day(), time.hour(), time.minute());

  const IDS& name = stock->name;
  const PriceDisplay& prices = data.prices();
  const BarChange change = ChangeOfBar(data, *stock, index);
  // Rows that this window lacks are ignored. Without a reference the price is compared with
  // itself, so it shows as unchanged.
  const auto set = [&](size_t row, const QString& text, int32_t price) {
    if (row >= window.rows.size()) return;
    window.rows[row].value = text;
    window.rows[row].color = UpDownColor(price, change.reference ? change.reference : price);
  };
  const auto set_price = [&](size_t row, int32_t price) {
    set(row, prices.Text(name, price), price);
  };
  set_price(kOpenRow, bar.open);
  set_price(kHighRow, bar.high);
  set_price(kLowRow, bar.low);
  set_price(kCloseRow, bar.close);
  set_price(kSettlementRow, bar.settlement);
  // Volume and amount are written directly rather than through `set`, because they have no
  // direction and keep the colour of plain figures.
  window.rows[kVolumeRow].value = Format("%.0f", double{bar.volume});
  window.rows[kAmountRow].value = KeepsOpenInterest(stock->market.kind())
                                      ? QString::number(bar.open_interest)
                                      : BarAmountText(bar.amount);
  // Leaves the dashes in both change rows, rather than measuring a change from zero.
  if (change.reference == 0) return window;

  // Subtracted as doubles, so that two stored prices far apart cannot overflow. 5100 against 5000
  // gives 100 in stored units, which Value turns into a price, and +2.00% below.
  const double by = static_cast<double>(change.price) - change.reference;
  set(kChangeRow, Format("%+.*f", prices.Decimals(name), prices.Value(name, by)), bar.close);
  const double percent = PercentChange(change.price, change.reference).value_or(0);
  set(kPercentRow, Format("%+.2f%%", percent), bar.close);
  return window;
}

}  // namespace vexa
