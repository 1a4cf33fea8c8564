// A pane's two records as a page file holds them.
//
// Blocks and instruments are stored by name too, and are found again by it, so that a page outlives
// renumbered blocks and name tables.
#pragma once

#include <optional>

#include "platform/os/bytes.h"
#include "views/records/view_data.h"

namespace vexa {

#pragma pack(push, 1)

struct StoredViewHead {
  ViewType type = ViewType::kEmpty;
  STKPTR stock;
  uint16_t padding = 0;
};

struct StoredChartWindows {
  StoredWindows windows;
  uint8_t period = 0;
  uint8_t padding[3] = {};
  uint32_t flags = 0;
};

// The stored form of VIEW_ATTR_15.
struct StoredViewAttr {
  static StoredViewAttr Of(const VIEW_ATTR_15& attr);
  VIEW_ATTR_15 ToViewAttr() const;

  StoredViewHead head;
  StoredColumns<kMaxViewColumns> columns;
  StoredBlocks blocks;
  StoredChartWindows chart;
  int32_t font_step = 0;
  int32_t first_row_or_multiplier = 0;
  std::array<uint8_t, 128> detail_items{};
  uint32_t property_flags = 0;
  WebAddress web_address;
};
static_assert(sizeof(StoredViewAttr) == 660);

// Whether every count of a stored record, of whatever version, fits its table.
bool IsSound(const auto& stored) {
  return stored.columns.IsSound() && stored.blocks.IsSound() && stored.chart.windows.IsSound();
}

struct VIEW_ATTR_FILE_VERSION_17 {
  StoredViewAttr attr;
  std::array<BlockIdentity, kMaxViewBlocks> block_identities;
  StockText stock;
};
static_assert(sizeof(VIEW_ATTR_FILE_VERSION_17) == 2740);

#pragma pack(pop)

inline constexpr int kPageVersion = 17;

struct PaneRecords {
  VIEW_ATTR_15 attr;
  MVCDATA_17 data;
};

// In the form of kPageVersion.
void AppendPaneRecords(Bytes& out, const PaneRecords& pane);

// Nothing when the records are cut short, or a count in them is beyond its table.
[[nodiscard]] std::optional<PaneRecords> ReadPaneRecords(ByteView& in, int version);

}  // namespace vexa
