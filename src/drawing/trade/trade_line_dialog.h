// Edits the style of one side's order lines, or position lines.
#pragma once

#include "drawing/trade/trade_line_style.h"
#include "ui/layout/dialog.h"

namespace vexa {

class TOwnerDrawPanel;

class TComLinePropertyDlg : public Dialog {
 public:
  // OK writes to `style`.
  TComLinePropertyDlg(QWidget* owner, TradeLineKind kind, TradeLineStyle& style);

 private:
  void ChooseColor();
  bool Commit() override;

  TradeLineStyle& style_;
  TXPComboBox* styles_;
  TXPComboBox* widths_;
  TOwnerDrawPanel* color_;
};

}  // namespace vexa
