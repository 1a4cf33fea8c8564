// The terminal's one gateway to the broker, and what must be ready before a trade login.
#pragma once

#include "tradegw/gateway_client.h"

namespace vexa {

struct FrameHooks;

class FrameGateway {
 public:
  explicit FrameGateway(FrameHooks& hooks);
  ~FrameGateway();

  TradeGateway& gateway() { return client_; }

 private:
  GatewayClient client_;
};

}  // namespace vexa
