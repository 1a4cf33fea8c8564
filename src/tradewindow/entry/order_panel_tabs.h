// The order panels that are docked in the trade window, one at a time, under their tabs.
#pragma once

#include "tradewindow/entry/panel_tab_row.h"

namespace vexa {

class OrderPanelMgr;
class TXPTabControl;

class OrderPanelTabs : public QWidget {
  Q_OBJECT

 public:
  explicit OrderPanelTabs(OrderPanelMgr& manager);

  // Makes the panels and the tabs of the account that has just logged in.
  void BuildPanels();
  // Nothing for one that is not docked here.
  void ShowPanel(TOrderPanel& panel);

 Q_SIGNALS:
  // The user has called a floating copy of the shown panel.
  void PoppedOut();

 private:
  TOrderPanel* PanelOfKind(std::optional<PanelKind> kind) const;
  void ShowTabs();
  void ShowRow();
  void OnTabWanted(int index, bool& allow);
  void OnTabChosen();
  void OpenPanelMenu();
  void PopOut();
  // With the contract of the docked panel, or else with that of the view.
  void OpenFloating(PanelKind kind);

  OrderPanelMgr& manager_;
  PanelTabRow row_;
  std::vector<QPointer<TOrderPanel>> panels_;
  TXPTabControl* tabs_;
  QWidget* host_;
};

}  // namespace vexa
