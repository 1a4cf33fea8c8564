/*
 * Builds the rows of terms and figures for a bond, a bond future or an option. InfoRowsOf chooses
 * the builder by the kind of the instrument, and the builder joins stored terms with figures from
 * the calculators. Without stored terms the list is empty. A single figure that is lacking mostly
 * keeps its row, with a blank or a dash for its value, so that the list stays in shape.
 */
#include "chart/figures/info_rows.h"

#include "calc/bonds/bonds_calculator.h"
#include "calc/bonds/bonds_data_center.h"
#include "calc/calc_center.h"
#include "calc/data_center.h"
#include "calc/options/options_calculator.h"
#include "calc/options/options_data_center.h"
#include "core/time/date_time_fields.h"
#include "marketdata/market/lookups.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr int kPlainDecimals = 2;
constexpr int kGammaDecimals = 8;

// Zero, negative values and NaN all come out blank; 2.5 gives "2.50".
QString IfPositive(double value, const char* format = "%.2f") {
  return value > 0 ? Format(format, value) : QString();
}

QString InfoDate(const DateTimeFields& date) {
  return Format("%04d-%02d-%02d", date.year, date.month, date.day);
}

QString InfoDate(uint32_t yyyymmdd) {
  // Zero stands for no date and gives a blank; 20240315 gives "2024-03-15".
  return yyyymmdd != 0 ? InfoDate(DateTimeFields::FromYmdHms(yyyymmdd)) : QString();
}

// Zero is still shown, for the last day itself; a negative count, for a day that is past, gives a
// blank.
QString InfoDays(int days) { return days >= 0 ? QString::number(days) : QString(); }

QString PaymentText(const BondData& bond) {
  switch (bond.payment_type) {
    case PaymentType::kDiscount:
      return "贴现";
    case PaymentType::kAtMaturity:
      return "到期还本付息";
    case PaymentType::kPeriodic:
      return Format("每年付息 %i 次", bond.payments_per_year);
  }
  return {};
}

void AddConversionFactors(std::vector<InfoRow>& rows, STKPTR bond) {
  for (const GbkView product : {GbkView("TF"), GbkView("T")}) {
    for (const GbkView month : kTreasuryMonths) {
      const double factor = DataCenter::Get<BondsDataCenter>().GetConversionFactor(
          bond, BondsDataCenter::FindFutureByMonth(product, month));
      // A future without a positive factor for this bond gets no row, so the number of rows
      // differs from bond to bond.
      if (factor > 0)
        rows.push_back({Format("%s%s转换因子", product, month), Format("%f", factor)});
    }
  }
}

std::vector<InfoRow> BondInfoRows(STKPTR stock, BondRole role, double factor) {
  const BondData* bond = DataCenter::Get<BondsDataCenter>().GetBondData(stock);
  if (!bond) return {};
  // The duration is worked out from the instrument's own price. The display factor scales just the
  // issue price, par, coupon and interest in the rows below.
  const double price = GetNameRecord(stock)->ToPrice(CommonCalculator::GetLastOrRefPrice(stock));
  // A failed calculation leaves a default result in place of the figures, and rows whose value is
  // not above zero then stay blank.
  const DurationConvexity risk =
      BondsCalculator::CalcDurationConvexity(*bond, price, role).value_or(DurationConvexity());
  std::vector<InfoRow> rows = {
      {"修正久期", IfPositive(risk.modified_duration)},
      {"凸性", IfPositive(risk.convexity)},
      {"发行日", InfoDate(bond->issue_date)},
      {"起息日", InfoDate(bond->value_date)},
      {"到期日", InfoDate(bond->maturity_date)},
      {"期限", IfPositive(bond->term_years, "%.0f年"), false},
      {"发行价", IfPositive(bond->issue_price * factor)},
      {"面额", IfPositive(bond->par * factor)},
      {"票面利率", IfPositive(bond->coupon_rate * factor)},
      {"付息方式", PaymentText(*bond), false},
      {"利息", IfPositive(bond->accrued_interest * factor)},
      {"到期天数", InfoDays(bond->days_to_maturity)},
  };
  if (role == BondRole::kReal) AddConversionFactors(rows, stock);
  return rows;
}

QString OptionKindText(StockKind kind) {
  if (kind == StockKind::kFutureOption) return "期货期权";
  if (kind == StockKind::kStockOption) return "股票期权";
  return kind == StockKind::kIndexOption ? "股指期权" : "";
}

