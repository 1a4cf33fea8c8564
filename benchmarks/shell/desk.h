// A trader's full screen: a table, both charts and the option board, over the trade window.
#pragma once

#include <vector>

#include "support/shell/terminal.h"

namespace vexa {

void OpenDeskPage(Terminal& terminal);

// Logs in with twenty positions, gives each its stops, and opens the ladder. Returns the contracts.
std::vector<Gbk> TradeAtDesk(Terminal& terminal);

// They lie beyond the day's limit, where only a trade that is ordered from the simulator reaches
// them. Returns the price that touches off one of them.
double ArmDeskStops(Terminal& terminal, const Gbk& code);

}  // namespace vexa
