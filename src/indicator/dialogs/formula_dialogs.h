// The dialogs of the formula library. The caller holds a ModalScope; `owner` may close meanwhile.
#pragma once

#include "core/settings/cycle_order.h"
#include "formula/catalogue.h"
#include "platform/os/msg.h"

class QWidget;

namespace vexa {

// To the frame, which has every chart calculate and colour that formula anew.
struct FormulaEdited {
  static constexpr Msg kId = Msg::kFormulaEdited;
  FormulaName name;
};

// Both are true only when a change has been saved; the caller tells the charts.
bool ZqCalc_PopupParamDlg(QWidget* owner, int number, ChartCycle period);
bool ZqCalc_PopupEditDlg(QWidget* owner, int number);
// Posts FormulaEdited for each change.
void ZqCalc_PopupManageDlg(QWidget* owner);

}  // namespace vexa
