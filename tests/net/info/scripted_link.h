// An information client over the sample markets, connected to a peer that the test plays.
#pragma once

#include <gmock/gmock.h>

#include "net/info/info_client.h"
#include "net/wire/replies.h"
#include "support/marketdata/test_store.h"
#include "support/net/hand_peer.h"
#include "support/net/link_scope.h"
#include "support/platform/waiting.h"

namespace vexa {

template <typename... Records>
Bytes Join(const Records&... records) {
  Bytes bytes;
  const auto append = [&]<typename T>(const T& part) {
    if constexpr (Record<T>) {
      AppendRecord(bytes, part);
    } else {
      Append(bytes, ByteView(part));
    }
  };
  (append(records), ...);
  return bytes;
}

inline Bytes Padded(Bytes bytes, size_t size) {
  bytes.resize(size);
  return bytes;
}

inline Bytes Fragment(FrameType type, const Bytes& body, uint8_t index = 0, uint8_t count = 1) {
  return BuildFrame({.type = type, .fragment_count = count, .fragment_index = index}, body);
}

inline Bytes WireName(const Gbk& code, const Gbk& name = "名称") {
  return Padded(Join(MakeNameRecord({code, name})), kNameRecordSize);
}

// The answers to a blocking exchange are written before it starts.
class ScriptedLink : public testing::Test {
 protected:
  void SetUp() override {
    ASSERT_TRUE(client_.Create() && client_.Connect(peer_.host(), peer_.port()));
  }

  void Answer(FrameType type, const Bytes& body, uint8_t index = 0, uint8_t count = 1) {
    peer_.Write(Fragment(type, body, index, count));
  }

  // The body of the next frame that the client has sent.
  Bytes TakeRequest(FrameType type) {
    const auto head = ByteView(peer_.Read(sizeof(PacketHead))).Read<PacketHead>().value();
    EXPECT_EQ(head.type, type);
    return head.length > 0 ? peer_.Read(head.length) : Bytes();
  }

  TestStore store_;
  LinkScope links_;
  HandPeer peer_;
  TNormalClnt& client_ = NormalClient.Create();
  TMarketData& shfe_ = *GetMarket(kSampleShfe);
};

}  // namespace vexa
