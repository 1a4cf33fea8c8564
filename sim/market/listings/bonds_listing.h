// Treasury bonds, made to fit whichever treasury futures are listed.
#pragma once

#include "calc/bonds/bond_data.h"
#include "sim/market/listings/listing.h"

namespace vexa {

class SimMarket;

// One issue, which may trade in several markets.
struct SimBondIssue {
  std::vector<SimListing> listings;
  // By the extended name of each future that it can be delivered into.
  std::map<Gbk, double> conversion_factors;
};

struct SimBonds {
  std::vector<SimBondIssue> issues;
  // Of every listing, and of the futures' notional bonds: the terminal knows only some products.
  std::vector<BondsInfoRecord> terms;
};

SimBonds ListBonds(const SimMarket& financial_futures);

}  // namespace vexa
