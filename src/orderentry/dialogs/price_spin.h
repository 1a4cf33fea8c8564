// A dialog's field for a price, which is stepped by ticks.
#pragma once

#include <functional>

#include "orderentry/inputs/step_input.h"
#include "tradesession/contracts/contract_info.h"

namespace vexa {

class PriceSpin : public StepInput {
  Q_OBJECT

 public:
  // Where the first step of an empty field lands.
  enum class Start { kAtTheBook, kAtLastPrice, kAtOneTick };
  // Nothing is stepped while it gives null.
  using Contract = std::function<const CContractInfo*()>;

  PriceSpin(const char* edit_name, const char* arrows_name, Contract contract, Start start);

  // 0 for none.
  double Price() const;
  void SetPrice(double price);
  // With its text selected, also if it has the keyboard already.
  void FocusForChange();

 private:
  double StepBase(const CContractInfo& contract, SpinDirection way) const;
  void Step(SpinDirection way);

  Contract contract_;
  Start start_;
};

}  // namespace vexa
