// What both market-data links do alike: connect, queue frames to send, and cut what arrives into
// frames.
#pragma once

#include <array>

#include "net/link/connect_result.h"
#include "net/link/esock.h"
#include "net/link/link_events.h"
#include "net/wire/packet.h"

namespace vexa {

class FrameLink : public ESock {
 public:
  static constexpr size_t kSendBufferSize = 4096;

  // Directly or through the configured proxy, on a socket that has been created.
  [[nodiscard]] ConnectResult ConnectServer(GbkView host, uint16_t port);

  // Hands the link to the UI thread, which may then close it.
  [[nodiscard]] bool ArmAsyncSelect();
  // False when that has closed the link. Does nothing while a login thread has the link.
  bool SendHeartbeat();
  // Takes bytes as if the socket had delivered them. False when they have closed the link.
  bool Receive(ByteView bytes);

  // Closes an open link and posts LinkLost.
  virtual void OnClose();
  void Close() override;

  // The last failure, or the server's last notice.
  const Gbk& error_text() const { return error_text_; }
  uint32_t LastSendTick() const { return last_send_tick_; }
  // A server that answers heartbeats has not done so for long, and sends nothing else either.
  bool HasFallenSilent();
  // Something has come over the link, or nothing needs to: the server does not answer heartbeats.
  bool IsAlive() const;

 protected:
  // A run is the frames that are complete in the buffer together.
  enum class HeadPlace { kStartOfRun, kInRun };

  FrameLink(LinkKind kind, size_t receive_buffer_size);

  // Once for each head, before its body has to be there. False closes the link.
  virtual bool AcceptHead(const PacketHead& head, HeadPlace place) = 0;
  // The body is as it travelled, and lasts for the call. False closes the link.
  virtual bool OnFrame(const PacketHead& head, ByteView body) = 0;
  // After each run, even a failed one.
  virtual void OnRunEnd() {}

  // Queues a whole frame and sends what the socket takes. False when the frame has no room or the
  // socket has failed; closing is up to the caller.
  [[nodiscard]] bool SendFrame(ByteView frame);
  // The session id in a kick's body is ours: posts SessionEnded and returns true.
  [[nodiscard]] bool ReportKick(ByteView body);

  // Tells a handler whether the link has been closed under it.
  unsigned close_count() const { return close_count_; }

  void SetErrorText(GbkView text);
  // Free for blocking exchanges until the link is armed.
  std::span<uint8_t> receive_buffer() { return receive_buffer_; }

 private:
  void OnRead() override;
  void OnWrite() override;
  bool Flush();
  bool Digest(size_t new_bytes);
  bool MakeFrame();
  bool MakeData(ByteView& held);
  bool TakeHead(ByteView& held, HeadPlace place);
  bool HasFrame(ByteView held) const { return head_ && held.size() >= head_->length; }

  const LinkKind kind_;
  Bytes receive_buffer_;
  size_t receive_count_ = 0;
  std::optional<PacketHead> head_;  // Taken out of the buffer, which then begins with its body.
  std::array<uint8_t, kSendBufferSize> send_buffer_;
  size_t send_count_ = 0;
  unsigned close_count_ = 0;
  uint32_t last_send_tick_;
  bool has_brought_something_ = false;
  // Of the first heartbeat that nothing has followed yet.
  std::optional<uint32_t> unanswered_since_;
  Gbk server_;
  Gbk error_text_;
};

}  // namespace vexa
