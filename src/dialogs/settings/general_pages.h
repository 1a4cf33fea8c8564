// The short pages of the settings dialog.
#pragma once

#include "dialogs/settings/settings_page.h"

namespace vexa {

// 界面
class LookPage : public OptionPage {
 public:
  LookPage();

 private:
  void ListSkins();

  TXPComboBox* layout_ = MakeComboBox("XPComboBox4", {"工具栏靠左", "工具栏靠上"});
  TXPComboBox* skin_ = MakeComboBox("XPComboBox5");
};

// 报价窗口. The look of the selected row is saved with every change.
class QuotePage : public OptionPage {
 public:
  explicit QuotePage(std::function<void()> restyle_quote_views);

 private:
  TXPComboBox* MakeWheelChoice();
  TXPCheckBox* MakeRowLookBox(const char* name, QStringView caption, int bit);

  std::function<void()> restyle_quote_views_;
};

// 系统
class SystemPage : public OptionPage {
 public:
  SystemPage();
};

}  // namespace vexa
