/*
 * Builds the parameter fields, titles and saving that the formula dialogs share, and runs those
 * dialogs. Fields stand in the order of the formula's parameters, so a position in `fields_` is
 * also one in ParameterValues. Whether a dialog changed something is found by comparing the stored
 * settings before and after it.
 */
#include "indicator/dialogs/parameter_fields.h"

#include "platform/gui/modal.h"
#include "platform/os/format.h"
#include "platform/os/prompt.h"

namespace vexa {

ParameterFields::ParameterFields(const Formula& formula, const ParameterValues& values) {
  QGridLayout* grid = Grid({});
  for (const FormulaParameter& parameter : formula.parameters) {
    const int row = static_cast<int>(fields_.size());
    fields_.push_back(MakeSpinEdit(qPrintable(parameter.name),
                                   qPrintable(parameter.name + "UpDown"), kMinParameterValue,
                                   kMaxParameterValue));
    grid->addWidget(MakeLabel(Format("%s %s:", parameter.meaning, parameter.name)), row, 0);
    grid->addWidget(fields_.back(), row, 1);
  }
  grid->setColumnStretch(0, 1);
  SetContent(this, Column({grid, Stretch()}), 0);
  SetValues(values);
}

// Places beyond the last field stay zero, as they do in FormulaSettings::InitialFor.
ParameterValues ParameterFields::Values() const {
  ParameterValues values{};
  std::ranges::transform(fields_, values.begin(), &SpinEdit::Value);
  return values;
}

void ParameterFields::SetValues(const ParameterValues& values) {
  for (size_t i = 0; i < fields_.size(); ++i) fields_[i]->SetValue(values[i]);
}

QString FormulaTitleOf(const Formula& formula) {
  return Format("%s %s", formula.name, formula.display_name);
}

bool SaveFormulaSettingsOrTell(const Formula& formula, const FormulaSettings& settings) {
  if (SaveFormulaSettings(formula, settings)) return true;
  ShowError(Format("无法保存指标 %s 的设置。  ", formula.name));
  return false;
}

bool RunFormulaDialog(QDialog* dialog, const Formula& formula) {
  // This has to be a copy: a save overwrites the cached settings in place, and a reference would
  // then be compared with itself. Confirming without a change gives false.
  const FormulaSettings before = SettingsOf(formula);
  RunModal(dialog);
  return SettingsOf(formula) != before;
}

}  // namespace vexa
