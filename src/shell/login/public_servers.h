// The market-data servers that anyone may use, and how quickly each of them answers.
#pragma once

#include <vector>

#include "platform/os/gbk.h"

namespace vexa {

// Reads the packed list and starts a probe for each server, which nothing waits for. False, and no
// servers, when the list is missing, damaged or empty.
bool LoadPublicServers();

// Those whose probe has failed, or has not ended yet, come last.
std::vector<Gbk> PublicServersFastestFirst();

}  // namespace vexa
