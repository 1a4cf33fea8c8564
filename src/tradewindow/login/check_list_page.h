// The last page of a login: the trader deletes the stored stops and condition orders that must not
// act, and confirms the rest.
#pragma once

#include "tradewindow/login/check_list_rows.h"
#include "tradewindow/trade_desk.h"

namespace vexa {

class TXPListView;

class CheckListPage : public QWidget, private SessionWatcher {
 public:
  CheckListPage(TradeDesk& desk, std::function<void()> leave);

  // Empty but in the review.
  void FillCheckList();

 private:
  // Null once the review is over.
  TradeAccount* Reviewed() const;
  // Null for the blank row, and beside the rows.
  const CheckListRow* RowAt(int index) const;
  void OnPress(Qt::MouseButton button, int x, int y);
  void OpenMenu(QPoint point);
  void Delete(const CheckListRow& row);
  void DeleteAll();

  void OnStageChanged(TradeStage, const QString&) override { FillCheckList(); }
  void OnSessionClosed(const QString&) override { FillCheckList(); }
  void OnListReplaced(TradeList) override { FillCheckList(); }
  void OnPositionChanged(const PositionKey&, RowChange) override { FillCheckList(); }
  void OnStopsChanged(const PositionKey&) override { FillCheckList(); }
  void OnConditionsChanged() override { FillCheckList(); }

  TradeDesk& desk_;
  TXPListView* list_;
  std::vector<CheckListRow> rows_;
};

}  // namespace vexa
