/*
 * Derives treasury bonds from the treasury futures that a market lists, so that their dates and
 * prices fit those contracts. For each basket, ListBonds finds the contracts by name, and AddIssue
 * dates an issue back from the nearest delivery, prices it from that future and works out a
 * conversion factor for each contract. The terms of the issues' listings and of the futures'
 * notional bonds are gathered in one list.
 */
#include "sim/market/listings/bonds_listing.h"

#include <cmath>

#include "core/percent.h"
#include "platform/os/format.h"
#include "sim/market/market.h"

namespace vexa {
namespace {

using namespace std::chrono;
using namespace market_code;
using enum PaymentType;

struct Issue {
  // Its number in the year of issue.
  int serial;
  // The original term, from which AddIssue counts back to the month of issue.
  int term_years;
  // At the nearest delivery. Well short of the term, so that it has been issued by today.
  int months_left;
  // In percent a year; 0 for an issue sold at a discount.
  double coupon;
  PaymentType payment;
  // 0 where no coupon is paid along the way; ConversionFactor then compounds once a year.
  int payments_per_year;
  // Every issue also trades between the banks.
  bool in_shanghai = true;
  bool in_shenzhen = true;
};

struct Basket {
  const char* letters;
  int term_years;
  std::vector<Issue> issues;
};

// Serials must differ across all baskets and stay below 100: the exchange codes hold two digits of
// serial and no year, so a repeated one would give two bonds the same code.
const Basket kBaskets[] = {
    {"TS", 2, {{6, 3, 25, 1.42, kPeriodic, 1}, {12, 5, 26, 2.37, kPeriodic, 1}}},
    {"TF",
     5,
     {{3, 7, 62, 2.28, kPeriodic, 1},
      {8, 7, 57, 2.79, kPeriodic, 1},
      {14, 5, 54, 1.55, kPeriodic, 1, true, false},
      {17, 7, 59, 1.86, kAtMaturity, 0, false, true},
      {21, 7, 55, 0, kDiscount, 0, false, false}}},
    {"T",
     10,
     {{4, 10, 110, 1.67, kPeriodic, 2},
      {11, 10, 101, 2.27, kPeriodic, 2},
      {18, 10, 94, 2.67, kPeriodic, 2, false, true},
      {25, 10, 88, 2.88, kPeriodic, 2, true, false}}},
    {"TL", 30, {{2, 30, 346, 1.92, kPeriodic, 2}, {9, 30, 326, 3.19, kPeriodic, 2}}},
};

// In the order of PaymentType's values, by which Listings picks the name.
constexpr const char* kPaymentNames[] = {"贴现国债", "到期付息", "附息国债"};
constexpr day kCouponDay{15};
constexpr days kAuctionToValueDate{1};
constexpr int kCentury = 2000;

// What a bond costs over the converted future and its coupon: the basis that the terminal shows.
constexpr double kLeastBasis = 0.05;
constexpr double kMostBasis = 0.45;
constexpr double kMeanYearsToDelivery = 0.15;
constexpr double kTick = 0.001;
constexpr int kDecimals = 3;
constexpr uint16_t kLot = 10;
constexpr double kInterbankDailyLots = 600'000;
constexpr double kExchangeDailyLots = 90'000;

// Refers to a listing inside the market's instrument, so it must not outlive that.
struct Contract {
  const SimListing& listing;
  year_month delivery;
};

// The nearest first.
std::vector<Contract> ContractsOf(const Basket& basket, const SimMarket& market) {
  constexpr size_t kDateDigits = 4;
  const Gbk letters = basket.letters;
  std::vector<Contract> contracts;
  for (const SimInstrument* instrument : market.instruments()) {
    const GbkView name = instrument->listing().extended_name;
    // The length has to match too, since "T" also begins the names of the TS, TF and TL contracts:
    // T2506 has 5 characters, TS2506 has 6.
    if (name.size() != letters.size() + kDateDigits || !name.StartsWith(letters)) continue;
    const int yymm = name.Mid(letters.size()).ToInt();
    contracts.push_back({instrument->listing(), year(kCentury + yymm / 100) / (yymm % 100)});
  }
  return contracts;
}

// The price of one yuan of the bond at the notional coupon's yield, to four places.
double ConversionFactor(const Issue& issue, months left) {
  constexpr double kPlaces = 1e4;
  const double years = static_cast<double>(left.count()) / kMonthsPerYear;
  const double payments = std::max(issue.payments_per_year, 1);
  // What one yuan, paid when the bond matures, is worth now at the notional yield. Periodic
  // coupons add their annuity in closed form, so a coupon equal to the notional one gives a factor
  // of exactly 1 however long the bond runs. Interest paid at maturity is simple and is discounted
  // once.
  const double discount = std::pow(1 + kNotionalCoupon / kPercent / payments, -payments * years);
  const double coupons = issue.payment == kPeriodic
                             ? issue.coupon / kNotionalCoupon * (1 - discount)
                             : issue.coupon / kPercent * years * discount;
  return std::round((discount + coupons) * kPlaces) / kPlaces;
}

// It moves with the future, so that the basis stays small.
SimListing Priced(const Issue& issue, const SimListing& future) {
  // Seeded by the serial alone, so the listings of one issue get the same price in every market.
  // With a future at 100, a factor of 0.95 and a coupon of 2, the bond costs 95 + 0.3 and a basis
  // of 0.05 to 0.45.
  const double basis = SimRandom(issue.serial).Between(kLeastBasis, kMostBasis);
  return {.group = "BOND",
          .family = future.family,
          .price = future.price * ConversionFactor(issue, months(issue.months_left)) +
                   issue.coupon * kMeanYearsToDelivery + basis,
          .volatility = future.volatility,
          .tick = kTick,
          .decimals = kDecimals,
          .lot = kLot};
}

// Each market has its own way of naming an issue.
std::vector<SimListing> Listings(const Issue& issue, year issued, const SimListing& future) {
  std::vector<SimListing> listings;
  const auto list = [&](uint16_t market_code, Gbk code, Gbk name) {
    SimListing& listing = listings.emplace_back(Priced(issue, future));
    listing.market_code = market_code;
    listing.code = std::move(code);
    listing.name = std::move(name);
    listing.daily_lots = market_code == kInterbank ? kInterbankDailyLots : kExchangeDailyLots;
  };
  const int yy = int{issued} % 100;
  const int serial = issue.serial;
  // Serial 4 of 2023 becomes 230004 between the banks, 019704 in Shanghai and 102204 in Shenzhen.
  list(kInterbank, FormatGbk("%02d00%02d", yy, serial),
       FormatGbk("%02d%s%02d", yy, kPaymentNames[static_cast<int>(issue.payment)], serial));
  if (issue.in_shanghai) {
    list(kShse, FormatGbk("0197%02d", serial), FormatGbk("%02d国债%02d", yy, serial));
  }
  if (issue.in_shenzhen) {
    list(kSzse, FormatGbk("1022%02d", serial), FormatGbk("国债%02d%02d", yy, serial));
  }
  return listings;
}

BondsInfoRecord Terms(const SimListing& listing, const Issue& issue, SimDate maturity) {
  return {.market_code = listing.market_code,
          .code = listing.code.view(),
          .name = listing.name.view(),
          .maturity_date = Yyyymmdd(maturity),
          .term_years = static_cast<float>(issue.term_years),
          .par = kNotionalPar,
          .coupon_rate = static_cast<float>(issue.coupon),
          .payment_type = issue.payment,
          .payments_per_year = static_cast<uint8_t>(issue.payments_per_year)};
}

void AddIssue(SimBonds& bonds, const Issue& issue, const std::vector<Contract>& contracts) {
  constexpr double kYearlyDiscount = 1.7;
  // The nearest contract comes first, and there must be at least one. With delivery in June 2025,
  // 110 months left and a term of 10 years, the bond matures in August 2034 and was issued in
  // August 2024.
  const year_month matures = contracts.front().delivery + months(issue.months_left);
  const year_month issued = matures - years(issue.term_years);
  SimBondIssue& added = bonds.issues.emplace_back();
  added.listings = Listings(issue, issued.year(), contracts.front().listing);
  for (const auto& [future, delivery] : contracts) {
    // Counted to the contract's own delivery, so a future three months further on sees three
    // months less of the same bond.
    added.conversion_factors[future.extended_name] = ConversionFactor(issue, matures - delivery);
  }
  // Grows with the term: 7 years at 1.7 take 11.9 off the par value. Other issues are sold at par.
  const double discount = issue.payment == kDiscount ? kYearlyDiscount * issue.term_years : 0;
  for (const SimListing& listing : added.listings) {
    BondsInfoRecord& terms = bonds.terms.emplace_back(Terms(listing, issue, matures / kCouponDay));
    // The day before interest starts to run, so the 14th of the month.
    terms.issue_date = Yyyymmdd(SimDate(issued / kCouponDay) - kAuctionToValueDate);
    terms.value_date = Yyyymmdd(issued / kCouponDay);
    terms.issue_price = static_cast<float>(kNotionalPar - discount);
  }
}

}  // namespace

SimBonds ListBonds(const SimMarket& financial_futures) {
  SimBonds bonds;
  for (const Basket& basket : kBaskets) {
    const std::vector<Contract> contracts = ContractsOf(basket, financial_futures);
    for (const Issue& issue : basket.issues) AddIssue(bonds, issue, contracts);
    // The bond that a future is quoted on, with the basket's term and the notional coupon. It gets
    // terms under the future's own code, but no issue or listing, and its maturity is the second
    // Friday of the delivery month.
    const Issue notional{0, basket.term_years, 0, kNotionalCoupon, kPeriodic, 1};
    for (const auto& [future, delivery] : contracts) {
      bonds.terms.push_back(Terms(future, notional, delivery / Friday[2]));
    }
  }
  return bonds;
}

}  // namespace vexa
