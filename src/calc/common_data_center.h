// The base of the data centres, which hold the reference data that is loaded after the login.
#pragma once

#include <cstdint>

#include "marketdata/market/stk_ptr.h"
#include "platform/os/gbk.h"

namespace vexa {

// In the order in which they load.
enum class DataCenterType : int8_t { kOptions = 1, kStatusBar = 2, kBonds = 3, kSessions = 4 };

class CommonDataCenter {
 public:
  CommonDataCenter() = default;
  CommonDataCenter(const CommonDataCenter&) = delete;
  CommonDataCenter& operator=(const CommonDataCenter&) = delete;
  virtual ~CommonDataCenter() = default;

  // Takes what is sound of its files, and reports nothing of the rest.
  virtual void Load() = 0;

  // Empty when the instrument has no extended name.
  static GbkView GetExtName(STKPTR stock);
};

}  // namespace vexa
