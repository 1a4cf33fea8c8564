// Reading, writing and stepping the price and the volume of an order. The panels and the trade
// window's own entry differ in places, and each difference has a name here.
#pragma once

#include <optional>

#include "tradesession/orders/order_price.h"
#include "tradesession/settings/trade_settings.h"
#include "ui/controls/buttons/xp_up_down.h"

namespace vexa {

inline constexpr int kMostPanelVolume = 99'999'999;
inline constexpr int kMostEntryVolume = 32'767;

// Nothing unless the whole text is a plain decimal number.
std::optional<double> ParseOrderPrice(QStringView text);
// 0 unless the whole text is a count.
int ParseOrderVolume(const QString& text);
QString FormatOrderPrice(double price, int decimals);
// "全撤(7)", or the bare caption for none, padded so that the caption keeps its place.
QString CaptionWithLots(const QString& caption, int lots);

// The kind that a panel starts with. A setting that names none on offer gives the opposite price.
PriceKind GetDefaultPriceKind(const TradeSettings& settings);

// Where a step down from between two ticks lands: from 3500.3, on 3500 or on 3499.
enum class OffTickStep { kToNextTick, kAWholeTick };

// Never below one tick. 0 without a price or a tick.
double StepPrice(double price, double tick, SpinDirection way,
                 OffTickStep off_tick = OffTickStep::kToNextTick);

// What is stepped while the field shows a kind. A panel steps past the prices on its buttons.
double PanelStepBase(double buy_price, double sell_price, SpinDirection way);
// The entry's first step from the opposite or the queue price lands on the ask or the bid.
double EntryStepBase(PriceKind kind, const QuotePrices& quote, double tick, SpinDirection way);

// From 1 to `most`.
int StepVolume(int volume, SpinDirection way, int most = kMostPanelVolume);

// A product's default close volume, where it has one, is a cap on the closable lots.
int DefaultCloseVolume(const ProductDefaults& defaults, int closable);

}  // namespace vexa
