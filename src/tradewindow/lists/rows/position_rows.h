// The open positions, in the order of the book.
#pragma once

#include "tradewindow/lists/table/list_model.h"

namespace vexa {

class PositionRows : public KeyedRows<PositionKey> {
 public:
  enum ColumnId { kFloatingProfit = 7, kHoldingProfit = 8, kStopLoss = 9, kTakeProfit = 10 };

  using KeyedRows::KeyedRows;

  static ListCatalog Catalog();

  QString CellText(int row, int id) const override;
  void Refill() override;

 private:
  void OnListReplaced(TradeList list) override;
  void OnPositionChanged(const PositionKey& key, RowChange change) override;
  void OnStopsChanged(const PositionKey& key) override { TouchRow(RowOf(key)); }
  void OnTradeQuote(STKPTR stock) override;
};

}  // namespace vexa
