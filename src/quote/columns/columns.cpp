/*
 * Holds the table that says how each column is titled, computed, formatted, tinted, sorted and
 * flashed, and answers lookups in it. An id doubles as an index, so finding a column is one
 * subscript, and the table must stay in the order of the ids. A figure is reached through its
 * row's function pointer, which takes the instrument's records. The tables here are constants, so
 * the references and views handed out stay valid.
 */
#include "quote/columns/columns.h"

#include "quote/columns/figures.h"

namespace vexa {
namespace {

using namespace figure;
using enum ColumnId;
using As = CellFormat;
using By = SortRule;
using On = QuoteChange;

// Fields left out of a row take the defaults of QuoteColumn: plain tint, sorting by the server and
// no flash. So the row of kPrevSettlement, which stops at its format, has all three. A null rule
// marks a column without a single figure, such as kName or kBidAndAsk, and GetColumnValue gives
// nothing for it. A new column needs its row at the index of its id and a larger kColumnCount.
constexpr QuoteColumn kColumns[kColumnCount] = {
    {kRow, u"序", nullptr, As::kRowNumber, Tint::kDim, By::kOrder},
    {kName, u"名称", nullptr, As::kName, Tint::kName, By::kName},
    {kPrevSettlement, u"昨结", PrevSettlement, As::kPrice},
    {kOpen, u"开盘", Open, As::kPrice, Tint::kAgainstReference},
    {kHigh, u"最高", High, As::kPrice, Tint::kAgainstReference},
    {kLow, u"最低", Low, As::kPrice, Tint::kAgainstReference},
    {kLast, u"最新", Last, As::kPrice, Tint::kAgainstReference, By::kServer, On::kLast},
    {kVolume, u"成交量", Volume, As::kLots, Tint::kVolume, By::kServer, On::kVolume},
    {kAmount, u"成交金额", Amount, As::kAmount, Tint::kAmount},
    {kCode, u"代码", nullptr, As::kCode, Tint::kName, By::kCode},
    {kChange, u"涨跌", Change, As::kPrice, Tint::kLastAgainstReference},
    {kChangePercent, u"幅度%", ChangePercent, As::kTwoPlaces, Tint::kLastAgainstReference},
    {kAmplitude, u"振幅%", Amplitude, As::kTwoPlaces},
    {kVolumeRatio, u"量比", VolumeRatio, As::kTwoPlaces},
    {kStrength, u"强弱度", Strength, As::kSignedTwoPlaces, Tint::kSignOfHundredths},
    {kBalance, u"多空平衡", nullptr, As::kPrice},
    {kLongProfit, u"多头获利", nullptr, As::kPrice},
    {kLongStop, u"多头停损", nullptr, As::kPrice},
    {kShortCover, u"空头回补", nullptr, As::kPrice},
    {kShortStop, u"空头停损", nullptr, As::kPrice},
    {kOrderRatio, u"委比", OrderRatio, As::kSignedTwoPlaces, Tint::kSignOfHundredths},
    {kFastChange, u"快速涨跌%", FastChange, As::kSignedTwoPlaces, Tint::kSignOfHundredths},
    {kTurnover, u"换手率%", Turnover, As::kTwoPlaces},
    {kPriceEarnings, u"市盈率", PriceEarnings, As::kTwoPlaces},
    {kLastVolume, u"现手", LastVolume, As::kLots, Tint::kLastVolume, By::kServer, On::kLastVolume},
    {kBid, u"买价", Bid, As::kPrice, Tint::kAgainstReference, By::kServer, On::kBidPrice},
    {kAsk, u"卖价", Ask, As::kPrice, Tint::kAgainstReference, By::kServer, On::kAskPrice},
    {kSettlement, u"结算价", Settlement, As::kSettlement, Tint::kAgainstPrevSettlement},
    {kBidVolume, u"买量", BidVolume, As::kLots, Tint::kVolume, By::kServer, On::kBidVolume},
    {kAskVolume, u"卖量", AskVolume, As::kLots, Tint::kVolume, By::kServer, On::kAskVolume},
    {kInterestChange, u"仓差", InterestChange, As::kAmount, Tint::kAmount},
    {kTime, u"时间", Time, As::kTime, Tint::kDim},
    {kBidAndAsk, u"买价/卖价", nullptr, As::kBidAndAsk},
    {kBidAndAskVolume, u"买量/卖量", nullptr, As::kBidAndAskVolume},
    {kTrade1, u"前成一", Trade<0>, As::kPrice, Tint::kAgainstReference},
    {kTrade2, u"前成二", Trade<1>, As::kPrice, Tint::kAgainstReference},
    {kTrade3, u"前成三", Trade<2>, As::kPrice, Tint::kAgainstReference},
    {kTrade4, u"前成四", Trade<3>, As::kPrice, Tint::kAgainstReference},
    {kTrade5, u"前成五", Trade<4>, As::kPrice, Tint::kAgainstReference},
    {kLimitUp, u"涨停", LimitUp, As::kPrice, Tint::kAgainstReference},
    {kLimitDown, u"跌停", LimitDown, As::kPrice, Tint::kAgainstReference},
    {kAverageBid, u"买均", nullptr, As::kPrice},
    {kAverageAsk, u"卖均", nullptr, As::kPrice},
    {kTotalBid, u"总买", nullptr, As::kPrice},
    {kTotalAsk, u"总卖", nullptr, As::kPrice},
    {kPrevClose, u"昨收", PrevClose, As::kPrice},
    {kNetAssets, u"净资产", NetAssets, As::kTwoPlaces, Tint::kPlain, By::kValueOrZero},
    {kEarnings, u"每股收益", Earnings, As::kFourPlaces, Tint::kPlain, By::kValueOrZero},
    {kExpectedEarnings, u"预计收益", ExpectedEarnings, As::kFourPlaces, Tint::kPlain,
     By::kValueOrZero},
    {kNetProfit, u"净利润", NetProfit, As::kAmount, Tint::kAmount, By::kValueOrZero},
    {kTotalShares, u"总股本", TotalShares, As::kAmount, Tint::kAmount, By::kValueOrZero},
    {kFloatShares, u"流通股本", FloatShares, As::kAmount, Tint::kAmount, By::kValueOrZero},
    {kTotalAssets, u"总资产", TotalAssets, As::kAmount, Tint::kAmount, By::kValueOrZero},
    {kTotalLiabilities, u"总负债", TotalLiabilities, As::kAmount, Tint::kAmount, By::kValueOrZero},
    {kFloatValue, u"流通市值", FloatValue, As::kAmount, Tint::kAmount},
    {kTotalValue, u"总市值", TotalValue, As::kAmount, Tint::kAmount},
    {kPriceBook, u"市净率", PriceBook, As::kTwoPlaces},
    {kIndexWeight, u"权重%", IndexWeight, As::kTwoPlaces, Tint::kPlain, By::kValueOrZero},
    {kContribution, u"贡献度", Contribution, As::kTwoPlaces, Tint::kRisingFromZero},
    {kOpenInterest, u"持仓量", OpenInterest, As::kLots, Tint::kAmount},
    {kAverage, u"盘中均价", Average, As::kPrice, Tint::kAgainstReference},
    {kPrevOpenInterest, u"昨持仓", PrevOpenInterest, As::kLots, Tint::kAmount},
    {kYield, u"利率%", Bond<kYield>, As::kFourPlaces},
    {kAccruedInterest, u"利息", AccruedInterest, As::kTwoPlaces, Tint::kPlain, By::kValue},
    {kFullPrice, u"全价", Bond<kFullPrice>, As::kTwoPlaces},
    {kYieldChange, u"±BP", Bond<kYieldChange>, As::kSignedThreePlaces, Tint::kSign},
    {kTf03NetBasis, u"TF03净基差", Bond<kTf03NetBasis>, As::kSignedThreePlaces, Tint::kSign},
    {kTf06NetBasis, u"TF06净基差", Bond<kTf06NetBasis>, As::kSignedThreePlaces, Tint::kSign},
    {kTf09NetBasis, u"TF09净基差", Bond<kTf09NetBasis>, As::kSignedThreePlaces, Tint::kSign},
    {kTf12NetBasis, u"TF12净基差", Bond<kTf12NetBasis>, As::kSignedThreePlaces, Tint::kSign},
    {kTf03Return, u"TF03收益%", Bond<kTf03Return>, As::kSignedThreePlaces, Tint::kSign},
    {kTf06Return, u"TF06收益%", Bond<kTf06Return>, As::kSignedThreePlaces, Tint::kSign},
    {kTf09Return, u"TF09收益%", Bond<kTf09Return>, As::kSignedThreePlaces, Tint::kSign},
    {kTf12Return, u"TF12收益%", Bond<kTf12Return>, As::kSignedThreePlaces, Tint::kSign},
    {kIntrinsicValue, u"内在价值", IntrinsicValue, As::kPositivePrice, Tint::kPlain,
     By::kPositiveValue},
    {kTimeValue, u"时间价值", TimeValue, As::kPositivePrice},
    {kExpiryDate, u"期权到期日", ExpiryDate, As::kDate, Tint::kPlain, By::kValidDate},
    {kExerciseStart, u"行权起始日", ExerciseStart, As::kDate, Tint::kPlain, By::kValidDate},
    {kExerciseEnd, u"行权终止日", ExerciseEnd, As::kDate, Tint::kPlain, By::kValidDate},
    {kOptionKind, u"期权类型", OptionKind, As::kExerciseStyle, Tint::kPlain, By::kValue},
    {kExerciseRatio, u"行权比例", ExerciseRatio, As::kInteger, Tint::kPlain, By::kPositiveValue},
    {kStrike, u"行权价格", Strike, As::kPositivePrice, Tint::kPlain, By::kPositiveValue},
    {kLeverage, u"杠杆比率", Leverage, As::kTwoPlaces},
    {kPremiumRate, u"溢价率", PremiumRate, As::kTwoPlaces},
    {kHistVolatility, u"历史波动率", HistVolatility, As::kTwoPlaces},
    {kImpliedVolatility, u"隐含波动率", ImpliedVolatility, As::kTwoPlaces},
    {kMoneyness, u"虚实度", Delta, As::kTwoPlaces},
    {kEffectiveLeverage, u"真实杠杆率", EffectiveLeverage, As::kTwoPlaces},
    {kInterestChangePercent, u"仓差比%", InterestChangePercent, As::kTwoPlaces},
    {kActivity, u"活跃度", Activity, As::kSignedTwoPlaces, Tint::kSignOfHundredths},
    {kInterestRatio, u"仓比", InterestRatio, As::kTwoPlaces},
    {kT03NetBasis, u"T03净基差", Bond<kT03NetBasis>, As::kSignedThreePlaces, Tint::kSign},
    {kT06NetBasis, u"T06净基差", Bond<kT06NetBasis>, As::kSignedThreePlaces, Tint::kSign},
    {kT09NetBasis, u"T09净基差", Bond<kT09NetBasis>, As::kSignedThreePlaces, Tint::kSign},
    {kT12NetBasis, u"T12净基差", Bond<kT12NetBasis>, As::kSignedThreePlaces, Tint::kSign},
    {kT03Return, u"T03收益%", Bond<kT03Return>, As::kSignedThreePlaces, Tint::kSign},
    {kT06Return, u"T06收益%", Bond<kT06Return>, As::kSignedThreePlaces, Tint::kSign},
    {kT09Return, u"T09收益%", Bond<kT09Return>, As::kSignedThreePlaces, Tint::kSign},
    {kT12Return, u"T12收益%", Bond<kT12Return>, As::kSignedThreePlaces, Tint::kSign},
};

// ColumnOf subscripts by id, so a misplaced row would show another column's title and figure. This
// stops the build instead. A missing row is caught too: the rows after it move up by one, and the
// last element, zero-filled, has id 0 where 98 is due.
static_assert([] {
  for (int i = 0; i < kColumnCount; ++i) {
    // For example, kOpen is 3 and kHigh is 4; with their rows swapped, the test fails at i = 3.
    if (kColumns[i].id != ColumnId{i}) return false;
  }
  return true;
}());

// Its id of -1 turns into a huge unsigned number, so IsKnownColumn rejects it and ToColumnByte
// gives 255. The null rule keeps GetColumnValue from calling anything.
constexpr QuoteColumn kUnknownColumn{ColumnId{-1}, u"", nullptr, As::kPrice};

// Lists only the titles that differ; the other columns keep the one in the main table.
constexpr std::pair<ColumnId, QStringView> kSpotTitles[] = {
    {kPrevSettlement, u"前均"},   {kLast, u"现价"},
    {kLastVolume, u"现量"},       {kSettlement, u"均价"},
    {kInterestChange, u"订货差"}, {kOpenInterest, u"订货量"},
};

// First and last of each run.
constexpr std::pair<ColumnId, ColumnId> kSortedByTitle[] = {
    {kRow, kStrength},        {kOrderRatio, kFastChange},  {kLastVolume, kInterestChange},
    {kPrevClose, kPrevClose}, {kOpenInterest, kT12Return},
};

}  // namespace

// The span covers static storage, so callers may keep it.
std::span<const QuoteColumn> AllColumns() { return kColumns; }

const QuoteColumn& ColumnOf(ColumnId id) {
  // The range check comes before the subscript, because ids may come from outside the enumeration.
  // Ids 0 to 98 reach the table; a negative one or 99 gives the placeholder.
  return IsKnownColumn(id) ? kColumns[static_cast<int>(id)] : kUnknownColumn;
}

QStringView SpotColumnTitle(ColumnId id) {
  for (const auto& [column, title] : kSpotTitles) {
    if (column == id) return title;
  }
  // Reached by the columns without a spot title, and by unknown ids, whose title is empty.
  return ColumnTitle(id);
}

// The runs compare ids by their order, so a column inserted into the enumeration inside a run
// becomes sortable without a change here, while one placed between runs does not.
bool SortsByTitle(ColumnId id) {
  for (const auto& [first, last] : kSortedByTitle) {
    // Both ends count, which lets kPrevClose stand as a run of one. The first run ends at
    // kStrength, 14, and the second starts at kOrderRatio, 20, so kBalance, 15, matches neither
    // and gives false. Unknown ids lie outside every run.
    if (first <= id && id <= last) return true;
  }
  return false;
}

std::optional<double> GetColumnValue(const ColumnSource& source, ColumnId id) {
  // An unknown id needs no check of its own, as the placeholder's rule is null.
  const auto rule = ColumnOf(id).value;
  // The rule itself may also give nothing, so an empty result does not tell a column without a
  // figure from an instrument without one.
  return rule ? rule(source) : std::nullopt;
}

// This looks the records up on each call. To fill several cells of one row, build a ColumnSource
// once and use the other overload.
std::optional<double> GetColumnValue(STKPTR stock, ColumnId id) {
  const auto source = ColumnSource::Of(stock);
  // An instrument that is not loaded gives nothing, just like a missing figure.
  return source ? GetColumnValue(*source, id) : std::nullopt;
}

}  // namespace vexa
