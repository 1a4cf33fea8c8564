// What the last login to the information server has granted. Any thread may ask.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "net/wire/login.h"

namespace vexa {

struct LoginGrant {
  uint32_t session_id = 0;
  uint32_t expiry_date = 0;  // yyyymmdd
  std::vector<ServiceMask> service_masks;
  std::array<uint8_t, 16> info_mask = {};
};

void SetLoginGrant(LoginGrant grant);
// Nothing is online afterwards; the session id and the expiry date stay.
void ClearServiceMasks();

uint32_t CurrentSessionId();
uint32_t AccountExpiryDate();
bool IsMarketTypeOnline(int market_index, int stock_type_index);
// Types count from 1.
bool IsInfoTypeEnabled(int info_type);

}  // namespace vexa
