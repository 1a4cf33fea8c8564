#include "ui/layout/dialog.h"

#include <QKeyEvent>

#include "ui/controls/edits/field_keyboard.h"

namespace vexa {

TXPButton* MakeOkButton(const char* name, QStringView caption) {
  TXPButton* button = MakeButton(name, caption);
  button->setDefault(true);
  button->SetModalResult(ModalResult::kOk);
  return button;
}

TXPButton* MakeCancelButton(const char* name, QStringView caption) {
  TXPButton* button = MakeButton(name, caption);
  button->SetCancel(true);
  button->SetModalResult(ModalResult::kCancel);
  return button;
}

QBoxLayout* OkCancelRow(const char* ok_name, const char* cancel_name, LayoutItem left) {
  return Row({left, Stretch(), MakeOkButton(ok_name), MakeCancelButton(cancel_name)});
}

Dialog::Dialog(QWidget* owner, const char* name, QStringView title) : QDialog(owner) {
  Named(name, this);
  setWindowTitle(title.toString());
}

void Dialog::accept() {
  const QPointer<Dialog> alive(this);
  if (HasWholeNumbers(*this) && Commit() && alive) QDialog::accept();
}

void Dialog::SetLayout(LayoutItem content, QSize client_size) {
  SetContent(this, content);
  if (client_size.isValid()) {
    setFixedSize(client_size.expandedTo(layout()->totalMinimumSize()));
  } else {
    layout()->setSizeConstraint(QLayout::SetFixedSize);
  }
}

void Dialog::keyPressEvent(QKeyEvent* event) {
  if (event->matches(QKeySequence::Cancel)) {
    for (TXPButton* button : findChildren<TXPButton*>()) {
      if (button->IsCancel() && button->isVisible() && button->window() == this) {
        return button->click();
      }
    }
  }
  QDialog::keyPressEvent(event);
}

}  // namespace vexa
