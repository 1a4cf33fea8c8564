/*
 * Builds real-time frames from raw bytes and notes what the main frame is told. Item puts a head
 * before a body, Join strings parts together and ItemFrame wraps items for the link.
 * FrameRecorder's handlers fill its lists and counters as its mailbox gets messages.
 */
#include "support/net/rt_frames.h"

namespace vexa {

Bytes Join(std::initializer_list<Bytes> parts) {
  Bytes joined;
  for (const Bytes& part : parts) Append(joined, part);
  return joined;
}

Bytes Item(RtItemType type, ByteView body) {
  // The head is given the size of the body alone.
  return Join({ByteView::Of(RtItemHead::Of(type, body.size())).ToBytes(), body.ToBytes()});
}

Bytes ItemFrame(ByteView items) { return BuildFrame({.type = FrameType::kQuoteItems}, items); }

FrameRecorder::FrameRecorder() {
  mailbox.On<QuoteNotice>([this](const auto& notice) { quotes.push_back(notice); });
  mailbox.On<StaticRecordNotice>([this](const auto& m) { static_records.push_back(m.notice); });
  mailbox.On<QuoteBatchEnd>([this](const auto&) { ++batch_ends; });
  mailbox.On<MarketTimeChanged>(
      [this](const auto& m) { utc_minutes.push_back(m.utc_minute_of_day); });
  mailbox.On<MarketStatusChanged>([this](const auto& change) { statuses.push_back(change); });
  mailbox.On<RestartDemanded>([this](const auto&) { ++restarts; });
  mailbox.On<LinkLost>([this](const auto& lost) { lost_links.push_back(lost.link); });
  mailbox.On<SessionEnded>([this](const auto& ended) { kick_texts.push_back(ended.text); });
  // Comes last, when the handlers are in place.
  SetFrameHandle(mailbox.handle());
}

FrameRecorder::~FrameRecorder() { SetFrameHandle(Handle::kNone); }

}  // namespace vexa
