/*
 * Cuts a reply into frame bodies that fit the wire's size limit, and makes the text replies that
 * stand for refusals and missing data.
 */
#include "sim/info/reply.h"

#include "net/wire/replies.h"

namespace vexa {
namespace {

constexpr uint8_t kNoDataCode = 10;

}  // namespace

std::vector<Bytes> Fragments(const Reply& reply) {
  std::vector<Bytes> fragments;
  ByteView records(reply.records);
  // The body runs before the test, so a reply without records still gives one fragment.
  do {
    Bytes& body = fragments.emplace_back(reply.head);
    if (fragments.size() == 1) Append(body, reply.preface);
    const size_t room = kMaxWireBodySize - body.size();
    // Rounds down to whole records: room for 100 bytes takes 90 of 30-byte records. At least one
    // must fit, or the loop would not advance.
    const ByteView part = records.TakeUpTo(room - room % reply.record_size);
    if (reply.count_offset) {
      const auto count = static_cast<uint32_t>(part.size() / reply.record_size);
      std::ranges::copy(ByteView::Of(count), body.begin() + *reply.count_offset);
    }
    Append(body, part);
  } while (!records.empty());
  return fragments;
}

Reply ServerText(uint8_t code, GbkView text) {
  Reply reply{.head = BytesOf(ServerTextHead{.code = code}), .type = FrameType::kServerText};
  Append(reply.head, ByteView(text));
  reply.head.push_back(0);
  return reply;
}

Reply NoData() { return ServerText(kNoDataCode, "没有数据"_gbk); }

}  // namespace vexa
