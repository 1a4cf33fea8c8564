/*
 * Fills the maps of bond terms from local files and the loaded markets, and answers lookups of
 * bonds and treasury futures. Load clears the maps, then adds real bonds and the futures' notional
 * bonds, and only then merges the value figures, which go to entries already present. One `today`
 * serves the whole load, so that the day counts agree. Instruments are found in the markets as
 * they stand at the call, so the markets must be loaded first.
 */
#include "calc/bonds/bonds_data_center.h"

#include <cmath>

#include "calc/bonds/bonds_calculator.h"
#include "calc/data_center.h"
#include "core/settings/shared_settings.h"
#include "core/wildcard.h"
#include "marketdata/block/block_group.h"
#include "marketdata/market/lookups.h"
#include "net/info/local_files.h"
#include "net/wire/replies.h"

namespace vexa {
namespace {

// The records are read from the files as raw bytes, so a change of layout must fail to build
// rather than shift the fields.
static_assert(sizeof(BondsInfoRecord) == kBondInfoRecordSize);
static_assert(sizeof(BondValueRecord) == kBondValueRecordSize);

struct TreasuryProduct {
  GbkView letters;
  int term_years;
};

// BuildNotionalBonds tries each of these with each delivery month, so at most twelve notional
// bonds are made.
constexpr TreasuryProduct kProducts[] = {{"TF", 5}, {"T", 10}, {"TT", 3}};

std::vector<const TMarketData*> FinancialFuturesMarkets() {
  std::vector<const TMarketData*> markets;
  for (const int code : setting::kFinancialFuturesMarkets.Numbers()) {
    const TMarketData* market = FindMarketByCode(static_cast<uint16_t>(code));
    if (market) markets.push_back(market);
  }
  return markets;
}

// A file that cannot be read counts as an empty one. The temporary bytes last until the end of the
// statement, by when the records are in the vector.
template <Record T>
std::vector<T> ReadRecords(const Path& path) {
  return ByteView(ReadWholeFile(path).value_or(Bytes())).ReadUpTo<T>();
}

BondData FillBondData(const BondsInfoRecord& record, STKPTR stock) {
  return {.stock = stock,
          .name = record.name.view(),
          .issue_date = record.issue_date,
          .value_date = record.value_date,
          .maturity_date = record.maturity_date,
          .term_years = record.term_years,
          .issue_price = record.issue_price,
          .par = record.par,
          .coupon_rate = record.coupon_rate,
          .payment_type = record.payment_type,
          .payments_per_year = record.payments_per_year};
}

// A NaN or an infinity in one of the four figures carries through the sum, so a single test covers
// them all.
bool IsSound(const BondData& bond) {
  return bond.stock.IsValid() &&
         std::isfinite(bond.term_years + bond.issue_price + bond.par + bond.coupon_rate);
}

void ApplyBondValue(const BondValueRecord& record, BondData& bond) {
  for (size_t i = 0; i < kBondValueCount; ++i) bond.bond_value[i] = record.figures[i];
}

}  // namespace

void BondsDataCenter::Load() {
  const PackedDateTime today = BondsCalculator::Today();
  Clear();
  LoadBondsInfo(today);
  BuildNotionalBonds(today);
  LoadBondValues();
  LoadConversionFactors();
  SetBondBlockBuilder(
      [](TBlockGroup& blocks) { DataCenter::Get<BondsDataCenter>().BuildBondBlocks(blocks); });
}

// Pointers that GetBondData gave out dangle after this.
void BondsDataCenter::Clear() {
  bond_data_.clear();
  deliverable_bonds_.clear();
  conversion_factors_.clear();
}

const BondData* BondsDataCenter::GetBondData(STKPTR stock) const {
  const auto found = bond_data_.find(stock);
  return found == bond_data_.end() ? nullptr : &found->second;
}

std::vector<STKPTR> BondsDataCenter::ListTreasuryFutures() {
  std::vector<STKPTR> futures;
  for (const TMarketData* market : FinancialFuturesMarkets()) {
    // This must stay a reference: the STKPTR is made from the record's address, not from a copy in
    // the loop.
    for (const IDS& record : market->instruments()) {
      if (market->GetTypeInfo(record).kind != StockKind::kBondFuture) continue;
      futures.push_back(STKPTR::FromNameRecord(&record));
    }
  }
  return futures;
}

STKPTR BondsDataCenter::FindFutureByMonth(GbkView product, GbkView month) {
  const Gbk pattern = product + "??" + month;
  for (const STKPTR future : ListTreasuryFutures()) {
    if (WildcardMatch(GetExtName(future), pattern)) return future;
  }
  return {};
}

const IDS* BondsDataCenter::FindFutureByCode(GbkView code) {
  for (const TMarketData* market : FinancialFuturesMarkets()) {
    if (const IDS* record = FindStockByAnyCode(code, market->index())) return record;
  }
  return nullptr;
}

STKPTR BondsDataCenter::FindListed(uint16_t market_code, GbkView code) {
  const TMarketData* market = FindMarketByCode(market_code);
  return STKPTR::FromNameRecord(market ? market->FindStockByCode(code) : nullptr);
}

void BondsDataCenter::LoadBondsInfo(PackedDateTime today) {
  for (const BondsInfoRecord& record : ReadRecords<BondsInfoRecord>(kBondInfoPath)) {
    BondData bond = FillBondData(record, FindListed(record.market_code, record.code));
    if (!IsSound(bond)) continue;
    BondsCalculator::InitBondData(bond, today, BondRole::kReal);
    // A later record for the same instrument replaces the earlier one.
    bond_data_[bond.stock] = bond;
  }
}

void BondsDataCenter::BuildNotionalBonds(PackedDateTime today) {
  for (const auto& [letters, term_years] : kProducts) {
    for (const GbkView month : kTreasuryMonths) {
      const STKPTR future = FindFutureByMonth(letters, month);
      if (future.IsValid()) AddNotionalBond(future, term_years, today);
    }
  }
}

// The notional bond matures on the future's last trading day, so its days to maturity run to the
// end of trading, while `term_years` keeps the term that the yield is worked out for.
void BondsDataCenter::AddNotionalBond(STKPTR future, int term_years, PackedDateTime today) {
  BondData bond{
      .stock = future,
      .maturity_date = DateTimeFields::FromPacked(BondsCalculator::LastTradingDay(future)).ToYmd(),
      .term_years = static_cast<double>(term_years),
      .par = kNotionalPar,
      .coupon_rate = kNotionalCoupon,
      .payment_type = PaymentType::kPeriodic,
      .payments_per_year = 1};
  BondsCalculator::InitBondData(bond, today, BondRole::kNotional);
  bond_data_[future] = bond;
}

void BondsDataCenter::LoadBondValues() {
  for (const BondValueRecord& record : ReadRecords<BondValueRecord>(kBondValuePath)) {
    // A code that is not listed gives an invalid key. No entry has one, since both builders check
    // the instrument first, so the record is dropped.
    const auto bond = bond_data_.find(FindListed(record.market_code, record.code));
    if (bond != bond_data_.end()) ApplyBondValue(record, bond->second);
  }
}

}  // namespace vexa
