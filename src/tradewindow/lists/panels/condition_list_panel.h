// The list of condition orders, and what pauses, changes, deletes and fires them.
#pragma once

#include "tradewindow/lists/panels/list_panel.h"
#include "tradewindow/lists/panels/unseen_choice.h"
#include "tradewindow/lists/rows/condition_rows.h"

namespace vexa {

class ConditionListPanel : public ListPanel {
 public:
  explicit ConditionListPanel(ListContext& context);

  // The user has just made it, and means none of the others any more.
  void ShowNewest();

 private:
  ConditionRows& rows() const { return static_cast<ConditionRows&>(list().rows()); }
  // What a press acts on. When there is none but could be, the user is told `hint`.
  std::vector<ConditionKey> DemandSelection(const QString& hint);
  // Whether the selection has paused local orders, and no armed ones.
  bool Resumes() const;
  void ShowPauseMode();
  // Null after a No, and when the window has locked or the session ended meanwhile.
  TradeAccount* AskFirst(const QString& question);
  void Tell(const QString& text);

  void PauseOrResume();
  void Modify();
  void Delete();
  void FireNow();

  // After the rows, which are the earlier observer.
  void OnConditionsChanged() override { ShowPauseMode(); }

  TXPButton* pause_ = MakeBarButton("XPButtonCOPause", u"暂停", [this] { PauseOrResume(); });
  UnseenChoice<ConditionKey> unseen_{list(), "条件单"};
};

}  // namespace vexa
