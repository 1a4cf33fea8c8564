// The dialog that lists the pages: to name the one being saved, or to delete and reorder them.
#pragma once

#include <optional>

#include "ui/controls/lists/xp_list_box.h"
#include "ui/layout/dialog.h"
#include "views/pages/page_file.h"

namespace vexa {

class TPageMngr : public Dialog {
 public:
  // Nothing when the user cancels. The user has agreed to overwrite a page of that name.
  static std::optional<PageName> AskForName(QWidget& owner);
  // True when the page table has changed; saving the index is up to the caller.
  [[nodiscard]] static bool Manage(QWidget& owner, const Path& page_in_use);

 private:
  struct Outcome {
    std::optional<PageName> name;
    bool changed = false;
  };

  static constexpr int kMaxNameLength = 10;

  TPageMngr(QWidget& owner, Outcome& outcome);

  void RunWith(LayoutItem buttons);
  bool Commit() override;
  bool MayUseName(GbkView name);
  void DeleteSelected(const Path& page_in_use);
  void MoveSelected(int step);

  Outcome& outcome_;
  TXPListBox* pages_ = Make<TXPListBox>("ListBox1");
  TXPEdit* name_ = MakeEdit("Edit1", kMaxNameLength);
};

}  // namespace vexa
