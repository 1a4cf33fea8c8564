// What is known of one option: its terms, and the figures that the quote server works out.
#pragma once

#include <cstdint>

#include "core/time/packed_time.h"
#include "marketdata/market/stock_type.h"

namespace vexa {

enum class CallPut : int32_t { kCall = -1, kUnknown = 0, kPut = 1 };

// A server may send other values too.
enum class ExerciseStyle : int32_t { kEuropean = 0, kAmerican = 1, kBermudan = 2 };

// Empty for an unknown style.
QStringView ExerciseStyleName(ExerciseStyle style);

// The rule that found an option's underlying. Stock options all count as kRule5.
enum class OptionRule { kRule1, kRule2, kRule3, kRule4, kRule5 };

struct OptionsData {
  // 0 when it is not known.
  double StrikePrice() const {
    return strike_divisor != 0 ? static_cast<double>(strike_raw) / strike_divisor : 0;
  }
  // Sets the exercise dates with it, as the style has them; nothing for an unknown style.
  void SetExpiry(PackedDateTime date);

  OptionRule rule{};
  // The market whose expiry rule applies.
  uint16_t market_code = 0;
  StockKind kind{};
  // The future "m2701", the index option's month "IO2612", or the fund "510050".
  Gbk contract_code;
  // The letters of the contract code; for a stock option, the underlying's name.
  Gbk variety;
  // One side of one month: "IO2612-C" or "510050-2612-C".
  Gbk series_key;
  CallPut call_put = CallPut::kUnknown;

  bool expiry_from_server = false;
  PackedDateTime expiry_date;
  // Empty for an American option.
  PackedDateTime exercise_start_date;
  PackedDateTime exercise_end_date;

  int32_t contract_unit = 0;
  int32_t strike_raw = 0;
  int32_t strike_divisor = 0;
  ExerciseStyle exercise_style = ExerciseStyle::kEuropean;

  double hist_volatility = 0;
  double implied_volatility = 0;
  double delta = 0;
  double gamma = 0;
  double rho = 0;
  double theta = 0;
  double vega = 0;
};

}  // namespace vexa
