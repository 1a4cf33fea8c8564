/*
 * Builds options on futures, indices and funds from what the world already holds, so the markets
 * of the underlyings must be filled before ListOptions runs. For each product, CandidateSeries
 * finds the months that have something to be written on and have not expired. ListSeries spreads
 * strikes around today's price for the nearest of them, and Option sets the terms of each and has
 * Name add its codes. Volume thins out with each strike away from the money and each month further
 * out.
 */
#include "sim/market/listings/options_listing.h"

#include <algorithm>
#include <cmath>

#include "core/percent.h"
#include "platform/os/format.h"
#include "sim/market/world.h"

namespace vexa {
namespace {

using namespace std::chrono;
using namespace market_code;

enum class Naming {
  kRunTogether,  // cu2605C78000
  kShortYear,    // SR605C5800
  kDashed,       // m2605-C-3000
  kStrikeFirst,  // C74000lc2605
  kShanghai,     // 510050C2603M02900
  kShenzhen,     // 159919C2603M004400
};

// Which trading day of a month is an option's last.
struct Expiry {
  // Before the contract's own month.
  int months_back = 0;
  // From 1, or from -1 at the month's end. With 0, the first on or after `on_weekday`.
  int position = 0;
  // Which one of that weekday in the month, such as the third Friday. Read only when position is
  // 0.
  weekday_indexed on_weekday{};
};

struct Venue {
  uint16_t market_code;
  Naming naming;
  Expiry expiry;
  // Of options on an index or a fund.
  uint16_t spot_market = 0;
};

// The fifth trading day from the end of the month before, so one in April for a May contract.
constexpr Venue kShfeVenue = {kShfe, Naming::kRunTogether, {1, -5}};
constexpr Venue kIneVenue = {kIne, Naming::kRunTogether, {1, -5}};
constexpr Venue kDceVenue = {kDce, Naming::kDashed, {1, 15}};
// The last trading day two months before, so one in March for a May contract.
constexpr Venue kCzceVenue = {kCzce, Naming::kShortYear, {2, -1}};
constexpr Venue kGfexVenue = {kGfex, Naming::kStrikeFirst, {1, 5}};
constexpr Venue kCffexVenue = {kCffex, Naming::kDashed, {.on_weekday = Friday[3]}, kShse};
constexpr Venue kShopVenue = {kShop, Naming::kShanghai, {.on_weekday = Wednesday[4]}, kShse};
constexpr Venue kSzopVenue = {kSzop, Naming::kShenzhen, {.on_weekday = Wednesday[4]}, kSzse};

// Refers to its venue instead of copying it, so the venue must live as long as the product, as the
// constants above do.
struct OptionProduct {
  const Venue& venue;
  // What its codes begin with.
  const char* prefix;
  // The variety of the futures whose months it follows, and the index or fund that it is on.
  const char* variety;
  // Empty for options on futures, which is how Option tells them from the others.
  const char* spot;
  size_t month_count;
  // Strikes are whole multiples of it, and the codes of fund options hold that multiple.
  double strike_step;
  double tick;
  int decimals;
  uint16_t trade_unit;
  // At the money, in the busiest month.
  double daily_lots;
};

constexpr OptionProduct kOptionProducts[] = {
    {kShfeVenue, "cu", "0101", "", 2, 1000, 2, 0, 5, 9000},
    {kShfeVenue, "al", "0102", "", 2, 200, 1, 0, 5, 7000},
    {kIneVenue, "sc", "0501", "", 2, 10, 0.05, 2, 1000, 8000},
    {kDceVenue, "m", "0203", "", 2, 50, 0.5, 1, 10, 22000},
    {kDceVenue, "i", "0208", "", 2, 10, 0.1, 1, 100, 16000},
    {kCzceVenue, "SR", "0301", "", 2, 50, 0.5, 1, 10, 11000},
    {kGfexVenue, "lc", "0602", "", 2, 1000, 10, 0, 1, 14000},
    {kCffexVenue, "IO", "0401", "000300", 3, 50, 0.2, 1, 100, 9000},
    {kCffexVenue, "HO", "0403", "000016", 2, 25, 0.2, 1, 100, 4000},
    {kCffexVenue, "MO", "0406", "000852", 2, 100, 0.2, 1, 100, 17000},
    {kShopVenue, "10", "", "510050", 3, 0.05, 0.0001, 4, 10000, 110000},
    {kShopVenue, "11", "", "510300", 2, 0.05, 0.0001, 4, 10000, 95000},
    {kSzopVenue, "90", "", "159919", 2, 0.05, 0.0001, 4, 10000, 15000},
};

constexpr int kStrikesEachSide = 6;
constexpr double kTradingDaysPerYear = 244;
// Sellers ask for more than the underlying has moved, and more still far from the money.
constexpr double kVolatilityMarkup = 1.1;
// Multiplies the squared logarithm of strike over price. For a strike 10 percent above the price,
// 12 * 0.0953 * 0.0953 adds about 11 percent to the volatility.
constexpr double kSmile = 12;
// The trade that is left a strike, and a month, further out.
constexpr double kNextStrikeShare = 0.65;
constexpr double kNextMonthShare = 0.3;
constexpr double kHeldPerLot = 1.5;
constexpr hours kClose{15};
constexpr double kEuropean = 0;
constexpr double kAmerican = 1;

// The options of one product and month.
struct Series {
  // These are references into the product table and the world, so a series must not outlive the
  // instruments it was made from.
  const OptionProduct& product;
  const SimInstrument& underlying;
  // What the options are named after: the month's future, or else the fund.
  const SimListing& namesake;
  // The month in the names. The last day can fall up to two months earlier.
  year_month month;
  SimDate last_day;
};

// Starts just outside the month and goes one trading day at a time. Position 15 takes 15 steps
// forward from the day before the 1st, and -5 takes 5 steps back from the day after the month's
// end.
SimDate LastDay(const Expiry& expiry, year_month contract_month, const SimCalendar& calendar) {
  const year_month month = contract_month - months(expiry.months_back);
  // Starting a day early lets the weekday itself count. The third Friday of March 2026 is the
  // 20th, so the search begins after the 19th and moves on past the 20th only if that is no
  // trading day.
  if (expiry.position == 0) return calendar.DayAfter(SimDate(month / expiry.on_weekday) - days(1));
  SimDate day =
      expiry.position > 0 ? SimDate(month / 1) - days(1) : SimDate(month / last) + days(1);
  for (int i = 0; i < std::abs(expiry.position); ++i) {
    day = expiry.position > 0 ? calendar.DayAfter(day) : calendar.DayBefore(day);
  }
  return day;
}

Gbk Yymm(year_month month) {
  return FormatGbk("%02d%02u", int{month.year()} % 100, unsigned{month.month()});
}

// A future's code tells only its month, which may be next year's.
const SimInstrument* FindFuture(const OptionProduct& product, year_month month, SimWorld& world) {
  const Gbk code = FormatGbk("%s%02u", product.variety, unsigned{month.month()});
  const SimInstrument* future = world.FindMarket(product.venue.market_code)->Find(code);
  // In March 2026 the code 010103 belongs to copper for March 2027, whose name ends in 2703. A
  // search for 2603 therefore gives null instead of the wrong year's contract.
  return future && future->listing().name.view().EndsWith(Yymm(month)) ? future : nullptr;
}

// The nearest first.
std::vector<Series> CandidateSeries(const OptionProduct& product, SimWorld& world) {
  const Venue& venue = product.venue;
  // The Shanghai stock exchange's calendar dates the last days of all venues, so its market must
  // exist even for options on commodities.
  const SimCalendar& calendar = world.FindMarket(kShse)->calendar();
  const SimMarket* spot_market = world.FindMarket(venue.spot_market);
  const SimInstrument* spot = spot_market ? spot_market->Find(Gbk(product.spot)) : nullptr;
  const year_month_day today = BeijingDate(world.now());
  std::vector<Series> all;
  for (int ahead = 0; ahead < kMonthsPerYear; ++ahead) {
    const year_month month = today.year() / today.month() + months(ahead);
    const SimDate last_day = LastDay(venue.expiry, month, calendar);
    // Index options have both a variety and a spot: the futures decide the months and lend their
    // names, while the index is the underlying. Fund options have no variety, so the fund serves
    // for each month.
    const SimInstrument* namesake = *product.variety ? FindFuture(product, month, world) : spot;
    // A series still counts on its last day. Months in which the product has no future are skipped
    // here as well.
    if (!namesake || last_day < SimDate(today)) continue;
    all.push_back({product, spot ? *spot : *namesake, namesake->listing(), month, last_day});
  }
  return all;
}

// Reads side and strike from option.option, which must be set before the call.
void Name(SimListing& option, const Series& series) {
  const OptionProduct& product = series.product;
  const OptionModel& model = *option.option;
  const char side = model.is_call ? 'C' : 'P';
  const char* side_name = model.is_call ? "购" : "沽";
  const unsigned month{series.month.month()};
  const Gbk yymm = Yymm(series.month);
  const Gbk contract = Gbk(product.prefix) + yymm;
  const long strike = std::lround(model.strike);
  switch (product.venue.naming) {
    case Naming::kRunTogether:
      option.extended_name = FormatGbk("%s%c%d", contract, side, strike);
      break;
    case Naming::kShortYear:
      // Drops the first digit of the year: 2605 becomes 605.
      option.extended_name =
          FormatGbk("%s%s%c%d", product.prefix, yymm.view().Mid(1), side, strike);
      break;
    case Naming::kDashed:
      option.extended_name = FormatGbk("%s-%c-%d", contract, side, strike);
      break;
    case Naming::kStrikeFirst:
      option.extended_name = FormatGbk("%c%d%s", side, strike, contract);
      break;
    case Naming::kShanghai:
    case Naming::kShenzhen: {
      const long raw = std::lround(model.strike * series.underlying.divisor());
      const bool in_shanghai = product.venue.naming == Naming::kShanghai;
      // The strike goes in as a number of steps. A March call on 510050 at 2.9 is made of 10, 03,
      // 1 and 2.9 / 0.05 = 58 as 058, which gives 10031058.
      option.code = FormatGbk("%s%02u%d%03d", product.prefix, month, int{model.is_call},
                              std::lround(model.strike / product.strike_step));
      option.name =
          FormatGbk(in_shanghai ? "%s%c%sM%05d" : "%s%c%sM%06d", product.spot, side, yymm, raw);
      option.extended_name = FormatGbk("%s%s%u月%d", series.namesake.name, side_name, month, raw);
      // Fund options have a code and a name of their own, which the shared lines below would
      // overwrite.
      return;
    }
  }
  option.code = option.extended_name;
  option.name = FormatGbk("%s%s%d", series.namesake.name, side_name, strike);
}

SimListing Option(const Series& series, bool is_call, double strike, double daily_lots) {
  const OptionProduct& product = series.product;
  const SimListing& underlying = series.underlying.listing();
  // Index options count as options on the spot, although their months follow futures, and so they
  // are European.
  const bool on_future = !*product.spot;
  // From a day's volatility to a year's: 0.01 becomes 0.01 * 15.62, or about 0.156.
  const double realised = underlying.volatility * std::sqrt(kTradingDaysPerYear);
  const double distance = std::log(strike / underlying.price);
  const double implied = realised * kVolatilityMarkup * (1 + kSmile * distance * distance);
  SimListing option{.market_code = product.venue.market_code,
                    .group = "OPTION",
                    .family = underlying.family,
                    .price = underlying.price,
                    .volatility = underlying.volatility,
                    .tick = product.tick,
                    .decimals = product.decimals,
                    .trade_unit = product.trade_unit,
                    .daily_lots = daily_lots,
                    .open_interest = static_cast<uint32_t>(daily_lots * kHeldPerLot),
                    .tagged_values = {{RtTag::kHistVolatility, realised * kPercent},
                                      {RtTag::kExerciseStyle, on_future ? kAmerican : kEuropean},
                                      {RtTag::kExpiryDate, Yyyymmdd(series.last_day)},
                                      // A premium is quoted for one unit of the underlying.
                                      {RtTag::kContractUnit, 1},
                                      {RtTag::kImpliedVolatility, implied * kPercent}},
                    .option = OptionModel{is_call, on_future, strike,
                                          BeijingTime(series.last_day, kClose), implied}};
  // The future's extended name, not its code, since the code leaves out the year.
  if (on_future) option.written_on = underlying.extended_name;
  Name(option, series);
  return option;
}

void ListSeries(const Series& series, double daily_lots, SimDate today,
                std::vector<SimListing>& listings) {
  const double step = series.product.strike_step;
  // The curve is in units of the divisor, but strikes are in yuan or points.
  const double price = series.underlying.curve().At(today) / series.underlying.divisor();
  for (const bool is_call : {true, false}) {
    // A fund at 2.95 with steps of 0.05 is at step 59, so its 13 strikes run from step 53 to 65,
    // or 2.65 to 3.25. The price must be well over six steps, since Option takes the logarithm of
    // each strike and needs it above 0.
    for (int away = -kStrikesEachSide; away <= kStrikesEachSide; ++away) {
      listings.push_back(Option(series, is_call, (std::round(price / step) + away) * step,
                                daily_lots * std::pow(kNextStrikeShare, std::abs(away))));
    }
  }
}

}  // namespace

std::vector<SimListing> ListOptions(SimWorld& world) {
  std::vector<SimListing> listings;
  for (const OptionProduct& product : kOptionProducts) {
    const std::vector<Series> all = CandidateSeries(product, world);
    double daily_lots = product.daily_lots;
    for (size_t i = 0; i < std::min(all.size(), product.month_count); ++i) {
      ListSeries(all[i], daily_lots, BeijingDate(world.now()), listings);
      // Copper has 9000 lots at the money in its first month and 2700 in its second. The share
      // falls by listed month, so a gap in the calendar costs nothing.
      daily_lots *= kNextMonthShare;
    }
  }
  return listings;
}

}  // namespace vexa
