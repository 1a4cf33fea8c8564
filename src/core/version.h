// The version of this build.
#pragma once

#include <cstdint>

#include "platform/os/gbk.h"

namespace vexa {

// "major.minor.patch"
GbkView ProgramVersionText();
// The same as servers take it: major x 10000000 + minor x 10000 + patch.
uint32_t ProgramVersionNumber();

}  // namespace vexa
