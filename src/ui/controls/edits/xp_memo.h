// Texts of many lines. The style gives them the XP border; QFrame::NoFrame takes it away.
#pragma once

#include <QPlainTextEdit>
#include <QTextEdit>

namespace vexa {

class TXPMemo : public QPlainTextEdit {
  Q_OBJECT

 public:
  explicit TXPMemo(QWidget* parent = nullptr) : QPlainTextEdit(parent) { setTabChangesFocus(true); }
};

class TXPRichEdit : public QTextEdit {
  Q_OBJECT

 public:
  explicit TXPRichEdit(QWidget* parent = nullptr) : QTextEdit(parent) { setTabChangesFocus(true); }
};

}  // namespace vexa
