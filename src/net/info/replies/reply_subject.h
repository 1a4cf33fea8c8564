// Tells which request a reply answers, as nothing else is taken from the link.
#pragma once

#include "marketdata/history/periods.h"
#include "net/info/info_request.h"

namespace vexa {

// Whether a reply of this type, one of whose fragments is `body`, is about what was asked for.
bool Answers(FrameType type, ByteView body, const InfoRequest& request);
// Of several requests that a reply answers, the one that it names is meant. Only rankings tell.
bool NamesRequest(ByteView body, const InfoRequest& request);

// A reply with bars names their period by a cycle's number.
KLineFileType FileOfReply(ChartCycle cycle);

}  // namespace vexa
