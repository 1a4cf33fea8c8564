// Ties the bars to the rest of the frame: what the tool buttons do, and the menu items that are
// about pages and bars.
#pragma once

namespace vexa {

class TMFrame;

// Once, when the frame has all its collaborators.
void BindChrome(TMFrame& frame);

}  // namespace vexa
