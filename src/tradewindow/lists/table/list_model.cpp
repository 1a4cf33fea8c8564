#include "tradewindow/lists/table/list_model.h"

namespace vexa {

void ListModel::SetColumns(std::vector<ShownColumn> columns) {
  beginResetModel();
  columns_ = std::move(columns);
  endResetModel();
  Q_EMIT RowsRearranged([](int row) { return row; });
}

int ListModel::DisplayIndexOf(int id) const {
  const auto found = std::ranges::find(columns_, id, &ShownColumn::id);
  return found != columns_.end() ? static_cast<int>(found - columns_.begin()) : -1;
}

int ListModel::columnCount(const QModelIndex& parent) const {
  return parent.isValid() ? 0 : static_cast<int>(columns_.size());
}

QVariant ListModel::data(const QModelIndex& cell, int role) const {
  if (role != Qt::DisplayRole || !cell.isValid()) return {};
  return CellText(cell.row(), columns_[cell.column()].id);
}

QVariant ListModel::headerData(int section, Qt::Orientation orientation, int role) const {
  if (role != Qt::DisplayRole || orientation != Qt::Horizontal) return {};
  return QString(columns_[section].caption);
}

const CContractInfo* ListModel::ContractOf(GbkView code) const {
  return account() ? account()->contracts().FindTradableContract(code) : nullptr;
}

void ListModel::TouchCell(int row, int id) {
  if (row < 0) return;
  for (int place = 0; place < columnCount(); ++place) {
    if (columns_[place].id == id) Q_EMIT dataChanged(index(row, place), index(row, place));
  }
}

void ListModel::TouchRow(int row) {
  if (row >= 0) Q_EMIT dataChanged(index(row, 0), index(row, columnCount() - 1));
}

void ListModel::TouchAll() {
  if (rowCount() > 0) Q_EMIT dataChanged(index(0, 0), index(rowCount() - 1, columnCount() - 1));
}

}  // namespace vexa
