// Puts the history agents on the road of every quote and of every history reply.
#pragma once

namespace vexa {

struct FrameHooks;
class Mailbox;

// For the frame's life. MarketReloader reloads the agents when a market starts afresh.
void FeedHistoryAgents(FrameHooks& hooks, Mailbox& mailbox);

}  // namespace vexa
