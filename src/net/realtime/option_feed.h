// Where the real-time link leaves the option figures that arrive as tagged values.
#pragma once

#include "core/time/packed_time.h"
#include "marketdata/market/stk_ptr.h"

namespace vexa {

enum class OptionFigure {
  kHistVolatility,
  kImpliedVolatility,
  kDelta,
  kGamma,
  kRho,
  kTheta,
  kVega
};

// Called on the UI thread, also for instruments that are no options.
class OptionFeed {
 public:
  virtual void SetFigure(STKPTR option, OptionFigure figure, double value) = 0;
  // As the server sent it: 0 European, 1 American, 2 Bermudan.
  virtual void SetExerciseStyle(STKPTR option, int32_t style) = 0;
  virtual void SetContractUnit(STKPTR option, int32_t unit) = 0;
  // From then on the expiry date counts as the server's.
  virtual void SetServerExpiry(STKPTR option, PackedDateTime date) = 0;

 protected:
  ~OptionFeed() = default;
};

// With none, the figures are dropped. Any thread may call.
void SetOptionFeed(OptionFeed* feed);

}  // namespace vexa
