// How many lots of each position can be closed, as far as the user can have seen it. An order that
// opens lots which have only just gone was aimed at their close. Also if he has closed them
// himself: he presses again when an answer takes its time.
#pragma once

#include <map>

#include "orderentry/inputs/time_to_see.h"
#include "tradesession/book/trade_book.h"

namespace vexa {

class SeenLots {
 public:
  // After each change of the book.
  void Follow(const TradeBook& book);
  // The screen may not even have followed yet. Answers the number that the user knows.
  int Follow(const PositionKey& position, int closable);
  void Forget() { lots_.clear(); }

 private:
  struct Lots {
    int now = 0;
    int before = 0;
    TimeToSee fell = {};
  };

  std::map<PositionKey, Lots> lots_;
};

}  // namespace vexa
