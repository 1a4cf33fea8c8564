// The position list, and what closes, reverses, locks and guards its positions.
#pragma once

#include "orderentry/inputs/order_press.h"
#include "tradewindow/lists/panels/list_panel.h"
#include "tradewindow/lists/panels/position_choice.h"
#include "tradewindow/lists/panels/unseen_choice.h"
#include "tradewindow/lists/rows/position_rows.h"

namespace vexa {

class PositionListPanel : public ListPanel {
 public:
  explicit PositionListPanel(ListContext& context);

  // The user has chosen that contract, here or elsewhere. Its position is selected, unless it has
  // several, and scrolled into view.
  void RevealPositionRows(GbkView code);
  void KeepContract(GbkView code) { choice_.OnContractKept(code); }
  void ReturnTo(GbkView code) {
    if (choice_.OnContractMeant(code)) ShowTraded();
  }

 private:
  void OnAccountOpened() override { choice_ = {}; }
  void OnOrderByHand(GbkView code, OffsetFlag) override {
    ReturnTo(code);
    choice_.OnTraded(code);
  }
  PositionRows& rows() const { return static_cast<PositionRows&>(list().rows()); }
  void OnRowChosen(int row);
  // Whether an order that the user has only just sent closes the row that he has chosen.
  bool ClosesRow() const;
  void SelectChosen() { list().SelectOnly(rows().RowsOf(choice_.selected())); }
  void ShowTraded();
  TXPButton* MakeQuickButton(const char* name, QuickAction action);
  void ShowMenu(QPoint global);
  void OnDoubleClick(int row);

  LotCounts Offered() const;
  // `met` holds the positions that it is for, and `most` what it may open, if that was shown.
  void RunQuickAction(QuickAction action, const LotCounts& met, const LotCounts& most);
  // What keeps a press from acting on them, if anything does. They have then come into view.
  QString CheckChoice(const std::vector<PositionKey>& chosen, QuickAction action);
  void CloseAll();
  void EditStopsOf(const std::vector<PositionKey>& positions);
  void EditPositionStops(PositionKey key);

  PositionChoice choice_;
  UnseenChoice<PositionKey> unseen_{list(), "持仓"};
};

}  // namespace vexa
