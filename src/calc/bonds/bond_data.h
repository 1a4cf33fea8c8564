// The terms of a bond, or of the notional bond of a treasury future, and the files that hold them.
//
// Dates are the decimal numbers YYYYMMDD, and 0 when there is none.
#pragma once

#include <array>
#include <cstdint>

#include "marketdata/market/instrument.h"
#include "marketdata/market/stk_ptr.h"

namespace vexa {

namespace market_code {
inline constexpr uint16_t kInterbank = 14000;
}  // namespace market_code

// A file may hold other values too.
enum class PaymentType : uint8_t { kDiscount = 0, kAtMaturity = 1, kPeriodic = 2 };

using BondName = FixedGbk<64>;
inline constexpr size_t kBondValueCount = 4;

// The notional bond of every treasury future pays this once a year.
inline constexpr double kNotionalCoupon = 3;
inline constexpr double kNotionalPar = 100;

struct BondData {
  STKPTR stock = {};
  BondName name = {};
  uint32_t issue_date = 0;
  // Interest runs from it.
  uint32_t value_date = 0;
  // Of a notional bond, the future's last trading day.
  uint32_t maturity_date = 0;
  double term_years = 0;
  double issue_price = 0;
  double par = 0;
  // In percent, which is also the year's coupon on a par of 100.
  double coupon_rate = 0;
  PaymentType payment_type = PaymentType::kDiscount;
  int payments_per_year = 0;

  // These are as of the day on which the bonds were loaded.
  uint32_t prev_coupon_date = 0;
  uint32_t next_coupon_date = 0;
  // -1 when a date cannot be read.
  int days_to_maturity = 0;
  int accrued_days = 0;
  int days_to_next_coupon = 0;
  // 1 for a bond that pays at maturity. Periodic coupons are not counted here.
  int remaining_coupons = 0;
  double accrued_interest = 0;
  // The price of the next coupon and one last flow, at a yield equal to the coupon rate.
  double coupon_yield_price = 0;

  // The server's figures, which are only passed on.
  std::array<double, kBondValueCount> bond_value = {};
};

#pragma pack(push, 1)

struct BondsInfoRecord {
  uint16_t market_code = 0;
  StockCode code = {};
  BondName name = {};
  uint32_t issue_date = 0;
  uint32_t value_date = 0;
  uint32_t maturity_date = 0;
  float term_years = 0;
  float issue_price = 0;
  float par = 0;
  float coupon_rate = 0;
  PaymentType payment_type = PaymentType::kDiscount;
  uint8_t payments_per_year = 0;
};
static_assert(sizeof(BondsInfoRecord) == 117);

struct BondValueRecord {
  uint16_t market_code = 0;
  StockCode code = {};
  uint8_t unread_head[4] = {};
  float figures[kBondValueCount] = {};
  uint8_t unread_tail[16] = {};
};
static_assert(sizeof(BondValueRecord) == 59);

#pragma pack(pop)

}  // namespace vexa
