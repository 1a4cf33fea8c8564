// One verified connection to one address, directly or through the user's proxy.
#pragma once

#include <mutex>

#include "net/link/esock.h"
#include "net/link/proxy.h"
#include "tradegw/tls/tls_engine.h"
#include "tradegw/trade_servers.h"

namespace vexa::gateway {

struct OpenFailure {
  Gbk text;
  // It says more than that an address did not answer.
  bool telling = false;
};

// One thread opens it and receives; any may send and abort.
class TlsStream {
 public:
  // Blocks.
  [[nodiscard]] std::optional<OpenFailure> Open(const TradeServerAddress& address,
                                                const ProxySettings& proxy);
  // Blocks until there are bytes; empty at the end.
  Bytes Receive();

  // Never blocks. A failure ends the receiving.
  void Send(ByteView plain);
  void Abort();
  // Before Abort, when what is still under way must not arrive.
  void DiscardUnsent();

 private:
  class Dialler final : public ESock {
    void OnRead() override {}
    void OnWrite() override {}
  };

  std::optional<OpenFailure> Dial(const TradeServerAddress& address, const ProxySettings& proxy);
  std::optional<OpenFailure> ShakeHands();
  // Waits a moment for bytes, and gives them to the engine. False at the end of the stream.
  bool FeedEngine();
  // Needs the lock.
  void Flush();

  Dialler dialler_;
  std::mutex mutex_;
  std::optional<Socket> socket_;
  std::optional<TlsEngine> engine_;
  Bytes unsent_;
  bool aborted_ = false;
  bool ended_ = false;
};

}  // namespace vexa::gateway
