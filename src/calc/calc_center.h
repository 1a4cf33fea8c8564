// The registry of calculators, each made on first request.
//
//   const auto leverage = CalcCenter::Get<OptionsCalculator>().CalcLeverage(option);
//
// There is no lock: the login thread has it to itself, and after that the UI thread.
#pragma once

#include <map>
#include <memory>

#include "calc/common_calculator.h"

namespace vexa {

class CalcCenter {
 public:
  static CalcCenter& GetInstance();
  // Deletes the registry with its calculators.
  static void ReleaseInstance();

  template <typename Calculator>
  static Calculator& Get() {
    return static_cast<Calculator&>(*GetInstance().GetCalculator(Calculator::kType));
  }

  // Null for a number that is no type.
  CommonCalculator* GetCalculator(CalculatorType type);
  void DestroyAll() { calculators_.clear(); }

 private:
  CalcCenter() = default;

  std::map<CalculatorType, std::unique_ptr<CommonCalculator>> calculators_;
};

}  // namespace vexa
