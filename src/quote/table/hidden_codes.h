// The instruments that the user has hidden from a block that is not their own: HideCode.ini.
#pragma once

#include <set>

#include "marketdata/block/block.h"

namespace vexa {

// None for a user block, from which instruments are deleted instead.
std::set<Gbk> HiddenCodes(const BLOCK& block);

// False when the file could not be saved.
[[nodiscard]] bool HideCode(const BLOCK& block, GbkView code);
[[nodiscard]] bool ClearHiddenCodes(const BLOCK& block);

}  // namespace vexa
