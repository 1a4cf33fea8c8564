/*
 * Carries a trade login from the user's request to the release of all it holds, and hands broker
 * replies, quotes and timer ticks to the account in between. LogIn() locks the folder, opens the
 * log and sends the request; the broker's answer comes through the mailbox to OnLoginReply(),
 * which builds the account and starts its login steps. Close() and CloseAtExit() meet in End(),
 * which tells the observers around Release(). Replies and confirmations can themselves end the
 * session, so those steps hold their own shared pointer to the account.
 */
#include "tradesession/session/trade_session.h"

#include <set>

#include "core/settings/configure_mgr.h"
#include "platform/os/files/folder.h"
#include "tradegw/account_folder.h"
#include "tradesession/log/trade_time.h"

namespace vexa {
namespace {

constexpr char kAccountInUseText[] = "登录失败。该客户号已在本机的另一个客户端中登录。";

constexpr std::pair<TradeResult, const char*> kLoginFailureTexts[] = {
    {TradeResult::kInitFailed, "登录失败，交易初始化失败。"},
    {TradeResult::kLoginFailed, "登录失败。"},
    {TradeResult::kInternalError, "登录失败，内部错误。"},
    {TradeResult::kOutOfMemory, "登录失败。内存不足，交易无法初始化。"},
};

// A result that the table lacks gets the text for an unknown error.
QString LoginFailureText(TradeResult result) {
  for (const auto& [known, text] : kLoginFailureTexts) {
    if (known == result) return text;
  }
  return "登录失败，未知错误。";
}

}  // namespace

TradeSession::TradeSession(TradeGateway& gateway) : gateway_(gateway) {
  // The mailbox is the last member, so it is made after everything this handler uses and destroyed
  // before it.
  mailbox_.On<TradeReply>([this](const TradeReply& reply) { HandleTradeReply(reply); });
}

TradeSession::~TradeSession() { Release(); }

TradeAccount* TradeSession::AccountForOrders() const {
  return state_.TakesOrdersByHand() ? account() : nullptr;
}

Handle TradeSession::id() const {
  return account_ ? account_->context_.life.handle() : Handle::kNone;
}

const TradeSettings& TradeSession::settings() const {
  // Being static, the defaults outlive the call. A reference to an account's settings lasts only
  // as long as that account.
  static const TradeSettings defaults;
  return account_ ? account_->settings() : defaults;
}

std::optional<QString> TradeSession::LogIn(const TradeLoginRequest& login) {
  // The earlier session ends before the new input is looked at, so even an empty password logs the
  // user out.
  if (state_.stage != TradeStage::kLoggedOut) Close();
  if (login.account.empty() || login.password.empty()) {
    return "登录失败。请填写用户号及交易密码。";
  }
  std::optional<QString> failure;
  // Each step runs only if those before it succeeded: first the lock, then the log in the locked
  // folder, and the request to the broker last.
  if (!LockFolder(login.account)) {
    failure = kAccountInUseText;
  } else if (const auto why = log_.OpenTradeLog(login.account, TradeTimeNow().ToFields().ToYmd())) {
    events_.Notify(*why, "错误", PromptIcon::kError, TradeNotice::Focus::kTradeWindow);
    // Empty but present: the login has failed, and the notice has already said why.
    failure = QString();
  } else if (const TradeResult result = gateway_.TradeLogin(mailbox_.handle(), login);
             result != TradeResult::kOk) {
    failure = LoginFailureText(result);
  }
  if (failure) {
    Release();
    return failure;
  }
  // HandleTradeReply() drops every reply while the stage is kLoggedOut, so replies are let through
  // from here on.
  state_.stage = TradeStage::kConnecting;
  events_.Tell(&TradeObserver::OnStageChanged, state_.stage, QString("正在连接服务器..."));
  return std::nullopt;
}

// Two terminals on one folder would each fire the stops and conditions that are stored in it.
bool TradeSession::LockFolder(GbkView account) {
  const Path folder = AccountFolder(account);
  // The lock from LogIn() is kept when the broker's folder turns out to be the same one.
  if (folder_lock_ && folder_lock_->folder() == folder) return true;
  // Without it the log cannot be opened either.
  std::ignore = CreateFolders(folder) && KeepFolderPrivate(folder);
  // A lock that was already taken stays in folder_lock_ and would pass the check above next time.
  // A caller that gets false must therefore go through Release(), as both do.
  return !folder_lock_.emplace(folder).taken();
}

void TradeSession::OnLoginReply(const TradeReply& reply) {
  const auto* login = reply.As<TradeLoginState>();
  // This comes before the check for an account, so a failed login reply also ends a running
  // session, while a repeated success is ignored.
  if (reply.failed) return Close(reply.text.ToQString());
  if (account_) return;
  const auto [name, user_id, password, folder] = gateway_.TradeGetSessionInfo();
  if (!login || user_id.empty()) return Close("查询投资者信息失败。");
  if (!LockFolder(folder)) return Close(kAccountInUseText);
  // Nobody watches the other account's now.
  if (std::exchange(watched_folder_, folder) != folder) ForgetWatch();

  const int32_t day = gateway_.TradeGetTradingDay();
  DeleteOldTradeLogs(folder, day);
  // LogIn() opened the log for the typed account and the current date. It now moves to the
  // broker's folder and trading day.
  if (const auto why = log_.OpenTradeLog(folder, day)) {
    events_.Notify(*why, "错误", PromptIcon::kError, TradeNotice::Focus::kTradeWindow);
    // The notice has shown the whole text, so the status line gets its first line only.
    return Close(why->section(u'\n', 0, 0));
  }
  log_.LogQuoteLink(quotes_.up());
  log_.LogFreeDiskSpace();
  log_.LogProgramVersion();

  ConfigureMgr::GetInstance().SetAccount(folder);
  // The local pointer keeps the account alive to the end of this function, even if an observer or
  // Begin() closes the session and resets account_.
  const auto account = account_ = std::make_shared<TradeAccount>(
      gateway_, log_, events_, state_, quotes_, [this](const QString& failure) { Close(failure); });
  events_.Tell(&TradeObserver::OnAccountOpened);
  account->login_.Begin(login->statement_to_confirm, reply.text.ToQString());
}

void TradeSession::ConfirmStage() {
  const auto account = account_;
  if (!account || state_.armed()) return;
  account->login_.Confirm();
  // Some prices may have been reached before the login.
  if (account == account_) account->monitor_.CatchUp();
}

void TradeSession::Close(const QString& failure) { End(failure, false); }

void TradeSession::CloseAtExit() { End({}, true); }

void TradeSession::End(const QString& failure, bool is_exit) {
  // After a failure the watched contracts are kept, so that the timer goes on checking them
  // without a session. A close without a failure text drops them.
  if (failure.isEmpty()) ForgetWatch();
  if (account_) {
    account_->stops_.InterruptEdit();
    account_->orders_.TellOfUnfinishedOrders();
    if (!failure.isEmpty()) account_->tasks_.TellOfClosedLots();
    account_->tasks_.EndUnfinishedTasks(is_exit);
  }
  // Observers can still reach the account here; by OnSessionClosed it is gone.
  events_.Tell(&TradeObserver::OnSessionClosing);
  Release();
  events_.Tell(&TradeObserver::OnSessionClosed, failure);
  events_.Tell(&TradeObserver::OnMarksChanged);
}

void TradeSession::ForgetWatch() {
  watched_.clear();
  watch_gap_.Forget();
}

// The order matters. Unsaved stops and conditions are written while the account exists, and `life`
// is closed before the reset because a running step may still hold the account and ask IsAlive().
// The folder lock goes last, so no other terminal gets in before the writing is done.
void TradeSession::Release() {
  gateway_.TradeLogout();
  if (account_) {
    account_->stops_.SaveUnsaved();
    account_->conditions_.SaveUnsaved();
    account_->context_.life.Close();
    account_.reset();
    ConfigureMgr::GetInstance().ClearAccount();
  }
  state_ = {};
  log_.CloseTradeLog();
  folder_lock_.reset();
}

void TradeSession::Lock() {
  if (!AccountForOrders()) return;
  account_->stops_.InterruptEdit();
  account_->orders_.OnLocked();
  SetLocked(true);
}

bool TradeSession::Unlock(GbkView password) {
  const Gbk expected = gateway_.TradeGetSessionInfo().password;
  // An empty password from the gateway matches nothing. The answer is whether the session is
  // unlocked now, so it is true for any password if it was not locked.
  if (locked() && !expected.empty() && password == expected.view()) SetLocked(false);
  return !locked();
}

void TradeSession::SetLocked(bool locked) {
  state_.locked = locked;
  events_.Tell(&TradeObserver::OnLockChanged, locked);
}

void TradeSession::HandleTradeReply(const TradeReply& reply) {
  // Replies that arrive after Release() belong to a session that has ended.
  if (state_.stage == TradeStage::kLoggedOut) return;
  if (reply.code == ReplyCode::kLogin) return OnLoginReply(reply);
  if (reply.code == ReplyCode::kLinkState) {
    const auto* link = reply.As<TradeLinkState>();
    return OnLinkState(link ? *link : TradeLinkState::kDown);
  }
  if (const auto account = account_) account->HandleReply(reply);
}

void TradeSession::OnLinkState(TradeLinkState state) {
  const bool up = state != TradeLinkState::kDown;
  // Only a change goes on from here. A link reply without a record was taken as down, and
  // kReplaced counts as up.
  if (std::exchange(state_.link_up, up) == up) return;
  events_.Tell(&TradeObserver::OnLinkChanged, up);
  if (state == TradeLinkState::kReplaced && account_) account_->orders_.OnLinkReplaced();
  if (up && state_.stage > TradeStage::kLoadingBook) account_->OnLinkUp();
}

void TradeSession::MonitorStopsAndConditions(STKPTR stock) {
  if (!account_) return;
  account_->monitor_.MonitorStopsAndConditions(stock);
  events_.Tell(&TradeObserver::OnTradeQuote, stock);
}

void TradeSession::RunTradeTimerTasks() {
  if (account_) account_->RunTradeTimerTasks();
  // The list is renewed only while logged in, and otherwise the last one stays. The check below
  // runs on every tick, with or without an account.
  if (IsTradeLoggedIn()) watched_ = account_->WatchedContracts();
  watch_gap_.Check(watched_, IsTradeLoggedIn() && state_.link_up && quotes_.up(),
                   account_ ? account_->tasks_.TakeFired() : QStringList());
}

void TradeSession::RebuildContractInfoList(uint8_t market_index) {
  if (account_) account_->RebuildContractInfoList(market_index);
}

void TradeSession::SetQuoteLink(bool up) {
  const bool was_up = quotes_.up();
  quotes_.Set(up);
  if (up == was_up) return;
  log_.LogQuoteLink(up);
  events_.Tell(&TradeObserver::OnQuoteLinkChanged, up);
}

void TradeSession::OnQuotesCleared() {
  quotes_.Renew();
  if (!account_) return;
  // A contract held both long and short is told of once. The book has been read to the end before
  // any observer runs.
  std::set<STKPTR> held;
  for (const InvestorPosition_Lite& position : account_->book().positions()) {
    held.insert(position.stock);
  }
  for (const STKPTR stock : held) events_.Tell(&TradeObserver::OnTradeQuote, stock);
}

bool TradeSession::WatchesPrices() const {
  // The login check comes first because account_ may be null without it.
  return IsTradeLoggedIn() && (account_->stops().HasAny() || account_->conditions().HasArmed());
}

}  // namespace vexa
