// The rows of a trade list. A row holds only what names its record: its texts are worked out from
// the session when they are painted or exported, so a change costs no more than the rows that show.
#pragma once

#include <functional>
#include <span>

#include <QAbstractTableModel>

#include "tradewindow/lists/table/list_column.h"
#include "tradewindow/trade_desk.h"

namespace vexa {

class ListModel : public QAbstractTableModel, protected SessionWatcher {
  Q_OBJECT

 public:
  // The new place of a row, or -1.
  using RowMap = std::function<int(int old_row)>;

  explicit ListModel(TradeSession& session) : SessionWatcher(session), session_(session) {}

  const std::vector<ShownColumn>& columns() const { return columns_; }
  void SetColumns(std::vector<ShownColumn> columns);
  // The first place of that column, or -1 while it is hidden.
  int DisplayIndexOf(int id) const;

  // Empty for an id that the list does not know.
  virtual QString CellText(int row, int id) const = 0;
  // The colour of a dot before the row's first cell, in a list that has them.
  virtual std::optional<Color> MarkOf(int /*row*/) const { return std::nullopt; }
  // Takes all the rows from the session anew.
  virtual void Refill() = 0;

  int columnCount(const QModelIndex& parent = {}) const override;
  QVariant data(const QModelIndex& cell, int role) const override;
  QVariant headerData(int section, Qt::Orientation orientation, int role) const override;

 Q_SIGNALS:
  // After every reset, so that a view can keep its selection on the same records.
  void RowsRearranged(const RowMap& new_row_of);

 protected:
  const TradeAccount* account() const { return session_.account(); }
  const CContractInfo* ContractOf(GbkView code) const;

  // These have the cells painted again. A row of -1 is none.
  void TouchCell(int row, int id);
  void TouchRow(int row);
  void TouchAll();

  void OnSessionClosed(const QString&) override { Refill(); }
  void OnContractsChanged() override { TouchAll(); }

 private:
  TradeSession& session_;
  std::vector<ShownColumn> columns_;
};

// Equal keys name the same record.
template <typename Key>
class KeyedRows : public ListModel {
 public:
  using ListModel::ListModel;

  int rowCount(const QModelIndex& parent = {}) const override {
    return parent.isValid() ? 0 : static_cast<int>(keys_.size());
  }

  const std::vector<Key>& keys() const { return keys_; }
  const Key& KeyAt(int row) const { return keys_[row]; }
  std::vector<Key> KeysAt(std::span<const int> rows) const {
    std::vector<Key> keys;
    for (const int row : rows) keys.push_back(keys_[row]);
    return keys;
  }
  // From the top, without those that have none.
  std::vector<int> RowsOf(const std::vector<Key>& keys) const {
    std::vector<int> rows;
    for (int row = 0; row < rowCount(); ++row) {
      if (std::ranges::count(keys, keys_[row]) > 0) rows.push_back(row);
    }
    return rows;
  }
  // -1 when it has none.
  int RowOf(const Key& key) const {
    const auto found = std::ranges::find(keys_, key);
    return found != keys_.end() ? static_cast<int>(found - keys_.begin()) : -1;
  }

 protected:
  void InsertRow(int row, const Key& key) {
    beginInsertRows({}, row, row);
    keys_.insert(keys_.begin() + row, key);
    endInsertRows();
  }
  void RemoveRow(int row) {
    beginRemoveRows({}, row, row);
    keys_.erase(keys_.begin() + row);
    endRemoveRows();
  }
  void Assign(std::vector<Key> keys) {
    if (keys == keys_) return TouchAll();
    beginResetModel();
    keys.swap(keys_);
    endResetModel();
    Q_EMIT RowsRearranged([&](int old_row) { return RowOf(keys[old_row]); });
  }

 private:
  std::vector<Key> keys_;
};

// A record with its contract, which is null when that is not tradable.
template <typename Record>
struct ListRecord {
  const Record* operator->() const { return &record; }

  const Record& record;
  const CContractInfo* contract;
};

template <typename Record>
struct RecordColumn : ListColumn {
  QString (*text)(const ListRecord<Record>&);
};

template <typename Record, size_t count>
QString TextOfColumn(const RecordColumn<Record> (&columns)[count], int id,
                     const ListRecord<Record>& record) {
  return static_cast<size_t>(id) < count ? columns[id].text(record) : QString();
}

}  // namespace vexa
