// Lets the user give each command another key.
#pragma once

#include <optional>

#include "core/keys/hot_key_text.h"
#include "ui/layout/dialog.h"

namespace vexa {

class TXPStringGrid;

// The keys in force change only when all of them have been accepted and saved.
class TSetHotkeyDlg : public Dialog {
 public:
  explicit TSetHotkeyDlg(QWidget* owner);

 private:
  void FillGrid();
  // Nothing when the text is faulty and the user wants to mend it.
  std::optional<HotKey> ReadRow(int row);
  bool Commit() override;

  TXPStringGrid* grid_;
};

}  // namespace vexa
