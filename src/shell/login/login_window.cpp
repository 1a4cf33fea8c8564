// The course of a login. The window's face is in login_window_face.cpp.
#include "shell/login/login_window.h"

#include <QLabel>

#include "calc/data_center.h"
#include "marketdata/loading/market_loader.h"
#include "net/http/list_downloads.h"
#include "net/link/server_list.h"
#include "net/login/login_thread.h"
#include "platform/gui/modal.h"
#include "platform/os/prompt.h"
#include "shell/login/credentials.h"
#include "shell/login/login_texts.h"
#include "shell/login/public_servers.h"
#include "ui/controls/buttons/xp_check_box.h"
#include "ui/controls/edits/xp_img_edit.h"
#include "ui/window/window_drag.h"

namespace vexa {
namespace {

constexpr std::chrono::milliseconds kDotInterval{250};
constexpr int kMaxDots = 3;

// These two results move the login on to the next server. After any other the window goes idle and
// waits for the user.
bool AnotherServerMayDo(ConnectResult failure) {
  return failure == ConnectResult::kFailed || failure == ConnectResult::kServerRefused;
}

}  // namespace

LoginResult TClientRight::Run(QWidget* owner, LoginSteps& steps, bool reconnect) {
  const int result = RunModal(new TClientRight(owner, steps, reconnect));
  // Qt ends a dialog that is closed from outside with Rejected, which is 0 and no value of
  // LoginResult, so it is mapped by hand.
  return result == QDialog::Rejected ? LoginResult::kCancelled : static_cast<LoginResult>(result);
}

// At start-up there is no frame on the screen yet, so it needs its own place in the task bar.
TClientRight::TClientRight(QWidget* owner, LoginSteps& steps, bool reconnect)
    : QDialog(owner, (reconnect ? Qt::Dialog : Qt::Window) | Qt::FramelessWindowHint),
      steps_(steps),
      reconnect_(reconnect),
      drag_(std::make_unique<WindowDrag>()) {
  // The order matters: RestoreCredentials fills the controls that BuildFace makes, and its SetIdle
  // writes to the status line.
  BuildFace();
  RestoreCredentials();
  ListenToLogin();
  connect(&dot_timer_, &QTimer::timeout, this, &TClientRight::AdvanceDots);
  StartListDownloads();
}

TClientRight::~TClientRight() {
  // A thread is left here only if the window goes without passing through done(), which resets it.
  if (thread_) thread_->Abort();
}

void TClientRight::done(int result) {
  // The mailbox closes first, so that a message still on its way cannot start another attempt in a
  // window that is ending.
  mailbox_.Close();
  dot_timer_.stop();
  if (thread_ && result != static_cast<int>(LoginResult::kOnline)) thread_->Abort();
  thread_.reset();
  QDialog::done(result);
}

void TClientRight::RestoreCredentials() {
  const Credentials credentials = LoadCredentials();
  save_password_->setChecked(credentials.save);
  account_->setText(credentials.account.ToQString());
  password_->setText(credentials.password.ToQString());
  // Comes last because it selects the account's text, and a later setText would drop the
  // selection.
  SetIdle(true);
}

template <typename Step>
void TClientRight::ShowProgressOf() {
  mailbox_.On<Step>([this](const Step& step) {
    if (const QString text = ProgressText(step); !text.isEmpty()) ShowStatus(text);
  });
}

void TClientRight::ListenToLogin() {
  mailbox_.On(Msg::kLoginConnecting, [this] { ShowStatus(ConnectingText()); });
  mailbox_.On(Msg::kLoginHandshake, [this] { ShowStatus(HandshakeText()); });
  ShowProgressOf<LoginVersionStep>();
  ShowProgressOf<LoginDownloadStep>();
  ShowProgressOf<SyncingMarket>();
  ShowProgressOf<DataCenterLoading>();
  mailbox_.On<LoginVersionStep>([](const LoginVersionStep& step) {
    if (step.stage != LoginVersionStep::Stage::kUpdaterFailed) return;
    ShowError("客户端软件已更新，但无法启动自动升级程序。请稍后手动下载更新。  ", "提示");
  });
  mailbox_.On<LoginFailed>([this](const LoginFailed& failed) { loader_failure_ = failed.reason; });
  mailbox_.On<ConnectFailed>([this](const ConnectFailed& failure) { OnFailure(failure); });
  mailbox_.On(Msg::kLoginNextServer, [this] { TryNextServer(); });
  mailbox_.On(Msg::kLoginDone, [this] { Finish(LoginResult::kOnline); });
}

void TClientRight::LogIn() {
  const Credentials typed{Gbk(account_->text()), Gbk(password_->text()),
                          save_password_->isChecked()};
  if (typed.account.empty() && typed.password.empty()) return ShowStatus("提示: 请输入账号和密码");
  if (typed.account.empty()) return ShowStatus("提示: 请输入账号");
  if (typed.password.empty()) return ShowStatus("提示: 请输入密码");

  // A failed save is reported, but the login goes on with it.
  if (!StoreCredentials(typed)) ShowError("保存登录设置失败。  ");
  // The order is taken anew at each click, so probes that have ended since the last attempt count
  // now.
  InfoServerList.Assign(PublicServersFastestFirst());
  if (InfoServerList.size() == 0) return GiveUp();
  TrySelectedServer();
}

void TClientRight::TrySelectedServer() {
  SetIdle(false);
  // Otherwise a reason left by the previous server could be shown for this one.
  loader_failure_.clear();
  thread_ = std::make_unique<LoginThread>(steps_, mailbox_.handle(), reconnect_);
  // kNoSocket is not among the results that AnotherServerMayDo accepts, so a thread that cannot
  // start ends the attempt instead of going through the list.
  if (!thread_->Start()) OnFailure({ConnectResult::kNoSocket, "系统初始化失败"});
}

void TClientRight::OnFailure(const ConnectFailed& failure) {
  thread_.reset();
  dot_timer_.stop();
  // The reason in the failure itself goes first; the loader's stands in when that is empty.
  ShowStatus(FailureText(failure.reason.empty() ? loader_failure_ : failure.reason.ToQString()));
  // Posted rather than called, so this handler returns before the next attempt starts and a long
  // list of servers does not nest the calls.
  if (AnotherServerMayDo(failure.result)) return Post(mailbox_.handle(), Msg::kLoginNextServer);
  SetIdle(true);
  raise();
}

void TClientRight::TryNextServer() { InfoServerList.SelectNext() ? TrySelectedServer() : GiveUp(); }

void TClientRight::GiveUp() {
  SetIdle(true);
  ShowStatus("所有服务器的连接尝试均已失败");
  ShowError("无法连接服务器，请检查网络。如需使用交易系统，请点击“脱机浏览”。  ");
}

// Switches between waiting for the user and logging in. During a login the fields turn read-only
// but stay enabled, so they keep the focus; the controls in idle_only_ are disabled. The status is
// drawn again because the dots have just gone back to none.
void TClientRight::SetIdle(bool idle) {
  idle_ = idle;
  dots_ = 0;
  idle ? dot_timer_.stop() : dot_timer_.start(kDotInterval);
  ShowStatus(status_);
  account_->setFocus();
  account_->selectAll();
  account_->setReadOnly(!idle);
  password_->setReadOnly(!idle);
  for (QWidget* control : idle_only_) control->setEnabled(idle);
}

void TClientRight::ShowStatus(const QString& text) {
  // Kept without the dots, so that AdvanceDots can draw the same text with another number of them.
  status_ = text;
  status_line_->setText(text + QString(dots_, u'.'));
  status_line_->adjustSize();
}

void TClientRight::AdvanceDots() {
  // Runs 0, 1, 2, 3, 1, 2, 3: the line is without dots only until the first tick after SetIdle.
  dots_ = dots_ % kMaxDots + 1;
  ShowStatus(status_);
}

}  // namespace vexa
