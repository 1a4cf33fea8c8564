/*
 * Keeps a formula's columns between runs and recalculates them from first_ on. Run sets first_,
 * resizes the columns and calls the formula's function, which reads bars through Load and writes
 * through Column.
 */
#include "formula/calculation.h"

#include <algorithm>

namespace vexa {

FormulaCalculation::FormulaCalculation(const Formula& formula) : formula_(formula) {
  int count = 0;
  for (const FormulaLine& line : formula.lines) count += SeriesCountOf(line.kind);
  columns_.resize(count);
}

void FormulaCalculation::Run(const FormulaInput& input, const ParameterValues& parameters,
                             size_t first_changed) {
  // With 100 bars kept, a change at 98 and 101 bars now, it starts at 98.
  first_ = parameters == parameters_ ? std::min({first_changed, size_, input.BarCount()}) : 0;
  parameters_ = parameters;
  size_ = input.BarCount();
  for (std::vector<double>& column : columns_) column.resize(size_);
  if (size_ == 0) return;
  input_ = &input;
  formula_.calculate(*this);
  input_ = nullptr;
}

// Adding a column leaves earlier spans valid, since the cells of the others stay where they are.
std::span<double> FormulaCalculation::Column(int index) {
  while (index >= std::ssize(columns_)) columns_.emplace_back(size_);
  return columns_[index];
}

std::span<const double> FormulaCalculation::Load(BarField field, int column) {
  input_->Read(field, first_, Column(column).subspan(first_));
  return Column(column);
}

}  // namespace vexa
