// Spin edits whose typed number counts as it stands, even while it lies outside the arrows' range.
#pragma once

#include "ui/layout/make.h"

namespace vexa {

// Of one width, whatever the range.
SpinEdit* MakeNumberSpin(const char* edit_name, const char* up_down_name, int min, int max);

// The number that the text begins with, or 0.
int TypedNumber(const SpinEdit& spin);
// The same, limited to the range.
int LimitedNumber(const SpinEdit& spin);

}  // namespace vexa
