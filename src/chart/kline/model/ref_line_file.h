// RefLine.dat in the user folder: the levels that the user has marked on each instrument.
#pragma once

#include "chart/price_display.h"
#include "indicator/indicator.h"

namespace vexa {

// These take and give the levels in the unit of a chart with those prices.
std::vector<IndexRefLine> LoadRefLines(STKPTR stock, const PriceDisplay& prices = {});

// Without lines, the instrument keeps no record. A file that cannot be read is left alone, and
// one that is no such file is renamed.
[[nodiscard]] bool SaveRefLines(STKPTR stock, std::span<const IndexRefLine> lines,
                                const PriceDisplay& prices = {});

}  // namespace vexa
