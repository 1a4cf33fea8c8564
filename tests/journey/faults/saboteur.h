// Makes the simulator misbehave at random, and its markets move and change.
#pragma once

#include "journey/faults/dice.h"
#include "support/sim/test_simulator.h"

namespace vexa {

class Saboteur {
 public:
  Saboteur(TestSimulator& simulator, Dice& dice) : simulator_(simulator), dice_(dice) {}

  void Strike();
  void StrikeBroker();
  // The servers behave again.
  void Relent();

 private:
  void Corrupt(Port port);
  void ChangeListing();

  TestSimulator& simulator_;
  Dice& dice_;
  bool stopped_ = false;
  int listed_ = 0;
};

}  // namespace vexa
