// The position list, and what closes, reverses, locks and guards its positions.
#pragma once

#include <set>

#include "orderentry/inputs/press_rule.h"
#include "orderentry/inputs/seen_lots.h"
#include "tradewindow/lists/panels/list_panel.h"
#include "tradewindow/lists/panels/unseen_choice.h"
#include "tradewindow/lists/rows/position_rows.h"

namespace vexa {

class PositionListPanel : public ListPanel {
 public:
  explicit PositionListPanel(ListContext& context);

  // The user has chosen that contract, here or elsewhere. Its position is selected, unless it has
  // several, and scrolled into view.
  void RevealPositionRows(STKPTR stock);

 private:
  // The selected positions, and how many rows there were to choose from.
  struct Choice {
    std::vector<PositionKey> positions;
    int row_count = 0;
  };

  PositionRows& rows() const { return static_cast<PositionRows&>(list().rows()); }
  Choice Selection() const;
  // As the user has last had the time to see it.
  std::vector<PositionKey> SeenSelection() const;
  void KeepChoice();
  void OnRowChosen(int row);
  std::vector<int> TradedRows() const;
  // Whether it has positions, and had none or was another contract when last asked for.
  bool TradedHasCome();
  void FollowTraded();
  void SelectTraded(const std::vector<PositionKey>& meant_at_first);
  void DeselectOthers();
  void SelectAgain(const std::vector<PositionKey>& positions);
  void OnAccountOpened() override;
  void OnOrderByHand(GbkView code, OffsetFlag offset) override;
  // Whether a press may still be for what was selected and has gone.
  bool MayMeanGone() const;
  // What a quick action may be meant for: the selected positions, or else all that the user has
  // seen. That includes those that have just gone, and not those that have just come, unless there
  // was none before.
  std::set<PositionKey> Offered() const;
  // Of those that were offered. A lone one counts as selected.
  std::vector<PositionKey> ChosenOf(OpeningLimits offered) const;
  TXPButton* MakeQuickButton(const char* name, QuickAction action);
  PressMeaning MeaningOf(QuickAction action, const std::set<PositionKey>& positions) const;
  void ShowMenu(QPoint global);
  void OnDoubleClick(int row);

  std::optional<QuickSeries::Order> RunQuickAction(QuickAction action, const OpeningLimits& limits);
  // What keeps a press from acting on them, if anything does. They have then been brought into
  // view.
  QString CheckChoice(const std::vector<PositionKey>& chosen, QuickAction action);
  // True when there was something to do.
  bool StartTasks(const QuickTasks& tasks, bool resets_every_contract);
  void CloseAll();
  void EditStopsOf(const Choice& choice);
  void EditPositionStops(PositionKey key);

  // What was last selected. Nothing again once the list is empty.
  std::vector<PositionKey> chosen_;
  std::optional<uint32_t> chosen_gone_at_;
  // By a stop or another terminal. Then he has to say which he means next.
  bool chosen_taken_ = false;
  // The contract that the order entry has last shown, and whether it has positions.
  ContractCode traded_;
  bool has_traded_ = false;
  // When that contract was chosen.
  std::vector<PositionKey> selected_before_;
  // Since the user has ordered lots there, of which none have come.
  TimeToSee ordered_;
  TimeToSee doubted_;
  // The program has selected another row. Until the user has seen that, a press means these.
  std::vector<PositionKey> meant_at_first_;
  TimeToSee reselected_;
  UnseenChoice<PositionKey> unseen_;
  SeenLots seen_lots_{session()};
};

}  // namespace vexa
