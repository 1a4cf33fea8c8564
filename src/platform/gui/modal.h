// Running a dialog while timers and sockets go on, which may close and delete its owner.
#pragma once

#include <QDialog>
#include <QEvent>
#include <QPointer>

namespace vexa {

// A click on a button beside a question has taken the question back. It does nothing else, unless
// the button only chooses. Sent to that button, and to what has the keyboard in either window.
struct QuestionTakenBack : QEvent {
  static inline const Type kType = static_cast<Type>(registerEventType());

  explicit QuestionTakenBack(const QWidget& button) : QEvent(kType), pressed(button) {}

  const QWidget& pressed;
};

// One that the program has opened takes no Enter before it can have been seen.
enum class Opened { kByUser, kByProgram };

// Shows `dialog`, made with new, until it is answered, then deletes it. Returns its result, which
// is QDialog::Rejected when it went down with its owner.
int RunModal(QDialog* dialog, Opened opened = Opened::kByUser);
// The same for a dialog that the caller keeps. Hiding it ends the run, too.
int RunModalAndKeep(QDialog& dialog, Opened opened = Opened::kByUser);

// The question that is open, if any, counts as declined. A notice stays.
void DeclineQuestion();

}  // namespace vexa
