// Lets the user choose the kinds of news to be listed.
#pragma once

#include <optional>

#include "quote/news/news_types.h"
#include "ui/controls/lists/xp_list_box.h"
#include "ui/layout/dialog.h"

namespace vexa {

class TSelNewsTypes : public Dialog {
 public:
  // Nothing when the user cancels, or has moved no kind.
  static std::optional<NewsFilter> Ask(QWidget& owner);

 private:
  TSelNewsTypes(QWidget& owner, std::optional<NewsFilter>& answer);

  void Choose() { MoveSelected(*available_, *chosen_); }
  void Drop() { MoveSelected(*chosen_, *available_); }
  void MoveSelected(TXPListBox& from, TXPListBox& to);
  bool Commit() override;

  std::optional<NewsFilter>& answer_;
  bool changed_ = false;
  TXPListBox* chosen_ = Make<TXPListBox>("ListBox1");
  TXPListBox* available_ = Make<TXPListBox>("ListBox2");
};

}  // namespace vexa
