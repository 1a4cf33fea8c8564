/*
 * Runs the real-time link from login to teardown. ConnectAndLogin connects and sends the login;
 * incoming data then passes through AcceptHead, which checks a head and notes congestion, and
 * OnFrame, which expands a compressed body and has DispatchItems apply its items one by one. Both
 * return false when the data can't be used, and OnFrame also does so for a kick that was reported.
 */
#include "net/realtime/realtime_client.h"

#include <utility>

#include <QLoggingCategory>

#include "core/compare.h"
#include "core/time/date_time_fields.h"
#include "marketdata/market/live_quotes.h"
#include "marketdata/market/quote_notice.h"
#include "net/info/info_client.h"
#include "net/link/clients.h"
#include "net/link/server_list.h"
#include "net/link/session.h"
#include "net/realtime/item_handlers.h"
#include "net/realtime/slow_network_notice.h"
#include "platform/os/clock.h"

namespace vexa {
namespace {

constexpr size_t kReceiveBufferSize = 32768;
// 2,700,000 ms, far below the 49.7 days after which a 32-bit millisecond count wraps.
constexpr uint32_t kSlowNoticePauseMs = 45 * 60 * 1000;

// Silent unless QT_LOGGING_RULES turns it on.
Q_LOGGING_CATEGORY(RealLinkLog, "vexa.link.realtime", QtWarningMsg)

void LogRealLink(const char* event, const char* step) {
  qCDebug(RealLinkLog, "%s (%s)", event, step);
}

// By RtCompression.
constexpr const char* kDecodeFailures[] = {"解压失败1", "解压失败2", "解压失败3", "解压失败4"};

}  // namespace

TRealDataClnt::TRealDataClnt() : FrameLink(LinkKind::kRealTime, kReceiveBufferSize) {}

bool TRealDataClnt::ConnectAndLogin(GbkView user_name) {
  // Each step runs only if the one before it succeeded, and any failure ends in Close. True means
  // that the login was sent, not that the server has accepted it.
  if (Create() &&
      ConnectServer(InfoServerList.SelectedHost(), kRealTimePort) == ConnectResult::kOk &&
      SendLogin(user_name)) {
    LogRealLink("已连接", "ConnectAndLogin");
    return true;
  }
  Close();
  return false;
}

bool TRealDataClnt::SendLogin(GbkView user_name) {
  RtLoginRequest request{.session_id = CurrentSessionId()};
  // Left keeps the copy inside the fixed field, as std::ranges::copy does not check the room at
  // its destination.
  std::ranges::copy(user_name.Left(sizeof request.user_name).bytes(), request.user_name);
  return SendFrame(BuildFrame({.type = FrameType::kRealTimeLogin}, ByteView::Of(request)));
}

void TRealDataClnt::OnClose() {
  if (IsOpen()) LogRealLink("网络断开", "OnClose");
  FrameLink::OnClose();
}

// The server forgets what a closed link had subscribed to.
void TRealDataClnt::Close() {
  FrameLink::Close();
  // The set names the instruments whose live quotes must end, so it is walked before it is
  // cleared.
  for (const STKMS key : subscribed_) EndLiveQuote(key.ToStkPtr());
  subscribed_.clear();
}

bool TRealDataClnt::AcceptHead(const PacketHead& head, HeadPlace place) {
  const char* step = place == HeadPlace::kStartOfRun ? "MakeFrame" : "MakeData";
  if (!head.IsWellFormed()) {
    LogRealLink("收到错误的包头", step);
    return false;
  }
  // Set anew by each well-formed head, so a single ordinary one ends the slow state.
  slow_network_ = head.lead == PacketHead::kSlowNetworkLead;
  if (slow_network_) AskAboutSlowNetwork(step);
  return true;
}

void TRealDataClnt::AskAboutSlowNetwork(const char* step) {
  LogRealLink("收到网速慢通知", step);
  const uint32_t now = TickCount();
  // The first notice finds no tick and passes. After one at tick 1,000,000, another at 2,000,000
  // stops here, while one at 3,800,000 goes on. The tick is stored before the silence check, so a
  // silenced notice starts the pause too.
  if (last_slow_notice_tick_ && !TicksElapsed(*last_slow_notice_tick_, now, kSlowNoticePauseMs)) {
    return;
  }
  last_slow_notice_tick_ = now;
  if (IsSlowNetworkNoticeSilenced()) return;
  LogRealLink("申请网速慢通知", step);
  if (NormalClient) NormalClient->RequestSlowNetworkNotice();
}

bool TRealDataClnt::OnFrame(const PacketHead& head, ByteView body) {
  if (head.IsCompressed()) {
    const std::optional<ByteView> expanded = decoder_.Decode(body);
    if (!expanded) {
      // The next link starts anew, or a damaged frame that passed as Brotli would end them all.
      const RtCompression tried = std::exchange(RtDecoderChoice, RtCompression::kUndecided);
      // The remembered choice picks the text: with kZlib, which is 2, the third one is logged.
      LogRealLink(kDecodeFailures[static_cast<size_t>(tried)], "MakeData");
      return false;
    }
    body = *expanded;
  }
  switch (head.type) {
    case FrameType::kQuoteItems:
    case FrameType::kMarketItems:
    case FrameType::kSubscription:
      DispatchItems(body);
      return true;
    case FrameType::kKick:
      return !ReportKick(body);
    default:
      return true;
  }
}

// If the link is closed under a notice, its remaining quotes may be older than its successor's.
void TRealDataClnt::DispatchItems(ByteView body) {
  const unsigned closes_before = close_count();
  while (const auto head = body.Read<RtItemHead>()) {
    const std::optional<ByteView> item = body.Take(head->Length());
    // An item that can't be taken whole ends the frame, but those before it stay applied.
    if (!item) return;
    ApplyItem(head->Type(), *item);
    if (close_count() != closes_before) return;
  }
}

void TRealDataClnt::OnRunEnd() { vexa::Send(FrameHandle(), QuoteBatchEnd{}); }

}  // namespace vexa
