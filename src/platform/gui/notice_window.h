// What comes unasked, beside the user's work: all texts in one window, and each question in a small
// one of its own. None takes the keyboard, also when it is clicked.
#pragma once

#include <vector>

#include <QTextCursor>
#include <QWidget>

#include "platform/os/clock.h"
#include "platform/os/unasked.h"

class QPlainTextEdit;

namespace vexa {

// While it lives, ShowUnasked(Prompt) goes here. Its questions go with it, unanswered.
class NoticeWindow : public QWidget {
 public:
  NoticeWindow();
  ~NoticeWindow() override;

 protected:
  void showEvent(QShowEvent* event) override;
  void closeEvent(QCloseEvent* event) override;

 private:
  struct Notice {
    Prompt prompt;
    QString subject;
    UtcTime time;
    uint32_t seen_since;
    QTextCursor end = {};
  };

  void Add(const Prompt& prompt, const QString& subject);
  void Ask(const Prompt& question, const std::function<void()>& agreed);
  void Write(Notice& notice);
  void WriteAll();
  // False if something stays, which comes into sight.
  bool DropSeen();

  std::vector<Notice> notices_;
  QPlainTextEdit* text_;
  // The day on which it was last written anew.
  int day_;
  UnaskedPresenter old_presenter_;
};

}  // namespace vexa
