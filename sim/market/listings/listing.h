// The instruments of each market, and the terms on which they trade.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <vector>

#include "net/wire/realtime_items.h"
#include "platform/os/gbk.h"
#include "sim/market/calendar.h"
#include "sim/market/option_model.h"

namespace vexa {

// Prices are in yuan or points here, not yet in units of a divisor.
struct SimListing {
  uint16_t market_code = 0;
  // The group's code.
  const char* group = "";
  Gbk code;
  Gbk name;
  // The exchange's own code for a domestic future: "cu2603".
  Gbk extended_name;
  // Makes this a virtual contract, which shows the quote of the instrument with that code.
  Gbk mirrors;

  // Instruments of one family move together.
  Gbk family;
  double price = 0;
  double volatility = 0.01;
  double tick = 1;
  int decimals = 0;
  // The daily price limit as a fraction, or 0.
  double limit = 0;

  // The amount of one unit of volume at a price of 1.
  uint16_t trade_unit = 1;
  // Volumes are multiples of it.
  uint16_t lot = 1;
  double daily_lots = 1000;
  uint32_t open_interest = 0;
  // Sent in the order of their tags.
  std::map<RtTag, double> tagged_values;

  // Makes this an option. Its family, price and volatility are then its underlying's.
  std::optional<OptionModel> option;
  // The extended name of the future that it is an option on.
  Gbk written_on;
};

// The contracts that trade on `today`, with each domestic product's main contract.
std::vector<SimListing> ListFutures(SimDate today);
// Indices, shares, funds and currencies.
std::vector<SimListing> ListSecurities();
// Made-up shares, for a market of a given size.
std::vector<SimListing> ListFillerShares(size_t count);

}  // namespace vexa
