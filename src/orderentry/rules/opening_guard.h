// Tells whether the user knows that a press would open lots. Otherwise the button says so first: he
// may mean to close those that are held, or that have only just gone.
#pragma once

#include "orderentry/rules/lot_watch.h"

namespace vexa {

class OpeningGuard {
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

  explicit OpeningGuard(LotWatch& lots) : lots_(lots) {}

  // Whether a press of that button opens no lots against the position yet.
  bool SaysFirst(const QObject& button, const PositionKey& against, const Opening& opening) const;
  // What the button has closed lots of, if it has not been left alone for a second since.
  std::optional<PositionKey> StillCloses(const QObject& button) const;
  void OnPressed(const QObject& button, const PositionKey& against, Deed deed);
  // That the next press opens.
  void OnTold(const QObject& button, const PositionKey& against);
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
    // Of lots, until then.
    int arrivals = 0;
    TimeToSee since = {};
  };

  // The last press was, and another one like it is, too.
  bool IsStillForClosing() const;

  LotWatch& lots_;
  // By contract and side.
  std::map<PositionKey, Told> told_;
  Press last_;
};

}  // namespace vexa
