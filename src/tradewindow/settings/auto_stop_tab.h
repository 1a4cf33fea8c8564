// The tab 自动止损止盈: the stops that an opening fill arms, for each product and side.
#pragma once

#include <map>

#include "tradesession/sheets/product_sheet.h"
#include "tradewindow/settings/settings_list.h"
#include "tradewindow/settings/trade_settings_tab.h"

namespace vexa {

class AutoStopTab : public TradeSettingsTab {
 public:
  explicit AutoStopTab(const AccountDialog& dialog);

  void Enter() override { ShowProducts(); }
  bool CanResetAll() const override { return true; }
  void ResetAll() override;
  bool AcceptsTyped() const override;
  bool StoreTyped() override;

 private:
  struct Side {
    Gbk code;
    TradeProduct product;
    size_t side;
  };

  // With what was typed for it. Nothing for a row between two products, and for a product that has
  // gone.
  std::optional<Side> SideAt(int row) const;
  std::optional<Side> Chosen() const { return SideAt(ChosenSettingsRow(*list_)); }
  AutoStopNumbers TypedNumbers() const;
  // What the fields hold for the edited row, if the user has changed it.
  std::optional<AutoStop> ChangedStop() const;
  void KeepTyped();
  void ShowProducts();
  void ShowRows();
  void DrawRow(Canvas& canvas, int row, const Rect& rect, ItemState state) const;
  void EditChosen();
  void ShowChosen();
  void ShowNumbers(const AutoStopNumbers& stop);
  void Apply();

  std::vector<Gbk> codes_;
  // Whose stop the fields hold, or -1, and what they showed at first.
  int edited_row_ = -1;
  AutoStop offered_;
  // By product and side, and not stored yet.
  std::map<std::pair<Gbk, size_t>, AutoStop> typed_;
  TXPListBox* list_ = MakeSettingsList("XPListBox2", 0);
  QLabel* product_ = Named("Label52", MakeLabel({}));
  QLabel* side_ = Named("Label53", MakeLabel({}));
  QLabel* after_loss_ = MakeLabel({});
  QLabel* after_profit_ = MakeLabel({});
  SpinEdit* stop_loss_;
  SpinEdit* take_profit_;
  SpinEdit* trailing_;
};

}  // namespace vexa
