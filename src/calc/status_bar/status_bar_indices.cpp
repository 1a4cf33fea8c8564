#include "calc/status_bar/status_bar_indices.h"

#include "core/settings/configure_mgr.h"
#include "core/text.h"
#include "marketdata/market/lookups.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr const char* kDefaultSlots[] = {"沪,1000,000001,2", "深,1001,399001,2",
                                         "300,1000,000300,2", "300,1000,000300,2"};
static_assert(std::size(kDefaultSlots) == SBStockDataCenter::kReferenceSlot + 1);

constexpr GbkView kSection = "StatusBar";

Gbk KeyOf(int slot) { return FormatGbk("Stock%d", slot + 1); }

ColumnId ColumnOfMode(int mode) {
  constexpr ColumnId kModes[] = {ColumnId::kVolume, ColumnId::kOpenInterest};
  return mode >= 0 && mode < std::ssize(kModes) ? kModes[mode] : ColumnId::kAmount;
}

}  // namespace

Gbk SBStockDataCenter::ReadSlotSetting(int slot, bool system_only) {
  return ConfigureMgr::GetInstance().GetString(ConfigFile::kSetting, kSection, KeyOf(slot),
                                               Gbk(kDefaultSlots[slot]), system_only);
}

bool SBStockDataCenter::WriteSlotSetting(int slot, GbkView text) {
  return ConfigureMgr::GetInstance().SetString(ConfigFile::kSetting, kSection, KeyOf(slot), text);
}

void SBStockDataCenter::Load() {
  slots_.assign(std::size(kDefaultSlots), {});
  for (int slot = 0; slot < kShownSlots; ++slot) ApplySlotConfig(slot, Gbk(kDefaultSlots[slot]));
  ParseSlot(kReferenceSlot, Gbk(kDefaultSlots[kReferenceSlot]));
}

const IDS* SBStockDataCenter::GetIndexRecord(int slot) const {
  return GetNameRecord(At(slot).stock);
}

const SBStockDataCenter::Slot& SBStockDataCenter::At(int slot) const {
  static const Slot none;
  return slot >= 0 && slot < slot_count() ? slots_[slot] : none;
}

void SBStockDataCenter::ApplySlotConfig(int slot, GbkView fallback) {
  if (!ParseSlot(slot, ReadSlotSetting(slot))) ParseSlot(slot, fallback);
}

bool SBStockDataCenter::ParseSlot(int slot, GbkView text) {
  const std::vector<Gbk> fields = SplitQuoted(text);
  if (fields.size() != kFieldCount) return false;
  const TMarketData* market =
      FindMarketByCode(static_cast<uint16_t>(fields[kMarketCode].view().ToInt()));
  const IDS* record = market ? market->FindStockByCode(fields[kStockCode]) : nullptr;
  slots_[slot] = {fields[kLabel], STKPTR::FromNameRecord(record),
                  ColumnOfMode(fields[kMode].view().ToInt())};
  return true;
}

}  // namespace vexa
