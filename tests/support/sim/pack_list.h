// The other half of UnpackList.
#pragma once

#include "platform/os/bytes.h"

namespace vexa {

Bytes PackList(const Bytes& content);

}  // namespace vexa
