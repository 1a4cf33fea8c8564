// 修改公式: shows a formula's definition, and edits what holds in all periods.
#include "core/settings/theme.h"
#include "indicator/dialogs/formula_dialogs.h"
#include "indicator/dialogs/parameter_fields.h"
#include "ui/controls/edits/xp_memo.h"
#include "ui/dialogs/color_dialog.h"

namespace vexa {
namespace {

constexpr QSize kDefinitionSize{430, 110};
constexpr int kCurveButtonWidth = 56;
constexpr int kCurveSampleMargin = 5;

// "MA_N1_" reads "MA(N1)".
QString CurveCaption(const FormulaLine& line) {
  // The closing underscore yields an empty third part, so "MA_N1_" has three. A name with fewer
  // than two underscores is shown unchanged.
  const QStringList parts = line.name.split(u'_');
  return parts.size() < 3 ? line.name : QString("%1(%2)").arg(parts[0], parts[1]);
}

// One curve's colour: automatic, or the one on the button.
class CurveColorField : public QWidget {
 public:
  // Without a colour of its own the curve starts as automatic, and a theme colour stands ready in
  // `color_`. That is where the colour dialog starts, and what the curve gets if the user merely
  // clears the check box.
  CurveColorField(const QString& name, std::optional<Color> color)
      : color_(color.value_or(ThemeColors[ThemeColor::kLine5])),
        automatic_(MakeCheckBox(qPrintable(name + "Automatic"), u"自动", !color)),
        button_(Sized(MakeButton(qPrintable(name + "Color"), u"", this, &CurveColorField::Choose),
                      kCurveButtonWidth, kFieldHeight)) {
    connect(button_, &TXPButton::OnDrawCaption, this, &CurveColorField::DrawSample);
    connect(automatic_, &TXPCheckBox::toggled, button_, [this] { button_->update(); });
    SetContent(this, Row({automatic_, button_}), 0);
  }

  // No value means that the chart picks the colour, whatever `color_` still holds.
  std::optional<Color> color() const {
    return automatic_->isChecked() ? std::nullopt : std::optional(color_);
  }

 private:
  // Cancelling changes nothing. A chosen colour also clears the check box, since color() would
  // otherwise ignore it.
  void Choose() {
    const std::optional<Color> chosen = TColorDialog::Execute(window(), color_);
    if (!chosen) return;
    color_ = *chosen;
    automatic_->setChecked(false);
    // If the box was clear already, no toggled signal comes to repaint the button.
    button_->update();
  }

  void DrawSample(Canvas& canvas) const {
    const Rect face = button_->rect();
    if (automatic_->isChecked())
      return canvas.Text(face, u"选择...", Color::kButtonText, kTextCenter);
    canvas.Box(face.Inset(kCurveSampleMargin), color_, Color::kButtonShadow);
  }

  Color color_;
  TXPCheckBox* automatic_;
  TXPButton* button_;
};

// Edits the default parameters and the curve colours, starting from the settings in force. Nothing
// is stored until Commit, which gathers the values from the fields and saves them together.
class FormulaEditDialog : public Dialog {
 public:
  FormulaEditDialog(QWidget* owner, const Formula& formula)
      : Dialog(owner, "FormulaEditDlg", u"修改公式"),
        formula_(formula),
        defaults_(new ParameterFields(formula, SettingsOf(formula).defaults)) {
    auto* definition = Make<TXPMemo>("Definition");
    definition->setPlainText(formula.definition);
    definition->setReadOnly(true);
    definition->setFixedSize(kDefinitionSize);
    definition->setFocusPolicy(Qt::ClickFocus);
    // CurveGrid also fills `curves_`, on which Commit relies, so it has to run while the layout is
    // built.
    SetLayout(Column({
        Group(FormulaTitleOf(formula), definition),
        Row({Group(u"默认参数", defaults_), Group(u"曲线颜色", Column({CurveGrid(), Stretch()}))}),
        OkCancelRow("OkButton", "CancelButton"),
    }));
  }

 private:
  QGridLayout* CurveGrid() {
    QGridLayout* grid = Grid({});
    grid->setColumnStretch(0, 1);
    for (size_t i = 0; i < formula_.lines.size(); ++i) {
      const FormulaLine& line = formula_.lines[i];
      if (line.kind != DrawKind::kCurve) continue;
      const int row = static_cast<int>(curves_.size());
      curves_[i] = new CurveColorField(line.name, SettingsOf(formula_).colors[i]);
      grid->addWidget(MakeLabel(CurveCaption(line).append(u':')), row, 0);
      grid->addWidget(curves_[i], row, 1);
    }
    return grid;
  }

  bool Commit() override {
    // Starts from a copy of the current settings, so that parameters which periods have of their
    // own, and entries of lines without a field here, survive the save.
    FormulaSettings settings = SettingsOf(formula_);
    settings.defaults = defaults_->Values();
    for (const auto& [line, field] : curves_) settings.colors[line] = field->color();
    return SaveFormulaSettingsOrTell(formula_, settings);
  }

  // Held by reference, so the formula has to outlive the dialog.
  const Formula& formula_;
  ParameterFields* defaults_;
  // By the line's index.
  std::map<size_t, CurveColorField*> curves_;
};

}  // namespace

// False without opening a dialog when the number has no formula or the formula can't be edited.
bool ZqCalc_PopupEditDlg(QWidget* owner, int number) {
  const Formula* formula = FormulaByNumber(number);
  if (!formula || !formula->IsEditable()) return false;
  return RunFormulaDialog(new FormulaEditDialog(owner, *formula), *formula);
}

}  // namespace vexa
