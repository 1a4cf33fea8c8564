#include "net/info/replies/whole_reply.h"

#include "net/wire/replies.h"

namespace vexa {
namespace {

// Twice what the longest reply can have.
constexpr int kMaxFrames = 2 * UINT8_MAX;

}  // namespace

bool WholeReply::Add(const PacketHead& head, ByteView body) {
  if (frame_count_ == 0) first_head_ = head;
  damaged_ |= head.type != first_head_.type || head.fragment_index != frame_count_ ||
              head.fragment_count != first_head_.fragment_count;
  ++frame_count_;

  if (head.type == expected_ && !damaged_) fragments_.push_back(body.ToBytes());
  if (head.type == FrameType::kServerText) {
    server_text_ = body.Skip(sizeof(ServerTextHead)) ? body.ReadText() : GbkView();
  }

  const bool ended = head.IsLastFragment() && (head.type == first_head_.type || server_text_);
  if (ended) outcome_ = Judge();
  return !ended && frame_count_ < kMaxFrames;
}

Bytes WholeReply::Joined() const {
  Bytes whole;
  for (const Bytes& fragment : fragments_) Append(whole, fragment);
  return whole;
}

WholeReply::Outcome WholeReply::Judge() const {
  if (damaged_) return Outcome::kDamaged;
  return first_head_.type == expected_ ? Outcome::kComplete : Outcome::kOtherReply;
}

std::optional<WholeReply> ReplyCollector::Add(const PacketHead& head, ByteView body) {
  if (head.IsFirstFragment()) reply_.emplace(expected_);
  if (!reply_ || reply_->Add(head, body)) return std::nullopt;
  return std::exchange(reply_, std::nullopt);
}

}  // namespace vexa
