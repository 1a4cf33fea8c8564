/*
 * Checks a login request and answers it with a refusal, a redirect or an acceptance. The policy in
 * the content decides between them; user and password play a part only through the digest. An
 * accepted login gets a new session id and two tables of rights, and the id goes back to the link
 * beside the reply.
 */
#include <atomic>

#include <QtEndian>

#include "net/wire/login.h"
#include "sim/info/answers.h"
#include "sim/session_id.h"

namespace vexa {
namespace {

constexpr uint8_t kBadRequestCode = 9;
constexpr std::chrono::days kAccountLife{365};
constexpr uint32_t kInfoMaskSize = 16;
constexpr uint32_t kAllStockTypes = 0xFFFFFFFF;
constexpr uint8_t kAllInfoTypes = 0xFF;

// The address goes out as four bytes in network order, so only its IPv4 form can be told.
Reply Redirect(const QHostAddress& address) {
  LoginAnswerHead head{.redirect = 1};
  qToBigEndian(address.toIPv4Address(), head.redirect_address.data());
  return {.head = BytesOf(head), .type = FrameType::kLoginAnswer};
}

Bytes ServiceMaskTable(const InfoContent& content) {
  Bytes table = BytesOf(static_cast<uint32_t>(content.world.markets().size()));
  for (const SimMarket& market : content.world.markets()) {
    const uint16_t code = market.exchange().code;
    const bool denied = content.login.denied_markets.contains(code);
    // A denied market keeps its row, with a mask of 0, so the rows still match the count written
    // before them.
    AppendRecord(table, ServiceMask{code, denied ? 0 : kAllStockTypes});
  }
  return table;
}

LoginOutcome Accept(const InfoContent& content) {
  // One counter serves the logins of every link, and the first login gets number 1.
  static std::atomic<uint16_t> sessions;
  const LoginAnswerHead head{.session_id = MakeSessionId(++sessions),
                             .expiry_date = Yyyymmdd(BeijingDate(content.started) + kAccountLife),
                             .tables = kServiceMaskTable | kInfoMaskTable};
  Bytes body = BytesOf(head);
  Append(body, ServiceMaskTable(content));
  AppendRecord(body, kInfoMaskSize);
  Append(body, Bytes(kInfoMaskSize, kAllInfoTypes));
  return {{.head = body, .type = FrameType::kLoginAnswer}, head.session_id};
}

}  // namespace

LoginOutcome AnswerLogin(const InfoContent& content, ByteView request) {
  const auto login = request.Read<LoginRequest>();
  // A request too short to read is refused like one with a wrong digest; testing it first keeps
  // the digest from being computed on nothing.
  if (!login || login->digest != ComputeLoginDigest(*login)) {
    return {ServerText(kBadRequestCode, "登录请求校验失败。"_gbk)};
  }
  const LoginPolicy& policy = content.login;
  // A refusal wins over a redirect when the policy has both.
  if (policy.refusal) return {ServerText(policy.refusal->code, policy.refusal->text)};
  if (policy.redirect) return {Redirect(*policy.redirect)};
  return Accept(content);
}

}  // namespace vexa
