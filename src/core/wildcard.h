// Patterns for instrument codes.
#pragma once

#include "platform/os/gbk.h"

namespace vexa {

// Whether the whole text matches the whole pattern, byte by byte and minding case. '*' is any run,
// '?' any byte, "[a-z]" and "[^a-z]" are sets, and a backslash makes the next byte literal.
bool WildcardMatch(GbkView text, GbkView pattern);

}  // namespace vexa
