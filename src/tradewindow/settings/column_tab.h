// The tab 表格设置: which columns each trade list shows, in which order and how wide.
#pragma once

#include "tradewindow/settings/pending_layouts.h"
#include "tradewindow/settings/trade_settings_tab.h"
#include "ui/controls/lists/xp_list_box.h"
#include "ui/controls/lists/xp_list_view.h"

namespace vexa {

class ListColumnTab : public TradeSettingsTab {
 public:
  ListColumnTab(const AccountDialog& dialog, PendingLayouts& layouts);
  ~ListColumnTab() override { edited_row_.reset(); }

  void Enter() override;
  // Takes over a width that is being typed.
  void AcceptWidth();

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  ListLayout& shown_layout() { return layouts_.Of(shown_); }
  void ChooseList();
  void FillColumnList();
  void OnItemChanged(QTreeWidgetItem* item);
  void MoveColumn(int step);
  void RestoreDefaults();
  void OpenWidthEditor(Qt::MouseButton button, int x, int y);
  void CloseWidthEditor();

  PendingLayouts& layouts_;
  TradeListId shown_ = TradeListId::kOrders;
  std::optional<int> edited_row_;
  bool filling_ = false;

  TXPListBox* lists_ = Make<TXPListBox>("XPListBox3");
  TXPListView* columns_ = Make<TXPListView>("XPListView1");
  SpinEdit* width_;
};

}  // namespace vexa
