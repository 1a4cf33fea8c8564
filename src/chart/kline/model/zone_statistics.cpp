/*
 * Sums up a run of bars and turns the result into ready-made texts. BarsInRange cuts the run out
 * of a longer series; ZoneStatistics::Of gathers extremes and sums in one pass, picks the price
 * that changes are measured from, and formats each figure by the kind of market. Figures that do
 * not apply are left as empty strings.
 */
#include "chart/kline/model/zone_statistics.h"

#include "chart/kline/model/bar_series.h"
#include "core/large_units.h"
#include "marketdata/history/loaded_stock.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/shown_facts.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

// Needs at least one bar, as the extremes start from the first.
struct ZoneSums {
  explicit ZoneSums(std::span<const KLineBar> bars) : high(bars[0].high), low(bars[0].low) {
    for (const KLineBar& bar : bars) {
      high = std::max(high, int32_t{bar.high});
      low = std::min(low, int32_t{bar.low});
      volume += bar.volume;
      amount += bar.amount;
      // Divided by the volume later: closes of 10 and 12 with volumes of 100 and 300 give 4600 /
      // 400 = 11.5.
      weighted_close += bar.close * bar.volume;
    }
  }

  int32_t high;
  int32_t low;
  double volume = 0;
  double amount = 0;
  double weighted_close = 0;
};

double ZoneBasePrice(const KLineBar& first, MarketKind market, AgentKind period) {
  // Daily bars of these markets are measured from the first bar's settlement price, if it has one.
  // Otherwise its close is the base, so a single bar then shows a change of 0.
  const bool settles = market == MarketKind::kDomesticFutures || market == MarketKind::kSpot;
  return settles && period == AgentKind::kDays && first.settlement != 0 ? first.settlement
                                                                        : first.close;
}

QString ZoneAmountText(std::span<const KLineBar> bars, double amount, MarketKind market) {
  if (IsFuturesKind(market)) {
    // Widened to 64 bits before subtracting, so that the difference cannot overflow. The summed
    // amount is not used for futures.
    return Format("%d", int64_t{bars.back().open_interest} - bars.front().open_interest);
  }
  return market == MarketKind::kSpot ? Format("%.0f", amount) : BarAmountText(amount);
}

}  // namespace

std::span<const KLineBar> BarsInRange(std::span<const KLineBar> bars, TimeRange range) {
  bars = bars.subspan(FirstBarFrom(bars, range.from));
  // One above range.to makes the end inclusive. The search runs on the span already cut, so its
  // result is a length and not an index into the whole series.
  return bars.first(FirstBarFrom(bars, PackedDateTime(range.to.value() + 1)));
}

ZoneStatistics ZoneStatistics::Of(std::span<const KLineBar> bars, STKPTR stock, AgentKind period,
                                  const PriceDisplay& prices) {
  const auto loaded = LoadedStock::Of(stock);
  if (!loaded || bars.empty()) return {};
  const IDS& name = loaded->name;
  const MarketKind market = loaded->market.kind();
  const ZoneSums sums(bars);
  const double base = ZoneBasePrice(bars.front(), market, period);
  const auto price = [&](double stored) { return prices.Text(name, stored); };
  // With a base of 50, a close of 55 gives +10.00% and a range from 45 to 60 an amplitude of
  // 30.00%. A base of 0 gives 0 instead of a division by zero.
  const auto percent = [base](double part) { return base == 0 ? 0 : part * 100 / base; };

  ZoneStatistics zone;
  zone.open = price(bars.front().open);
  zone.high = price(sums.high);
  zone.low = price(sums.low);
  zone.close = price(bars.back().close);
  zone.change = Format("%+.2f%%", percent(bars.back().close - base));
  zone.amplitude = Format("%.2f%%", percent(static_cast<double>(sums.high) - sums.low));
  // Forex stops here, so volume, amount, weighted price and turnover stay empty.
  if (market == MarketKind::kForex) return zone;

  zone.volume = Format("%.0f", sums.volume);
  zone.amount = ZoneAmountText(bars, sums.amount, market);
  if (sums.volume != 0) zone.weighted_price = price(sums.weighted_close / sums.volume);
  constexpr double kSharesInLot = 100;
  // Volume counts lots of 100 shares, while the turnover is worked out from shares.
  const auto turnover = TurnoverPercent(GetFinanceRecord(stock), sums.volume * kSharesInLot);
  if (turnover) zone.turnover = Format("%.2f%%", *turnover);
  return zone;
}

}  // namespace vexa
