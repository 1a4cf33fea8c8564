// What the screen has shown of each position while the user made up his mind. A press that comes
// right after a change was aimed at the lots before it.
#pragma once

#include <map>
#include <vector>

#include "tradesession/session/trade_session.h"
#include "ui/window/time_to_see.h"

namespace vexa {

class SeenLots : private TradeObserver {
 public:
  struct Lots {
    bool operator==(const Lots&) const = default;

    int held = 0;
    int closable = 0;
  };

  explicit SeenLots(TradeSession& session) : session_(session) { session.AddObserver(*this); }
  SeenLots(const SeenLots&) = delete;
  SeenLots& operator=(const SeenLots&) = delete;
  ~SeenLots() override { session_.RemoveObserver(*this); }

  Lots Now(const PositionKey& position) const;
  // As the user has last had the time to see them.
  Lots Before(const PositionKey& position) const;
  // Those that were held then.
  std::vector<PositionKey> PositionsBefore() const;
  // The fewest of each number, for as long as a press may go by it.
  Lots Least(const PositionKey& position) const;
  // The most that a press may be meant to close. What a stop, a condition or another terminal
  // closes comes as a surprise, and counts for longer.
  int MostToClose(const PositionKey& position) const;
  // Of a close of so many lots, those that can still be closed, if others have closed the rest.
  int LeftOf(int volume, const PositionKey& position) const;
  // Whether somebody else than the user has last closed lots of it.
  bool WasClosedByOthers(const PositionKey& position) const;

 private:
  struct Change {
    Lots before;
    // By others than the user.
    int taken = 0;
    TimeToSee since = {};
  };
  struct Known {
    Lots now;
    std::vector<Change> changes;
    // By others than the user, since it was opened.
    int taken = 0;
    bool closed_by_others = false;
  };

  static constexpr std::chrono::seconds kSurprise{1};

  std::vector<Lots> Seen(const PositionKey& position) const;
  void Follow(const PositionKey& position);
  bool IsOfUser(int order_number) const;

  void OnStageChanged(TradeStage stage, const QString&) override;
  void OnListReplaced(TradeList list) override;
  void OnFillAdded(const Trade_Lite& fill) override;
  void OnPositionChanged(const PositionKey& position, RowChange) override { Follow(position); }
  void OnSessionClosed(const QString&) override { known_.clear(); }

  TradeSession& session_;
  std::map<PositionKey, Known> known_;
};

}  // namespace vexa
