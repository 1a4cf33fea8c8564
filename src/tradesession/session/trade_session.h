// The terminal's dealings with a broker: the login, the link, the lock, and the account for as long
// as one is logged in. It opens no window; those that show it are its observers. UI thread only.
//
//   const Handle id = session.id();
//   if (!Confirm("对所有持仓执行平仓操作，是否确认？  ")) return;
//   if (TradeAccount* account = session.Resume(id)) account->tasks().StartByHand(...);
#pragma once

#include <memory>

#include "platform/os/files/folder_lock.h"
#include "tradesession/session/trade_account.h"

namespace vexa {

class TradeSession {
 public:
  explicit TradeSession(TradeGateway& gateway);
  TradeSession(const TradeSession&) = delete;
  TradeSession& operator=(const TradeSession&) = delete;
  // Logs out, and tells nobody.
  ~TradeSession();

  void AddObserver(TradeObserver& observer) { events_.Add(observer); }
  void RemoveObserver(TradeObserver& observer) { events_.Remove(observer); }

  TradeStage stage() const { return state_.stage; }
  // From the end of the review on, whether locked or not. Only then are stops and conditions armed.
  bool IsTradeLoggedIn() const { return state_.armed(); }
  bool link_up() const { return state_.link_up; }
  bool quotes_up() const { return quotes_.up(); }
  // Stops or conditions are armed, and quotes fire them.
  bool WatchesPrices() const;
  bool locked() const { return state_.locked; }

  // Null until the broker has accepted the login.
  TradeAccount* account() const { return account_.get(); }
  // Null also before the review has ended, and while locked.
  TradeAccount* AccountForOrders() const;
  // Names this login, and no later one; kNone without an account.
  Handle id() const;
  // AccountForOrders(), if it is still that login's.
  TradeAccount* Resume(Handle id) const { return id == this->id() ? AccountForOrders() : nullptr; }
  // The defaults without an account.
  const TradeSettings& settings() const;

  // For the server list, the password change and the queries whose replies are only passed on; use
  // QueryTag::kQueryPage for the funds. Orders and cancels go through the account.
  TradeGateway& gateway() const { return gateway_; }
  const TradeLog& log() const { return log_; }

  // Ends an earlier session. Answers why the login could not start, for the status line; that is
  // empty when a notice says it. Otherwise the stages follow.
  [[nodiscard]] std::optional<QString> LogIn(const TradeLoginRequest& login);
  // The user has read what the stage shows, or has reviewed the stops and conditions.
  void ConfirmStage();
  void Close(const QString& failure = {});
  // The program ends, so the user will read nothing more.
  void CloseAtExit();

  // Only once logged in. It takes the trading password that the broker knows.
  void Lock();
  [[nodiscard]] bool Unlock(GbkView password);

  // The rest is for the main frame.

  // Replies come here by themselves.
  void HandleTradeReply(const TradeReply& reply);
  void MonitorStopsAndConditions(STKPTR stock);
  void RunTradeTimerTasks();
  void RebuildContractInfoList(uint8_t market_index);
  void SetQuoteLink(bool up);
  // As on a new day, or with a new link. Others are on their way.
  void OnQuotesCleared();

 private:
  // False when another terminal has the account.
  bool LockFolder(GbkView account);
  void End(const QString& failure, bool is_exit);
  void OnLoginReply(const TradeReply& reply);
  void OnLinkState(TradeLinkState state);
  void SetLocked(bool locked);
  void ForgetWatch();
  void Release();

  TradeGateway& gateway_;
  TradeEvents events_;
  TradeState state_;
  TradeLog log_;
  QuoteLink quotes_;
  // Also once the broker has ended the session, until the next login.
  std::vector<WatchedContract> watched_;
  // Whose they are.
  Gbk watched_folder_;
  WatchGap watch_gap_{events_};
  std::optional<FolderLock> folder_lock_;
  // Shared only with a step that is running, which may end in the close.
  std::shared_ptr<TradeAccount> account_;
  Mailbox mailbox_;
};

}  // namespace vexa
