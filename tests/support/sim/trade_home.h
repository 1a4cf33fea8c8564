// The files by which the terminal of a test's home finds the simulated broker.
#pragma once

#include "platform/os/gbk.h"

namespace vexa {

// Lists one group of trade servers, with these addresses, and trusts the simulator's certificate.
void PointHomeAtBroker(GbkView addresses);

}  // namespace vexa
