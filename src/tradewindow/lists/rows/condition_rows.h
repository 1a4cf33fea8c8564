// The condition orders, the terminal's and the broker's, the newest first.
#pragma once

#include "tradewindow/lists/table/list_model.h"

namespace vexa {

class ConditionRows : public KeyedRows<ConditionKey> {
 public:
  using KeyedRows::KeyedRows;

  static ListCatalog Catalog();
  static QString TextOf(const ListRecord<ConditionOrder>& order, int id);

  const ConditionOrder* OrderAt(int row) const;
  QString CellText(int row, int id) const override;
  std::optional<Color> MarkOf(int row) const override;
  void Refill() override;

 private:
  void OnConditionsChanged() override { Refill(); }
};

}  // namespace vexa
