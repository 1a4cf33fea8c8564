#include "tradegw/wire/frames.h"

#include <zlib.h>

#include "tradegw/wire/codec.h"

namespace vexa::gateway {
namespace {

enum class Packing : uint8_t { kPlain = 0, kZlib = 1 };

#pragma pack(push, 1)
struct FrameHead {
  uint32_t length;
  Packing packing;
};
#pragma pack(pop)
static_assert(sizeof(FrameHead) == 5);

constexpr size_t kWorthCompressing = 512;

// Nothing unless it gets shorter.
std::optional<Bytes> Deflated(ByteView plain) {
  Bytes packed(plain.size());
  uLongf size = packed.size();
  if (compress2(packed.data(), &size, plain.data(), plain.size(), Z_BEST_SPEED) != Z_OK) return {};
  packed.resize(size);
  return packed;
}

std::optional<Packet> DecodeDeflated(ByteView packed) {
  const auto plain = std::make_unique_for_overwrite<uint8_t[]>(kMaxBodySize);
  uLongf size = kMaxBodySize;
  if (uncompress(plain.get(), &size, packed.data(), packed.size()) != Z_OK) return std::nullopt;
  return Decode(ByteView(plain.get(), size).AsText());
}

Bytes Framed(Packing packing, ByteView body) {
  Bytes frame;
  frame.reserve(sizeof(FrameHead) + body.size());
  AppendRecord(frame, FrameHead{static_cast<uint32_t>(body.size()), packing});
  Append(frame, body);
  return frame;
}

}  // namespace

Bytes FrameOf(const Packet& packet) {
  const Gbk body = Encode(packet);
  if (body.size() >= kWorthCompressing && !HoldsSecret(packet)) {
    if (const auto packed = Deflated(ByteView(body))) return Framed(Packing::kZlib, *packed);
  }
  return Framed(Packing::kPlain, ByteView(body));
}

void FrameReader::Feed(ByteView bytes) {
  if (broken_) return;
  buffer_.erase(buffer_.begin(), buffer_.begin() + static_cast<ptrdiff_t>(consumed_));
  consumed_ = 0;
  Append(buffer_, bytes);
  if (!greeted_) ReadGreeting();
}

void FrameReader::ReadGreeting() {
  const GbkView start = Unread().TakeUpTo(greeting_.size()).AsText();
  broken_ = !greeting_.StartsWith(start);
  greeted_ = start == greeting_;
  if (greeted_) consumed_ = greeting_.size();
}

std::optional<Packet> FrameReader::Next() {
  if (!greeted_ || broken_) return std::nullopt;
  ByteView unread = Unread();
  const auto head = unread.Read<FrameHead>();
  if (!head) return std::nullopt;
  broken_ = head->length > kMaxBodySize || head->packing > Packing::kZlib;
  const auto body = unread.Take(head->length);
  if (broken_ || !body) return std::nullopt;

  consumed_ += sizeof(FrameHead) + body->size();
  std::optional<Packet> packet =
      head->packing == Packing::kZlib ? DecodeDeflated(*body) : Decode(body->AsText());
  broken_ = !packet;
  return packet;
}

}  // namespace vexa::gateway
