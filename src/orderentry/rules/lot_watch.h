// What is held by contract and side, and what has just become of it.
#pragma once

#include <QObject>

#include "orderentry/rules/press_plan.h"
#include "tradesession/session/trade_session.h"
#include "ui/window/time_to_see.h"

namespace vexa {

class LotWatch : private TradeObserver {
 public:
  explicit LotWatch(TradeSession& session);
  LotWatch(const LotWatch&) = delete;
  LotWatch& operator=(const LotWatch&) = delete;
  ~LotWatch() override { session_.RemoveObserver(*this); }

  TradeSession& session() const { return session_; }
  static PositionKey SideOf(const PositionKey& position) {
    return {position.instrument_id, position.direction};
  }

  LotsHeld Of(const PositionKey& position) const;
  // From here on, those of all hedge flags count.
  int OnSide(const PositionKey& position) const;
  // For which a volume may have been typed when there were so many fills: all that have been held
  // there since, with the rest of opening orders that are filling.
  int MostSince(const PositionKey& position, size_t fill_count) const;
  // An order that opens against them may have yet to fill.
  bool AreBeingLocked(const PositionKey& position) const;
  // How often there have been some where there were none.
  int Arrivals(const PositionKey& position) const;

  // The user has had less than that time to see it.
  bool HaveJustGone(const PositionKey& position, std::chrono::milliseconds length) const;
  // The last that have gone were closed by an order of the user's.
  bool AreClosedByHand(const PositionKey& position) const;
  // By one that he has only just sent.
  bool AreClosedAtOnce(const PositionKey& position) const;
  // They were closed by one that he had just sent from that panel, or by a 反手.
  bool AreClosedBy(const QObject& panel, const PositionKey& position) const;
  void OnCloseSent(const QObject& panel, const PositionKey& position);
  // The user knows that they have gone.
  void OnNoticed(const PositionKey& position) { sides_[SideOf(position)].gone = {}; }

 private:
  struct Side {
    int held = 0;
    int arrivals = 0;
    // As TimeInSight counts.
    std::optional<uint32_t> gone = {};
    const QObject* closer = nullptr;
    TimeToSee close_sent = {};
  };

  // Stands still while the user is in another program or trading is locked.
  uint32_t TimeInSight() const { return hidden_since_.value_or(TickCount()) - hidden_time_; }
  void NoteWhetherInSight();
  Side SideAt(const PositionKey& position) const;
  void Follow(const PositionKey& position);

  void OnListReplaced(TradeList list) override;
  void OnPositionChanged(const PositionKey& position, RowChange) override {
    Follow(SideOf(position));
  }
  void OnLockChanged(bool) override { NoteWhetherInSight(); }
  void OnSessionClosed(const QString&) override {
    sides_.clear();
    NoteWhetherInSight();
  }

  TradeSession& session_;
  std::map<PositionKey, Side> sides_;
  bool is_active_ = true;
  std::optional<uint32_t> hidden_since_;
  uint32_t hidden_time_ = 0;
  QObject receiver_;
};

}  // namespace vexa
