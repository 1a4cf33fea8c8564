// The boxes that a web page opens. A page may open them without end, and each blocks all windows:
// from the second one on, they offer to silence it.
#pragma once

#include <QDialog>
#include <QPointer>
#include <QString>

#include "platform/gui/modal.h"

class QCheckBox;

namespace vexa {

struct PageBox {
  enum class Kind { kAlert, kConfirm, kPrompt, kLeavePage, kSendAgain };

  Kind kind;
  QString text;
  // Of a prompt: what it proposes, and then what the user has typed.
  QString input;
};

class PageBoxes {
 public:
  // Then a page opens none at all, and the one that is open is declined.
  void Forbid(bool forbidden);
  // For a page that the user has asked for.
  void Forget();
  // Whether the user has agreed. A silenced page is refused everything but being left. What is
  // asked because he wants to send a form again is no box of the page's. One that comes while he
  // works elsewhere is opened by the program.
  bool Show(PageBox& question, Opened opened = Opened::kByUser);
  // Closes the open box of a page that goes. The engine still waits for its answer, and goes then.
  void CloseWith(QWidget& engine);

 private:
  bool Ask(PageBox& question, QCheckBox* silence, Opened opened);
  bool AskForText(PageBox& question, QCheckBox* silence, Opened opened);
  int Run(QDialog* box, Opened opened);

  bool forbidden_ = false;
  bool silenced_ = false;
  int shown_ = 0;
  QPointer<QDialog> open_;
  QPointer<QWidget> waiting_engine_;
};

}  // namespace vexa
