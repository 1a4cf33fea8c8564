// The indices of the status bar, and the one that the quote columns measure against.
#pragma once

#include <vector>

#include "calc/common_data_center.h"
#include "marketdata/column_id.h"

namespace vexa {

class SBStockDataCenter final : public CommonDataCenter {
 public:
  static constexpr DataCenterType kType = DataCenterType::kStatusBar;
  // The status bar shows the first slots, which the user can set. The last is always the CSI 300.
  static constexpr int kShownSlots = 3;
  static constexpr int kReferenceSlot = kShownSlots;

  // The fields of a slot's setting, which commas divide.
  enum SlotField { kLabel, kMarketCode, kStockCode, kMode, kFieldCount };

  static Gbk ReadSlotSetting(int slot, bool system_only = false);
  [[nodiscard]] static bool WriteSlotSetting(int slot, GbkView text);

  void Load() override;

  // 0 until loaded. A slot past the count has no label and no instrument.
  int slot_count() const { return static_cast<int>(slots_.size()); }
  GbkView GetSlotName(int slot) const { return At(slot).label; }
  // Null when the instrument is not listed.
  const IDS* GetIndexRecord(int slot) const;
  // The quantity shown beside the price: volume, open interest or amount.
  ColumnId GetSlotMode(int slot) const { return At(slot).mode; }

 private:
  struct Slot {
    Gbk label;
    STKPTR stock;
    ColumnId mode = ColumnId::kAmount;
  };

  const Slot& At(int slot) const;
  void ApplySlotConfig(int slot, GbkView fallback);
  // Changes nothing unless the text is "label,market code,instrument code,mode".
  bool ParseSlot(int slot, GbkView text);

  std::vector<Slot> slots_;
};

}  // namespace vexa
