// What the dialogs of the formula library have in common.
#pragma once

#include <vector>

#include "formula/formula_settings.h"
#include "ui/layout/dialog.h"

namespace vexa {

// A whole-number field for each parameter of a formula.
class ParameterFields : public QWidget {
 public:
  ParameterFields(const Formula& formula, const ParameterValues& values);

  ParameterValues Values() const;
  void SetValues(const ParameterValues& values);

 private:
  std::vector<SpinEdit*> fields_;
};

// "MACD 平滑异同平均".
QString FormulaTitleOf(const Formula& formula);

// A failure opens a message box.
[[nodiscard]] bool SaveFormulaSettingsOrTell(const Formula& formula,
                                             const FormulaSettings& settings);

// Runs a dialog, made with new, that may save the formula's settings. True when they have changed.
bool RunFormulaDialog(QDialog* dialog, const Formula& formula);

}  // namespace vexa
