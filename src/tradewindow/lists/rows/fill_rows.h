// The day's fills, each alone or summed. A sum stands where its first fill would, the newest first.
#pragma once

#include <unordered_map>

#include "tradewindow/lists/table/list_model.h"

namespace vexa {

enum class FillMode { kSingle, kByOrder, kByContract };

// A row's key is what its fills have in common.
class FillRows : public KeyedRows<std::string> {
 public:
  using KeyedRows::KeyedRows;

  static ListCatalog Catalog();

  void SetMode(FillMode mode);
  GbkView ContractAt(int row) const { return sums_.rbegin()[row].instrument_id; }
  QString CellText(int row, int id) const override;
  void Refill() override;

  // The first fill of a row, with the time of its last.
  struct Sum : Trade_Lite {
    // Of price times volume.
    double value = 0;
    FillMode mode = FillMode::kSingle;
  };

 private:
  std::string KeyOf(const Trade_Lite& fill) const;
  // Answers the place of its sum.
  size_t AddToSum(const Trade_Lite& fill, const std::string& key);

  void OnListReplaced(TradeList list) override;
  void OnFillAdded(const Trade_Lite& fill) override;

  FillMode mode_ = FillMode::kSingle;
  // From the last row up.
  std::vector<Sum> sums_;
  std::unordered_map<std::string, size_t> places_;
};

}  // namespace vexa
