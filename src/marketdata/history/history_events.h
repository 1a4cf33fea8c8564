// The messages into and out of the history agents. All are posted.
#pragma once

#include <cstdint>

#include "marketdata/history/periods.h"
#include "marketdata/market/stk_ptr.h"
#include "platform/os/msg.h"

namespace vexa {

// An agent's place in the table, which it keeps until its last user releases it.
enum class AgentId : int32_t { kNone = -1 };

// Between kNewData and kReloaded, a code is the percentage of a reply that has arrived.
namespace history_code {
inline constexpr int kNewData = 0;
inline constexpr int kReloaded = 100;
// Follows the kReloaded of a page that brought new bars: the server may have more.
inline constexpr int kMoreBarsWaiting = 255;
}  // namespace history_code

// To an agent's subscribers.
struct HistoryChanged {
  static constexpr Msg kId = Msg::kHistoryChanged;
  bool operator==(const HistoryChanged&) const = default;

  AgentId agent = AgentId::kNone;
  int code = history_code::kNewData;
  // Caused by a quote: the work can wait for Msg::kHistoryBatchEnd.
  bool live = false;
  // False only for a quote that left the last price as it was.
  bool price_changed = true;
};

// To the main frame: a reply has been written to the instrument's file.
struct HistoryArrived {
  static constexpr Msg kId = Msg::kInfoReply;
  bool operator==(const HistoryArrived&) const = default;

  STKPTR stock;
  // For bars, the period of the file.
  AgentPeriod series;
  int code = history_code::kReloaded;
  // The server has no bars before those.
  bool complete = false;
};

}  // namespace vexa
