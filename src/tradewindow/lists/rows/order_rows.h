// The day's orders by their numbers, the newest first.
#pragma once

#include "tradewindow/lists/table/list_model.h"

namespace vexa {

class OrderRows : public KeyedRows<int> {
 public:
  enum ColumnId { kPrice = 4, kVolume = 5 };

  using KeyedRows::KeyedRows;

  static ListCatalog Catalog();

  void SetWorkingOnly(bool working_only);
  QString CellText(int row, int id) const override;
  void Refill() override;

 private:
  bool Shows(const CVexaOrderField& order) const;

  void OnListReplaced(TradeList list) override;
  void OnOrderChanged(const CVexaOrderField& order, RowChange change) override;

  bool working_only_ = false;
};

}  // namespace vexa
