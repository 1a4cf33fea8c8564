// What the user is asked before the program ends.
#pragma once

namespace vexa {

class TMultiViewMain;

// Whether the frame may close. On the default page it offers to save that under a name first.
[[nodiscard]] bool FormCloseQuery(TMultiViewMain& page);

}  // namespace vexa
