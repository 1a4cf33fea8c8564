/*
 * Edits a text line's words, font and colour on copies, and writes them to the caller's line when
 * a text is accepted. The font dialog works on the copy too, so a cancelled dialog also drops the
 * font chosen in it. The line is held by reference and must outlive the dialog.
 */
#include "drawing/windows/text_line_dialog.h"

#include "core/settings/theme.h"

namespace vexa {
namespace {

constexpr int kLongestLineText = 150;
constexpr size_t kLongestFaceName = 31;
constexpr QSize kTextLineDialogSize(353, 0);

}  // namespace

TTextLineDlg::TTextLineDlg(QWidget* owner, TLine& line)
    : Dialog(owner, "TextLineDlg", u"请输入文字"),
      line_(line),
      font_{line.font.face.ToQString(), line.font.size, line.font.flags, line.color},
      edit_(MakeEdit("Edit1", kLongestLineText)) {
  edit_->setText(line.text.ToQString());
  edit_->selectAll();
  TXPButton* font = MakeButton("Button3", u"字体(&F)", this, &TTextLineDlg::ChooseFont);
  SetLayout(Column({edit_, OkCancelRow("Button1", "Button2", font)}), kTextLineDialogSize);
  edit_->setFocus();
}

void TTextLineDlg::accept() {
  if (edit_->text().isEmpty()) return reject();
  line_.text = Gbk(edit_->text());
  line_.font = {Gbk(font_.face).view().Left(kLongestFaceName), font_.height, font_.flags};
  line_.color = font_.color;
  Dialog::accept();
}

// A reload closes it, even from under the font dialog.
void TTextLineDlg::done(int result) {
  // The search takes in all descendants, so a dialog opened from here is rejected before this one
  // ends.
  for (QDialog* inner : findChildren<QDialog*>()) inner->reject();
  Dialog::done(result);
}

void TTextLineDlg::ChooseFont() {
  const auto chosen = TFontDialog::Execute(this, font_, ThemeColors[ThemeColor::kBackground]);
  if (chosen) font_ = *chosen;
}

}  // namespace vexa
