/*
 * Computes the bond columns of a quote table: accrued interest, yields, full price, and a bond's
 * basis against treasury futures. The terms of the bond come from BondsDataCenter, and without
 * them there is no figure. BondFigureAt works out yields and full price itself and leaves other
 * columns to Basis, which picks product, month and formula from a table.
 */
#include "calc/bonds/bonds_calculator.h"
#include "calc/bonds/bonds_data_center.h"
#include "calc/data_center.h"
#include "quote/columns/figures.h"

namespace vexa::figure {
namespace {

// Four columns from `first` on, one for each delivery month.
struct BasisColumns {
  ColumnId first;
  GbkView product;
  double (*calculate)(STKPTR bond, STKPTR future, int32_t last, int32_t reference);
};

constexpr BasisColumns kBasisColumns[] = {
    {ColumnId::kTf03NetBasis, "TF", BondsCalculator::CalcNetBasis},
    {ColumnId::kTf03Return, "TF", BondsCalculator::CalcBasisReturn},
    {ColumnId::kT03NetBasis, "T", BondsCalculator::CalcNetBasis},
    {ColumnId::kT03Return, "T", BondsCalculator::CalcBasisReturn},
};

const BondData* TermsOf(const ColumnSource& source) {
  return DataCenter::Get<BondsDataCenter>().GetBondData(source.stock);
}

Value Basis(STKPTR bond, ColumnId id, int32_t last, int32_t reference) {
  for (const auto& [first, product, calculate] : kBasisColumns) {
    // The distance from `first` is the month's index, so the columns of a run must stay
    // consecutive in ColumnId and in the order of kTreasuryMonths. An id two past kT03Return gives
    // 2, the third month.
    const int month = static_cast<int>(id) - static_cast<int>(first);
    if (month < 0 || month >= std::ssize(kTreasuryMonths)) continue;
    const STKPTR future = BondsDataCenter::FindFutureByMonth(product, kTreasuryMonths[month]);
    if (const double basis = calculate(bond, future, last, reference); basis != 0) return basis;
  }
  return std::nullopt;
}

}  // namespace

Value AccruedInterest(const ColumnSource& source) {
  const BondData* terms = TermsOf(source);
  return terms ? Value(terms->accrued_interest) : std::nullopt;
}

Value BondFigureAt(const ColumnSource& source, ColumnId id, int32_t last, int32_t reference) {
  const BondData* terms = TermsOf(source);
  // A last price of 0 falls back to the reference, and with both 0 there is no figure. Basis still
  // gets the two as they came.
  const int32_t price = last ? last : reference;
  if (!terms || !price) return std::nullopt;
  const BondRole role = BondRoleOf(source.type.kind);
  switch (id) {
    case ColumnId::kYield:
      return BondsCalculator::CalcYield(*terms, source.Price(price), role) * kPercent;
    case ColumnId::kFullPrice:
      return source.Price(price) + terms->accrued_interest;
    case ColumnId::kYieldChange:
      return BondsCalculator::CalcYieldChange(*terms, source.Price(price), source.Price(reference),
                                              role);
    default:
      return Basis(source.stock, id, last, reference);
  }
}

}  // namespace vexa::figure
