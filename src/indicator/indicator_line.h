// One output line of an indicator. Its points count the bars that it was calculated on.
#pragma once

#include <optional>
#include <span>

#include "core/settings/theme_roles.h"
#include "formula/calculation.h"

namespace vexa {

class CVxIndexLine {
 public:
  CVxIndexLine(const Formula& formula, int index, FormulaCalculation& results);

  const QString& GetName() const { return definition().name; }
  const QString& GetText() const { return definition().text; }
  DrawKind GetDrawKind() const { return definition().kind; }
  // 0 to 10, or kDefaultDecimals.
  int GetDecimals() const;

  // A cell that is empty, or that there is not, reads as 0.
  double GetValue(int series, int point) const;
  bool HasValue(int series, int point) const;
  // Stays until the point is calculated again. What is not finite empties the cell.
  void SetValue(int series, int point, double value);
  // With its empty cells; it lasts until the next calculation.
  std::span<const double> Series(int series) const;

  // What the chart has set, else the user's own colour, else nothing.
  std::optional<Color> GetColor() const;
  // An entry of the theme, so that the line follows a change of it.
  void SetColor(std::optional<ThemeColor> entry) { entry_ = entry; }
  std::optional<Color> UserColor() const;

  // A hidden line is neither scaled nor drawn.
  bool IsHidden() const { return hidden_; }
  void SetHidden(bool hidden) { hidden_ = hidden; }

 private:
  const FormulaLine& definition() const { return formula_->lines[index_]; }
  double* Cell(int series, int point) const;

  const Formula* formula_;
  int index_;
  FormulaCalculation* results_;
  int first_column_ = 0;
  std::optional<ThemeColor> entry_;
  bool hidden_ = false;
};

}  // namespace vexa
