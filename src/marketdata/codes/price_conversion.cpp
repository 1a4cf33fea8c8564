/*
 * Combines a foreign future's entry in one profile with an exchange rate from another. The entry
 * names the rate's key, so it has to be read first. Instruments of other market kinds, and entries
 * without a usable factor or first unit, give no conversion.
 */
#include "marketdata/codes/price_conversion.h"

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

}  // namespace

// An entry is "factor|unit as quoted|unit when converted|decimals|key of the rate".
std::optional<PriceConversion> ConversionOf(STKPTR stock) {
  const auto loaded = LoadedStock::Of(stock);
  if (!loaded || loaded->market.kind() != MarketKind::kForeignFutures) return std::nullopt;
  const auto conversions = LoadProfile(kConversionsFile);
  GbkView entry = conversions->GetString("PARAM", loaded->name.code);
  // Each call takes the next field off the front of the entry, so the calls below must keep the
  // order of the fields.
  const auto next = [&entry] { return ReadTrimmedField(entry, '|', kLongestConversionField); };

  PriceConversion conversion;
  conversion.factor = next().ToDouble();
  conversion.plain_unit = next().ToQString();
  conversion.converted_unit = next().ToQString();
  conversion.decimals = std::clamp(next().ToInt(), 0, kMostConvertedDecimals);
  // A factor of 2 and a rate of 7 give 14; without a listed rate the factor stays 2.
  conversion.factor *= LoadProfile(kExchangeRatesFile)->GetString("FOREX", next(), "1").ToDouble();

  const bool sound = std::isfinite(conversion.factor) && conversion.factor > 0;
  return sound && !conversion.plain_unit.isEmpty() ? std::optional(conversion) : std::nullopt;
}

}  // namespace vexa
