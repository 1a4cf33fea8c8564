/*
 * Builds a store of bond markets on a fixed day, and makes bond terms for tests to alter and write
 * out. The base class gets the markets first, and then the clock is set to 07:00 in China.
 */
#include "support/calc/bond_store.h"

#include "net/info/local_files.h"

namespace vexa {
namespace {

// The code doubles as the name. The type is an index into the market's own stock types: on CFFEX 0
// is a bond future, and 1 the index future.
TestInstrument Listed(const Gbk& code, const Gbk& ext_name = {}, uint8_t type = 0) {
  return {.code = code, .name = code, .ext_name = ext_name, .type = type, .decimals = 3};
}

std::vector<TestMarket> BondMarkets() {
  using namespace market_code;
  const StockTypeInfo bonds = MakeStockType(StockKind::kBond, "BOND");
  return {
      MakeMarket(
          kCffex, "CFFEX", MarketKind::kDomesticFutures,
          {MakeStockType(StockKind::kBondFuture, "BOND"),
           MakeStockType(StockKind::kFuture, "INDEX")},
          {Listed("040220"), Listed("040912", "TT2612"), Listed("040212", "TF2612"),
           Listed("040203", "TF2703"), Listed("040512", "T2612"), Listed("040112", "IF2612", 1)}),
      MakeMarket(kInterbank, "CIB", MarketKind::kBonds, {bonds},
                 {Listed("240001"), Listed("240002")}),
      MakeMarket(kShse, "SHSE", MarketKind::kDomesticStocks, {bonds},
                 {Listed("019701"), Listed("019702")}),
      MakeMarket(kSzse, "SZSE", MarketKind::kDomesticStocks, {bonds}, {Listed("102201")}),
  };
}

}  // namespace

// Still the 12th in UTC.
BondStore::BondStore()
    : TestStore(BondMarkets()), clock_(FromCalendar({2026, 10, 13, 7}, kChinaZone)) {}

// Looks the market up from the code, so a store that lists the code must exist.
BondsInfoRecord BondStore::Terms(GbkView code) {
  return {.market_code = GetMarketCode(Stock(code).market),
          .code = code,
          .value_date = 20240315,
          .maturity_date = 20310315,
          .term_years = 7,
          .par = 100,
          .coupon_rate = 2.5,
          .payment_type = PaymentType::kPeriodic,
          .payments_per_year = 1};
}

// The file is the records' own bytes, so the layout of BondsInfoRecord is its format.
void BondStore::WriteTerms(const std::vector<BondsInfoRecord>& records) {
  WriteBytes(kBondInfoPath, ByteView::OfAll(records));
}

}  // namespace vexa
