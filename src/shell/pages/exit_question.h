// What the user is asked before the program ends.
#pragma once

namespace vexa {

class TMultiViewMain;
class TradeSession;

// Whether the frame may close. It names the lots that fired stops have yet to close, and on the
// default page offers to save that under a name first.
[[nodiscard]] bool FormCloseQuery(TMultiViewMain& page, const TradeSession& session);

}  // namespace vexa
