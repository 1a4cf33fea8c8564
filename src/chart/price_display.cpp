#include "chart/price_display.h"

#include <algorithm>
#include <cmath>

#include "core/text.h"
#include "marketdata/history/loaded_stock.h"
#include "platform/os/files/profile_files.h"

namespace vexa {
namespace {

constexpr char kConversionsFile[] = "..\\cfg\\forfur.ini";
constexpr char kExchangeRatesFile[] = "..\\cfg\\forex.ini";
constexpr size_t kLongestConversionField = 32;
constexpr int kMostConvertedDecimals = 8;

// "factor|unit as quoted|unit when converted|decimals|key of the rate"
std::optional<PriceConversion> ReadConversion(GbkView code) {
  const auto conversions = LoadProfile(kConversionsFile);
  GbkView entry = conversions->GetString("PARAM", code);
  const auto next = [&entry] { return ReadTrimmedField(entry, '|', kLongestConversionField); };

  PriceConversion conversion;
  conversion.factor = next().ToDouble();
  conversion.plain_unit = next().ToQString();
  conversion.converted_unit = next().ToQString();
  conversion.decimals = std::clamp(next().ToInt(), 0, kMostConvertedDecimals);
  conversion.factor *= LoadProfile(kExchangeRatesFile)->GetString("FOREX", next(), "1").ToDouble();

  const bool sound = std::isfinite(conversion.factor) && conversion.factor > 0;
  return sound && !conversion.plain_unit.isEmpty() ? std::optional(conversion) : std::nullopt;
}

}  // namespace

void PriceDisplay::Load(STKPTR stock) {
  const auto loaded = LoadedStock::Of(stock);
  const bool foreign = loaded && loaded->market.kind() == MarketKind::kForeignFutures;
  conversion_ = foreign ? ReadConversion(loaded->name.code) : std::nullopt;
  if (!conversion_) converted_ = false;
}

double PriceDisplay::Value(const IDS& name, double stored) const {
  return name.divisor != 0 ? stored * factor() / name.divisor : 0;
}

QString PriceDisplay::Text(const IDS& name, double stored) const {
  return QString::number(Value(name, stored), 'f', Decimals(name));
}

}  // namespace vexa
