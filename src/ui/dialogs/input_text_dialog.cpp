/*
 * Lays out a one-line prompt dialog that a caller words afresh with Prepare() before showing it,
 * and can turn into a two-way choice with OfferChoice().
 */
#include "ui/dialogs/input_text_dialog.h"

#include <QKeyEvent>

namespace vexa {
namespace {

constexpr QSize kInputDialogSize{353, 102};

}  // namespace

TInputTextDlg::TInputTextDlg(QWidget* owner) : Dialog(owner, "InputTextDlg", u"") {
  SetLayout(Column({prompt_, edit_, Stretch(), buttons_}), kInputDialogSize);
  edit_->setFocus();
}

void TInputTextDlg::Prepare(const QString& caption, const QString& prompt,
                            const QString& check_text, Mode mode, int max_length) {
  setWindowTitle(caption);
  prompt_->setText(prompt);
  check_box_->setText(check_text);
  check_box_->setHidden(check_text.isEmpty());
  // Text from an earlier use goes, but the check box keeps its state.
  edit_->clear();
  edit_->SetPasswordChar(mode == Mode::kPassword ? QChar('*') : QChar());
  edit_->setHidden(mode == Mode::kPromptOnly);
  edit_->SetMaxLength(std::max(max_length, 0));
}

void TInputTextDlg::OfferChoice(const QString& accepting, const QString& rejecting) {
  ok_->setText(accepting);
  cancel_->setText(rejecting);
  // keyPressEvent() reads this flag: once it is off, Esc is swallowed there and does not reach
  // Dialog.
  cancel_->SetCancel(false);
  buttons_->addStretch(1);
}

void TInputTextDlg::keyPressEvent(QKeyEvent* event) {
  if (cancel_->IsCancel() || !event->matches(QKeySequence::Cancel)) Dialog::keyPressEvent(event);
}

}  // namespace vexa
