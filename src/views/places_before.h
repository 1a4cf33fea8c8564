// Where a list's instruments lay before the program moved them. The hand is faster than the eye: a
// press that comes right after a move was aimed at what the screen showed before.
#pragma once

#include <vector>

#include <QPoint>

#include "marketdata/market/stk_ptr.h"
#include "platform/gui/paint/rect.h"

namespace vexa {

class PlacesBefore {
 public:
  struct Place {
    Rect rect;
    STKPTR stock;
  };

  // Ahead of each move.
  void Keep(std::vector<Place> places);
  // The user has moved them himself, and sees where they are.
  void Forget() { moves_.clear(); }

  // The instrument that a press at that point is meant for, where `now` lies there by now. None if
  // there was none.
  STKPTR Aimed(QPoint point, STKPTR now) const;

 private:
  struct Move {
    bool IsSeen() const;

    uint32_t tick;
    std::vector<Place> places_before;
  };

  std::vector<Move> moves_;
};

}  // namespace vexa
