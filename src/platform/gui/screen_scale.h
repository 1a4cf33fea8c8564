// The scale of the screen may change while the program runs, as when a laptop is docked.
#pragma once

namespace vexa {

// Call once. From then on the windows follow.
void FollowScale();

}  // namespace vexa
