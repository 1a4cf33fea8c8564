// The strip at the bottom of the information panel.
#pragma once

#include "chart/chart_view.h"
#include "ui/controls/tabs/tab_set.h"

namespace vexa {

class PanelTabs : public TVexaTabSet {
 public:
  static constexpr int kHeight = 16;

  explicit PanelTabs(QWidget* parent);

  void Offer(std::vector<PanelTab> tabs);
  void Select(PanelTab tab) { SetTabIndex(IndexOf(tab)); }
  bool Has(PanelTab tab) const { return IndexOf(tab) != kNoItem; }
  int IndexOf(PanelTab tab) const;
  PanelTab TabAt(int index) const { return offered_.at(index); }

 private:
  std::vector<PanelTab> offered_;
};

}  // namespace vexa
