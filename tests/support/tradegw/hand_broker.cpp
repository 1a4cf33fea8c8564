/*
 * Plays the broker's side of a link in memory, so that a test drives the real GatewayClient step
 * by step. The client's Link leaves its listener here; Accept, Say and HangUp call that listener
 * directly, while what the client sends is kept raw and also fed to a frame reader. Replies arrive
 * through the mailbox and gather until they are taken. The clock moves only in Pass.
 */
#include "support/tradegw/hand_broker.h"

#include <utility>

#include "platform/os/format.h"
#include "support/platform/waiting.h"
#include "tradegw/wire/codec.h"

namespace vexa {
namespace {

constexpr std::chrono::milliseconds kHandTick{50};

}  // namespace

class HandBroker::Link : public GatewayLink {
 public:
  explicit Link(HandBroker& broker) : broker_(broker) {}
  ~Link() override {
    // Clearing the listener also ends a running Pass, whose tick may have made the client drop the
    // link.
    broker_.state_ = State::kIdle;
    broker_.listener_ = nullptr;
  }

  void Open() override { broker_.state_ = State::kCalled; }
  void Close() override { broker_.state_ = State::kIdle; }
  void Send(ByteView bytes) override {
    if (!broker_.connected()) qFatal("The client sends on a link that is not open.");
    Append(broker_.bytes_heard_, bytes);
    broker_.reader_.Feed(bytes);
  }

 private:
  HandBroker& broker_;
};

// The tick count wraps five seconds in.
HandBroker::HandBroker()
    : clock_(FromCalendar({2026, 3, 1, 21, 0, 0}, kChinaZone), UINT32_MAX - 5'000),
      client_([this](const TradeServerGroup&, GatewayLinkListener& listener) {
        listener_ = &listener;
        return std::make_unique<Link>(*this);
      }) {
  mailbox_.On<TradeReply>([this](const TradeReply& reply) { replies_.push_back(reply); });
}

TradeResult HandBroker::StartLogin() {
  return client_.TradeLogin(mailbox_.handle(), {.account = "8801", .password = "a|bc"});
}

void HandBroker::LogIn() {
  if (StartLogin() != TradeResult::kOk) qFatal("The login did not start.");
  AcceptAndGreet();
  Say(FormatGbk("A|1|0|%s", kSession));
  TakeHeard();
  TakeReplies();
}

void HandBroker::Accept() {
  // The state and the fresh reader must be in place before the listener is told, because the
  // client may send at once and Send is fatal unless connected.
  state_ = State::kConnected;
  greeted_ = false;
  reader_ = gateway::FrameReader(gateway::kTerminalGreeting);
  listener_->OnLinkOpened();
}

void HandBroker::AcceptAndGreet() {
  Accept();
  greeted_ = true;
  SayBytes(ByteView(gateway::kBrokerGreeting));
}

void HandBroker::HangUp() {
  state_ = State::kIdle;
  listener_->OnLinkClosed(Gbk(kTradeLinkDownText));
}

void HandBroker::Say(const Gbk& body) {
  Bytes frame;
  // The length counts the body alone: for "H" it is 1, and a zero byte and the letter follow.
  AppendRecord(frame, static_cast<uint32_t>(body.size()));
  frame.push_back(0);
  Append(frame, ByteView(body));
  SayBytes(frame);
}

void HandBroker::SayBytes(ByteView bytes) {
  if (connected()) listener_->OnLinkBytes(bytes);
}

void HandBroker::Pass(std::chrono::milliseconds time) {
  // 120 ms make two ticks, and the last 20 ms are dropped. The heartbeat comes before the tick, so
  // that the tick already finds it.
  for (; time >= kHandTick && listener_; time -= kHandTick) {
    clock_.Advance(kHandTick);
    if (greeted_ && !silent) Say("H");
    listener_->OnLinkTick();
  }
}

std::vector<Gbk> HandBroker::TakeHeard() {
  std::vector<Gbk> bodies;
  while (const auto packet = reader_.Next()) bodies.push_back(gateway::Encode(*packet));
  return bodies;
}

std::vector<TradeReply> HandBroker::TakeReplies() {
  DrainEvents();
  return std::exchange(replies_, {});
}

OrderOutcome HandBroker::Place(const OrderRequest& order) {
  if (!client_.TradeSendOrder(order)) return {TradeResult::kNoSession};
  std::optional<OrderOutcome> known;
  const auto is_known = [&] {
    DrainEvents();
    // Takes the first outcome without matching it to the order, so none may be left over from an
    // earlier one. Other replies stay for TakeReplies.
    const auto found = std::ranges::find(replies_, ReplyCode::kOrderOutcome, &TradeReply::code);
    if (found == replies_.end()) return false;
    known = *found->As<OrderOutcome>();
    replies_.erase(found);
    return true;
  };
  while (!is_known()) {
    while_waiting();
    // while_waiting may have brought the outcome, and then no more time should pass.
    if (is_known()) break;
    Pass(kHandTick);
  }
  return *known;
}

std::string Outline(const std::vector<TradeReply>& replies) {
  QStringList lines;
  for (const TradeReply& reply : replies) {
    QString line = QString::number(CodeOf(reply.code));
    if (reply.failed) line += "! " + reply.text.ToQString();
    if (const auto* state = reply.As<TradeLinkState>()) line += Format(" %i", CodeOf(*state));
    lines << line;
  }
  return lines.join("; ").toStdString();
}

}  // namespace vexa
