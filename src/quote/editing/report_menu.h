// The pop-up menu of a quote table, and the commands that change which instruments it lists.
#pragma once

#include "marketdata/block/block.h"
#include "ui/window/menu_item.h"
#include "views/records/stored_fields.h"

namespace vexa {

class TReport;

class ReportMenu : public TPopupMenu {
 public:
  // The menu belongs to the table, and opens anywhere on it.
  explicit ReportMenu(TReport& table);

  // Only from a user block.
  void DeleteSelected();
  void EditColumns();

 private:
  void OpenOn(QWidget& widget);
  // Afresh for each opening, so that it shows the hot keys and the user's blocks as they are.
  void Build();
  void AddViewItems();
  void AddBlockItems();
  void AddInstrumentItems();

  void HideSelected();
  void ShowHidden();
  BLOCK* UserBlock() const;

  // The rows may have moved under the open menu. False when that row is gone.
  bool ReturnToClickedRow();

  TReport& table_;
  StockText clicked_;
};

}  // namespace vexa
