// The user's wish to hear no more of a slow network today.
#pragma once

namespace vexa {

bool IsSlowNetworkNoticeSilenced();
// A failure opens a message box.
void SilenceSlowNetworkNotice();

}  // namespace vexa
