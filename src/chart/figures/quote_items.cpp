/*
 * Turns an instrument's quote, trend, finance and bond data into the text, colour and label of one
 * numbered item. The item's number picks a row of kRows, and the row's function works the value
 * out from the QuoteSource alone, so nothing is kept between calls. Prices pass through Price and
 * volumes through Lots, which bring stored numbers into the form shown. What cannot be worked out
 * mostly stays a default ItemValue, whose text is dashes. Labels come from the same row, unless
 * kOtherLabels has one for this kind of instrument.
 */
#include "chart/figures/quote_items.h"

#include <cmath>

#include "calc/bonds/bonds_calculator.h"
#include "calc/bonds/bonds_data_center.h"
#include "calc/data_center.h"
#include "core/compare.h"
#include "core/large_units.h"
#include "core/no_value.h"
#include "core/percent.h"
#include "core/settings/shared_settings.h"
#include "core/settings/theme.h"
#include "marketdata/codes/configured_instruments.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/shown_facts.h"
#include "marketdata/market/volume_pace.h"
#include "platform/os/format.h"
#include "platform/os/numbers.h"

namespace vexa {
namespace item_value {
namespace {

using enum MarketKind;
using Source = const QuoteSource&;

// In basis points.
constexpr double kLeastYieldChange = 0.01;

bool In(Source s, std::initializer_list<MarketKind> kinds) {
  return std::ranges::find(kinds, s.stock.market.kind()) != kinds.end();
}
bool HasInterest(Source s) { return KeepsOpenInterest(s.stock.market.kind()); }
bool InFinancialMarket(Source s) {
  return setting::kFinancialFuturesMarkets.Lists(s.stock.market.code());
}
bool EstimatesDelivery(Source s) {
  return SettlesAtIndexAverage(s.stock.stock, s.stock.quote.settlement);
}
// A missing price becomes 0, which Change, Yield and DirtyPrice take as the sign to show dashes.
int32_t LastOf(Source s) { return ValueOrZero(s.stock.quote.last); }
int32_t ReferenceOf(Source s) { return ValueOrZero(GetRefPrice(&s.stock.name)); }

// Leaves the price at 0, since such a figure is not a price that could be picked up by a click.
ItemValue Figure(const char* format, double value, ThemeColor color = ThemeColor::kFigure) {
  return {Format(format, value), color};
}

// Volumes are stored in single units: 12300 with a unit of 100 reads 123.
ItemValue Lots(Source s, double volume, ThemeColor color = ThemeColor::kFigure) {
  return Figure("%.0f", volume / s.stock.name.VolumeUnit(), color);
}

ItemValue Price(Source s, double stored) {
  // Both marks of an absent price give the default value, so callers may pass a field on
  // unchecked.
  if (stored == 0 || stored == kNoValue) return {};
  const auto price = SaturateCast<int32_t>(stored);
  // The text is made from the unrounded value, so an average keeps its fraction, while the colour
  // and the kept price use the whole stored number.
  return {s.display.Text(s.stock.name, stored), PriceColorIndex(price, ReferenceOf(s)), price};
}

ItemValue None(Source) { return {}; }

// The field is a template argument so that each instance is a plain function, which is what
// Row::value can hold.
template <int32_t QuoteRecord::* kField>
ItemValue Field(Source s) {
  return Price(s, s.stock.quote.*kField);
}

ItemValue Average(Source s) {
  const QuoteRecord& quote = s.stock.quote;
  const IDS& name = s.stock.name;
  if (In(s, {kDomesticStocks, kHongKongStocks})) {
    // The last price serves as the yardstick for the size of amount over volume. The result is a
    // real price, and the divisor brings it back to the stored form that Price expects.
    const double last = name.ToPrice(LastOf(s));
    return Price(s, RescaleRatioByDecades(quote.volume, quote.amount, last) * name.divisor);
  }
  if (!In(s, {kDomesticFutures, kSpot})) return Price(s, s.trend.GetAveragePrice());
  // A settlement price, once there is one, takes precedence over the running average.
  ItemValue value = Price(s, FirstGiven({ValueOrZero(quote.settlement), quote.average}));
  // Two decimals replace the instrument's own number of them; colour and price stay as Price set
  // them.
  if (EstimatesDelivery(s)) value.text = Format("%.2f", s.display.Value(name, value.price));
  return value;
}

ItemValue DayAverage(Source s) {
  // In these markets Average would give the settlement or the quote's average, so the trend's
  // average is asked for directly.
  return InFinancialMarket(s) ? Price(s, s.trend.GetAveragePrice()) : Average(s);
}

template <bool kInPercent>
ItemValue Change(Source s) {
  const int32_t last = LastOf(s);
  const int32_t reference = ReferenceOf(s);
  // Without this, a missing last price would show as a fall by the whole reference.
  if (last == 0 || reference == 0) return {};
  // A last price of 1050 over a reference of 1000 gives 5.00%, or the text of 50. The cast makes
  // the subtraction one of doubles, which cannot overflow as int32_t could.
  return {kInPercent ? Format("%.2f%%", PercentChange(last, reference).value_or(0))
                     : s.display.Text(s.stock.name, static_cast<double>(last) - reference),
          PriceColorIndex(last, reference)};
}

ItemValue Volume(Source s) { return Lots(s, s.stock.quote.volume); }
ItemValue LastVolume(Source s) { return Lots(s, s.stock.quote.last_volume); }

ItemValue Amount(Source s) {
  const double amount = s.stock.quote.amount;
  return amount != 0 ? ItemValue{LargeFigureText(amount), ThemeColor::kFigure} : ItemValue();
}

ItemValue AmountOrInterest(Source s) {
  if (!HasInterest(s)) return Amount(s);
  return s.stock.quote.open_interest != 0 ? Figure("%.0f", s.stock.quote.open_interest) : None(s);
}

ItemValue PaceOrInterestChange(Source s) {
  const QuoteRecord& quote = s.stock.quote;
  if (HasInterest(s)) {
    // Subtracting as doubles keeps a fall negative: 900 after 1000 gives -100, where unsigned
    // numbers would wrap around.
    return Figure("%.0f", static_cast<double>(quote.open_interest) - quote.prev_open_interest);
  }
  const double base = quote.volume_ratio_base;
  // Without a base there is nothing to compare with, and the pace reads 1.00.
  const double pace =
      base > 0 ? PaceOfVolume(s.stock.market, s.stock.type(), quote.volume, base) : 1;
  return Figure("%.2f", pace, ThemeColor::kLevel);
}

template <double SideVolumes::* kSide, ThemeColor kColor>
ItemValue Side(Source s) {
  const TrendSeries* trend = s.trend.trend();
  // An agent without data has no trend, and the side then reads 0 rather than dashes.
  return Lots(s, trend ? trend->sides().*kSide : 0, kColor);
}

template <bool kInPercent>
ItemValue BookBalance(Source s) {
  // An index has no book, so empty totals stand in for it: the difference reads 0, in the level
  // colour.
  const BookTotals book = s.IsIndex() ? BookTotals() : TotalsOfBook(s.stock.quote);
  const double surplus = book.bids - book.asks;
  using enum ThemeColor;
  const ThemeColor color = surplus == 0 ? kLevel : surplus > 0 ? kRising : kFalling;
  if (!kInPercent) return Lots(s, surplus, color);
  // The qualifier is needed because this template hides the function of the same name in vexa.
  const auto balance = vexa::BookBalance(book);
  return balance ? Figure("%+.2f%%", *balance, color) : ItemValue();
}

enum BookSide { kBid, kAsk };

DepthLevel LevelOf(Source s, BookSide side, int level) {
  if (s.IsIndex()) return {};
  // Levels count from 1 here and in the templates below, but from 0 in the record's arrays.
  return (side == kBid ? s.stock.quote.bids : s.stock.quote.asks)[level - 1];
}

template <BookSide kSide, int kLevel>
ItemValue Offer(Source s) {
  return Price(s, LevelOf(s, kSide, kLevel).price);
}

template <BookSide kSide, int kLevel>
ItemValue Size(Source s) {
  const uint32_t volume = LevelOf(s, kSide, kLevel).volume;
  // An empty level shows dashes, like its price, and not a volume of 0.
  return volume != 0 ? Lots(s, volume) : None(s);
}

template <float FinanceFigures::* kPerShare>
ItemValue PriceRatio(Source s) {
  const FinanceRecord* finance = GetFinanceRecord(s.stock.stock);
  // Without a finance record the divisor is 0; whenever PriceOver returns no ratio, dashes show.
  const double per_share = finance ? finance->figures.*kPerShare : 0;
  const auto ratio = PriceOver(s.stock.name, s.stock.quote, per_share);
  return ratio ? Figure("%.2f", *ratio) : ItemValue();
}

ItemValue Turnover(Source s) {
  const auto percent = TurnoverPercent(GetFinanceRecord(s.stock.stock), s.stock.quote.volume);
  return percent ? Figure("%.2f%%", *percent) : ItemValue();
}

ItemValue Yield(Source s, const BondData& bond) {
  // Before the first trade the reference price takes the place of the last one. 0 means that
  // neither is known.
  const int32_t price = FirstGiven({LastOf(s), ReferenceOf(s)});
  if (price == 0) return {};
  const double yield = BondsCalculator::CalcYield(bond, s.stock.name.ToPrice(price),
                                                  BondRoleOf(s.stock.type().kind));
  return Figure("%.4f", yield * kPercent);
}

ItemValue Interest(Source s, const BondData& bond) {
  return Figure("%.2f", bond.accrued_interest * s.display.factor());
}

ItemValue DirtyPrice(Source s, const BondData& bond) {
  const int32_t price = FirstGiven({LastOf(s), ReferenceOf(s)});
  if (price == 0) return {};
  const double dirty = s.display.Value(s.stock.name, price) + bond.accrued_interest;
  return {QString::number(dirty, 'f', s.display.Decimals(s.stock.name)), ThemeColor::kFigure};
}

// A yield rises as its price falls, and the colour is the price's.
ItemValue YieldChange(Source s, const BondData& bond) {
  const IDS& name = s.stock.name;
  const auto change = BondsCalculator::CalcYieldChange(
      bond, name.ToPrice(LastOf(s)), name.ToPrice(ReferenceOf(s)), BondRoleOf(s.stock.type().kind));
  if (!change) return {};
  // A change of 0.004 reads 0.000 in the level colour, so that a trifling difference gets neither
  // sign nor rising or falling colour. The test comes before the display factor is applied.
  if (std::abs(*change) < kLeastYieldChange) return {"0.000"};
  return Figure("%+.3f", *change * s.display.factor(),
                *change > 0 ? ThemeColor::kFalling : ThemeColor::kRising);
}

// Looks the bond up once for the functions above, which can therefore take a reference. An
// instrument without bond data shows dashes.
template <ItemValue (*kValue)(Source, const BondData&)>
ItemValue OfBond(Source s) {
  const BondData* bond = DataCenter::Get<BondsDataCenter>().GetBondData(s.stock.stock);
  return bond ? kValue(s, *bond) : None(s);
}

// The function must not be null, because FormatQuoteItem calls it unchecked. A row without a value
// names None instead.
struct Row {
  QStringView label;
  ItemValue (*value)(Source);
  ItemGroup group = ItemGroup::kGeneral;
};

template <BookSide kSide, int kLevel>
constexpr Row OfferRow(QStringView label) {
  return {label, Offer<kSide, kLevel>, kSide == kBid ? ItemGroup::kBids : ItemGroup::kAsks};
}
// A volume has no label, as it stands beside its price. Its number is the price's plus
// kListedLevels, as in 17 and 22, and the layout counts on that.
template <BookSide kSide, int kLevel>
constexpr Row kSizeRow{{}, Size<kSide, kLevel>, ItemGroup::kUnlabelled};
// Fills the unused numbers 41 and 42, and answers for numbers outside the table.
constexpr Row kNoRow{{}, None, ItemGroup::kUnlabelled};

// clang-format off
constexpr Row kRows[kQuoteItemCount] = {
    /*  1 */ {u"最新", Field<&QuoteRecord::last>}, {u"均价", Average},
    /*  3 */ {u"涨跌", Change<false>}, {u"昨结", Field<&QuoteRecord::prev_settlement>},
    /*  5 */ {u"幅度", Change<true>}, {u"开盘", Field<&QuoteRecord::open>},
    /*  7 */ {u"总手", Volume}, {u"最高", Field<&QuoteRecord::high>},
    /*  9 */ {u"现手", LastVolume}, {u"最低", Field<&QuoteRecord::low>},
    /* 11 */ {u"金额", AmountOrInterest}, {u"量比", PaceOrInterestChange},
    /* 13 */ {u"外盘", Side<&SideVolumes::bought, ThemeColor::kRising>},
    /* 14 */ {u"内盘", Side<&SideVolumes::sold, ThemeColor::kFalling>},
    /* 15 */ {u"委比", BookBalance<true>}, {u"委差", BookBalance<false>},
    /* 17 */ OfferRow<kBid, 1>(u"买一"), OfferRow<kBid, 2>(u"买二"), OfferRow<kBid, 3>(u"买三"),
             OfferRow<kBid, 4>(u"买四"), OfferRow<kBid, 5>(u"买五"),
    /* 22 */ kSizeRow<kBid, 1>, kSizeRow<kBid, 2>, kSizeRow<kBid, 3>, kSizeRow<kBid, 4>,
             kSizeRow<kBid, 5>,
    /* 27 */ OfferRow<kAsk, 1>(u"卖一"), OfferRow<kAsk, 2>(u"卖二"), OfferRow<kAsk, 3>(u"卖三"),
             OfferRow<kAsk, 4>(u"卖四"), OfferRow<kAsk, 5>(u"卖五"),
    /* 32 */ kSizeRow<kAsk, 1>, kSizeRow<kAsk, 2>, kSizeRow<kAsk, 3>, kSizeRow<kAsk, 4>,
             kSizeRow<kAsk, 5>,
    /* 37 */ {u"涨停", Field<&QuoteRecord::limit_up>}, {u"跌停", Field<&QuoteRecord::limit_down>},
    /* 39 */ {u"买均", None, ItemGroup::kBookAverages}, {u"卖均", None, ItemGroup::kBookAverages},
    /* 41 */ kNoRow, kNoRow,
    /* 43 */ {u"昨收", Field<&QuoteRecord::prev_close>},
    /* 44 */ {u"市盈", PriceRatio<&FinanceFigures::expected_earnings_per_share>},
    /* 45 */ {u"市净", PriceRatio<&FinanceFigures::net_assets_per_share>},
    /* 46 */ {u"换手", Turnover}, {u"均价", DayAverage},
    /* 48 */ {u"利率", OfBond<Yield>}, {u"利息", OfBond<Interest>}, {u"全价", OfBond<DirtyPrice>},
    /* 51 */ {u"±BP", OfBond<YieldChange>}, {u"金额", Amount},
    /* 53 */ OfferRow<kBid, 6>(u"买六"), OfferRow<kBid, 7>(u"买七"), OfferRow<kBid, 8>(u"买八"),
             OfferRow<kBid, 9>(u"买九"), OfferRow<kBid, 10>(u"买十"),
    /* 58 */ kSizeRow<kBid, 6>, kSizeRow<kBid, 7>, kSizeRow<kBid, 8>, kSizeRow<kBid, 9>,
             kSizeRow<kBid, 10>,
    /* 63 */ OfferRow<kAsk, 6>(u"卖六"), OfferRow<kAsk, 7>(u"卖七"), OfferRow<kAsk, 8>(u"卖八"),
             OfferRow<kAsk, 9>(u"卖九"), OfferRow<kAsk, 10>(u"卖十"),
    /* 68 */ kSizeRow<kAsk, 6>, kSizeRow<kAsk, 7>, kSizeRow<kAsk, 8>, kSizeRow<kAsk, 9>,
             kSizeRow<kAsk, 10>,
};
// clang-format on

const Row& RowOf(QuoteItem item) {
  // Items count from 1 and the array from 0: kBid1, which is 17, reads kRows[16]. Both 0 and 73
  // give kNoRow. The table must hold all kQuoteItemCount rows in order, since missing ones at its
  // end would have a null function.
  const int index = static_cast<int>(item) - 1;
  return index >= 0 && index < kQuoteItemCount ? kRows[index] : kNoRow;
}

bool IsSpotContract(Source s) { return s.stock.type().kind == StockKind::kSpotContract; }
bool IsDomesticFuture(Source s) { return In(s, {kDomesticFutures}); }
bool IsFuture(Source s) { return In(s, {kDomesticFutures, kForeignFutures}); }
// Whenever this holds, IsDomesticFuture does too, so its row must stand first in kOtherLabels or
// its label would not be reached.
bool ShowsDelivery(Source s) { return IsDomesticFuture(s) && EstimatesDelivery(s); }

// The first that applies counts.
constexpr struct {
  QuoteItem item;
  bool (*applies)(Source);
  QStringView label;
} kOtherLabels[] = {
    {QuoteItem::kLast, IsSpotContract, u"现价"},
    {QuoteItem::kPrevSettlement, IsSpotContract, u"前均"},
    {QuoteItem::kVolume, IsSpotContract, u"成交量"},
    {QuoteItem::kLastVolume, IsSpotContract, u"现量"},
    {QuoteItem::kAmountOrInterest, IsSpotContract, u"订货量"},
    {QuoteItem::kPaceOrInterestChange, IsSpotContract, u"订货差"},
    {QuoteItem::kAverage, ShowsDelivery, u"交割(估)"},
    {QuoteItem::kAverage, IsDomesticFuture, u"结算"},
    {QuoteItem::kAmountOrInterest, IsFuture, u"持仓"},
    {QuoteItem::kPaceOrInterestChange, IsFuture, u"仓差"},
};

}  // namespace
}  // namespace item_value

ItemValue FormatQuoteItem(const QuoteSource& source, QuoteItem item) {
  return item_value::RowOf(item).value(source);
}

QString QuoteItemLabel(const QuoteSource& source, QuoteItem item) {
  // The number decides, not the wording: item 47 keeps its label in a futures market although
  // kAverage, with the same one in kRows, gets another.
  for (const auto& other : item_value::kOtherLabels) {
    if (other.item == item && other.applies(source)) return other.label.toString();
  }
  return item_value::RowOf(item).label.toString();
}

// The group depends on the item alone, so the layout can part its lines without asking about the
// instrument.
ItemGroup QuoteItemGroup(QuoteItem item) { return item_value::RowOf(item).group; }

}  // namespace vexa
