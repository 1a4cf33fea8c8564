// Keeps the two market-data links alive, and brings them back when one is lost: one server after
// the other, and then the whole list again every few seconds.
#pragma once

#include <cstdint>
#include <memory>

#include <QObject>
#include <QString>

#include "platform/os/sleep_watch.h"

namespace vexa {

struct FrameHooks;
class LoginFlow;
class Mailbox;
class MarketReloader;
class ReLoginThread;
struct SessionEnded;

enum class LinkState { kOffline, kNormal, kCongested };

class LinkSupervisor : public QObject {
  Q_OBJECT

 public:
  LinkSupervisor(FrameHooks& hooks, Mailbox& mailbox, LoginFlow& login, MarketReloader& reloader);
  ~LinkSupervisor() override;

  // A link that has come up shows here at the next second.
  LinkState state() const { return state_; }
  QString StateText() const;
  // From a lost link until it is back, or Disconnect is called.
  bool reconnecting() const { return attempt_ || gave_up_; }
  // Drops both links, and stays offline.
  void Disconnect();
  // 连接主站: offers to disconnect when both links are up, and otherwise logs in again.
  void ConnectOrDisconnect();

 Q_SIGNALS:
  void StateChanged();

 private:
  void OnSecond(uint32_t second);
  void RenewLinks();
  void SendHeartbeats(uint32_t second);
  void CloseSilentLinks();
  void SetState(LinkState state);
  void OnLinkLost();
  void OnSessionEnded(const SessionEnded& notice);
  void TryNextServer();
  void TrySelectedServer();
  void OnReconnected();

  LoginFlow& login_;
  MarketReloader& reloader_;
  LinkState state_ = LinkState::kOffline;
  SleepWatch sleep_;
  std::unique_ptr<ReLoginThread> attempt_;
  // The last pass has reached the end of the list.
  bool gave_up_ = false;
};

}  // namespace vexa
