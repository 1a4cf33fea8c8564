// The login to the information server, and its answer.
#pragma once

#include <array>
#include <cstdint>

#include "net/wire/packet.h"

namespace vexa {

enum class AccountSource : uint8_t { kAccountModule = 0, kUser = 1 };

// The tables that may follow a LoginAnswerHead, in this order. Each is a u32 count and its items.
enum LoginTable : uint8_t {
  kServiceMaskTable = 1,  // Of ServiceMask.
  kInfoMaskTable = 2,     // Of bytes; information type 1 is the top bit of the first.
  kUnusedLongTable = 4,
  kUnusedWordTable = 8,
  kUnusedByteTable = 16,
};

using LoginDigest = std::array<uint8_t, 64>;

#pragma pack(push, 1)

struct LoginRequest {
  static constexpr FrameType kType = FrameType::kLogin;
  uint32_t broker_id = 0;
  FixedGbk<20> mac_text;
  AccountSource account_source = AccountSource::kUser;
  FixedGbk<16> user_name;
  FixedGbk<63> password;
  uint16_t protocol = 2;
  uint32_t client_version = 0;
  uint32_t client_kind = 8;
  LoginDigest digest = {};
};
static_assert(sizeof(LoginRequest) == 178);

struct LoginAnswerHead {
  uint8_t redirect = 0;
  std::array<uint8_t, 4> redirect_address = {};
  uint32_t unused1 = 0;
  uint32_t session_id = 0;
  uint16_t unused2 = 0;
  uint32_t expiry_date = 0;  // yyyymmdd
  uint8_t tables = 0;        // LoginTable bits.
  uint8_t unused3[11] = {};
};
static_assert(sizeof(LoginAnswerHead) == 31);

struct ServiceMask {
  uint16_t market_code = 0;
  uint32_t stock_types = 0;  // Type index 0 is the top bit.
};
static_assert(sizeof(ServiceMask) == 6);

#pragma pack(pop)

// What belongs in the request's digest field, whatever that holds now.
LoginDigest ComputeLoginDigest(LoginRequest request);

}  // namespace vexa
