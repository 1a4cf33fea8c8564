#include "net/info/login_exchange.h"

#include "core/settings/configure_mgr.h"
#include "core/version.h"
#include "net/login/account.h"
#include "net/wire/replies.h"
#include "platform/os/network/adapters.h"

namespace vexa {
namespace {

constexpr size_t kMaxUserPrefixSize = 4;
constexpr size_t kMaxServiceMasks = 256;

// Refusals that another server may not share, and those that the user has to mend.
constexpr uint8_t kServerRefusals[] = {1, 5, 6, 11, 12};
constexpr uint8_t kAccountRefusals[] = {3, 4, 7};

Gbk ServerSetting(GbkView section, GbkView key) {
  return ConfigureMgr::GetInstance().GetString(ConfigFile::kServer, section, key);
}

void FillAccount(LoginRequest& request) {
  const ConfigureMgr& config = ConfigureMgr::GetInstance();
  if (config.GetInt(ConfigFile::kServer, "AccountModule", "Enabled", 0) != 0) {
    request.account_source = AccountSource::kAccountModule;
    request.user_name = ServerSetting("AccountModule", "UserName");
    request.password = ServerSetting("AccountModule", "Password");
    return;
  }
  const Gbk prefix = config.GetString(ConfigFile::kUserSetting, "UserInfo", "fix");
  request.user_name = prefix.view().Left(kMaxUserPrefixSize) + AccountName();
  request.password = PasswordDigest();
}

LoginAnswer UnknownAnswer() { return {ConnectResult::kFailed, "未知错误"}; }

LoginAnswer ReadRefusal(ByteView body) {
  const auto head = body.Read<ServerTextHead>();
  if (!head) return UnknownAnswer();
  LoginAnswer answer{ConnectResult::kFailed, body.ReadText()};
  if (std::ranges::count(kServerRefusals, head->code))
    answer.result = ConnectResult::kServerRefused;
  if (std::ranges::count(kAccountRefusals, head->code))
    answer.result = ConnectResult::kNotAuthorised;
  return answer;
}

ByteView TakeTable(ByteView& body, size_t item_size) {
  const size_t count = body.Read<uint32_t>().value_or(0);
  return body.TakeUpTo(count * item_size);
}

// The tables that we keep come first, so the others need not be walked.
LoginGrant ReadGrant(const LoginAnswerHead& head, ByteView tables) {
  LoginGrant grant{head.session_id, head.expiry_date};
  if (head.tables & kServiceMaskTable) {
    grant.service_masks =
        TakeTable(tables, sizeof(ServiceMask)).ReadUpTo<ServiceMask>(kMaxServiceMasks);
  }
  if (head.tables & kInfoMaskTable) {
    const ByteView mask = TakeTable(tables, sizeof(uint8_t)).TakeUpTo(grant.info_mask.size());
    std::ranges::copy(mask, grant.info_mask.begin());
  }
  return grant;
}

LoginAnswer ReadAcceptance(ByteView body) {
  // A redirect need not carry the rest of the head.
  ByteView start = body;
  if (start.Read<uint8_t>().value_or(0) != 0) {
    const auto address = start.Read<Ipv4Address>();
    if (!address) return UnknownAnswer();
    return {.result = ConnectResult::kRedirected, .redirect_address = *address};
  }
  const auto head = body.Read<LoginAnswerHead>();
  if (!head) return UnknownAnswer();
  return {.result = ConnectResult::kOk, .grant = ReadGrant(*head, body)};
}

}  // namespace

uint32_t ConfiguredBrokerId() {
  return ConfigureMgr::GetInstance().GetInt(ConfigFile::kServer, "Identity", "BrokerID", 0);
}

LoginRequest BuildLoginRequest() {
  LoginRequest request{.broker_id = ConfiguredBrokerId(),
                       .mac_text = GetPhysicalMacText().view(),
                       .client_version = ProgramVersionNumber()};
  FillAccount(request);
  request.digest = ComputeLoginDigest(request);
  return request;
}

LoginAnswer ReadLoginAnswer(FrameType type, ByteView body) {
  if (type == FrameType::kServerText) return ReadRefusal(body);
  if (type == FrameType::kLogin || type == FrameType::kLoginAnswer) return ReadAcceptance(body);
  return UnknownAnswer();
}

}  // namespace vexa
