/*
 * Lets the user choose the style, width and colour of one kind of trade line, in controls filled
 * from the caller's style, which stays as it was until Commit.
 */
#include "drawing/trade/trade_line_dialog.h"

#include "drawing/windows/pen_controls.h"
#include "ui/dialogs/color_dialog.h"

namespace vexa {
namespace {

constexpr QSize kTradeLineDialogSize(255, 154);
constexpr int kTradeLinePenChoices = 5;

}  // namespace

// The style is held by reference and must outlive the dialog.
TComLinePropertyDlg::TComLinePropertyDlg(QWidget* owner, TradeLineKind kind, TradeLineStyle& style)
    : Dialog(owner, "ComLinePropertyDlg", IsPositionLine(kind) ? u"持仓线属性" : u"委托线属性"),
      style_(style),
      styles_(MakePenStyleList("ComboBox_Style", style.style, kTradeLinePenChoices)),
      widths_(MakePenWidthList("ComboBox_Width", style.width, kTradeLinePenChoices)),
      color_(Sized(MakeColorSwatch(style.color), 0, kFieldHeight)) {
  connect(color_, &TOwnerDrawPanel::OnLButtonUp, this, &TComLinePropertyDlg::ChooseColor);
  SetLayout(Column({Form({{u"线型", styles_}, {u"粗细", widths_}, {u"颜色", color_}}), Stretch(),
                    OkCancelRow("OK", "Cancel")}),
            kTradeLineDialogSize);
}

void TComLinePropertyDlg::ChooseColor() {
  if (const auto chosen = TColorDialog::Execute(this, color_->BackColor()))
    color_->SetColor(*chosen);
}

bool TComLinePropertyDlg::Commit() {
  // With nothing chosen the index is -1, and the old style stays.
  if (styles_->currentIndex() >= 0) style_.style = styles_->currentIndex();
  // Row 0 is width 1. With nothing chosen this gives 0, which CreateLinePen raises to 1.
  style_.width = widths_->currentIndex() + 1;
  style_.color = color_->BackColor();
  return true;
}

}  // namespace vexa
