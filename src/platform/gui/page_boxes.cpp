#include "platform/gui/page_boxes.h"

#include <QApplication>
#include <QBoxLayout>
#include <QCheckBox>
#include <QInputDialog>
#include <QLabel>
#include <QMessageBox>
#include <QPushButton>

#include "platform/gui/message_box.h"
#include "platform/gui/modal.h"

namespace vexa {
namespace {

constexpr char kCaption[] = "网页";

bool AskForText(PageBox& question, QCheckBox* silence) {
  QString input = question.input;
  auto* dialog = new QInputDialog(QApplication::activeWindow());
  dialog->setWindowTitle(kCaption);
  dialog->setLabelText(question.text);
  dialog->setTextValue(input);
  dialog->setOkButtonText("确定");
  dialog->setCancelButtonText("取消");
  std::ignore = dialog->sizeHint();  // Which lays it out.
  dialog->findChild<QLabel*>()->setTextFormat(Qt::PlainText);
  auto* column = qobject_cast<QBoxLayout*>(dialog->layout());
  if (silence && column) column->insertWidget(column->count() - 1, silence);
  QObject::connect(dialog, &QInputDialog::textValueChanged,
                   [&](const QString& text) { input = text; });
  if (RunModal(dialog) != QDialog::Accepted) return false;
  question.input = input;
  return true;
}

bool AskYesOrNo(const PageBox& question, QCheckBox* silence) {
  QMessageBox* box = NewMessageBox(kCaption);
  if (silence) box->setCheckBox(silence);
  box->addButton(QMessageBox::Ok)->setText("确定");
  if (question.kind != PageBox::Kind::kAlert) box->addButton(QMessageBox::Cancel)->setText("取消");
  SetBoxText(*box, question.text);
  return RunModal(box) == QMessageBox::Ok;
}

}  // namespace

bool PageBoxes::Show(PageBox& question) {
  if (silenced_) return question.kind == PageBox::Kind::kLeavePage;
  bool silence_wanted = false;
  QCheckBox* silence = nullptr;
  if (shown_++ > 0) {
    silence = new QCheckBox("不再显示此网页的对话框");
    QObject::connect(silence, &QCheckBox::toggled, [&](bool on) { silence_wanted = on; });
  }
  const bool agreed = question.kind == PageBox::Kind::kPrompt ? AskForText(question, silence)
                                                              : AskYesOrNo(question, silence);
  silenced_ = silence_wanted;
  return agreed;
}

}  // namespace vexa
