// The position list, and what closes, reverses, locks and guards its positions.
#pragma once

#include "orderentry/inputs/press_rule.h"
#include "orderentry/inputs/seen_lots.h"
#include "tradewindow/lists/panels/list_panel.h"
#include "tradewindow/lists/rows/position_rows.h"

namespace vexa {

class PositionListPanel : public ListPanel {
 public:
  explicit PositionListPanel(ListContext& context);

  void RevealPositionRows(STKPTR stock);

 private:
  // The selected positions, and how many rows there were to choose from.
  struct Choice {
    std::vector<PositionKey> positions;
    int row_count = 0;
  };

  PositionRows& rows() const { return static_cast<PositionRows&>(list().rows()); }
  Choice Selection() const;
  void KeepChoice();
  // A lone position counts as selected, but does not take the place of one that was and has gone.
  Choice QuickChoice() const;
  TXPButton* MakeQuickButton(const char* name, QuickAction action);
  PressMeaning MeaningOf(QuickAction action, const Choice& choice) const;
  void ShowMenu(QPoint global);
  void OnDoubleClick(int row);

  // These two are true when there was something to do.
  bool RunQuickAction(const Choice& choice, QuickAction action, const OpeningLimits& limits);
  bool StartTasks(const QuickTasks& tasks, bool resets_every_contract);
  void CloseAll();
  void EditStopsOf(const Choice& choice);
  void EditPositionStops(PositionKey key);

  // What was last selected. Nothing again once the list is empty.
  std::vector<PositionKey> chosen_;
  SeenLots seen_lots_{session()};
};

}  // namespace vexa
