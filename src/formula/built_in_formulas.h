// The table of the formulas that we ship.
#pragma once

#include <vector>

#include "formula/formula.h"

namespace vexa {

// In the order of their numbers, which they do not carry yet. Drawn lines are stored with these, so
// a new one goes to the end.
std::vector<Formula> BuiltInFormulas();

}  // namespace vexa
