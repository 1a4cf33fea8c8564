// The windows behind platform/os's prompts.
#pragma once

#include "platform/os/prompt.h"

namespace vexa {

// A box above whichever window the user is working in. Closing it declines.
Answer ShowMessageBox(const Prompt& prompt);

}  // namespace vexa
