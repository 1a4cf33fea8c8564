// Tells whether the user knows that a press would open lots. Otherwise the button says so first: he
// may mean to close those that are held, or that have only just gone.
#pragma once

#include "orderentry/rules/lot_watch.h"

namespace vexa {

class OpeningGuard {
 public:
  // What a press has come to. One whose lots were frozen was for closing, too, and one that was
  // told has heard that the next one opens.
  enum class Deed { kClosed, kTurned, kOpened, kTold };
  // What else tells whether the user knows that a press would open.
  struct Opening {
    PressKind kind = PressKind::kOpen;
    // He has opened against these lots before, or chosen 开仓 while they were held.
    bool knows_lots = false;
    // The button has closed them, and has come to open by itself.
    bool has_turned = false;
    // A question will say what the press opens.
    bool is_asked = false;
  };

  OpeningGuard(LotWatch& lots, const QObject& panel) : lots_(lots), panel_(panel) {}

  // Whether a press of that button opens no lots against the position yet.
  bool SaysFirst(const QObject& button, const PositionKey& against, const Opening& opening) const;
  // What the button has closed lots of, if it has not been left alone for a second since.
  std::optional<PositionKey> StillCloses(const QObject& button) const;
  void OnPressed(const QObject& button, const PositionKey& against, Deed deed);
  // The user has turned to another contract, or points at a position that he may want to close.
  // What he was told before counts no more.
  void OnNewAim() {
    std::erase_if(presses_, [](const auto& press) { return press.second.deed == Deed::kTold; });
  }
  // He has chosen anew what the buttons do.
  void OnNewChoice() { presses_.clear(); }

 private:
  struct Press {
    const QObject* button = nullptr;
    PositionKey against;
    Deed deed = Deed::kOpened;
    // Of lots on that side, until then.
    int arrivals = 0;
    TimeToSee since = {};
  };

  LotWatch& lots_;
  const QObject& panel_;
  // The last one by contract and side. One that was more than told ends all the others.
  std::map<PositionKey, Press> presses_;
};

}  // namespace vexa
