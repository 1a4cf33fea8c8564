// Asks for the text and the font of a text line.
#pragma once

#include "drawing/model/line.h"
#include "ui/dialogs/font_dialog.h"

namespace vexa {

class TTextLineDlg : public Dialog {
 public:
  // Only OK changes `line`, and only with a text.
  TTextLineDlg(QWidget* owner, TLine& line);

  void accept() override;
  void done(int result) override;

 private:
  void ChooseFont();

  TLine& line_;
  FontChoice font_;
  TXPEdit* edit_;
};

}  // namespace vexa
