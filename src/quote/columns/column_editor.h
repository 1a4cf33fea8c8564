// The dialog 编辑栏目: which columns a layout has, their order and their widths.
#pragma once

#include <vector>

#include "quote/columns/table_defs.h"
#include "ui/controls/lists/xp_list_box.h"
#include "ui/controls/tabs/xp_tab_control.h"
#include "ui/layout/dialog.h"

namespace vexa {

// It edits copies. OK saves the names; whoever opens it saves the columns.
class TAdjTitle : public Dialog {
 public:
  explicit TAdjTitle(QWidget* owner);

  // For the layouts of the quote tables, which must be loaded.
  void Setup(TableLayout first_tab);
  // For the option board's layout, which must outlive the dialog.
  void Setup(TableDef& option_board);

 private:
  struct LayoutCopy {
    Gbk section;
    Gbk name;
    TableDef def;
  };

  void LayOut();
  void Connect();

  Gbk SectionName(int tab) const;
  void LoadCopies(std::span<TableDef> target, int first_tab);
  void StoreCopies();
  bool Commit() override;

  LayoutCopy& Current() { return copies_[tabs_->TabIndex()]; }
  QString TitleOf(ColumnId id) const;
  void RefreshTabCaptions();
  void ShowTab();
  void ShowWidth();

  void AddSelected();
  void RemoveSelected();
  void MoveSelected(int step);
  void TakeWidth();
  void TakeFixedCount();
  void TakeName();
  void Restore();

  std::span<TableDef> target_;
  std::vector<LayoutCopy> copies_;
  bool for_option_board_ = false;

  TXPTabControl* tabs_ = Make<TXPTabControl>("XPTabControl1");
  TXPEdit* name_;
  QWidget* name_row_ = nullptr;
  TXPListBox* chosen_ = Make<TXPListBox>("ListBox1");
  TXPListBox* offered_ = Make<TXPListBox>("ListBox2");
  SpinEdit* width_;
  SpinEdit* fixed_count_;
};

}  // namespace vexa
