/*
 * Creates the registry and its calculators on demand. GetCalculator looks in the map first and
 * makes a calculator only when the type is missing, so later calls get the same object until the
 * map is cleared.
 */
#include "calc/calc_center.h"

#include <utility>

#include "calc/bonds/bonds_calculator.h"
#include "calc/options/options_calculator.h"

namespace vexa {
namespace {

CalcCenter* calc_center = nullptr;

std::unique_ptr<CommonCalculator> MakeCalculator(CalculatorType type) {
  switch (type) {
    case CalculatorType::kCommon:
      return std::make_unique<CommonCalculator>();
    case CalculatorType::kOptions:
      return std::make_unique<OptionsCalculator>();
    case CalculatorType::kArbitrage:
      return std::make_unique<ArbitrageCalculator>();
    case CalculatorType::kBonds:
      return std::make_unique<BondsCalculator>();
  }
  return nullptr;
}

}  // namespace

CalcCenter& CalcCenter::GetInstance() {
  if (!calc_center) calc_center = new CalcCenter;
  return *calc_center;
}

// The pointer is null before the destructor runs. A second call does nothing, and a later
// GetInstance starts an empty registry.
void CalcCenter::ReleaseInstance() { delete std::exchange(calc_center, nullptr); }

CommonCalculator* CalcCenter::GetCalculator(CalculatorType type) {
  const auto known = calculators_.find(type);
  if (known != calculators_.end()) return known->second.get();
  std::unique_ptr<CommonCalculator> calculator = MakeCalculator(type);
  // An unknown type leaves no null entry in the map.
  return calculator ? (calculators_[type] = std::move(calculator)).get() : nullptr;
}

}  // namespace vexa
