#include "net/info/info_client.h"

#include <QLoggingCategory>

#include "net/info/request_frames.h"
#include "net/info/request_queue.h"
#include "net/link/session.h"

namespace vexa {
namespace {

// Silent unless QT_LOGGING_RULES turns it on.
Q_LOGGING_CATEGORY(InfoLinkLog, "vexa.link.info", QtWarningMsg)

void LogInfoLink(const char* text) { qCDebug(InfoLinkLog) << text; }

bool IsValidHead(const PacketHead& head) {
  return head.lead == PacketHead::kLead && head.IsWellFormed();
}

}  // namespace

TNormalClnt::TNormalClnt()
    : FrameLink(LinkKind::kInformation, sizeof(PacketHead) + kMaxWireBodySize) {
  ClearServiceMasks();
  SetHistoryRequesterSource([]() -> HistoryRequester* { return NormalClient.get(); });
}

void TNormalClnt::OnArmed() { SendQueuedRequests(); }

bool TNormalClnt::SendRequest(const InfoRequest& request) {
  const auto frame = BuildRequestFrame(request, next_serial_++);
  return frame && SendFrame(*frame);
}

bool TNormalClnt::AcceptHead(const PacketHead& head, HeadPlace place) {
  if (IsValidHead(head)) return true;
  LogInfoLink(place == HeadPlace::kStartOfRun ? "收到错误的包头 (AnalyzeInfoHead)"
                                              : "收到错误的包头 (AnalyzeInfoBody)");
  return false;
}

bool TNormalClnt::OnFrame(const PacketHead& head, ByteView body) {
  const auto expanded = Expand(head, body);
  if (!expanded) LogInfoLink("解压失败1 (AnalyzeInfoBody)");
  return expanded && DispatchReply(head, *expanded);
}

std::optional<ByteView> TNormalClnt::Expand(const PacketHead& head, ByteView body) {
  if (!head.IsCompressed()) return body;
  size_t size = 0;
  if (decoder_.Decompress(body, expanded_, size) != LzwResult::kOk) return std::nullopt;
  return ByteView(expanded_.data(), size);
}

std::optional<PacketHead> TNormalClnt::RecvHead() {
  const auto bytes = receive_buffer().first(sizeof(PacketHead));
  const auto head = RecvAll(bytes) ? ByteView(bytes).Read<PacketHead>() : std::nullopt;
  return head && IsValidHead(*head) ? head : std::nullopt;
}

std::optional<ByteView> TNormalClnt::RecvBody(const PacketHead& head) {
  const auto bytes = receive_buffer().first(head.length);
  return RecvAll(bytes) ? Expand(head, ByteView(bytes)) : std::nullopt;
}

std::optional<TNormalClnt::Frame> TNormalClnt::RecvFrame() {
  const auto head = RecvHead();
  const auto body = head ? RecvBody(*head) : std::nullopt;
  if (!body) return std::nullopt;
  return Frame{*head, *body};
}

WholeReply TNormalClnt::Exchange(const InfoRequest& request) {
  WholeReply reply(TypeOf(request));
  for (bool more = SendRequest(request); more;) {
    const auto frame = RecvFrame();
    more = frame && reply.Add(frame->head, frame->body);
  }
  // A late answer would pass for that of the next request.
  if (reply.link_failed()) Close();
  return reply;
}

}  // namespace vexa
