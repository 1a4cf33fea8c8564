// The fill list, with its three modes and the line that tells of its query.
#pragma once

#include "tradewindow/lists/panels/list_panel.h"
#include "tradewindow/lists/rows/fill_rows.h"

namespace vexa {

class FillListPanel : public ListPanel {
 public:
  explicit FillListPanel(ListContext& context);

 private:
  FillRows& rows() const { return static_cast<FillRows&>(list().rows()); }
  TXPRadioButton* MakeModeButton(const char* name, QStringView caption, FillMode mode);
  // An empty text hides the line.
  void ShowStatus(const QString& text, Color color = Color::kBlue);

  void OnAccountOpened() override;
  void OnListAsked(TradeList list) override;
  void OnListReplaced(TradeList list) override;
  void OnListFailed(TradeList list, const QString& text, bool by_hand) override;

  TXPRadioButton* single_ = MakeModeButton("XPRadioButton3", u"成交明细", FillMode::kSingle);
  QLabel* status_ = Named("Label15", MakeLabel({}));
};

}  // namespace vexa
