// The server's end of one connection: frames in, frames out.
#pragma once

#include <memory>

#include <QObject>

#include "sim/link/link_conditions.h"
#include "sim/market/random.h"

class QTcpSocket;

namespace vexa {

class SimLink : public QObject {
 public:
  SimLink(std::unique_ptr<QTcpSocket> socket, const LinkConditions& conditions);
  ~SimLink() override;

  bool IsOpen() const;
  // 0 until the client has logged in.
  uint32_t session_id() const { return session_id_; }
  // Bytes that the client has yet to take.
  size_t Backlog() const;

  void Send(FrameType type, ByteView body = {}) { Send({.type = type}, body); }
  void Send(PacketHead head, ByteView body);
  // Holds back whatever is sent from now on, or sends it after all.
  void SetStalled(bool stalled);
  // What has been sent still arrives.
  void Close();

 protected:
  // Heartbeats are answered without it.
  virtual void OnFrame(const PacketHead& head, ByteView body) = 0;
  // The backlog has gone.
  virtual void OnDrained() {}
  void SetSessionId(uint32_t id) { session_id_ = id; }

 private:
  void Receive();
  Bytes Encode(OutgoingFrame frame) const;
  void Write(ByteView bytes);
  void WriteInBits(ByteView bytes);

  std::unique_ptr<QTcpSocket> socket_;
  const LinkConditions& conditions_;
  SimRandom cuts_{0};
  uint32_t session_id_ = 0;
  bool stalled_ = false;
  Bytes held_back_;
  Bytes received_;
};

}  // namespace vexa
