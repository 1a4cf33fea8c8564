// The gateway's link over TLS: a network thread connects and receives, and a dispatch thread calls
// the listener.
#pragma once

#include "tradegw/gateway_link.h"

namespace vexa {

// Each Open tries the group's addresses until one proves to be the broker.
std::unique_ptr<GatewayLink> MakeTlsGatewayLink(const TradeServerGroup& servers,
                                                GatewayLinkListener& listener);

}  // namespace vexa
