// An answer of the information server, before it is cut into frames.
#pragma once

#include <optional>

#include "net/wire/packet.h"

namespace vexa {

struct Reply {
  // Opens every fragment.
  Bytes head;
  // Follows it in the first fragment only.
  Bytes preface;
  Bytes records;
  // Fragments hold whole records.
  size_t record_size = 1;
  // Where the head has the 32-bit count of its own fragment's records, if it has.
  std::optional<size_t> count_offset;
  // That of the request, unless given.
  std::optional<FrameType> type;

  template <Record T>
  void Add(const T& record) {
    record_size = sizeof record;
    AppendRecord(records, record);
  }
};

template <Record T>
Bytes BytesOf(const T& record) {
  return ByteView::Of(record).ToBytes();
}

// The bodies of its frames: at least one.
std::vector<Bytes> Fragments(const Reply& reply);

// The terminal shows texts with a code of 20 and up; at a login any code is a refusal.
Reply ServerText(uint8_t code, GbkView text);
// For a request that the server has nothing for.
Reply NoData();

}  // namespace vexa
