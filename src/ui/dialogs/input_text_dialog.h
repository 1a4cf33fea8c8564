// Asks for one line of text.
#pragma once

#include "ui/layout/dialog.h"

namespace vexa {

class TInputTextDlg : public Dialog {
 public:
  enum class Mode { kText, kPassword, kPromptOnly };

  explicit TInputTextDlg(QWidget* owner);

  // An empty `check_text` hides the check box. `max_length` is in GBK bytes; 0 or less is no limit.
  void Prepare(const QString& caption, const QString& prompt, const QString& check_text = {},
               Mode mode = Mode::kText, int max_length = 0);

  TXPEdit& edit() const { return *edit_; }
  bool checked() const { return check_box_->isChecked(); }

 private:
  QLabel* prompt_ = Named("Label1", MakeNote(u"请输入:"));
  TXPEdit* edit_ = MakeEdit("Edit1");
  TXPCheckBox* check_box_ = MakeCheckBox("CheckBox1", u"全部", true);
};

}  // namespace vexa
