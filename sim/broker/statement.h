// Settlement statements as text, in the layout that the shipped seat's Clear.ini describes.
#pragma once

#include "sim/broker/ledger.h"

namespace vexa {

// The day or the month that the request names, out of `days`, which are in order.
std::optional<SettledPeriod> FindSettledPeriod(const std::vector<SettledPeriod>& days,
                                               const StatementRequest& request);

Gbk WriteStatement(const SettledPeriod& period, StatementStyle style, GbkView account,
                   GbkView investor_name);

}  // namespace vexa
