// Loads the data centres with one file replaced, and works out every figure of every instrument:
// the first byte chooses the file, and the rest is its content.
#include <cmath>

#include "calc/bonds/bonds_calculator.h"
#include "calc/bonds/bonds_data_center.h"
#include "calc/options/options_calculator.h"
#include "calc/sessions/former_hours_center.h"
#include "net/info/local_files.h"
#include "platform/os/clock.h"
#include "support/calc/option_store.h"
#include "support/home_image.h"

namespace vexa {
namespace {

// Load picks an entry by the first byte modulo the length of the list: with 14 entries, byte 18
// gives index 4, the option.xml file. Adding or moving an entry changes what saved inputs mean.
constexpr const char* kFiles[] = {
    kBondInfoPath,
    kBondValuePath,
    kConversionFactorPath,
    kHisInfoPath,
    "..\\data\\DCE\\option.xml",
    "..\\cfg\\Setting.ini",
    // Options are read from their names.
    "..\\data\\DCE\\nametble.dat",
    "..\\data\\CFFEX\\nametble.dat",
    "..\\data\\SHOP\\nametbl.dat",
    "..\\data\\SHSE\\nametbl.dat",
    "..\\data\\GFEX\\nametble.dat",
    "..\\data\\CZCE\\nametble.dat",
    "..\\data\\SHOP\\nametble.dat",
    "..\\data\\SZOP\\nametbl.dat",
};

constexpr GbkView kBond = "019547";
constexpr GbkView kFuture = "T2612";
constexpr int32_t kPrice = 101'500;

void Require(bool holds) {
  if (!holds) std::abort();
}

void AddInNewType(TestMarket& market, StockKind kind, GbkView code) {
  // The old count is the index of the new type: with 2 types the new one goes to slot 2 and the
  // count becomes 3. The array must have a slot to spare.
  const auto type = static_cast<uint8_t>(market.info.type_count++);
  market.info.types[type] = MakeStockType(kind, "BOND");
  market.instruments.push_back({code, code, code, type, 3});
}

std::vector<TestMarket> Markets() {
  std::vector<TestMarket> markets = OptionMarkets();
  AddInNewType(markets[kOptionShse], StockKind::kBond, kBond);
  AddInNewType(markets[kOptionCffex], StockKind::kBondFuture, kFuture);
  return markets;
}

// A basis needs both files, so the one that is not replaced is sound.
void WriteBondFiles() {
  // The code must be that of the instrument added in Markets, or CheckBond would find no data for
  // it. The dates span the ten years of the term, and the fake clock in Load falls within them.
  const BondsInfoRecord bond{.market_code = market_code::kShse,
                             .code = kBond,
                             .value_date = 20240831,
                             .maturity_date = 20340831,
                             .term_years = 10,
                             .par = 100,
                             .coupon_rate = 2.5,
                             .payment_type = PaymentType::kPeriodic,
                             .payments_per_year = 2};
  WriteBytes(kBondInfoPath, ByteView::Of(bond));
  // The heading is in GBK, and the row under it reads T2612,019547,0.97, which ties the future to
  // the bond.
  WriteText(kConversionFactorPath,
            "合约代码,上海,转换因子\n"_gbk + kFuture + "," + kBond + ",0.97");
}

void CheckOption(STKPTR stock) {
  const auto& calc = CalcCenter::Get<OptionsCalculator>();
  // An instrument is an option exactly when it has an underlying record, even if the name tables
  // or the rules have been replaced.
  Require(calc.IsOption(stock) == (calc.GetUnderlyingRecord(stock) != nullptr));
  for (const std::optional<double> value :
       {calc.CalcTimeValue(stock), calc.CalcPremiumRate(stock), calc.CalcLeverage(stock)}) {
    // A figure that cannot be worked out may be missing and counts as 0. One that is given must be
    // finite.
    Require(std::isfinite(value.value_or(0)));
  }
  calc.FormatShortName(stock);
}

void CheckBond(STKPTR stock, STKPTR future) {
  const BondData* bond = DataCenter::Get<BondsDataCenter>().GetBondData(stock);
  // An instrument without bond data has nothing to work out. The others are all measured against
  // the same future, whether or not the factor file pairs them.
  if (!bond) return;
  const double price = GetNameRecord(stock)->ToPrice(kPrice);
  const auto duration = BondsCalculator::CalcDurationConvexity(*bond, price, BondRole::kReal);
  for (const double value : {BondsCalculator::CalcYieldToMaturity(*bond, price),
                             BondsCalculator::CalcNotionalBondYield(*bond, price),
                             BondsCalculator::CalcNetBasis(stock, future),
                             BondsCalculator::CalcBasisReturn(stock, future),
                             duration.value_or(DurationConvexity()).convexity}) {
    Require(std::isfinite(value));
  }
}

void CheckSessions(STKPTR stock) {
  const StockTypeInfo* day =
      DataCenter::Get<HisInfoDataCenter>().GetSessionInfo(stock, {2015, 6, 1});
  // Hours must be found for every instrument on this past date, even if the file of former hours
  // is damaged. The conversion below reads the first close, so the pointer is tested first.
  Require(day && day->session_count <= kMaxSessions);
  day->IndexToMinute(day->MinuteToIndex(day->closes[0]));
}

// All that is written here comes before the image is taken, so Restore brings it back for each
// input.
HomeImage Prepare(OptionStore& store) {
  store.Unload();
  WriteBondFiles();
  WriteText("..\\cfg\\Setting.ini", "[OptionParseRule]\nRule1=2400\n");
  return HomeImage(store.root());
}

void Load(ByteView input) {
  // The clock is set before the store is built, so that the store never sees the real date.
  static const FakeClock clock(FromCalendar({2026, 10, 13, 2}));
  static OptionStore store(Markets());
  static const HomeImage home = Prepare(store);
  const auto choice = input.Read<uint8_t>();
  if (!choice) return;
  store.Unload();
  home.Restore();
  // This must follow Restore, which would undo it, and come before Reload, which reads the file.
  // The store is unloaded while its files change.
  Overwrite(kFiles[*choice % std::size(kFiles)], input);
  store.Reload();
  DataCenter::Get<BondsDataCenter>().BuildBondBlocks(Blocks());

  for (const auto& market : MarketTable()) {
    for (QuoteRecord& quote : market->quotes()) quote.last = kPrice;
  }
  // A second pass, since a bond is measured against a future in another market, and that one needs
  // its price first.
  for (const auto& market : MarketTable()) {
    for (const IDS& record : market->instruments()) {
      const STKPTR stock = STKPTR::FromNameRecord(&record);
      CheckOption(stock);
      CheckBond(stock, store.Stock(kFuture));
      CheckSessions(stock);
    }
  }
}

}  // namespace
}  // namespace vexa

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  vexa::Load({data, size});
  return 0;
}
