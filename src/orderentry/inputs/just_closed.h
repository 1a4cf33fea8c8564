// Tells whether the user knows that a press would open lots. Otherwise the button says so first: he
// may mean to close those that are held, or that have only just gone.
#pragma once

#include "orderentry/rules/press_plan.h"
#include "tradesession/session/trade_session.h"
#include "ui/window/time_to_see.h"

namespace vexa {

class JustClosed : private TradeObserver {
 public:
  // What a press has come to.
  enum class Deed { kClosed, kTurned, kFoundFrozen, kOpened };
  // What else tells whether the user knows that a press would open.
  struct Opening {
    PressKind kind = PressKind::kOpen;
    // He has opened against these lots before, or chosen 开仓 while they were held.
    bool knows_lots = false;
    // The button has closed them, and has come to open by itself.
    bool has_turned = false;
  };

  explicit JustClosed(TradeSession& session) : session_(session) { session.AddObserver(*this); }
  JustClosed(const JustClosed&) = delete;
  JustClosed& operator=(const JustClosed&) = delete;
  ~JustClosed() override { session_.RemoveObserver(*this); }

  LotsHeld Lots(const PositionKey& position) const;
  // With those of other hedge flags.
  int LotsOnSide(const PositionKey& position) const;
  // For which a volume may have been typed when there were so many fills: all that have been held
  // there since, with the rest of opening orders that are filling.
  int MostLots(const PositionKey& position, size_t fill_count) const;

  // Whether a press of that button opens no lots against the position yet.
  bool SaysFirst(const QObject& button, const PositionKey& against, const Opening& opening) const;
  // What the button has closed lots of, if it has not been left alone for a second since.
  std::optional<PositionKey> StillCloses(const QObject& button) const;
  // Whether others than the order buttons have just closed lots on that side.
  bool IsTaken(const PositionKey& position) const;
  void OnPressed(const QObject& button, const PositionKey& against, Deed deed);
  // That the next press opens.
  void OnTold(const QObject& button, const PositionKey& against);
  // By hand, but not by a button of that side.
  void OnSwept(const PositionKey& position) { taken_[SideOf(position)].Begin(); }
  // The user has turned to another contract, points at a position that he may want to close, or has
  // sent an order. What he was told before counts no more.
  void OnNewAim() { told_.clear(); }
  // He has chosen anew what the buttons do.
  void OnNewChoice();

 private:
  struct Press {
    const QObject* button = nullptr;
    PositionKey against;
    Deed deed = Deed::kOpened;
    TimeToSee since = {};
  };
  struct Told {
    const QObject* button = nullptr;
    // There were none, and lots have come since.
    bool has_lapsed = false;
    TimeToSee since = {};
  };

  static PositionKey SideOf(const PositionKey& position) {
    return {position.instrument_id, position.direction};
  }
  // The last press was, and another one like it is, too.
  bool IsStillForClosing() const;
  // By an order that has yet to fill.
  bool IsBeingOpened(const PositionKey& against) const;
  // The last fill that has opened lots there, or closed some.
  bool IsByHand(const PositionKey& side, bool closes) const;
  void Follow(const PositionKey& side);

  void OnListReplaced(TradeList list) override;
  void OnPositionChanged(const PositionKey& position, RowChange) override {
    Follow(SideOf(position));
  }
  void OnSessionClosed(const QString&) override;

  TradeSession& session_;
  // These are by contract and side.
  LotCounts held_;
  // Since lots were last closed, since others closed some, and since they opened the first.
  std::map<PositionKey, TimeToSee> gone_;
  std::map<PositionKey, TimeToSee> taken_;
  std::map<PositionKey, TimeToSee> brought_;
  std::map<PositionKey, Told> told_;
  Press last_;
};

}  // namespace vexa
