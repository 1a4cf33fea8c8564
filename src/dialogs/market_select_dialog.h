// Lets the user of the test tools pick a market.
#pragma once

#include <optional>

#include "ui/controls/lists/xp_list_view.h"
#include "ui/layout/dialog.h"

namespace vexa {

class TMarketSelectDlg : public Dialog {
 public:
  // The market's index, or nothing when the user cancels.
  static std::optional<uint8_t> Pick(QWidget& owner);

 private:
  TMarketSelectDlg(QWidget& owner, std::optional<uint8_t>& chosen);

  void DrawGridLines(Canvas& canvas, int row) const;
  bool Commit() override;

  std::optional<uint8_t>& chosen_;
  TXPListView* list_ = Make<TXPListView>("XPListView1");
};

}  // namespace vexa
