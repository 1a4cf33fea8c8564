// Lets the user choose the periods that F8 steps through, and their order.
#pragma once

#include "core/settings/cycle_order.h"
#include "ui/controls/lists/xp_list_box.h"
#include "ui/layout/dialog.h"

namespace vexa {

class TCycleOrder : public Dialog {
 public:
  explicit TCycleOrder(QWidget* owner);

 private:
  CycleOrder ListedOrder() const;
  bool Commit() override;

  TXPCheckListBox* list_ = Make<TXPCheckListBox>("XPCheckListBox1");
};

}  // namespace vexa
