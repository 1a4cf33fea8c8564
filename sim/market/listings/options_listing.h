// Options on futures, indices and funds, in each of the ways in which exchanges name them.
#pragma once

#include "sim/market/listings/listing.h"

namespace vexa {

class SimWorld;

// On what the world has listed, with strikes around its prices of today.
std::vector<SimListing> ListOptions(SimWorld& world);

}  // namespace vexa
