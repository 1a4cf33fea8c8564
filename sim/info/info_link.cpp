/*
 * Takes a client's frames one by one, has the matching function make a reply, and sends it back
 * cut into numbered fragments. A login goes its own way, since it sets the session id without
 * which other requests are not served. The rest are looked up by frame type, and their functions
 * see only the shared content and the request body, not the link.
 */
#include "sim/info/info_link.h"

#include <QTcpSocket>

#include "sim/info/answers.h"

namespace vexa {
namespace {

// The answer functions share one signature, so a new request type needs only a row in the table
// below.
struct Service {
  FrameType request;
  Reply (*answer)(InfoContent&, ByteView);
};

// Any other request has no data.
constexpr Service kServices[] = {
    {FrameType::kClientVersion, AnswerClientVersion},
    {FrameType::kCfgFile, AnswerCfgFile},
    {FrameType::kMessages, AnswerMessages},
    {FrameType::kMarketList, AnswerMarketList},
    {FrameType::kMarketStates, AnswerMarketStates},
    {FrameType::kNameTable, AnswerNameTable},
    {FrameType::kExtendedNames, AnswerExtendedNames},
    {FrameType::kFinance, AnswerFinance},
    {FrameType::kBondValues, AnswerBondValues},
    {FrameType::kSort, AnswerRanking},
    {FrameType::kKLine, AnswerKLine},
    {FrameType::kWeights, AnswerWeights},
    {FrameType::kTrend, AnswerTrend},
    {FrameType::kDayTrend, AnswerDayTrend},
    {FrameType::kTicks, AnswerTicks},
    {FrameType::kTickHistory, AnswerTickHistory},
};

}  // namespace

SimInfoLink::SimInfoLink(std::unique_ptr<QTcpSocket> socket, const LinkConditions& conditions,
                         InfoContent& content)
    : SimLink(std::move(socket), conditions), content_(content) {}

void SimInfoLink::OnFrame(const PacketHead& head, ByteView body) {
  if (head.type == FrameType::kLogin) return LogIn(head, body);
  // While the session id is 0, a request other than a login closes the link and gets no answer.
  if (session_id() == 0) return Close();
  const auto* service = std::ranges::find(kServices, head.type, &Service::request);
  Answer(head, service == std::end(kServices) ? NoData() : service->answer(content_, body));
}

void SimInfoLink::LogIn(const PacketHead& head, ByteView body) {
  const LoginOutcome outcome = AnswerLogin(content_, body);
  SetSessionId(outcome.session_id);
  Answer(head, outcome.reply);
}

void SimInfoLink::Answer(const PacketHead& request, const Reply& reply) {
  const std::vector<Bytes> fragments = Fragments(reply);
  // The count travels in one byte, so 255 fragments are the limit; without this stop, 256 would be
  // cast to 0.
  if (fragments.size() > UINT8_MAX) qFatal("A reply is too long for its fragment count");
  // The request's serial is repeated in every fragment, which ties them to the request; only the
  // fragment index changes from one to the next.
  PacketHead head{.type = reply.type.value_or(request.type),
                  .fragment_count = static_cast<uint8_t>(fragments.size()),
                  .serial = request.serial};
  for (const Bytes& body : fragments) {
    Send(head, body);
    ++head.fragment_index;
  }
}

}  // namespace vexa
