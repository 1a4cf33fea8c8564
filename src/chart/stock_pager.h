// The instruments that a chart steps through. It knows them by their codes as well, because a view
// learns of a new name table only when the old one is gone.
#pragma once

#include <vector>

#include "views/records/stored_fields.h"

namespace vexa {

class StockPager {
 public:
  // It works on the record's instrument and list.
  explicit StockPager(VIEW_ATTR_15& attr);

  void SetStock(STKPTR stock);
  void SetList(StockList list);
  // The next instrument (+1) or the one before (-1): of the list, else of the block, else of the
  // market. Nothing when the list is empty.
  std::optional<STKPTR> Step(int step);
  // After a new name table. What is gone leaves the list, and the instrument becomes none.
  void FindAgain();

 private:
  VIEW_ATTR_15& attr_;
  StockText stock_text_;
  std::vector<StockText> list_texts_;
};

}  // namespace vexa
