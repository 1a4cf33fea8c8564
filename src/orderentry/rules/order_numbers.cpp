#include "orderentry/rules/order_numbers.h"

#include <algorithm>

#include "tradesession/context/trade_numbers.h"
#include "ui/controls/edits/number_text.h"

namespace vexa {
namespace {

bool IsAllDigits(QStringView text) {
  return std::ranges::all_of(text, [](QChar c) { return c >= u'0' && c <= u'9'; });
}

}  // namespace

std::optional<double> ParseOrderPrice(QStringView text) {
  text = text.trimmed();
  QString digits = text.sliced(text.startsWith(u'-') ? 1 : 0).toString();
  bool is_number = false;
  const double price = text.toDouble(&is_number);
  if (!is_number || !IsAllDigits(digits.remove(u'.'))) return std::nullopt;
  return price;
}

int ParseOrderVolume(const QString& text) {
  return IsNumber(text, NumberKind::kCount) ? text.trimmed().toInt() : 0;
}

QString FormatOrderPrice(double price, int decimals) {
  return QString::number(price, 'f', decimals);
}

QString CaptionWithLots(const QString& caption, int lots) {
  constexpr int kCountWidth = 5;
  return caption + (lots > 0 ? QString("(%1)").arg(lots) : QString()).leftJustified(kCountWidth);
}

PriceKind GetDefaultPriceKind(const TradeSettings& settings) {
  const PriceKind kind = PriceKindOfCode(settings.default_price);
  const bool of_exchange =
      kind >= PriceKind::kFirstExchangeType && kind <= PriceKind::kLastExchangeType;
  return kind == PriceKind::kTyped || of_exchange ? PriceKind::kOpposite : kind;
}

double StepPrice(double price, double tick, SpinDirection way, OffTickStep off_tick) {
  if (!IsPriceSet(price) || !IsPriceSet(tick)) return 0;
  if (way == SpinDirection::kUp) return FloorToTick(price + tick, tick);
  const auto onto_grid = off_tick == OffTickStep::kToNextTick ? CeilToTick : FloorToTick;
  return std::max(onto_grid(price - tick, tick), tick);
}

double PanelStepBase(double buy_price, double sell_price, SpinDirection way) {
  return way == SpinDirection::kUp ? std::max(buy_price, sell_price)
                                   : std::min(buy_price, sell_price);
}

double EntryStepBase(PriceKind kind, const QuotePrices& quote, double tick, SpinDirection way) {
  if (kind == PriceKind::kLast || kind == PriceKind::kLimitUp || kind == PriceKind::kLimitDown) {
    return PriceOfKind(kind, TradeDirection::kBuy, quote, tick, {.use_last_close = true});
  }
  if (quote.bid == 0 && quote.ask == 0) return 0;
  if (way == SpinDirection::kUp) return (quote.ask != 0 ? quote.ask : quote.bid) - tick;
  return (quote.bid != 0 ? quote.bid : quote.ask) + tick;
}

int StepVolume(int volume, SpinDirection way, int most) {
  return std::clamp(AddLots(volume, way == SpinDirection::kUp ? 1 : -1), 1, most);
}

int DefaultCloseVolume(const ProductDefaults& defaults, int closable) {
  const int set = defaults.default_close_volume;
  if (set == 0) return closable;
  return closable > 0 ? std::min(set, closable) : set;
}

}  // namespace vexa
