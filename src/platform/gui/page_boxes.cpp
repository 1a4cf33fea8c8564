#include "platform/gui/page_boxes.h"

#include <QApplication>
#include <QBoxLayout>
#include <QCheckBox>
#include <QInputDialog>
#include <QLabel>
#include <QMessageBox>
#include <QPushButton>

#include "platform/gui/message_box.h"

namespace vexa {
namespace {

constexpr char kCaption[] = "网页";
constexpr int kLongestPrompt = 300;

}  // namespace

void PageBoxes::Forget() {
  silenced_ = false;
  shown_ = 0;
}

bool PageBoxes::AskForText(PageBox& question, QCheckBox* silence, Opened opened) {
  QString input = question.input;
  auto* dialog = new QInputDialog(QApplication::activeWindow());
  dialog->setWindowTitle(kCaption);
  dialog->setLabelText(question.text.simplified().left(kLongestPrompt));
  dialog->setTextValue(input);
  dialog->setOkButtonText("确定");
  dialog->setCancelButtonText("取消");
  std::ignore = dialog->sizeHint();  // Which lays it out.
  auto* label = dialog->findChild<QLabel*>();
  label->setTextFormat(Qt::PlainText);
  label->setWordWrap(true);
  auto* column = qobject_cast<QBoxLayout*>(dialog->layout());
  if (silence && column) column->insertWidget(column->count() - 1, silence);
  QObject::connect(dialog, &QInputDialog::textValueChanged,
                   [&](const QString& text) { input = text; });
  if (Run(dialog, opened) != QDialog::Accepted) return false;
  question.input = input;
  return true;
}

bool PageBoxes::Ask(PageBox& question, QCheckBox* silence, Opened opened) {
  if (question.kind == PageBox::Kind::kPrompt) return AskForText(question, silence, opened);
  QMessageBox* box = NewMessageBox(kCaption);
  if (silence) box->setCheckBox(silence);
  box->addButton(QMessageBox::Ok)->setText("确定");
  if (question.kind != PageBox::Kind::kAlert) box->addButton(QMessageBox::Cancel)->setText("取消");
  if (question.kind == PageBox::Kind::kSendAgain) box->setDefaultButton(QMessageBox::Cancel);
  SetBoxText(*box, question.text);
  return Run(box, opened) == QMessageBox::Ok;
}

int PageBoxes::Run(QDialog* box, Opened opened) {
  open_ = box;
  const int result = RunModal(box, opened);
  if (waiting_engine_) waiting_engine_->deleteLater();
  return result;
}

void PageBoxes::Forbid(bool forbidden) {
  forbidden_ = forbidden;
  if (forbidden && open_) open_->reject();
}

void PageBoxes::CloseWith(QWidget& engine) {
  if (!open_) return;
  waiting_engine_ = &engine;
  engine.disconnect();
  engine.setParent(nullptr);
  Forbid(true);
}

bool PageBoxes::Show(PageBox& question, Opened opened) {
  if (question.kind == PageBox::Kind::kSendAgain) return Ask(question, nullptr, opened);
  if (forbidden_ || silenced_) return question.kind == PageBox::Kind::kLeavePage;
  bool silence_wanted = false;
  QCheckBox* silence = nullptr;
  if (shown_++ > 0) {
    silence = new QCheckBox("不再显示此网页的对话框");
    QObject::connect(silence, &QCheckBox::toggled, [&](bool on) { silence_wanted = on; });
  }
  const bool agreed = Ask(question, silence, opened);
  silenced_ = silence_wanted;
  return agreed;
}

}  // namespace vexa
