// Waiting for what the information server answers to a running terminal.
#pragma once

#include <cstdint>

namespace vexa {

class TMFrame;

// Until the answers to all rankings asked for so far have come, as they come in order.
void AwaitRankingsSoFar();
// Has the terminal fetch the market's name table, which must have changed, and rebuild its blocks.
void FetchNewNames(TMFrame& frame, uint16_t market_code);

}  // namespace vexa
