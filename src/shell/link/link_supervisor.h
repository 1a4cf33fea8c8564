// Keeps the two market-data links alive, and brings them back when one is lost: one server after
// the other, and then the whole list again every few seconds.
#pragma once

#include <cstdint>
#include <memory>

#include <QObject>
#include <QString>

namespace vexa {

class ReLoginThread;
struct SessionEnded;
class TMFrame;

enum class LinkState { kOffline, kNormal, kCongested };

class LinkSupervisor : public QObject {
  Q_OBJECT

 public:
  explicit LinkSupervisor(TMFrame& frame);
  ~LinkSupervisor() override;

  // A link that has come up shows here at the next second.
  LinkState state() const { return state_; }
  QString StateText() const;
  // From a lost link until it is back, or Disconnect is called.
  bool reconnecting() const { return attempt_ || gave_up_; }
  // Drops both links, and stays offline.
  void Disconnect();

 Q_SIGNALS:
  void StateChanged();

 private:
  void OnSecond(uint32_t second);
  void SendHeartbeats(uint32_t second);
  void SetState(LinkState state);
  void OnLinkLost();
  void OnSessionEnded(const SessionEnded& notice);
  void TryNextServer();
  void TrySelectedServer();
  void OnReconnected();

  TMFrame& frame_;
  LinkState state_ = LinkState::kOffline;
  std::unique_ptr<ReLoginThread> attempt_;
  // The last pass has reached the end of the list.
  bool gave_up_ = false;
};

}  // namespace vexa
