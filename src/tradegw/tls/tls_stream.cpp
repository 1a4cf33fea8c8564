/*
 * Carries plain bytes over an encrypted socket. The engine works in memory only: FeedEngine brings
 * it what the socket received, and Flush sends what it has produced. The mutex guards the engine
 * and the unsent bytes, but is not held while waiting for the socket, so that Send and Abort can
 * get in. Receive and Send need an Open that has succeeded.
 */
#include "tradegw/tls/tls_stream.h"

#include <QDeadlineTimer>

namespace vexa::gateway {
namespace {

constexpr std::chrono::seconds kHandshakeLimit{10};
// How soon what a full socket has left over is offered again.
constexpr std::chrono::milliseconds kFlushInterval{100};
constexpr size_t kReceiveSize = 32 << 10;

OpenFailure Unreachable() { return {"无法连接交易服务器。"}; }

}  // namespace

std::optional<OpenFailure> TlsStream::Open(const TradeServerAddress& address,
                                           const ProxySettings& proxy) {
  std::variant<TlsEngine, Gbk> made = TlsEngine::Create();
  if (const Gbk* fault = std::get_if<Gbk>(&made)) return OpenFailure{*fault, true};
  if (auto failure = Dial(address, proxy)) return failure;
  {
    const std::scoped_lock lock(mutex_);
    engine_ = std::get<TlsEngine>(std::move(made));
    socket_ = dialler_.TakeSocket();
    // An Abort during the dialling found no socket to shut down and left only aborted_, which is
    // therefore tested here. The socket must not block, because Flush sends with the lock held.
    if (aborted_ || !socket_ || !socket_->SetBlocking(false) || !socket_->SetNoDelay()) {
      return Unreachable();
    }
  }
  return ShakeHands();
}

std::optional<OpenFailure> TlsStream::Dial(const TradeServerAddress& address,
                                           const ProxySettings& proxy) {
  if (!dialler_.Create()) return Unreachable();
  if (!proxy.IsOn()) {
    return dialler_.Connect(address.host, address.port) ? std::nullopt
                                                        : std::optional(Unreachable());
  }
  const ProxyOutcome outcome = ConnectViaProxy(dialler_, proxy, address.host, address.port);
  if (outcome.result == ConnectResult::kOk) return std::nullopt;
  return OpenFailure{Unreachable().text + Gbk(outcome.error_text)};
}

std::optional<OpenFailure> TlsStream::ShakeHands() {
  const QDeadlineTimer deadline(kHandshakeLimit);
  do {
    const std::scoped_lock lock(mutex_);
    const TlsEngine::Progress progress = engine_->Handshake();
    // Comes before the result is looked at, since the engine's last output has to leave even when
    // the handshake is over.
    Flush();
    if (progress == TlsEngine::Progress::kDone) return std::nullopt;
    if (progress == TlsEngine::Progress::kFailed) break;
  } while (!deadline.hasExpired() && FeedEngine());

  const std::scoped_lock lock(mutex_);
  const Gbk unverified = engine_->VerificationFailure();
  if (!unverified.empty()) return OpenFailure{unverified, true};
  return OpenFailure{"无法与交易服务器建立加密连接。"};
}

bool TlsStream::FeedEngine() {
  // Silence is not the end. Returning true sends the caller round again, and its Flush offers the
  // leftovers once more.
  if (!socket_->WaitReadable(kFlushInterval)) return true;
  uint8_t buffer[kReceiveSize];
  const IoResult received = socket_->Receive(buffer);
  if (!received.ok()) return received.status == IoStatus::kWouldBlock;
  const std::scoped_lock lock(mutex_);
  engine_->Feed({buffer, received.size});
  return !aborted_;
}

Bytes TlsStream::Receive() {
  Bytes plain;
  while (!ended_) {
    {
      const std::scoped_lock lock(mutex_);
      // The engine is read before the socket is waited for, as it may already hold data that came
      // with the end of the handshake. Bytes that come with the end are still returned, and the
      // next call returns empty.
      ended_ = !engine_->Read(plain);
      Flush();
    }
    if (!plain.empty()) break;
    ended_ = ended_ || !FeedEngine();
  }
  return plain;
}

void TlsStream::Send(ByteView plain) {
  const std::scoped_lock lock(mutex_);
  if (!engine_->Write(plain)) socket_->Shutdown();
  Flush();
}

void TlsStream::Flush() {
  engine_->TakeOutput(unsent_);
  if (unsent_.empty()) return;
  const IoResult sent = socket_->Send(unsent_);
  // The socket may take only a part: if 600 of 1000 bytes went, the last 400 stay for a later
  // Flush.
  unsent_.erase(unsent_.begin(), unsent_.begin() + static_cast<ptrdiff_t>(sent.size));
  if (sent.status == IoStatus::kFailed) socket_->Shutdown();
}

void TlsStream::DiscardUnsent() {
  const std::scoped_lock lock(mutex_);
  if (socket_) socket_->DiscardUnsent();
}

void TlsStream::Abort() {
  // Called without the lock, to interrupt a Dial that is still blocked.
  dialler_.Abort();
  const std::scoped_lock lock(mutex_);
  aborted_ = true;
  if (socket_) socket_->Shutdown();
}

}  // namespace vexa::gateway
