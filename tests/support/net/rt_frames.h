// Real-time frames made by hand, and a main frame that only takes notes.
#pragma once

#include <vector>

#include "marketdata/market/quote_notice.h"
#include "net/link/link_events.h"
#include "net/wire/packet.h"
#include "net/wire/realtime_items.h"
#include "platform/os/messages.h"

namespace vexa {

Bytes Join(std::initializer_list<Bytes> parts);
// The body with its head in front.
Bytes Item(RtItemType type, ByteView body);
template <Record T>
Bytes Item(RtItemType type, const T& body) {
  return Item(type, ByteView(&body, sizeof body));
}
Bytes ItemFrame(ByteView items);

// It is the main frame while it lives. What was posted shows after DrainEvents().
class FrameRecorder {
 public:
  FrameRecorder();
  ~FrameRecorder();

  Mailbox mailbox;
  std::vector<QuoteNotice> quotes;
  std::vector<QuoteNotice> static_records;
  int batch_ends = 0;
  std::vector<int> utc_minutes;
  std::vector<MarketStatusChanged> statuses;
  int restarts = 0;
  std::vector<LinkKind> lost_links;
  std::vector<Gbk> kick_texts;
};

}  // namespace vexa
