// 指标管理: the groups with their formulas.
#include "indicator/dialogs/formula_dialogs.h"
#include "indicator/dialogs/parameter_fields.h"
#include "platform/gui/modal.h"
#include "platform/os/messages.h"
#include "ui/controls/lists/xp_tree_view.h"

namespace vexa {
namespace {

constexpr QSize kManagerSize{340, 320};
constexpr int kFormulaNumberRole = Qt::UserRole;

void AnnounceEdit(const Formula& formula) { Post(FrameHandle(), FormulaEdited{formula.name}); }

// Lists the formulas under their groups and lets the selected one be edited or reset. The tree
// items carry formula numbers, from which Selected finds the formula again, and EnableButtons runs
// after each selection, edit and reset.
class FormulaManageDialog : public Dialog {
 public:
  explicit FormulaManageDialog(QWidget* owner) : Dialog(owner, "FormulaManageDlg", u"指标管理") {
    for (int group = 0; group < ZqCalc_GetGroupCount(); ++group) {
      QTreeWidgetItem* branch = tree_->Add(ZqCalc_GetGroupName(group));
      for (const Formula* formula : ListedFormulasOf(ZqCalc_GetGroupID(group))) {
        tree_->Add(FormulaTitleOf(*formula), branch)
            ->setData(0, kFormulaNumberRole, formula->number);
      }
    }
    tree_->expandAll();
    connect(tree_, &TXPTreeView::OnChange, this, &FormulaManageDialog::EnableButtons);
    // Goes through the button because click() does nothing while it is disabled: a double click on
    // a group, or on a formula that can't be edited, opens no dialog.
    connect(tree_, &TXPTreeView::itemDoubleClicked, edit_, &TXPButton::click);
    SetLayout(
        Row({tree_, Column({edit_, reset_, Stretch(), MakeCancelButton("CloseButton", u"关闭")})}),
        kManagerSize);
    EnableButtons();
  }

 private:
  // Null on a group.
  const Formula* Selected() const {
    const QTreeWidgetItem* node = tree_->currentItem();
    // A group item has no number stored, which reads as 0.
    return node ? FormulaByNumber(node->data(0, kFormulaNumberRole).toInt()) : nullptr;
  }

  void EnableButtons() {
    const Formula* formula = Selected();
    edit_->setEnabled(formula && formula->IsEditable());
    // Compares defaults, periods and colours together, so a change in one of them is enough to
    // offer the reset.
    reset_->setEnabled(formula && SettingsOf(*formula) != FormulaSettings::InitialFor(*formula));
  }

  void Edit() {
    // Relies on EnableButtons, which keeps both buttons disabled while no formula is selected.
    const Formula& formula = *Selected();
    // This dialog may be destroyed while the edit dialog runs. The change is announced even then,
    // as that needs only the formula, but the buttons may be touched only if the dialog still
    // exists.
    const QPointer<QWidget> alive(this);
    if (ZqCalc_PopupEditDlg(this, formula.number)) AnnounceEdit(formula);
    if (alive) EnableButtons();
  }

  void Reset() {
    const Formula& formula = *Selected();
    if (!SaveFormulaSettingsOrTell(formula, FormulaSettings::InitialFor(formula))) return;
    AnnounceEdit(formula);
    // Moves the focus off the reset button before EnableButtons disables it.
    tree_->setFocus();
    EnableButtons();
  }

  // The initialisers create the tree and the buttons before the constructor's body fills and
  // connects them.
  TXPTreeView* tree_ = Make<TXPTreeView>("Formulas");
  TXPButton* edit_ = MakeButton("EditButton", u"修改", this, &FormulaManageDialog::Edit);
  TXPButton* reset_ = MakeButton("ResetButton", u"恢复初始值", this, &FormulaManageDialog::Reset);
};

}  // namespace

void ZqCalc_PopupManageDlg(QWidget* owner) { RunModal(new FormulaManageDialog(owner)); }

}  // namespace vexa
