/*
 * Turns the server's reply to a ranking into one sort value for each given item, in the order of
 * the items. A table of rules gives each column its record shape and the function that calculates
 * the value. The records are first gathered by instrument and then looked up item by item, so the
 * reply may come in another order or lack some items. ServerColumnOf names the column to ask the
 * server for when the wanted one is ranked by the figures of another.
 */
#include "quote/sorting/ranking_reply.h"

#include <cmath>

#include "calc/data_center.h"
#include "calc/options/options_data_center.h"
#include "core/no_value.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/shown_facts.h"
#include "marketdata/market/volume_pace.h"
#include "net/wire/requests.h"
#include "quote/columns/columns.h"
#include "quote/columns/figures.h"
#include "quote/sorting/row_sorts.h"

namespace vexa {
namespace {

using enum ColumnId;
using figure::Value;

constexpr double kMinVolumeBase = 0.01;

// What follows the instrument in a record: so many 32-bit words, then so many doubles.
struct Shape {
  // Counted without padding, as the records are packed. Two words and a double take 4 + 2 * 4 + 8
  // = 20 bytes with a 4-byte WireStock.
  size_t size() const {
    return sizeof(WireStock) + words * sizeof(int32_t) + doubles * sizeof(double);
  }

  int words = 0;
  int doubles = 0;
};

constexpr Shape kOneWord{.words = 1};
constexpr Shape kTwoWords{.words = 2};
constexpr Shape kThreeWords{.words = 3};
constexpr Shape kOneDouble{.doubles = 1};
constexpr Shape kTwoDoubles{.doubles = 2};
constexpr Shape kTwoWordsAndDouble{.words = 2, .doubles = 1};

// Room for the largest shape. What a shape does not carry stays 0, so a function must be paired
// with a shape that has all it reads.
struct Figures {
  WireStock stock;
  int32_t words[3] = {};
  double doubles[2] = {};
};

std::optional<Figures> ReadFigures(ByteView& reply, Shape shape) {
  // The whole record is taken off first. The reads below ask for just the bytes that size()
  // counted, so they cannot run short, and a cut-off tail ends the reading.
  auto record = reply.Take(shape.size());
  if (!record) return std::nullopt;
  Figures figures{*record->Read<WireStock>()};
  for (int i = 0; i < shape.words; ++i) figures.words[i] = *record->Read<int32_t>();
  for (int i = 0; i < shape.doubles; ++i) figures.doubles[i] = *record->Read<double>();
  return figures;
}

// Of the two stock exchanges, in percent.
struct IndexChanges {
  double shse = 0;
  double szse = 0;
};

// Holds the source by reference, so it may not outlive the call that it is made for.
struct Item : Figures {
  ColumnId column;
  const ColumnSource& source;
  IndexChanges index_changes;
  RankingReader reader;
};

// The words are a price and what it is measured against.
Value PercentChange(const Figures& figures) {
  return vexa::PercentChange(figures.words[0], figures.words[1]);
}

IndexChanges ReadIndexChanges(ByteView& reply) {
  const auto read = [&] {
    return PercentChange(ReadFigures(reply, kTwoWords).value_or(Figures())).value_or(0);
  };
  // Braces evaluate from left to right, so Shanghai's record is read before Shenzhen's. A record
  // that is missing or gives no change counts as 0.
  return {read(), read()};
}

Value Price(const Item& item) {
  if (!item.words[0] || !item.source.record.divisor) return std::nullopt;
  return item.source.Price(item.words[0]);
}

Value Count(const Item& item) { return item.words[0]; }
Value AsSent(const Item& item) { return item.doubles[0]; }
Value Lots(const Item& item) { return item.doubles[0] / item.source.record.VolumeUnit(); }

Value ChangePercent(const Item& item) { return PercentChange(item); }

Value Change(const Item& item) {
  const auto [last, reference, unused] = item.words;
  const uint32_t divisor = item.source.record.divisor;
  if (!ValueOrZero(last) || !ValueOrZero(reference) || !divisor) return std::nullopt;
  // Widened to double before subtracting, so that two 32-bit prices cannot overflow. With a
  // divisor of 100, 1050 against 1000 gives 0.5.
  return (static_cast<double>(last) - reference) / divisor;
}

Value Amplitude(const Item& item) {
  const auto [high, low, reference] = item.words;
  if (!high || !low || !ValueOrZero(reference)) return std::nullopt;
  // A high of 1100 and a low of 1000 against a reference of 1000 give 10 percent. The absolute
  // value keeps the result from turning negative with a negative reference.
  return (static_cast<double>(ValueOrZero(high)) - ValueOrZero(low)) * kPercent /
         std::abs(static_cast<double>(reference));
}

// The change less that of the exchange's index: up 3 percent while the index is up 1 gives 2. In
// other markets the option board ranks by the plain change, and other readers get 0.
Value Strength(const Item& item) {
  const Value change = PercentChange(item);
  if (!change) return std::nullopt;
  switch (item.source.market.code()) {
    case market_code::kShse:
      return *change - item.index_changes.shse;
    case market_code::kSzse:
      return *change - item.index_changes.szse;
    default:
      return item.reader == RankingReader::kOptionBoard ? *change : 0;
  }
}

Value FastChange(const Item& item) {
  const Value change = PercentChange(item);
  // In the quote table a missing change ranks as 0, among the unchanged ones. Other readers treat
  // it as missing.
  return item.reader == RankingReader::kQuoteTable ? change.value_or(0) : change;
}

Value VolumeRatio(const Item& item) {
  const auto [volume, base] = item.doubles;
  // Written as a negated comparison, so that a base that is not a number is refused as well.
  if (!(base > kMinVolumeBase)) return std::nullopt;
  return PaceOfVolume(item.source.market, item.source.type, volume, base);
}

Value OrderRatio(const Item& item) {
  return BookBalance({.bids = item.doubles[0], .asks = item.doubles[1]});
}

// The words are today's open interest and yesterday's.
Value OfOpenInterest(const Item& item) {
  // Doubles let the difference go below zero and not overflow. With 1200 today and 1000 yesterday
  // the change is 200, the relative change 0.2 and the ratio 1.2. Only the plain change can do
  // without a figure for yesterday.
  const double today = item.words[0];
  const double yesterday = item.words[1];
  if (!item.source.HasOpenInterest()) return std::nullopt;
  if (item.column == kInterestChange) return today - yesterday;
  if (yesterday == 0) return std::nullopt;
  return (item.column == kInterestRatio ? today : today - yesterday) / yesterday;
}

Value OptionFigure(const Item& item) {
  // Other instruments can stand among the items; they get no value, whatever number the server
  // sent.
  if (!DataCenter::Get<OptionsDataCenter>().IsOption(item.source.stock)) return std::nullopt;
  return item.doubles[0];
}

Value FromBondPrices(const Item& item) {
  const auto [last, reference, unused] = item.words;
  if ((!last && !reference) || !item.source.record.divisor) return std::nullopt;
  return figure::BondFigureAt(item.source, item.column, last, reference);
}

// The calculators read the option's quote.
Value FromOptionPrices(const Item& item) {
  const auto [last, reference, unused] = item.words;
  if (!last && !reference) return std::nullopt;
  // The words only show that there is a price. The figure itself comes from the quote in memory,
  // which FillIdleQuotes can bring up to date from the same reply beforehand.
  const Value value = GetColumnValue(item.source.stock, item.column);
  // A time value of 0 or less counts as missing. A comparison with an empty value is false, so
  // that case ends as missing too.
  return item.column != kTimeValue || value > 0 ? value : std::nullopt;
}

// For the columns from `first` to `last`.
struct Rule {
  Value (*value)(const Item&);
  Shape shape;
  ColumnId first;
  ColumnId last = first;
};

// The ranges include both ends and follow the order of ColumnId. A column inserted there between
// two ends falls under that rule, so check this table when the enum changes.
constexpr Rule kRules[] = {
    {Price, kOneWord, kPrevSettlement, kLast},
    {Price, kOneWord, kBid, kSettlement},
    {Price, kOneWord, kPrevClose},
    {Price, kOneWord, kAverage},
    {Count, kOneWord, kOpenInterest},
    {Count, kOneWord, kPrevOpenInterest},
    {Lots, kOneDouble, kVolume},
    {Lots, kOneDouble, kLastVolume},
    {Lots, kOneDouble, kBidVolume, kAskVolume},
    {AsSent, kOneDouble, kAmount},
    {AsSent, kOneDouble, kActivity},
    {Change, kTwoWords, kChange},
    {ChangePercent, kTwoWords, kChangePercent},
    {Amplitude, kThreeWords, kAmplitude},
    {VolumeRatio, kTwoDoubles, kVolumeRatio},
    {Strength, kTwoWords, kStrength},
    {OrderRatio, kTwoDoubles, kOrderRatio},
    {FastChange, kTwoWords, kFastChange},
    {OfOpenInterest, kTwoWords, kInterestChange},
    {OfOpenInterest, kTwoWords, kInterestChangePercent},
    {OfOpenInterest, kTwoWords, kInterestRatio},
    {FromBondPrices, kTwoWords, kYield},
    {FromBondPrices, kTwoWords, kFullPrice, kTf12Return},
    {FromBondPrices, kTwoWords, kT03NetBasis, kT12Return},
    {OptionFigure, kOneDouble, kHistVolatility, kMoneyness},
    {FromOptionPrices, kTwoWords, kTimeValue},
    {FromOptionPrices, kTwoWords, kLeverage, kPremiumRate},
    {FromOptionPrices, kTwoWordsAndDouble, kEffectiveLeverage},
};

const Rule* RuleOf(ColumnId column) {
  for (const Rule& rule : kRules) {
    // The first match wins, so an earlier rule hides a later one that overlaps it.
    if (rule.first <= column && column <= rule.last) return &rule;
  }
  return nullptr;
}

}  // namespace

ColumnId ServerColumnOf(ColumnId column) {
  switch (column) {
    case kTurnover:
      return kVolume;
    case kPriceEarnings:
    case kFloatValue:
    case kTotalValue:
    case kPriceBook:
    case kContribution:
      return kChange;
    default:
      return column;
  }
}

std::optional<std::vector<double>> ReadRankingValues(ByteView reply, ColumnId column,
                                                     std::span<const BLKSTKPTR> items,
                                                     bool descending, RankingReader reader) {
  const Rule* rule = RuleOf(column);
  if (!rule) return std::nullopt;
  // For this column two index records stand ahead of the others. They must be taken off first, or
  // the loop below would read them as instruments.
  const IndexChanges index_changes = column == kStrength ? ReadIndexChanges(reply) : IndexChanges();

  std::map<STKMS, Figures> records;
  while (const auto figures = ReadFigures(reply, rule->shape)) {
    const STKPTR named{.market = FindMarketIndexByCode(figures->stock.market_code),
                       .index = figures->stock.index};
    // emplace keeps the first record if an instrument comes twice.
    records.emplace(STKMS::FromStkPtr(named), *figures);
  }

  // Every value starts as the one for missing figures, which depends on the sort direction. Items
  // with no source, no record or no result keep it, so the list always has as many values as there
  // are items.
  std::vector<double> values(items.size(), MissingSortValue(descending));
  for (size_t i = 0; i < items.size(); ++i) {
    const auto source = ColumnSource::Of(items[i].ToStkPtr());
    const auto record = records.find(STKMS::FromStkPtr(items[i].ToStkPtr()));
    if (!source || record == records.end()) continue;
    values[i] =
        rule->value({record->second, column, *source, index_changes, reader}).value_or(values[i]);
  }
  return values;
}

}  // namespace vexa
