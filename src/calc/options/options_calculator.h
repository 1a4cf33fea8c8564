// An option's terms and values, from its record and the live quotes, and the rules by which its
// names are read. Nothing is kept between calls.
//
// A value is missing for an instrument that is no option, and while a price that it needs is.
#pragma once

#include <optional>
#include <vector>

#include "calc/common_calculator.h"
#include "calc/options/options_data.h"

namespace vexa {

// An option's name, taken apart.
struct OptionCode {
  bool operator==(const OptionCode&) const = default;

  // The underlying's code; for an index option, its product and month.
  Gbk contract;
  // Call or put, as it is written.
  Gbk letter;
  Gbk strike;
  // Of stock options only.
  Gbk adjustment{};
  Gbk month{};
};

struct StockOption {
  const IDS* underlying;
  OptionCode code;
};

enum class Moneyness { kOut = -1, kAt = 0, kIn = 1 };

class OptionsCalculator final : public CommonCalculator {
 public:
  static constexpr CalculatorType kType = CalculatorType::kOptions;

  // Terms. Those that are not optional are null, 0 or empty for what is no option.
  const IDS* GetUnderlyingRecord(STKPTR option) const;
  CallPut GetCallPutSign(STKPTR option) const;
  int32_t GetStrikeRaw(STKPTR option) const;
  double GetStrikePrice(STKPTR option) const;
  bool IsExpiryFromServer(STKPTR option) const;
  std::optional<PackedDateTime> GetExpiryDate(STKPTR option) const;
  std::optional<PackedDateTime> GetExerciseStartDate(STKPTR option) const;
  std::optional<PackedDateTime> GetExerciseEndDate(STKPTR option) const;
  std::optional<ExerciseStyle> GetExerciseStyle(STKPTR option) const;
  std::optional<int32_t> GetExerciseRatio(STKPTR option) const;
  // OptionsData::series_key, which names one side of a month.
  Gbk GetSeriesKey(STKPTR option) const;
  // "C3200", or with its month "06P5000" for an index option.
  Gbk FormatShortName(STKPTR option) const;

  // As the server sent them, and 0 until it has.
  std::optional<double> GetHistoricalVolatility(STKPTR option) const;
  std::optional<double> GetImpliedVolatility(STKPTR option) const;
  std::optional<double> GetDelta(STKPTR option) const;
  std::optional<double> GetGamma(STKPTR option) const;
  std::optional<double> GetRho(STKPTR option) const;
  std::optional<double> GetTheta(STKPTR option) const;
  std::optional<double> GetVega(STKPTR option) const;

  // Negative out of the money; the next two stop at 0.
  std::optional<double> CalcRawIntrinsicValue(STKPTR option) const;
  std::optional<double> CalcIntrinsicValue(STKPTR option) const;
  std::optional<double> CalcTimeValue(STKPTR option) const;
  std::optional<double> CalcLeverage(STKPTR option) const;
  std::optional<double> CalcEffectiveLeverage(STKPTR option) const;
  // The percentage by which the underlying must move for the option to pay for itself.
  std::optional<double> CalcPremiumRate(STKPTR option) const;
  std::optional<Moneyness> GetMoneyness(STKPTR option) const;

  // The tables of OptionsDataCenter.
  bool IsOption(STKPTR stock) const;
  bool IsUnderlying(STKPTR stock) const;
  std::vector<STKPTR> GetOptionsOfUnderlying(STKPTR underlying) const;
  // The varieties of one kind of option.
  std::vector<Gbk> ListKeyTexts(StockKind kind) const;
  std::vector<Gbk> ListVarieties() const;
  std::vector<Gbk> ListSeriesOfVariety(GbkView variety) const;
  std::vector<STKPTR> GetSeriesOptions(GbkView variety, GbkView series) const;
  const IDS* GetSeriesUnderlying(GbkView variety, GbkView series) const;
  // "variety|series"; empty when the option is in none.
  Gbk FindSeriesEntry(STKPTR option) const;
  // A date from the server, if any of the options has one, holds over a computed one.
  std::optional<PackedDateTime> GetSeriesExpiryDate(GbkView variety, GbkView series) const;
  bool MarketHasOptions(uint16_t market_code) const;

  // The ways in which exchanges write an option. Rules 1 to 5 hold only if the contract that they
  // find is in one of the markets that Setting.ini lists for them. Of the extended name:
  std::optional<OptionCode> ParseRule1(STKPTR option) const;  // C2500si2701
  std::optional<OptionCode> ParseRule2(STKPTR option) const;  // m2701-C-3200
  std::optional<OptionCode> ParseRule3(STKPTR option) const;  // cu2701C70000
  std::optional<OptionCode> ParseRule4(STKPTR option) const;  // IO2612-C-4000
  // Of the name, with the strike that ends the extended name, which follows adjustments:
  std::optional<OptionCode> ParseRule5(STKPTR option) const;  // 510050C2612M02800
  std::optional<OptionCode> ParseRule6(STKPTR option) const;  // 159919C2612M004000
  const IDS* FindUnderlyingByRule1(STKPTR option) const;
  const IDS* FindUnderlyingByRule2(STKPTR option) const;
  const IDS* FindUnderlyingByRule3(STKPTR option) const;
  // The index, not the future of the same month.
  const IDS* FindUnderlyingByRule4(STKPTR option) const;
  const IDS* FindStockOptionUnderlying(STKPTR option) const;
  // By rule 5 or 6, as the underlying's market has it.
  std::optional<StockOption> ParseStockOption(STKPTR option) const;
};

}  // namespace vexa
