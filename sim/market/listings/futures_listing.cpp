/*
 * Turns a table of futures products into the contracts that are listed on a given date. Each
 * product's cycle yields its delivery months, and the first of them in which the trade gathers
 * becomes the main one. Price, volume and open interest of the other months follow from how many
 * places they lie from it. Domestic products then get one virtual contract more, which mirrors the
 * main one. Nothing is kept between calls: the table and the date decide the whole list.
 */
#include <algorithm>
#include <cmath>

#include "platform/os/format.h"
#include "sim/market/listings/listing.h"
#include "sim/market/random.h"

namespace vexa {
namespace {

using namespace std::chrono;
using namespace market_code;

// The months of the year as characters, one each: 1 to 9, then A, B and C.
using Months = std::string_view;
// A month's character stands at its number less one, so October, 10, is the A at index 9. The
// length, twelve, is also how many months ahead DeliveryMonths looks.
constexpr Months kMonthDigits = "123456789ABC";

// Which of the next twelve months are listed, and in which the trade gathers.
struct Cycle {
  Months listed;
  // At least one of these must be among the months that end up listed, since ListProduct
  // dereferences the first that it finds.
  Months active;
  // Applied after the months are picked, so the default of twelve cuts nothing off.
  size_t max_count = kMonthDigits.size();
  // Index futures also list the present month, and the one after, whatever they are.
  bool lists_near_months = false;
};

constexpr Cycle kMonthly = {kMonthDigits, kMonthDigits};
constexpr Cycle kMonthly159 = {kMonthDigits, "159"};
constexpr Cycle kMonthly15A = {kMonthDigits, "15A"};
constexpr Cycle kOdd = {"13579B", "159"};
constexpr Cycle kEven = {"2468AC", "2468AC"};
constexpr Cycle kMeal = {"135789BC", "159"};
constexpr Cycle kApple = {"1345ABC", "15A"};
// In March the three are June, September and December: without near months, the search starts with
// the next month.
constexpr Cycle kQuarterly = {"369C", "369C", 3};
// Every month is active here, so the nearest contract is the main one. The four are two near
// months and the next two from the list: March, April, June and September on 10 March, but April,
// May, June and September on 20 March.
constexpr Cycle kIndex = {"369C", kMonthDigits, 4, true};
constexpr Cycle kComexMetal = {"3579C", "3579C"};

struct Product {
  uint16_t market_code;
  const char* group;
  // The start of its contracts' codes.
  const char* variety;
  // Empty for the COMEX products, whose contracts then get no extended name.
  const char* letters;
  const char* name;
  // The main contract's. The other months' prices differ from it by the carry.
  double price;
  double tick;
  int decimals;
  uint16_t trade_unit;
  // In percent, so 7 becomes a limit of 0.07 in Terms, and 0 means no limit. Where no index is
  // followed, it sets the volatility too.
  double limit_percent;
  // The main contract's, in thousands of lots.
  int daily_volume;
  Cycle cycle;
  // The index that it follows, and that index's name.
  const char* underlying = nullptr;
  // Null without an index; the main contract is then called after the product itself.
  const char* index_name = nullptr;
};

// clang-format off
constexpr Product kProducts[] = {
    {kShfe, "METAL", "0101", "cu", "沪铜", 78000, 10, 0, 5, 7, 90, kMonthly},
    {kShfe, "METAL", "0102", "al", "沪铝", 20500, 5, 0, 5, 7, 150, kMonthly},
    {kShfe, "METAL", "0103", "zn", "沪锌", 22800, 5, 0, 5, 7, 160, kMonthly},
    {kShfe, "METAL", "0104", "pb", "沪铅", 17000, 5, 0, 5, 7, 45, kMonthly},
    {kShfe, "METAL", "0105", "ni", "沪镍", 124000, 10, 0, 1, 10, 130, kMonthly},
    {kShfe, "METAL", "0106", "sn", "沪锡", 265000, 10, 0, 1, 10, 85, kMonthly},
    {kShfe, "METAL", "0107", "ao", "氧化铝", 3100, 1, 0, 20, 7, 320, kMonthly159},
    {kShfe, "METAL", "0108", "ss", "不锈钢", 12900, 5, 0, 5, 5, 140, kMonthly},
    {kShfe, "PRECIOUS", "0109", "au", "沪金", 780, 0.02, 2, 1000, 10, 280, kEven},
    {kShfe, "PRECIOUS", "0110", "ag", "沪银", 8900, 1, 0, 15, 10, 600, {kMonthDigits, "2468AC"}},
    {kShfe, "NIGHT", "0111", "rb", "螺纹钢", 3200, 1, 0, 10, 5, 1500, kMonthly15A},
    {kShfe, "NIGHT", "0112", "hc", "热卷", 3350, 1, 0, 10, 5, 520, kMonthly15A},
    {kShfe, "NIGHT", "0113", "ru", "橡胶", 15200, 5, 0, 10, 6, 330, {"13456789AB", "159"}},
    {kShfe, "NIGHT", "0114", "bu", "沥青", 3550, 1, 0, 10, 7, 210, kMonthly},
    {kShfe, "NIGHT", "0115", "fu", "燃油", 2950, 1, 0, 10, 7, 560, kMonthly159},
    {kShfe, "NIGHT", "0116", "sp", "纸浆", 5300, 2, 0, 10, 6, 240, kMonthly159},
    {kIne, "CRUDE", "0501", "sc", "原油", 510, 0.1, 1, 1000, 8, 120, kMonthly},
    {kIne, "METAL", "0502", "bc", "国际铜", 69500, 10, 0, 5, 7, 8, kMonthly},
    {kIne, "NIGHT", "0503", "lu", "低硫燃油", 3600, 1, 0, 10, 7, 95, kMonthly},
    {kIne, "NIGHT", "0504", "nr", "20号胶", 12600, 5, 0, 10, 6, 90, kMonthly},
    {kIne, "DAY", "0505", "ec", "集运欧线", 1600, 0.1, 1, 50, 16, 50, kEven},
    {kDce, "NIGHT", "0201", "a", "豆一", 4100, 1, 0, 10, 6, 140, kOdd},
    {kDce, "NIGHT", "0202", "b", "豆二", 3650, 1, 0, 10, 6, 110, kMonthly159},
    {kDce, "NIGHT", "0203", "m", "豆粕", 2980, 1, 0, 10, 6, 1200, kMeal},
    {kDce, "NIGHT", "0204", "y", "豆油", 8050, 2, 0, 10, 6, 340, kMeal},
    {kDce, "NIGHT", "0205", "p", "棕榈油", 8800, 2, 0, 10, 7, 620, kMonthly159},
    {kDce, "NIGHT", "0206", "c", "玉米", 2280, 1, 0, 10, 6, 480, kOdd},
    {kDce, "NIGHT", "0207", "cs", "淀粉", 2620, 1, 0, 10, 5, 110, kOdd},
    {kDce, "NIGHT", "0208", "i", "铁矿石", 775, 0.5, 1, 100, 9, 380, kMonthly159},
    {kDce, "NIGHT", "0209", "j", "焦炭", 1650, 0.5, 1, 100, 8, 24, kMonthly159},
    {kDce, "NIGHT", "0210", "jm", "焦煤", 1120, 0.5, 1, 60, 8, 900, kMonthly159},
    {kDce, "NIGHT", "0211", "l", "塑料", 7250, 1, 0, 5, 6, 310, kMonthly159},
    {kDce, "NIGHT", "0212", "pp", "聚丙烯", 7050, 1, 0, 5, 6, 290, kMonthly159},
    {kDce, "NIGHT", "0213", "v", "PVC", 4950, 1, 0, 5, 6, 950, kMonthly159},
    {kDce, "NIGHT", "0214", "eg", "乙二醇", 4380, 1, 0, 10, 6, 170, kMonthly159},
    {kDce, "DAY", "0215", "jd", "鸡蛋", 3400, 1, 0, 10, 6, 190, kMonthly},
    {kDce, "DAY", "0216", "lh", "生猪", 13800, 5, 0, 16, 6, 35, kOdd},
    {kCzce, "NIGHT", "0301", "SR", "白糖", 5750, 1, 0, 10, 5, 230, kOdd},
    {kCzce, "NIGHT", "0302", "CF", "棉花", 13700, 5, 0, 5, 6, 220, kOdd},
    {kCzce, "NIGHT", "0303", "TA", "PTA", 4780, 2, 0, 5, 6, 880, kMonthly159},
    {kCzce, "NIGHT", "0304", "MA", "甲醇", 2400, 1, 0, 10, 6, 720, kMonthly159},
    {kCzce, "NIGHT", "0305", "OI", "菜油", 9500, 1, 0, 10, 7, 300, kOdd},
    {kCzce, "NIGHT", "0306", "RM", "菜粕", 2560, 1, 0, 10, 7, 430, {"135789B", "159"}},
    {kCzce, "NIGHT", "0307", "FG", "玻璃", 1150, 1, 0, 20, 8, 1700, kMonthly159},
    {kCzce, "NIGHT", "0308", "SA", "纯碱", 1300, 1, 0, 20, 8, 1400, kMonthly159},
    {kCzce, "DAY", "0309", "AP", "苹果", 7900, 1, 0, 10, 9, 80, kApple},
    {kCzce, "DAY", "0310", "SM", "锰硅", 5850, 2, 0, 5, 8, 250, kMonthly159},
    {kCzce, "DAY", "0311", "UR", "尿素", 1760, 1, 0, 20, 7, 200, kMonthly159},
    {kCffex, "INDEX", "0401", "IF", "沪深", 4180, 0.2, 1, 300, 10, 70, kIndex, "000300", "沪深300"},
    {kCffex, "INDEX", "0403", "IH", "上证", 2840, 0.2, 1, 300, 10, 36, kIndex, "000016", "上证50"},
    {kCffex, "INDEX", "0404", "IC", "中证", 6350, 0.2, 1, 200, 10, 60, kIndex, "000905", "中证500"},
    {kCffex, "INDEX", "0406", "IM", "中千", 6720, 0.2, 1, 200, 10, 140, kIndex, "000852", "中证1000"},
    {kCffex, "BOND", "0407", "TS", "二债", 102.4, 0.002, 3, 20000, 0.5, 32, kQuarterly},
    {kCffex, "BOND", "0402", "TF", "五债", 105.8, 0.005, 3, 10000, 1.2, 58, kQuarterly},
    {kCffex, "BOND", "0405", "T", "十债", 108.2, 0.005, 3, 10000, 2, 76, kQuarterly},
    {kCffex, "BOND", "0408", "TL", "三十债", 117.5, 0.01, 2, 10000, 3.5, 110, kQuarterly},
    {kGfex, "DAY", "0601", "si", "工业硅", 8700, 5, 0, 5, 7, 380, kMonthly159},
    {kGfex, "DAY", "0602", "lc", "碳酸锂", 74000, 20, 0, 1, 9, 460, kMonthly159},
    {kGfex, "DAY", "0603", "ps", "多晶硅", 48000, 5, 0, 3, 9, 260, kMonthly159},
    {kComex, "METAL", "GC", "", "美黄金", 3380, 0.1, 1, 100, 0, 190, kEven},
    {kComex, "METAL", "SI", "", "美白银", 37.5, 0.005, 3, 5000, 0, 60, kComexMetal},
    {kComex, "METAL", "HG", "", "美铜", 4.65, 0.0005, 4, 25000, 0, 45, kComexMetal},
};
// clang-format on

// The third Friday is never earlier.
constexpr day kEarliestIndexExpiry{15};
// Counted from the first month that can still be listed, which is not always the present one.
constexpr size_t kNearMonthCount = 2;
// What each month further out adds to the price.
constexpr double kMonthlyCarry = 0.001;
// The share of the main contract's trade that its neighbours have, and theirs in turn.
constexpr double kNeighbourShare = 0.2;
// Added to each contract's volume, so that months far from the main one still trade when their
// share has shrunk to almost nothing.
constexpr double kLeastDailyLots = 400;
// Open interest, for each lot that trades in a day.
constexpr double kLeastHeldPerLot = 1.2;
constexpr double kMostHeldPerLot = 2.2;
// A price limit lies so many typical days' moves away.
constexpr double kMovesToLimit = 7;
// Also used for products that have no price limit to derive a volatility from.
constexpr double kIndexVolatility = 0.01;

bool Has(Months months, year_month delivery) {
  return months.find(kMonthDigits[unsigned{delivery.month()} - 1]) != Months::npos;
}

// The result runs from the nearest month to the furthest. ListProduct relies on that order when it
// measures distances from the main month.
std::vector<year_month> DeliveryMonths(const Cycle& cycle, year_month_day today) {
  // The present month is listed up to the 14th; from the 15th on, the next month is the first.
  const bool this_month = cycle.lists_near_months && today.day() < kEarliestIndexExpiry;
  const year_month first = today.year() / today.month() + months(this_month ? 0 : 1);
  std::vector<year_month> deliveries;
  for (size_t ahead = 0; ahead < kMonthDigits.size(); ++ahead) {
    const year_month delivery = first + months(ahead);
    const bool is_near = cycle.lists_near_months && ahead < kNearMonthCount;
    if (is_near || Has(cycle.listed, delivery)) deliveries.push_back(delivery);
  }
  // Without the minimum, a short list would be padded with empty months.
  deliveries.resize(std::min(deliveries.size(), cycle.max_count));
  return deliveries;
}

// Sets what all months of a product share. With an index, the family is the index's code, so that
// the futures move with it and with the funds on it. Otherwise the variety ties the months
// together.
SimListing Terms(const Product& product) {
  SimListing terms{.market_code = product.market_code,
                   .group = product.group,
                   .family = product.underlying ? product.underlying : product.variety,
                   .price = product.price,
                   .tick = product.tick,
                   .decimals = product.decimals,
                   .limit = product.limit_percent / 100.0,
                   .trade_unit = product.trade_unit};
  // A limit of 7 percent gives 0.07 / 7, a volatility of 0.01. Index futures take the fixed value
  // in spite of their limit, and products without a limit take it because theirs would come out as
  // 0.
  const bool own_pace = terms.limit > 0 && !product.underlying;
  terms.volatility = own_pace ? terms.limit / kMovesToLimit : kIndexVolatility;
  return terms;
}

// The distance is negative for months before the main one. Two places after it, rebar at 3200
// costs 3200 * 1.002 = 3206.4, and its share of the trade is 0.2 * 0.2 = 0.04, which makes 400 +
// 1500000 * 0.04 = 60400 lots.
SimListing Contract(const Product& product, year_month delivery, int steps_from_main) {
  const unsigned month = unsigned{delivery.month()};
  const std::string yymm = fmt::sprintf("%02d%02u", int{delivery.year()} % 100, month);
  SimListing contract = Terms(product);
  // Holds the month but not the year: 010105 is copper for May. Whoever needs the year must read
  // it from the end of the name, as FindFuture does for options.
  contract.code = FormatGbk("%s%02u", product.variety, month);
  contract.name = Gbk(product.name) + GbkView::FromBytes(yymm);
  if (*product.letters) contract.extended_name = Gbk(product.letters) + GbkView::FromBytes(yymm);
  contract.price *= 1 + kMonthlyCarry * steps_from_main;
  const double share = std::pow(kNeighbourShare, std::abs(steps_from_main));
  contract.daily_lots = kLeastDailyLots + product.daily_volume * 1000 * share;
  // Seeded with the code alone, so that building the same month twice, as ListProduct does for the
  // main one, gives the same open interest.
  const double held_per_lot =
      SimRandom(MixText(0, contract.code.bytes())).Between(kLeastHeldPerLot, kMostHeldPerLot);
  contract.open_interest = static_cast<uint32_t>(contract.daily_lots * held_per_lot);
  // The root brings busy and quiet contracts closer together, and one decimal is kept: 90400 lots
  // give 301 / 10 = 30.1.
  contract.tagged_values[RtTag::kActivity] = std::round(std::sqrt(contract.daily_lots)) / 10;
  return contract;
}

SimListing MainContract(const Product& product, SimListing contract) {
  // Must come before the code is replaced. Otherwise the contract would mirror itself, and
  // SimMarket::Live would follow it without end.
  contract.mirrors = contract.code;
  // Months end in 01 to 12, so 20 clashes with none of them.
  contract.code = Gbk(product.variety) + "20";
  // 上证主连 would read as the Shanghai index.
  contract.name = Gbk(product.index_name ? product.index_name : product.name) + "主连"_gbk;
  // ListOneMore in the market passes over futures without an extended name. It must pass over this
  // one, whose name does not end in a year and month.
  contract.extended_name = {};
  return contract;
}

void ListProduct(const Product& product, SimDate today, std::vector<SimListing>& listings) {
  const std::vector<year_month> deliveries = DeliveryMonths(product.cycle, today);
  // In February 2026 rebar's list starts with March, and May is the first active month. March then
  // stands at -2, April at -1 and May at 0.
  const auto main = std::ranges::find_if(
      deliveries, [&](year_month delivery) { return Has(product.cycle.active, delivery); });
  for (auto delivery = deliveries.begin(); delivery != deliveries.end(); ++delivery) {
    listings.push_back(Contract(product, *delivery, static_cast<int>(delivery - main)));
  }
  if (product.market_code == kComex) return;
  listings.push_back(MainContract(product, Contract(product, *main, 0)));
}

}  // namespace

std::vector<SimListing> ListFutures(SimDate today) {
  std::vector<SimListing> listings;
  for (const Product& product : kProducts) ListProduct(product, today, listings);
  return listings;
}

}  // namespace vexa
