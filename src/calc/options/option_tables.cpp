// OptionsDataCenter: finds the options and their underlyings. An instrument whose underlying is not
// found is no option to the rest of the terminal.
#include "calc/calc_center.h"
#include "calc/options/options_calculator.h"
#include "calc/options/options_data_center.h"
#include "core/time/time_recorder.h"
#include "marketdata/market/lookups.h"
#include "platform/os/ascii.h"

namespace vexa {
namespace {

// Each instrument of an option kind passes these in order: AddIfOption marks the first and the
// last, and the function it calls marks the one between.
enum Checkpoint : uint32_t { kBegun, kLookedUp, kDone };

void Mark(Checkpoint checkpoint) {
  TimeRecorder::GetInstance().Record(Pipeline::kOptionIndex, checkpoint == kBegun, checkpoint);
}

const OptionsCalculator& Rules() { return CalcCenter::Get<OptionsCalculator>(); }

}  // namespace

// Needs the instruments loaded. The series of future options come last, because they are read from
// options_of_underlying_, which is complete only when the walk over the markets has ended.
void OptionsDataCenter::BuildOptionTables() {
  for (const auto& market : MarketTable()) {
    // Asks the market's list of types first, to spare the walk over the instruments of a market
    // without options.
    if (!Rules().MarketHasOptions(market->code())) continue;
    for (const IDS& record : market->instruments()) {
      AddIfOption(record, market->GetTypeInfo(record).kind);
    }
  }
  AddFutureSeries();
}

void OptionsDataCenter::AddIfOption(const IDS& record, StockKind kind) {
  if (!IsOptionKind(kind)) return;
  Mark(kBegun);
  TimeRecorder::GetInstance().Tag(Pipeline::kOptionIndex, record.code);
  const STKPTR option = STKPTR::FromNameRecord(&record);
  if (kind == StockKind::kFutureOption) AddFutureOption(option);
  if (kind == StockKind::kIndexOption) AddIndexOption(option);
  if (kind == StockKind::kStockOption) AddStockOption(option);
  Mark(kDone);
}

// Tries rules 2, 3 and 1 in that order and stops at the first that finds a future, so an option is
// registered once. The rule is stored with it for CompleteFutureOption to split the name the same
// way.
void OptionsDataCenter::AddFutureOption(STKPTR option) {
  const auto found_by = [&](OptionRule rule, const IDS* future) {
    if (future) Register(option, *future, rule, StockKind::kFutureOption);
    return future != nullptr;
  };
  const IDS* by_rule2 = Rules().FindUnderlyingByRule2(option);
  // Marked after the first rule, so the time that rules 3 and 1 take counts towards kDone.
  Mark(kLookedUp);
  if (found_by(OptionRule::kRule2, by_rule2)) return;
  if (found_by(OptionRule::kRule3, Rules().FindUnderlyingByRule3(option))) return;
  found_by(OptionRule::kRule1, Rules().FindUnderlyingByRule1(option));
}

void OptionsDataCenter::AddIndexOption(STKPTR option) {
  const IDS* index = Rules().FindUnderlyingByRule4(option);
  Mark(kLookedUp);
  const std::optional<OptionCode> code = index ? Rules().ParseRule4(option) : std::nullopt;
  const Gbk product = code ? CommonCalculator::GetLetterPrefix(code->contract) : Gbk();
  // Covers a missing index, a name that cannot be split and a contract without letters. Past this
  // point `index` is not null.
  if (product.empty()) return;
  // The index is a stock exchange's, but the option expires by the futures exchange's rule.
  Register(option, *index, OptionRule::kRule4, StockKind::kIndexOption).market_code =
      market_code::kCffex;
  kind_varieties_[StockKind::kIndexOption].insert(product);
}

void OptionsDataCenter::AddStockOption(STKPTR option) {
  const std::optional<StockOption> parsed = Rules().ParseStockOption(option);
  Mark(kLookedUp);
  if (!parsed) return;
  // Stored as rule 5 even when rule 6 split the name. The stored rule is not used for stock
  // options: ParseStockOption chooses again by the underlying's market when the record is
  // completed.
  Register(option, *parsed->underlying, OptionRule::kRule5, StockKind::kStockOption);
  kind_varieties_[StockKind::kStockOption].insert(parsed->underlying->name.view());
}

// Writes both directions together, option to underlying and underlying to options, so that neither
// can be found without the other. The market code starts as the underlying's, and the returned
// reference lets AddIndexOption replace it.
OptionsData& OptionsDataCenter::Register(STKPTR option, const IDS& underlying, OptionRule rule,
                                         StockKind kind) {
  const STKPTR handle = STKPTR::FromNameRecord(&underlying);
  underlying_of_[option] = handle;
  options_of_underlying_[handle].insert(option);
  OptionsData& record = records_[option];
  record.rule = rule;
  record.market_code = GetMarketCode(underlying.market);
  record.kind = kind;
  return record;
}

// The options on the future "豆粕2701" are the series of that name, of the variety "豆粕".
void OptionsDataCenter::AddFutureSeries() {
  for (const auto& [underlying, options] : options_of_underlying_) {
    // Index and stock options get their series later, when their records are completed, from the
    // contract and the month in their own codes.
    if (GetStockType(underlying)->kind != StockKind::kFuture) continue;
    const GbkView name = GetNameRecord(underlying)->name;
    const size_t month = FindFirstDigit(name);
    // Lengths are in bytes: each of the two characters in 豆粕 takes two in GBK, so the first digit
    // of 豆粕2701 is at 4 and Left(4) is the variety.
    const GbkView variety = month < name.size() ? name.Left(month) : GbkView();
    kind_varieties_[StockKind::kFutureOption].insert(variety);
    if (variety.empty()) continue;
    for (const STKPTR option : options) AddToSeries(variety, name, option);
  }
}

// A series is listed under its variety in the same step that gives it an option. The options are
// kept under the joined key because a series name alone is not unique: for stock options it is a
// month such as 2306, which many underlyings share.
void OptionsDataCenter::AddToSeries(GbkView variety, GbkView series, STKPTR option) {
  series_by_variety_[variety].insert(series);
  series_options_[JoinSeriesKey(variety, series)].insert(option);
}

}  // namespace vexa
