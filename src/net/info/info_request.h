// One request to the information server, as it waits in the queue and before it becomes a frame.
#pragma once

#include <cstdint>
#include <vector>

#include "marketdata/market/stk_ptr.h"
#include "net/wire/requests.h"

namespace vexa {

// Each comment names the fields that the kind reads. `market` is a market index unless stated.
enum class RequestKind : uint8_t {
  kNone = 0,
  kMarketList = 3,  // param_b, param_c: the local list's stamp.
  kMarketStates = 4,
  kNameTable = 5,     // market, names.
  kKLine = 8,         // market, code; param_a: file type; param_b, param_c: from and to, or 0.
  kTrend = 9,         // market, code; word_h: index of the last minute held.
  kTickHistory = 10,  // market, code; param_b: how many.
  kWeights = 12,      // market, code, param_b.
  kTicks = 13,        // market, code; param_b: how many are held.
  kLogin = 16,
  kClientVersion = 19,
  kVersionReport = 20,
  kMessages = 21,  // subtype: a MessageSubtype; market: MessageMode::kAll for all pop-ups.
  kSort = 23,      // param_a: column; stocks, or word_i: block id; market: a SortDelivery.
  kChangePassword = 26,
  kResetPassword = 27,
  kCfgFileByHour = 28,  // file.
  kCfgFile = 29,        // file.
  kBlockTypes = 30,
  kBlockIndex = 31,     // param_a: block type.
  kRawBody = 32,        // body.
  kDayTrend = 33,       // market, code; param_b: the day.
  kExtendedNames = 34,  // market.
  kFinance = 35,        // market.
  kClientTime = 36,
  kBondInfo = 37,    // subtype: mode; param_b.
  kBondValues = 38,  // subtype: a BondMarketBy; market.
};

enum class BondMarketBy : uint16_t { kCode = 1, kIndex = 2 };

// What becomes of a ranking: see RankingReply and FastChangeUpdated.
enum class SortDelivery : uint16_t { kReply = 0, kFastChange = 1 };

struct InfoRequest {
  RequestKind kind = RequestKind::kNone;
  uint16_t subtype = 0;
  uint16_t market = 0;
  WireCode code;
  uint32_t param_a = 0;
  uint32_t param_b = 0;
  uint32_t param_c = 0;
  uint16_t word_h = 0;
  uint16_t word_i = 0;
  ReplyHeadNameTable names;
  // With nothing received yet, the size and time of the local copy are filled in on sending.
  CfgFileHead file;
  std::vector<STKPTR> stocks;
  Bytes body;

  // Who asks: a history agent's request id, or the Handle that a ranking goes to.
  uint64_t window = 0;
  // Comes back with a ranking.
  uint32_t caller_value = 0;
  // The tick count when the queue sent it, and then when it was answered.
  uint32_t sent_at = 0;
  // Its reply is of no use any more, so it does not stand in the way of asking anew.
  bool abandoned = false;
};

// Whether it asks for bars from the first that the server has.
inline bool ReachesBackToTheStart(const InfoRequest& request) {
  return request.kind == RequestKind::kKLine && request.param_b == 0;
}

}  // namespace vexa
