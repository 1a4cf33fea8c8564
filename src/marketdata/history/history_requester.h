// How the history asks the server for what its files lack. The information client implements it.
#pragma once

#include <cstdint>

#include "core/time/packed_time.h"
#include "marketdata/history/periods.h"
#include "marketdata/market/stk_ptr.h"

namespace vexa {

// Names who asks, so that a newer request can take the place of one that still waits. Where a
// request is optional, kNone makes none.
enum class RequestId : uint64_t { kNone = 0 };

enum class BarsWanted {
  // Those since the file's last, if it lacks a day that is over.
  kMissing,
  // The same, even if it lacks none.
  kNewer,
  kOlder,
};

// Each looks at the file to see whether anything is needed, and asks for nothing that the account
// may not see.
class HistoryRequester {
 public:
  virtual ~HistoryRequester() = default;

  virtual void RequestKLineHistory(STKPTR stock, BarCycle cycle, BarsWanted wanted,
                                   RequestId asker) = 0;
  virtual void RequestTicks(STKPTR stock, RequestId asker) = 0;
  virtual void RequestTickHistory(STKPTR stock, uint32_t count, RequestId asker) = 0;
  // These two are false when no answer will come.
  virtual bool RequestTrend(STKPTR stock, RequestId asker) = 0;
  virtual bool RequestDayTrend(STKPTR stock, PackedDateTime day, RequestId asker) = 0;
};

// Clients come and go, so the present one is looked up for each request. Any thread may set this.
void SetHistoryRequesterSource(HistoryRequester* (*source)());
// Null while there is no client, and for RequestId::kNone.
HistoryRequester* RequesterFor(RequestId asker);
bool HasHistoryRequester();

}  // namespace vexa
