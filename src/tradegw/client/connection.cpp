/*
 * Takes the link through a round of greeting, login and up, and after a drop through a pause to
 * the next opening. OnBytes turns bytes into packets, and Receive passes answers to calls_ and
 * pushes to spi_. Whether session_ is set decides between a first login and a Resume, and whether
 * a lost link is tried again or ends everything. Drop and GiveUp both go through Leave, which
 * settles the open calls.
 */
#include "tradegw/client/connection.h"

#include "platform/os/clock.h"
#include "platform/os/files/profile_files.h"
#include "tradegw/account_folder.h"
#include "tradegw/tls/tls_engine.h"
#include "tradegw/trade_gateway.h"

namespace vexa::gateway {
namespace {

// The first try after a drop comes at once.
constexpr std::chrono::milliseconds kShortestPause{250};
constexpr std::chrono::milliseconds kLongestPause{10'000};
// One that ends sooner may do so each time.
constexpr std::chrono::milliseconds kLastingLink{2'000};

// As his certificate has it.
Gbk BrokerName() { return GetProfileString(kGatewaySettings, "Gateway", "ServerName"); }

}  // namespace

Connection::Connection(Login login, GatewayLink& link, const CTraderSpi& spi, GatewayLog& log)
    : login_(std::move(login)), link_(link), spi_(spi), log_(log) {
  link_.Open();
}

bool Connection::IsOpen() const {
  return state_ == State::kGreeting || state_ == State::kLoggingIn || state_ == State::kUp;
}

void Connection::OnOpened() {
  if (state_ != State::kOpening) return;
  state_ = State::kGreeting;
  // Half a frame from the last link must not be joined to the bytes of this one.
  reader_ = FrameReader(kBrokerGreeting);
  last_sent_ = last_received_ = TickCount();
  last_push_here_ = 0;
  log_.Write(LogCode::kLink, "0|已连接"_gbk);
  link_.Send(ByteView(kTerminalGreeting));
}

void Connection::OnBytes(ByteView bytes) {
  if (!IsOpen()) return;
  reader_.Feed(bytes);
  if (state_ == State::kGreeting && reader_.greeted()) LogIn();
  while (IsOpen()) {
    std::optional<Packet> packet = reader_.Next();
    if (!packet) break;
    last_received_ = TickCount();
    Receive(std::move(*packet));
  }
  if (IsOpen() && reader_.broken()) Drop(Gbk(kUnreadableText));
}

void Connection::OnClosed(GbkView why) {
  if (IsOpen() || state_ == State::kOpening) Drop(why);
}

void Connection::OnTick() {
  if (sleep_.TakeSleep() && (IsOpen() || state_ == State::kOpening)) {
    Drop("本机休眠后，与服务器的连接已失效。"_gbk);
  } else if (state_ == State::kPausing && TimeSince(dropped_at_) >= pause_) {
    // The waits run 0, 250, 500, 1000, 2000, 4000, 8000 and then 10,000 ms, as each try sets the
    // wait for the next drop.
    pause_ = std::clamp(pause_ * 2, kShortestPause, kLongestPause);
    state_ = State::kOpening;
    link_.Open();
  } else if (IsOpen() && TimeSince(last_received_) >= kSilenceLimit) {
    Drop("交易服务器没有应答。"_gbk);
  } else if (IsOpen()) {
    if (reader_.greeted() && TimeSince(last_sent_) >= kHeartbeatInterval) SendPacket(Heartbeat{});
    calls_.OnTick();
  }
}

void Connection::SendPacket(const Packet& packet) {
  last_sent_ = TickCount();
  log_.WritePacket(LogCode::kSent, packet);  // First, so that a kill leaves no order unrecorded.
  link_.Send(FrameOf(packet));
}

void Connection::Receive(Packet packet) {
  log_.WritePacket(LogCode::kReceived, packet);
  if (auto* answer = std::get_if<Answer>(&packet)) {
    calls_.OnAnswer(std::move(*answer));
  } else if (const auto* push = std::get_if<Push>(&packet)) {
    ReceivePush(*push);
  }
}

// With 41 as the last one posted, 40 and 41 are skipped, 42 is posted, and 44 after that drops the
// link, so that a Resume from 42 can bring 43. A push between the rows of a list counts as out of
// order too.
void Connection::ReceivePush(const Push& push) {
  const bool begins_again = push.number < std::exchange(last_push_here_, push.number);
  if (begins_again) return Drop("交易服务器的回报次序有误。"_gbk);
  if (session_ && push.number <= session_->last_push) return;
  if (!session_ || push.number != session_->last_push + 1 || calls_.InsideList()) {
    Drop("交易服务器的回报次序有误。"_gbk);
  } else if (std::holds_alternative<Unreadable>(push.item)) {
    GiveUp(Gbk(kUnreadableText));  // A replay would only bring it again.
  } else {
    session_->last_push = push.number;
    spi_.OnPush(push.item);
  }
}

void Connection::LogIn() {
  state_ = State::kLoggingIn;
  Operation operation = login_;
  if (session_) {
    operation =
        Resume{login_.account,      login_.password,    session_->trading_day, session_->stream,
               session_->last_push, session_->front_id, session_->session_id};
  }
  calls_.Start({std::move(operation), [this](const CallResult& result) { OnLoginEnded(result); }});
}

void Connection::OnLoginEnded(const CallResult& result) {
  // Leave also ends the login call through OnDropped, with the state already changed; without this
  // test the link would be dropped a second time.
  if (state_ != State::kLoggingIn) return;
  const Session* session = result.Find<Session>();
  if (result.end == CallEnd::kRefused) {
    GiveUp(result.reason);
  } else if (!result.ok()) {
    Drop(result.reason);
  } else if (!session || session->user_id.empty()) {
    GiveUp(Gbk(kUnreadableText));
  } else if (session_) {
    Continue(*session);
  } else {
    Begin(*session);
  }
}

void Connection::Begin(const Session& session) {
  // The broker may know the account by another id than the one that was typed.
  folder_ = AccountFolderName(session.user_id, BrokerName(), session.site);
  if (!TradeStartSession(folder_)) {
    GiveUp("登录失败，交易初始化失败。"_gbk);
    return;
  }
  state_ = State::kUp;
  up_since_ = TickCount();
  session_ = session;
  last_push_here_ = session.last_push;
  login_.one_time_code = {};
  log_.Open(folder_, session.trading_day);
  spi_.OnLogin(session);
}

// Pushes replayed during the login have already moved session_->last_push. After a drop at 41 and
// a replay of 42 and 43, an answer that says 43 matches; one that says 45 means that two are
// missing, and the session ends.
void Connection::Continue(const Session& session) {
  if (session.trading_day != session_->trading_day) {
    GiveUp("交易日已切换，请重新登录。"_gbk);
  } else if (session.stream != session_->stream || session.last_push != session_->last_push) {
    GiveUp("无法取回断线期间的回报，请重新登录。"_gbk);
  } else {
    state_ = State::kUp;
    up_since_ = TickCount();
    last_push_here_ = session.last_push;
    session_->front_id = session.front_id;
    session_->session_id = session.session_id;
    spi_.Reply(
        {.code = ReplyCode::kLinkState,
         .data = session.old_link_is_dead ? TradeLinkState::kReplaced : TradeLinkState::kUp});
  }
}

void Connection::Drop(GbkView why) {
  if (!session_) {
    GiveUp(why);
    return;
  }
  // Tested before Leave changes the state. A link that was up for 2 s starts the waits at zero
  // again; a shorter one lets them grow.
  if (up() && TimeSince(up_since_) >= kLastingLink) pause_ = {};
  dropped_at_ = TickCount();
  Leave(State::kPausing, why);
}

void Connection::GiveUp(GbkView why) {
  Leave(State::kEnded, why);
  // Comes after Leave, so the open calls have reported their endings before the login failure
  // does.
  spi_.Fail(ReplyCode::kLogin, why);
}

// The state changes first: a close reported from link_.Close() is then ignored by OnClosed, and
// the callbacks that OnDropped runs find up() false, so they start nothing on the dead link.
void Connection::Leave(State next, GbkView why) {
  const bool was_up = up();
  state_ = next;
  link_.Close();
  log_.Write(LogCode::kLink, "1|" + why);
  if (was_up) spi_.Reply({.code = ReplyCode::kLinkState, .data = TradeLinkState::kDown});
  calls_.OnDropped();
}

}  // namespace vexa::gateway
