/*
 * Restores the zlib header that the packed form lacks and inflates the content into a buffer of
 * the declared size.
 */
#include "net/http/packed_list.h"

#include <zlib.h>

namespace vexa {
namespace {

constexpr uint32_t kMaxContentSize = 1 << 20;
constexpr uint8_t kZlibHeader[] = {0x78, 0x9C};

}  // namespace

std::optional<Bytes> UnpackList(ByteView packed) {
  const auto declared_size = packed.Read<uint32_t>();
  if (!declared_size || *declared_size > kMaxContentSize) return std::nullopt;

  Bytes stream = ByteView::OfAll(kZlibHeader).ToBytes();
  Append(stream, packed);
  Bytes content(*declared_size);
  // Goes in as the room available and comes back as the bytes written. Content longer than
  // declared fails; shorter content is trimmed below.
  uLongf size = content.size();
  if (uncompress(content.data(), &size, stream.data(), stream.size()) != Z_OK) return std::nullopt;
  content.resize(size);
  return content;
}

}  // namespace vexa
