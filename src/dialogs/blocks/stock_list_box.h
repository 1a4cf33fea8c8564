// A list of instruments by name.
#pragma once

#include <vector>

#include "marketdata/market/instrument.h"
#include "marketdata/market/stk_ptr.h"
#include "ui/controls/lists/xp_list_box.h"

namespace vexa {

struct BLOCK;

// The block's items whose instruments exist; none for null.
std::vector<STKPTR> StocksOf(const BLOCK* block);

// It remembers codes, not positions, so a row means the same instrument after the name tables have
// been reloaded behind the dialog.
class StockListBox : public TXPListBox {
 public:
  StockListBox(const char* name, int columns);

  void SetStocks(const std::vector<STKPTR>& stocks);
  // Each is left out if it is listed already, or if a block could not hold it.
  void AddStocks(const std::vector<STKPTR>& stocks);

  // Without the instruments that are gone.
  std::vector<STKPTR> Stocks() const;
  std::vector<STKPTR> SelectedStocks() const;

  void RemoveSelected();

 private:
  void AddRow(STKPTR stock);
  std::vector<STKPTR> StocksAt(const QList<int>& rows) const;
};

}  // namespace vexa
