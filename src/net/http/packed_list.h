// The form in which the lists of trading servers are served and stored: the content's length, then
// a zlib stream without its two header bytes.
#pragma once

#include <optional>

#include "platform/os/bytes.h"

namespace vexa {

// The content, or nothing when the file is damaged or claims more than a mebibyte.
[[nodiscard]] std::optional<Bytes> UnpackList(ByteView packed);

}  // namespace vexa
