// BondsCalculator: a deliverable bond against a treasury future.
#include "calc/bonds/bonds_calculator.h"
#include "calc/bonds/bonds_data_center.h"
#include "calc/data_center.h"
#include "core/no_value.h"
#include "marketdata/market/lookups.h"

namespace vexa {
namespace {

// In yuan, from the prices given or else from the quote. 0 when there is none.
double PriceOf(STKPTR stock, int32_t last = 0, int32_t reference = 0) {
  const IDS* record = GetNameRecord(stock);
  if (!record) return 0;
  if (last == 0 && reference == 0) {
    return record->ToPrice(CommonCalculator::GetLastOrRefPriceByRecord(record));
  }
  return record->ToPrice(ValueOrZero(last) != 0 ? last : ValueOrZero(reference));
}

// Until delivery, with the last trading day itself. 0 when that day is not known.
int CarryDays(STKPTR future) {
  const PackedDateTime expiry = BondsCalculator::LastTradingDay(future);
  return expiry.empty() ? 0 : BondsCalculator::DayCount365(BondsCalculator::Today(), expiry) + 1;
}

}  // namespace

PackedDateTime BondsCalculator::LastTradingDay(STKPTR future) {
  const PackedDateTime expiry =
      CalcContractExpiry(GetMarketCode(future.market), CommonDataCenter::GetExtName(future));
  return DateTimeFields::FromPacked(expiry).IsValid() ? expiry : PackedDateTime();
}

double BondsCalculator::CalcNetBasis(STKPTR bond, STKPTR future, int32_t last, int32_t reference) {
  const BondsDataCenter& center = DataCenter::Get<BondsDataCenter>();
  const BondData* terms = center.GetBondData(bond);
  const double factor = center.GetConversionFactor(bond, future);
  if (!terms || factor == 0) return 0;

  const double bond_price = PriceOf(bond, last, reference);
  const double future_price = PriceOf(future);
  const int days = CarryDays(future);
  if (bond_price == 0 || future_price == 0 || days == 0) return 0;
  return bond_price - future_price * factor - terms->coupon_rate * days / kBondYearDays;
}

double BondsCalculator::CalcBasisReturn(STKPTR bond, STKPTR future, int32_t last,
                                        int32_t reference) {
  const double basis = CalcNetBasis(bond, future, last, reference);
  return basis == 0 ? 0 : -basis / CarryDays(future) * kBondYearDays;
}

}  // namespace vexa
