// The tabs on which the user picks and orders the figures of a chart's information panel.
#pragma once

#include "marketdata/market/detail_items.h"
#include "ui/controls/lists/xp_list_box.h"
#include "ui/controls/tabs/xp_tab_control.h"

namespace vexa {

class DetailItemsEditor : public TXPTabControl {
 public:
  // With a tab for each category.
  DetailItemsEditor();

  // Leaves the tab of that instrument's category alone. Load() fills it.
  void LimitTo(STKPTR stock);
  void Load(bool system_only);
  [[nodiscard]] bool Save();

 private:
  void SetCategories(std::vector<DetailCategory> categories);
  void FillList();
  void ReadList();

  // Both by tab.
  std::vector<DetailCategory> categories_;
  std::vector<DetailItems> items_;
  TXPCheckListBox* list_;
  QWidget* controls_;
};

}  // namespace vexa
