// A day's statement as it is kept on disk: its length, and then its text as a zlib stream.
#pragma once

#include "platform/os/bytes.h"

namespace vexa {

// A cache file that claims more is corrupt.
inline constexpr size_t kLongestStatement = size_t{16} << 20;

// An empty text gives an empty file. Nothing for one that is too long to be read back.
std::optional<Bytes> PackStatementFile(GbkView text);
// Empty when the file is corrupt.
Gbk UnpackStatementFile(ByteView file);

}  // namespace vexa
