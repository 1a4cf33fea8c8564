/*
 * Packs bytes as their unpacked length followed by their deflated form.
 */
#include "support/sim/pack_list.h"

#include <zlib.h>

namespace vexa {

Bytes PackList(const Bytes& content) {
  Bytes stream(compressBound(content.size()));
  uLongf size = stream.size();
  compress(stream.data(), &size, content.data(), content.size());
  Bytes packed;
  AppendRecord(packed, static_cast<uint32_t>(content.size()));
  // Drops zlib's two-byte header; the checksum trailer stays.
  Append(packed, {stream.data() + 2, size - 2});
  return packed;
}

}  // namespace vexa
