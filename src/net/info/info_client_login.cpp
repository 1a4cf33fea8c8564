// Connecting to the information server and logging in.
#include "net/info/info_client.h"
#include "net/info/login_exchange.h"
#include "net/info/request_queue.h"
#include "net/link/server_list.h"

namespace vexa {
namespace {

constexpr int kMaxRedirects = 3;

}  // namespace

ConnectResult TNormalClnt::ConnectAndLogin(Handle window) {
  ConnectResult result = ConnectTo(InfoServerList.SelectedHost(), window, Msg::kLoginConnecting);
  if (result == ConnectResult::kOk) result = LoginWithRedirect(window);
  if (result != ConnectResult::kOk) Close();
  return result;
}

ConnectResult TNormalClnt::ConnectTo(GbkView host, Handle window, Msg progress) {
  if (!Create()) {
    SetErrorText("网络初始化失败。"_gbk);
    return ConnectResult::kNoSocket;
  }
  Post(window, progress);
  return ConnectServer(host, kInfoPort);
}

ConnectResult TNormalClnt::LoginWithRedirect(Handle window) {
  for (int redirects = 0;; ++redirects) {
    ResetRequestQueue();
    LoginAnswer answer = Login();
    SetErrorText(answer.error_text);
    if (answer.result == ConnectResult::kOk) SetLoginGrant(std::move(answer.grant));
    if (answer.result != ConnectResult::kRedirected) return answer.result;
    if (redirects == kMaxRedirects) return ConnectResult::kFailed;
    const auto result = ConnectTo(answer.redirect_address.ToText(), window, Msg::kLoginHandshake);
    if (result != ConnectResult::kOk) return result;
  }
}

LoginAnswer TNormalClnt::Login() {
  if (!SendRequest(BuildLoginRequest())) return {.error_text = "发送登录请求失败。"};
  const auto frame = RecvFrame();
  if (!frame) return {.error_text = "接收登录请求回应失败。"};
  return ReadLoginAnswer(frame->head.type, frame->body);
}

}  // namespace vexa
