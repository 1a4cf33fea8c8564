// Ends both registries with a test. Make it after the markets, so that it goes before them.
#pragma once

#include "calc/calc_center.h"
#include "calc/data_center.h"

namespace vexa {

struct CalcScope {
  ~CalcScope() {
    CalcCenter::ReleaseInstance();
    DataCenter::ReleaseInstance();
  }
};

}  // namespace vexa