QString CallPutText(CallPut side) {
  // This relies on the order of the enumerators: those before kUnknown are calls and those after
  // it are puts. A new one must go on the proper side.
  return side == CallPut::kUnknown ? "" : side < CallPut::kUnknown ? "认购" : "认沽";
}

std::vector<InfoRow> OptionTermRows(const OptionsData& terms, const IDS* underlying,
                                    double factor) {
  std::vector<InfoRow> rows = {
      {"类型", OptionKindText(terms.kind), false},
      {"行权方式", ExerciseStyleName(terms.exercise_style).toString(), false},
      {"期权种类", CallPutText(terms.call_put), false},
  };
  if (underlying) rows.push_back({"标的", underlying->name.ToQString(), false});
  // `underlying` may be null; then its row is left out and the strike is shown with two decimals.
  // With an underlying of three decimals, a strike of 3.5 at a factor of 1 reads "3.500".
  const int decimals = underlying ? underlying->decimals : kPlainDecimals;
  const QString strike = QString::number(terms.StrikePrice() * factor, 'f', decimals);
  // The raw strike decides whether there is one to show; without it the row stays, with a blank
  // value.
  rows.push_back({"行权价格", terms.strike_raw > 0 ? strike : QString()});

  const DateTimeFields expiry = DateTimeFields::FromPacked(terms.expiry_date);
  rows.push_back({"到期日", expiry.IsValid() ? InfoDate(expiry) : QString()});
  rows.push_back({"剩余天数", InfoDays(CommonCalculator::DaysBetweenPacked(
                                  BondsCalculator::Today().Date(), terms.expiry_date))});
  return rows;
}

std::vector<InfoRow> OptionInfoRows(STKPTR option, const PriceDisplay& display) {
  const OptionsData* terms = DataCenter::Get<OptionsDataCenter>().GetOptionsData(option);
  if (!terms) return {};
  const auto& calc = CalcCenter::Get<OptionsCalculator>();
  std::vector<InfoRow> rows =
      OptionTermRows(*terms, calc.GetUnderlyingRecord(option), display.factor());
  // A missing value becomes a dash, while zero and negative ones are printed. IfPositive would
  // blank them, though a Theta or a Delta may well be negative.
  const auto add = [&rows](const char* label, std::optional<double> value, int decimals) {
    rows.push_back({label, value ? QString::number(*value, 'f', decimals) : "-"});
  };
  const int price_decimals = display.Decimals(*GetNameRecord(option));
  add("内在价值", calc.CalcIntrinsicValue(option), price_decimals);
  add("时间价值", calc.CalcTimeValue(option), price_decimals);
  add("溢价率", calc.CalcPremiumRate(option), kPlainDecimals);
  add("杠杆比率", calc.CalcLeverage(option), kPlainDecimals);
  add("行权比例", calc.GetExerciseRatio(option), 0);
  add("历史波动率", calc.GetHistoricalVolatility(option), kPlainDecimals);
  add("Delta", calc.GetDelta(option), kPlainDecimals);
  // Gamma is often so small that two decimals would hide it: 0.00012 would read "0.00".
  add("Gamma", calc.GetGamma(option), kGammaDecimals);
  add("Rho", calc.GetRho(option), kPlainDecimals);
  add("Theta", calc.GetTheta(option), kPlainDecimals);
  add("Vega", calc.GetVega(option), kPlainDecimals);
  return rows;
}

}  // namespace

bool HasInfoPage(STKPTR stock) {
  const StockTypeInfo* type = GetStockType(stock);
  return type && (IsBondKind(type->kind) || IsOptionKind(type->kind));
}

std::vector<InfoRow> InfoRowsOf(STKPTR stock, const PriceDisplay& display) {
  // This also rules out an instrument without a type, so the pointer in the next line can be
  // followed.
  if (!HasInfoPage(stock)) return {};
  const StockKind kind = GetStockType(stock)->kind;
  if (IsOptionKind(kind)) return OptionInfoRows(stock, display);
  // A bond future is priced as a notional bond, and so gets no rows of conversion factors.
  const BondRole role = kind == StockKind::kBondFuture ? BondRole::kNotional : BondRole::kReal;
  return BondInfoRows(stock, role, display.factor());
}

}  // namespace vexa
