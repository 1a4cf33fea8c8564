// What carries the gateway's bytes, and its sense of passing time. All above it needs neither
// sockets nor threads, so a test can put a broker's model and a set clock in its place.
#pragma once

#include <functional>
#include <memory>

#include "platform/os/bytes.h"
#include "tradegw/trade_servers.h"

namespace vexa {

// The link calls these one at a time, from any thread, but never from inside Open, Send or Close.
class GatewayLinkListener {
 public:
  // The peer is verified.
  virtual void OnLinkOpened() = 0;
  virtual void OnLinkBytes(ByteView decrypted) = 0;
  // It could not be opened, or has dropped.
  virtual void OnLinkClosed(GbkView why) = 0;
  // Every 50 ms or so, whether or not it is open. Time-outs go by TickCount, not by counting these.
  virtual void OnLinkTick() = 0;

 protected:
  ~GatewayLinkListener() = default;
};

class GatewayLink {
 public:
  // Prompt; the listener hears nothing afterwards.
  virtual ~GatewayLink() = default;

  // Starts a connection, of which OnLinkOpened or OnLinkClosed tells.
  virtual void Open() = 0;
  // Never blocks.
  virtual void Send(ByteView bytes) = 0;
  // The listener hears no more of this connection. It calls this only while it is being called.
  virtual void Close() = 0;
};

using GatewayLinkMaker =
    std::function<std::unique_ptr<GatewayLink>(const TradeServerGroup&, GatewayLinkListener&)>;

}  // namespace vexa
