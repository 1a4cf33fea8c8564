/*
 * Prices calls and puts with one formula, by way of the forward price. The greeks are built from
 * the same terms as the premium, so the two agree. Price and strike must be in one unit, and both,
 * like the volatility, above zero, since they are divided by or sit under a logarithm.
 */
#include "sim/market/option_model.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace vexa {
namespace {

using namespace std::chrono;

constexpr double kInterestRate = 0.015;
constexpr double kDaysPerYear = 365;
constexpr double kPercentagePoint = 0.01;
// The formula breaks down at the expiry, which a simulator that runs on will pass.
constexpr seconds kShortestLife = 1h;

double Normal(double x) { return std::erfc(-x / std::numbers::sqrt2) / 2; }
double Density(double x) { return std::exp(-x * x / 2) / std::sqrt(2 * std::numbers::pi); }

}  // namespace

OptionValue OptionModel::At(double underlying_price, SimTime time) const {
  const duration<double, days::period> life = std::max(expiry - time, kShortestLife);
  const double years = life.count() / kDaysPerYear;
  const double side = is_call ? 1 : -1;
  const double discount = std::exp(-kInterestRate * years);
  // A share's forward price grows with interest: at one year, 100 becomes 100 / exp(-0.015), about
  // 101.5. A future's price is a forward price already.
  const double forward = on_future ? underlying_price : underlying_price / discount;
  const double spread = volatility * std::sqrt(years);
  const double d1 = std::log(forward / strike) / spread + spread / 2;

  // For a put both terms are negative, so their difference is the strike's part less the
  // underlying's, and delta comes out below zero.
  const double received = side * discount * forward * Normal(side * d1);
  const double paid = side * discount * strike * Normal(side * (d1 - spread));
  const double curvature = discount * forward * Density(d1);
  // The part of the premium that is discounted.
  const double financed = on_future ? received - paid : -paid;
  return {.premium = received - paid,
          .delta = received / underlying_price,
          .gamma = curvature / (underlying_price * underlying_price * spread),
          .theta = (kInterestRate * financed - curvature * spread / (2 * years)) / kDaysPerYear,
          .vega = curvature * std::sqrt(years) * kPercentagePoint,
          .rho = -years * financed * kPercentagePoint};
}

}  // namespace vexa
