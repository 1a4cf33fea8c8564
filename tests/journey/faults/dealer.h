// Gives the monkey something to trade with, which it would seldom get by itself: a login, orders,
// positions, stops, and the windows that show them.
#pragma once

#include "journey/faults/monkey.h"
#include "support/shell/trader.h"

namespace vexa {

class Dealer {
 public:
  Dealer(Terminal& terminal, Dice& dice);

  // Like Monkey::Move, it returns only when the boxes that it has opened are closed.
  void Help(Monkey& monkey);
  // Also under a dialog. Stops fire, and orders fill.
  void MoveMarket();
  // One step nearer to an unlocked session. False when there is one.
  bool GoOnLoggingIn();

 private:
  double PriceNear(const Gbk& code);
  void SendOrder();
  void SetStop();
  void SetCondition();
  void EditSettings();
  const CContractInfo* SomeContract();
  void ShowPanel();
  void ShowView();
  void VisitWindow(Monkey& monkey);

  Terminal& terminal_;
  Dice& dice_;
};

}  // namespace vexa
