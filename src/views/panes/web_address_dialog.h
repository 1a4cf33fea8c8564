// Asks for the address of the web page that a pane is to show.
#pragma once

#include <optional>

#include "ui/layout/dialog.h"
#include "views/records/view_attr.h"

namespace vexa {

// Whether the settings let panes show web pages of the user's choice.
bool WebPagesEnabled();

class TTSetNewsUrlForm : public Dialog {
 public:
  // Nothing when the user cancels.
  static std::optional<WebAddress> Ask(QWidget& owner);
  static bool IsOpen() { return is_open_; }

 private:
  TTSetNewsUrlForm(QWidget& owner, std::optional<WebAddress>& answer);

  bool Commit() override;

  static inline bool is_open_ = false;
  std::optional<WebAddress>& answer_;
  TXPEdit* address_ = MakeEdit("XPEdit1", sizeof(WebAddress) - 1);
};

}  // namespace vexa
