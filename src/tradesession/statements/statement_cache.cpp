/*
 * Converts a statement's text to the bytes of its cache file and back, with the same limit on the
 * length both ways, so that whatever is packed can be unpacked.
 */
#include "tradesession/statements/statement_cache.h"

#include <zlib.h>

namespace vexa {

std::optional<Bytes> PackStatementFile(GbkView text) {
  if (text.empty()) return Bytes();
  if (text.size() > kLongestStatement) return std::nullopt;
  const ByteView plain(text);
  uLongf size = compressBound(plain.size());
  Bytes stream(size);
  if (compress2(stream.data(), &size, plain.data(), plain.size(), Z_BEST_SPEED) != Z_OK) {
    return std::nullopt;
  }
  Bytes file = ByteView::Of(static_cast<uint32_t>(plain.size())).ToBytes();
  // compress2 has cut size down to what it wrote; the rest of the buffer stays out.
  Append(file, ByteView(stream.data(), size));
  return file;
}

Gbk UnpackStatementFile(ByteView file) {
  const std::optional<uint32_t> length = file.Read<uint32_t>();
  if (!length || *length == 0 || *length > kLongestStatement) return {};
  Bytes text(*length);
  uLongf size = text.size();
  if (uncompress(text.data(), &size, file.data(), file.size()) != Z_OK) return {};
  return ByteView(text.data(), size).AsText();
}

}  // namespace vexa
