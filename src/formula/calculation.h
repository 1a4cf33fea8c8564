// One formula's results over one series of bars, kept so that a change costs only what it touches.
#pragma once

#include <span>
#include <vector>

#include "formula/formula.h"

namespace vexa {

enum class BarField { kOpen, kHigh, kLow, kClose, kVolume, kAmount };

// The bars, oldest first, as columns of finite numbers.
class FormulaInput {
 public:
  virtual ~FormulaInput() = default;

  virtual size_t BarCount() const = 0;
  // Fills `values` from bar `first` on.
  virtual void Read(BarField field, size_t first, std::span<double> values) const = 0;
  // The smallest difference of two prices.
  virtual double PriceUnit() const = 0;
};

class FormulaCalculation {
 public:
  explicit FormulaCalculation(const Formula& formula);

  // Keeps what lies before bar `first_changed`, unless the parameters have changed.
  void Run(const FormulaInput& input, const ParameterValues& parameters, size_t first_changed);

  size_t size() const { return size_; }
  // The series of the lines in their order. What lies behind them is there once it is asked for,
  // and is the calculation's own. Each has a cell per bar.
  std::span<double> Column(int index);

  // The rest is for the formula's function, which fills every column from first() on.
  size_t first() const { return first_; }
  int Parameter(int index) const { return parameters_[index]; }
  const FormulaInput& input() const { return *input_; }
  // Brings a field of the bars into a column.
  std::span<const double> Load(BarField field, int column);
  void StartOver() { first_ = 0; }

 private:
  const Formula& formula_;
  std::vector<std::vector<double>> columns_;
  ParameterValues parameters_{};
  size_t size_ = 0;
  size_t first_ = 0;
  const FormulaInput* input_ = nullptr;
};

}  // namespace vexa
