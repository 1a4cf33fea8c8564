// The start-up check that the machine keeps Beijing time, with an offer to correct it.
#pragma once

#include "net/clock/sntp_client.h"

namespace vexa {

// Runs the check on a thread of its own, against the time server of the settings. Nothing waits
// for it.
void StartClockCheck();

// Not for the UI thread, which shows its questions. Without a time server only the zone is checked.
void ClockCheckThread(const Gbk& time_server, uint16_t port = kSntpPort);

}  // namespace vexa
