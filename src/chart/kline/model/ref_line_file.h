// RefLine.dat in the user folder: the levels that the user has marked on each instrument.
#pragma once

#include "indicator/indicator.h"

namespace vexa {

std::vector<IndexRefLine> LoadRefLines(STKPTR stock);

// Without lines, the instrument keeps no record. A file that cannot be read is left alone, and
// one that is no such file is renamed.
[[nodiscard]] bool SaveRefLines(STKPTR stock, std::span<const IndexRefLine> lines);

}  // namespace vexa
