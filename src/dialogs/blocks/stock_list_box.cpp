/*
 * A list box whose rows stand for stocks. Each row shows the name and carries a text from which
 * the stock is found again on reading, so a stock that can no longer be found drops out of the
 * result. Adding keeps the list free of duplicates and within kMaxBlockItems.
 */
#include "dialogs/blocks/stock_list_box.h"

#include <numeric>
#include <set>

#include "marketdata/block/block.h"
#include "marketdata/market/lookups.h"
#include "views/records/stored_names.h"

namespace vexa {
namespace {

constexpr int kStockTextRole = Qt::UserRole + 1;
constexpr int kRowHeight = 18;

}  // namespace

std::vector<STKPTR> StocksOf(const BLOCK* block) {
  std::vector<STKPTR> stocks;
  if (!block) return stocks;
  for (const BLKSTKPTR& item : block->items) {
    // AddRow dereferences the name record, so stocks without one must not get through here.
    if (GetNameRecord(item.ToStkPtr())) stocks.push_back(item.ToStkPtr());
  }
  return stocks;
}

StockListBox::StockListBox(const char* name, int columns) {
  setObjectName(name);
  SetColumns(columns);
  SetItemHeight(kRowHeight);
}

void StockListBox::SetStocks(const std::vector<STKPTR>& stocks) {
  clear();
  // Reset, or the columns would stay as wide as the longest name of the former list.
  SetWidestText(0);
  AddStocks(stocks);
}

void StockListBox::AddStocks(const std::vector<STKPTR>& stocks) {
  std::set<STKMS> listed;
  for (STKPTR stock : Stocks()) listed.insert(STKMS::FromStkPtr(stock));
  for (STKPTR stock : stocks) {
    // Adding A, B, A gives two rows. Once the limit is reached, the rest is left out without a
    // message.
    if (listed.size() < kMaxBlockItems && listed.insert(STKMS::FromStkPtr(stock)).second) {
      AddRow(stock);
    }
  }
}

std::vector<STKPTR> StockListBox::Stocks() const {
  QList<int> rows(count());
  std::iota(rows.begin(), rows.end(), 0);
  return StocksAt(rows);
}

std::vector<STKPTR> StockListBox::SelectedStocks() const { return StocksAt(SelectedRows()); }

void StockListBox::RemoveSelected() {
  const QList<int> rows = SelectedRows();
  clearSelection();
  // Goes from the back: of rows 1 and 3, taking 1 first would move the other to 2. takeItem hands
  // over the item, hence the delete.
  std::for_each(rows.rbegin(), rows.rend(), [this](int row) { delete takeItem(row); });
}

void StockListBox::AddRow(STKPTR stock) {
  auto* row = new QListWidgetItem(GetNameRecord(stock)->name.ToQString());
  row->setData(kStockTextRole, StockTextOf(stock).ToQString());
  addItem(row);
  // Options differ only in the strike that ends their long names.
  SetWidestText(std::max(widest_text(), fontMetrics().horizontalAdvance(row->text())));
}

std::vector<STKPTR> StockListBox::StocksAt(const QList<int>& rows) const {
  std::vector<STKPTR> stocks;
  for (int row : rows) {
    const Gbk text(item(row)->data(kStockTextRole).toString());
    if (const auto stock = FindStockByText(text)) stocks.push_back(*stock);
  }
  return stocks;
}

}  // namespace vexa
