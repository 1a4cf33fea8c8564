/*
 * Holds the fixed table of markets with their stock types, book depths and hours. The calendar
 * compares its clock with these hours directly, so the sessions of a group must count in the same
 * way as the day of its market: past 24 where that day begins in the evening, plainly where it
 * does not.
 */
#include "sim/market/exchanges.h"

#include <algorithm>

#include "calc/bonds/bond_data.h"

namespace vexa {
namespace {

using namespace market_code;
using enum StockKind;
using Sessions = std::vector<SimHours>;

// Hours ahead of UTC, which SimCalendar adds as they stand. There is no summer time, so New York
// stays at -5 all year.
constexpr int kBeijing = 8;
constexpr int kNewYork = -5;
constexpr int kGreenwich = 0;

// From 21:00 to 15:00 the next afternoon.
constexpr SimHours kNightAndDay = {2100, 3900};
// The night closes count on from the evening too: 2630 is half past two in the morning.
constexpr uint16_t kUntil2300 = 2300;
constexpr uint16_t kUntil0100 = 2500;
constexpr uint16_t kUntil0230 = 2630;
constexpr uint16_t kMidnight = 2400;
// Zero switches off the weekend handling in SimCalendar.
constexpr uint16_t kNoRest = 0;

// 9:00 to 10:15, 10:30 to 11:30 and 13:30 to 15:00, on the clock of a market whose day began the
// evening before. Groups without a night session need this count as well, since they share that
// clock.
Sessions DayOnly() { return {{3300, 3415}, {3430, 3530}, {3730, 3900}}; }

Sessions WithNight(uint16_t night_close) {
  Sessions sessions = DayOnly();
  // The night goes in front, which keeps the sessions in order of time.
  sessions.insert(sessions.begin(), {kNightAndDay.open, night_close});
  return sessions;
}

Sessions StockHours() { return {{930, 1130}, {1300, 1500}}; }
// The same hours as DayOnly, but for a market that opens in the morning. Its clock stays below
// 24:00, so the sessions of DayOnly would not match it.
Sessions GuangzhouHours() { return {{900, 1015}, {1030, 1130}, {1330, 1500}}; }

}  // namespace

// The table is built on the first call and stays as it is. The day of a market must span the
// sessions of its groups, since IsRunning goes by the day: CFFEX closes at 1515 for its bonds,
// though the other groups end at 1500. A weekend rest must not come before the last night close,
// or Friday's clock would stop during a session, nor after 3300, or Monday's opening would be read
// too late. SHFE rests at 2630, when its longest night ends.
const std::vector<SimExchange>& SimExchanges() {
  // clang-format off
  static const std::vector<SimExchange> exchanges = {
      {kShfe, "SHFE", "上期所", MarketKind::kDomesticFutures, kBeijing, kNightAndDay,
       kUntil0230, {
          {"METAL", "有色金属", kFuture, 5, WithNight(kUntil0100)},
          {"PRECIOUS", "贵金属", kFuture, 5, WithNight(kUntil0230)},
          {"NIGHT", "黑色化工", kFuture, 5, WithNight(kUntil2300)},
          {"OPTION", "上期期权", kFutureOption, 5, WithNight(kUntil0100)}}},
      {kIne, "INE", "上期能源", MarketKind::kDomesticFutures, kBeijing, kNightAndDay,
       kUntil0230, {
          {"CRUDE", "原油", kFuture, 5, WithNight(kUntil0230)},
          {"METAL", "国际铜", kFuture, 5, WithNight(kUntil0100)},
          {"NIGHT", "能源化工", kFuture, 5, WithNight(kUntil2300)},
          {"DAY", "航运", kFuture, 5, DayOnly()},
          {"OPTION", "原油期权", kFutureOption, 5, WithNight(kUntil0230)}}},
      {kDce, "DCE", "大商所", MarketKind::kDomesticFutures, kBeijing, kNightAndDay,
       kMidnight, {
          {"NIGHT", "大连夜盘", kFuture, 5, WithNight(kUntil2300)},
          {"DAY", "大连日盘", kFuture, 5, DayOnly()},
          {"OPTION", "大连期权", kFutureOption, 5, WithNight(kUntil2300)}}},
      {kCzce, "CZCE", "郑商所", MarketKind::kDomesticFutures, kBeijing, kNightAndDay,
       kMidnight, {
          {"NIGHT", "郑州夜盘", kFuture, 1, WithNight(kUntil2300)},
          {"DAY", "郑州日盘", kFuture, 1, DayOnly()},
          {"OPTION", "郑州期权", kFutureOption, 1, WithNight(kUntil2300)}}},
      {kCffex, "CFFEX", "中金所", MarketKind::kDomesticFutures, kBeijing, {930, 1515}, kNoRest, {
          {"INDEX", "股指期货", kFuture, 5, StockHours()},
          {"BOND", "国债期货", kBondFuture, 5, {{930, 1130}, {1300, 1515}}},
          {"OPTION", "股指期权", kIndexOption, 5, StockHours()}}},
      {kGfex, "GFEX", "广期所", MarketKind::kDomesticFutures, kBeijing, {900, 1500}, kNoRest, {
          {"DAY", "广州日盘", kFuture, 1, GuangzhouHours()},
          {"OPTION", "广州期权", kFutureOption, 1, GuangzhouHours()}}},
      {kShse, "SHSE", "上交所", MarketKind::kDomesticStocks, kBeijing, {930, 1500}, kNoRest, {
          {"INDEX", "上证指数", kStockIndex, 0, StockHours()},
          {"A", "上证A股", kAShareKind, 5, StockHours()},
          {"B", "上证B股", kBShareKind, 5, StockHours()},
          {"FUND", "上证基金", kFundKind, 5, StockHours()},
          {"BOND", "上证国债", kBond, 5, StockHours()}}},
      {kSzse, "SZSE", "深交所", MarketKind::kDomesticStocks, kBeijing, {930, 1500}, kNoRest, {
          {"INDEX", "深证指数", kStockIndex, 0, StockHours()},
          {"A", "深证A股", kAShareKind, 10, StockHours()},
          {"B", "深证B股", kBShareKind, 3, StockHours()},
          {"FUND", "深证基金", kFundKind, 10, StockHours()},
          {"BOND", "深证国债", kBond, 5, StockHours()}}},
      {kInterbank, "CIB", "银行间市场", MarketKind::kBonds, kBeijing, {900, 1700}, kNoRest, {
          {"BOND", "银行间国债", kBond, 5, {{900, 1200}, {1330, 1700}}}}},
      {kComex, "COMEX", "纽约商品", MarketKind::kForeignFutures, kNewYork, {1800, 4100}, kNoRest, {
          {"METAL", "纽约金属", kForeignFuture, 1, {{1800, 4100}}}}},
      {kForex, "FOREX", "外汇", MarketKind::kForex, kGreenwich, {0, 2359}, kNoRest, {
          {"MAJOR", "主要汇率", kCurrency, 1, {{0, 2359}}}}},
      {kGlobalIndices, "GLOBAL", "全球指数", MarketKind::kGlobalIndices, kBeijing, {800, 1600},
       kNoRest, {
          {"HK", "香港指数", kGlobalIndex, 0, {{930, 1200}, {1300, 1600}}},
          {"JP", "日本指数", kGlobalIndex, 0, {{800, 1030}, {1130, 1430}}}}},
      // They have open interest and settle daily, as futures markets do.
      {kShop, "SHOP", "上交所期权", MarketKind::kDomesticFutures, kBeijing, {930, 1500}, kNoRest, {
          {"OPTION", "上证期权", kStockOption, 5, StockHours()}}},
      {kSzop, "SZOP", "深交所期权", MarketKind::kDomesticFutures, kBeijing, {930, 1500}, kNoRest, {
          {"OPTION", "深证期权", kStockOption, 5, StockHours()}}},
  };
  // clang-format on
  return exchanges;
}

// The reference points into the static table, so it stays valid while the program runs and a
// SimCalendar may keep it.
const SimExchange& SimExchangeOf(uint16_t code) {
  return *std::ranges::find(SimExchanges(), code, &SimExchange::code);
}

}  // namespace vexa
