#include "platform/gui/message_box.h"

#include <algorithm>
#include <vector>

#include <QApplication>
#include <QMessageBox>
#include <QPushButton>

#include "platform/gui/modal.h"

namespace vexa {
namespace {

struct Choice {
  Answer answer;
  QMessageBox::StandardButton button;
  QStringView caption;
};

constexpr Choice kChoices[] = {
    {Answer::kYes, QMessageBox::Yes, u"是(&Y)"},
    {Answer::kNo, QMessageBox::No, u"否(&N)"},
    {Answer::kOk, QMessageBox::Ok, u"确定"},
    {Answer::kCancel, QMessageBox::Cancel, u"取消"},
};

// In the order shown. The last one is also what Escape and the close button answer.
std::vector<Answer> AnswersOf(PromptButtons buttons) {
  switch (buttons) {
    case PromptButtons::kOkCancel:
      return {Answer::kOk, Answer::kCancel};
    case PromptButtons::kYesNo:
      return {Answer::kYes, Answer::kNo};
    case PromptButtons::kYesNoCancel:
      return {Answer::kYes, Answer::kNo, Answer::kCancel};
    default:
      return {Answer::kOk};
  }
}

QMessageBox::Icon IconOf(PromptIcon icon) {
  switch (icon) {
    case PromptIcon::kInformation:
      return QMessageBox::Information;
    case PromptIcon::kQuestion:
      return QMessageBox::Question;
    case PromptIcon::kWarning:
      return QMessageBox::Warning;
    case PromptIcon::kError:
      return QMessageBox::Critical;
    default:
      return QMessageBox::NoIcon;
  }
}

QPushButton* AddButton(QMessageBox& box, Answer answer) {
  const Choice& choice = *std::ranges::find(kChoices, answer, &Choice::answer);
  QPushButton* button = box.addButton(choice.button);
  button->setText(choice.caption.toString());
  return button;
}

QWidget* FrontWindow() {
  QWidget* modal = QApplication::activeModalWidget();
  return modal != nullptr ? modal : QApplication::activeWindow();
}

}  // namespace

Answer ShowMessageBox(const Prompt& prompt) {
  auto* box = new QMessageBox(IconOf(prompt.icon), prompt.caption, {}, {}, FrontWindow());
  // Texts quote servers, whose words must not be taken for markup.
  box->setTextFormat(Qt::PlainText);
  box->setText(prompt.text);
  box->setWindowFlag(Qt::WindowStaysOnTopHint);
  const std::vector<Answer> answers = AnswersOf(prompt.buttons);
  for (int index = 0; const Answer answer : answers) {
    QPushButton* button = AddButton(*box, answer);
    box->setEscapeButton(button);
    if (index++ == prompt.default_button) box->setDefaultButton(button);
  }
  const auto* pressed = std::ranges::find(kChoices, RunModal(box), &Choice::button);
  return pressed != std::end(kChoices) ? pressed->answer : answers.back();
}

}  // namespace vexa
