// When the user last pressed a key or a button of the mouse, for code without windows.
#pragma once

#include <cstdint>

namespace vexa {

void NotePress();
// Later than at that TickCount.
bool WasPressedSince(uint32_t tick);

}  // namespace vexa
