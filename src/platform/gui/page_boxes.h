// The boxes that a web page opens. A page may open them without end, and each blocks all windows:
// from the second one on, they offer to silence it.
#pragma once

#include <QString>

namespace vexa {

struct PageBox {
  enum class Kind { kAlert, kConfirm, kPrompt, kLeavePage };

  Kind kind;
  QString text;
  // Of a prompt: what it proposes, and then what the user has typed.
  QString input;
};

class PageBoxes {
 public:
  // For a page that the user has asked for.
  void Forget() { *this = {}; }
  // Whether the user has agreed. A silenced page is refused everything but being left.
  bool Show(PageBox& question);

 private:
  bool silenced_ = false;
  int shown_ = 0;
};

}  // namespace vexa
