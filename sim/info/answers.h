// The information server's answer to each request. `request` is the frame's body.
#pragma once

#include "sim/info/info_content.h"
#include "sim/info/reply.h"

namespace vexa {

// The session id comes back only with an acceptance.
struct LoginOutcome {
  Reply reply;
  // Remains 0 if nothing sets it.
  uint32_t session_id = 0;
};
LoginOutcome AnswerLogin(const InfoContent& content, ByteView request);

Reply AnswerClientVersion(InfoContent& content, ByteView request);
// Gives one chunk of a file, starting after the bytes that the request says were received.
Reply AnswerCfgFile(InfoContent& content, ByteView request);
// Not a mere lookup: a report of a slow network adds a page to the content, and later requests for
// popups can list it too.
Reply AnswerMessages(InfoContent& content, ByteView request);

Reply AnswerMarketList(InfoContent& content, ByteView request);
Reply AnswerMarketStates(InfoContent& content, ByteView request);
Reply AnswerNameTable(InfoContent& content, ByteView request);
Reply AnswerExtendedNames(InfoContent& content, ByteView request);
Reply AnswerFinance(InfoContent& content, ByteView request);
Reply AnswerBondValues(InfoContent& content, ByteView request);

Reply AnswerRanking(InfoContent& content, ByteView request);

// For this group, a body that cannot be read, or an unknown market or code, is answered with
// NoData.
Reply AnswerKLine(InfoContent& content, ByteView request);
Reply AnswerTrend(InfoContent& content, ByteView request);
Reply AnswerDayTrend(InfoContent& content, ByteView request);
Reply AnswerTicks(InfoContent& content, ByteView request);
Reply AnswerTickHistory(InfoContent& content, ByteView request);
Reply AnswerWeights(InfoContent& content, ByteView request);

}  // namespace vexa
