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

  // Centres the buttons and gives them these captions. Esc then presses neither.
  void OfferChoice(const QString& accepting, const QString& rejecting);

  TXPEdit& edit() const { return *edit_; }
  bool checked() const { return check_box_->isChecked(); }

 protected:
  void keyPressEvent(QKeyEvent* event) override;

 private:
  QLabel* prompt_ = Named("Label1", MakeNote(u"请输入:"));
  TXPEdit* edit_ = MakeEdit("Edit1");
  TXPCheckBox* check_box_ = MakeCheckBox("CheckBox1", u"全部", true);
  TXPButton* ok_ = MakeOkButton("Button1");
  TXPButton* cancel_ = MakeCancelButton("Button2");
  QBoxLayout* buttons_ = Row({check_box_, Stretch(), ok_, cancel_});
};

}  // namespace vexa
