// Puts the history agents on the road of every quote and of every history reply.
#pragma once

namespace vexa {

class TMFrame;

// For the frame's life. MarketReloader reloads the agents when a market starts afresh.
void FeedHistoryAgents(TMFrame& frame);

}  // namespace vexa
