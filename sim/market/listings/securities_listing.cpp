/*
 * Lists indices, shares, funds and currency pairs from a table, and makes up further shares on
 * request to fill a market. Both ways go through List, which joins a security's own code, name and
 * price with the traits of its sort. The family decides what moves together: by default it is the
 * security's own code, a fund takes its index's, and the shares of two sorts take their names.
 * Index futures and options use the same index codes as families, so a changed code here must be
 * changed there too.
 */
#include <cmath>

#include "platform/os/format.h"
#include "sim/market/listings/listing.h"
#include "sim/market/random.h"

namespace vexa {
namespace {

using namespace market_code;

// What the securities of one sort have in common.
struct Sort {
  // Sorts are told apart by address in ListSecurities, so a copy with equal values would not count
  // as the same sort.
  const char* group;
  // Also sets the tick: 2 decimals make it 0.01, and 3 make it 0.001.
  int decimals;
  double volatility;
  // A fraction, unlike the percentages in the futures table; 0 means no limit.
  double limit;
  uint16_t lot;
  // In the market's currency.
  double daily_amount;
};

constexpr Sort kShareIndex = {"INDEX", 2, 0.01, 0, 100, 4e11};
constexpr Sort kShare = {"A", 2, 0.016, 0.1, 100, 1.5e9};
constexpr Sort kChiNextShare = {"A", 2, 0.022, 0.2, 100, 1.5e9};
constexpr Sort kDollarShare = {"B", 3, 0.012, 0.1, 100, 1e6};
constexpr Sort kHongKongDollarShare = {"B", 2, 0.012, 0.1, 100, 5e6};
constexpr Sort kFund = {"FUND", 3, 0.01, 0.1, 100, 2e9};
constexpr Sort kCurrencyPair = {"MAJOR", 4, 0.003, 0, 1, 3e5};
// The price is about a hundred times that of the other pairs, and so is the daily amount, which
// keeps the lots in the same range. Two decimals fit the larger price.
constexpr Sort kYen = {"MAJOR", 2, 0.004, 0, 1, 3e7};
constexpr Sort kHongKongIndex = {"HK", 2, 0.012, 0, 100, 2e11};
constexpr Sort kTokyoIndex = {"JP", 2, 0.011, 0, 100, 4e11};

struct Security {
  uint16_t market_code;
  // Must refer to one of the constants above and not to a temporary, which would be gone when the
  // table is read.
  const Sort& sort;
  const char* code;
  const char* name;
  double price;
  // The index that it follows.
  const char* underlying = nullptr;
};

// A stock exchange's first instrument is the index against which its shares are measured.
constexpr Security kSecurities[] = {
    {kShse, kShareIndex, "000001", "上证指数", 3600},
    {kShse, kShareIndex, "000016", "上证50", 2845},
    {kShse, kShareIndex, "000300", "沪深300", 4192},
    {kShse, kShareIndex, "000852", "中证1000", 6760},
    {kShse, kShareIndex, "000905", "中证500", 6380},
    {kShse, kShare, "600000", "浦发银行", 12.6},
    {kShse, kShare, "600019", "宝钢股份", 7.1},
    {kShse, kShare, "600028", "中国石化", 5.8},
    {kShse, kShare, "600030", "中信证券", 28.4},
    {kShse, kShare, "600036", "招商银行", 43.2},
    {kShse, kShare, "600276", "恒瑞医药", 58},
    {kShse, kShare, "600309", "万华化学", 62.5},
    {kShse, kShare, "600362", "江西铜业", 24.3},
    {kShse, kShare, "600519", "贵州茅台", 1460},
    {kShse, kShare, "600547", "山东黄金", 32.7},
    {kShse, kShare, "600887", "伊利股份", 27.9},
    {kShse, kShare, "600900", "长江电力", 28.6},
    {kShse, kShare, "601088", "中国神华", 39.1},
    {kShse, kShare, "601318", "中国平安", 56.8},
    {kShse, kShare, "601398", "工商银行", 7.4},
    {kShse, kShare, "601600", "中国铝业", 7.6},
    {kShse, kShare, "601857", "中国石油", 8.7},
    {kShse, kShare, "601899", "紫金矿业", 20.5},
    {kShse, kDollarShare, "900901", "云赛B股", 0.68},
    {kShse, kDollarShare, "900948", "伊泰B股", 2.05},
    {kShse, kFund, "510050", "50ETF", 2.95, "000016"},
    {kShse, kFund, "510300", "300ETF", 4.26, "000300"},
    {kShse, kFund, "510500", "500ETF", 6.45, "000905"},
    {kSzse, kShareIndex, "399001", "深证成指", 11200},
    {kSzse, kShareIndex, "399006", "创业板指", 2380},
    {kSzse, kShare, "000001", "平安银行", 12.1},
    {kSzse, kShare, "000002", "万科A", 6.6},
    {kSzse, kShare, "000063", "中兴通讯", 34.5},
    {kSzse, kShare, "000333", "美的集团", 72.3},
    {kSzse, kShare, "000630", "铜陵有色", 3.7},
    {kSzse, kShare, "000651", "格力电器", 45.6},
    {kSzse, kShare, "000725", "京东方A", 4.05},
    {kSzse, kShare, "000858", "五粮液", 124},
    {kSzse, kShare, "002415", "海康威视", 29.2},
    {kSzse, kShare, "002594", "比亚迪", 108},
    {kSzse, kShare, "002714", "牧原股份", 46.4},
    {kSzse, kChiNextShare, "300059", "东方财富", 23.7},
    {kSzse, kChiNextShare, "300750", "宁德时代", 275},
    {kSzse, kHongKongDollarShare, "200596", "古井贡B", 104},
    {kSzse, kHongKongDollarShare, "200625", "长安B", 4.1},
    {kSzse, kFund, "159915", "创业板ETF", 2.36, "399006"},
    {kSzse, kFund, "159919", "沪深300ETF", 4.39, "000300"},
    {kForex, kCurrencyPair, "USDCNH", "美元人民币", 7.18},
    {kForex, kCurrencyPair, "EURUSD", "欧元美元", 1.15},
    {kForex, kCurrencyPair, "GBPUSD", "英镑美元", 1.34},
    {kForex, kCurrencyPair, "AUDUSD", "澳元美元", 0.652},
    {kForex, kCurrencyPair, "USDCAD", "美元加元", 1.375},
    {kForex, kCurrencyPair, "USDCHF", "美元瑞郎", 0.81},
    {kForex, kYen, "USDJPY", "美元日元", 147.5},
    {kGlobalIndices, kHongKongIndex, "HSI", "恒生指数", 24800},
    {kGlobalIndices, kHongKongIndex, "HSCEI", "国企指数", 8900},
    {kGlobalIndices, kTokyoIndex, "N225", "日经225", 41000},
};

// Above every real share in the table.
constexpr size_t kFirstShanghaiFiller = 610000;
// Lies above the real shares in the table and below its indices, which start at 399001. That
// leaves 89001 numbers, enough for a count of 178003 shares.
constexpr size_t kFirstShenzhenFiller = 310000;
constexpr double kCheapestFiller = 4;
constexpr double kDearestFiller = 80;

SimListing List(uint16_t market_code, const Sort& sort, Gbk code, Gbk name, double price) {
  return {.market_code = market_code,
          .group = sort.group,
          .code = code,
          .name = std::move(name),
          .family = code,
          .price = price,
          .volatility = sort.volatility,
          .tick = std::pow(10.0, -sort.decimals),
          .decimals = sort.decimals,
          .limit = sort.limit,
          .lot = sort.lot,
          .daily_lots = sort.daily_amount / price / sort.lot};
}

}  // namespace

std::vector<SimListing> ListSecurities() {
  std::vector<SimListing> listings;
  for (const auto& [market_code, sort, code, name, price, underlying] : kSecurities) {
    // The reference holds only until the next listing is added, so the family is corrected within
    // the same turn.
    SimListing& listing = listings.emplace_back(List(market_code, sort, code, name, price));
    // Puts 510300 in the family 000300, where the index itself and its futures are.
    if (underlying) listing.family = underlying;
    // Shenzhen's 000001 is a bank, not the Shanghai index.
    if (&sort == &kShare || &sort == &kChiNextShare) listing.family = listing.name;
  }
  return listings;
}

// Shares alternate between the exchanges, and each exchange counts up without gaps: 610000,
// 310000, 610001, 310001 and so on. A larger count therefore keeps the shares of a smaller one and
// adds to them.
std::vector<SimListing> ListFillerShares(size_t count) {
  const Gbk prefix = "模拟";
  std::vector<SimListing> listings;
  listings.reserve(count);
  for (size_t i = 0; i < count; ++i) {
    const bool in_shanghai = i % 2 == 0;
    const size_t number = (in_shanghai ? kFirstShanghaiFiller : kFirstShenzhenFiller) + i / 2;
    const Gbk code = Gbk::FromBytes(std::to_string(number));
    // Seeded with the share's number, so its price does not depend on the count or on the other
    // shares.
    const double price = SimRandom(number).Between(kCheapestFiller, kDearestFiller);
    listings.push_back(in_shanghai ? List(kShse, kShare, code, prefix + code, price)
                                   : List(kSzse, kChiNextShare, code, prefix + code, price));
  }
  return listings;
}

}  // namespace vexa
