// The client of the real-time server: it logs in, chooses the instruments to stream, and keeps
// their records current.
#pragma once

#include <set>

#include "marketdata/market/stk_ptr.h"
#include "net/link/frame_link.h"
#include "net/realtime/rt_decoder.h"
#include "net/wire/realtime_frames.h"

namespace vexa {

class TRealDataClnt : public FrameLink {
 public:
  TRealDataClnt();

  // Blocks. Goes to the selected information server's host, with that login's session id.
  [[nodiscard]] bool ConnectAndLogin(GbkView user_name);

  // Sends the differences from the present set, or with `incremental` off a reset and the whole
  // set. A virtual contract stands for its real one. False when the link is closed.
  bool UpdateSubscriptions(const std::set<STKMS>& wanted, bool incremental);

  // A virtual contract is, with its real one.
  bool Streams(STKPTR stock) const;

  // Whether the server marked its last frame as congested.
  bool SlowNetwork() const { return slow_network_; }

  void OnClose() override;
  void Close() override;

 private:
  bool AcceptHead(const PacketHead& head, HeadPlace place) override;
  bool OnFrame(const PacketHead& head, ByteView body) override;
  void OnRunEnd() override;

  bool SendLogin(GbkView user_name);
  void AskAboutSlowNetwork(const char* step);
  void DispatchItems(ByteView body);

  bool SendResetSubscriptions();
  bool SendAddSubscriptions(std::span<const STKMS> keys);
  bool SendRemoveSubscriptions(std::span<const STKMS> keys);
  bool SendInBatches(SubscriptionOp operation, std::span<const STKMS> keys);
  bool SendSubscriptionPacket(SubscriptionOp operation, std::span<const STKMS> batch);

  RtDecoder decoder_;
  bool slow_network_ = false;
  std::optional<uint32_t> last_slow_notice_tick_;
  std::set<STKMS> subscribed_;
};

}  // namespace vexa
