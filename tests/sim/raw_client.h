// A bare client that shows the simulator's frames as they are.
#pragma once

#include <QTcpSocket>

#include "net/wire/login.h"
#include "net/wire/realtime_frames.h"
#include "support/sim/test_simulator.h"

namespace vexa {

class RawClient {
 public:
  struct Frame {
    PacketHead head;
    Bytes body;
  };
  struct Item {
    RtItemType type;
    Bytes body;
  };

  RawClient(const TestSimulator& simulator, uint16_t port);

  void Send(FrameType type, ByteView body);
  // Nothing once the link has closed.
  std::optional<Frame> Receive();
  // All the fragments of the answer.
  std::vector<Frame> Ask(FrameType type, ByteView body);
  template <Record Request>
  std::vector<Frame> Ask(const Request& request) {
    return Ask(Request::kType, ByteView::Of(request));
  }

  Frame LogIn();
  void LogInRealtime(uint32_t session_id);
  void Subscribe(SubscriptionOp operation, const std::vector<SimStock>& stocks);
  // The items that arrive before the answer to a heartbeat sent after the first of them.
  std::vector<Item> ReceiveItems();

 private:
  std::optional<Bytes> Read(size_t size);

  QTcpSocket socket_;
};

// Ends the test program if the bytes are too few.
template <Record T>
T As(ByteView bytes) {
  return bytes.Read<T>().value();
}

}  // namespace vexa
