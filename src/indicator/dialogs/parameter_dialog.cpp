// 指标参数: a formula's parameters in one period.
#include "indicator/dialogs/formula_dialogs.h"
#include "indicator/dialogs/parameter_fields.h"
#include "platform/os/format.h"
#include "platform/os/prompt.h"

namespace vexa {
namespace {

// Edits the parameters of one period. The fields start with the values in force there, which are
// the period's own or else the defaults.
class FormulaParameterDialog : public Dialog {
 public:
  FormulaParameterDialog(QWidget* owner, const Formula& formula, ChartCycle period)
      : Dialog(owner, "FormulaParamDlg", u"指标参数"),
        formula_(formula),
        period_(period),
        fields_(new ParameterFields(formula, SettingsOf(formula).ParametersIn(period))) {
    // Only fills the fields; nothing is saved before Commit. Confirming the defaults then removes
    // the period's own entry, so that it follows later changes to them.
    TXPButton* restore = MakeButton("RestoreButton", u"恢复默认", this,
                                    [this] { fields_->SetValues(SettingsOf(formula_).defaults); });
    SetLayout(Column({
        Group(FormulaTitleOf(formula), fields_),
        MakeLabel(u"参数对当前周期的所有K线图有效。", Color::kGray),
        OkCancelRow("OkButton", "CancelButton", restore),
    }));
  }

 private:
  bool Commit() override {
    // The copy carries the defaults, the other periods and the colours through the save unchanged.
    FormulaSettings settings = SettingsOf(formula_);
    settings.SetParameters(period_, fields_->Values());
    return SaveFormulaSettingsOrTell(formula_, settings);
  }

  const Formula& formula_;
  ChartCycle period_;
  ParameterFields* fields_;
};

}  // namespace

bool ZqCalc_PopupParamDlg(QWidget* owner, int number, ChartCycle period) {
  const Formula* formula = FormulaByNumber(number);
  if (!formula) return false;
  // There would be no field to show, so a message takes the dialog's place and no change is
  // reported.
  if (formula->parameters.empty()) {
    ShowInformation(Format("指标 %s 没有参数。  ", formula->display_name));
    return false;
  }
  return RunFormulaDialog(new FormulaParameterDialog(owner, *formula, period), *formula);
}

}  // namespace vexa
