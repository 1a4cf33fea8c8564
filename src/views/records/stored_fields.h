// The groups of fields that the stored view records of every version are made of.
#pragma once

#include <algorithm>
#include <array>
#include <span>
#include <vector>

#include "views/records/view_attr.h"

namespace vexa {

// "FOLDER CODE": how a stored record names an instrument.
using StockText = FixedGbk<32>;

inline constexpr size_t kMaxOverlays = 8;
inline constexpr size_t kMaxReferenceLines = 16;

#pragma pack(push, 1)

template <size_t N>
struct StoredColumns {
  static StoredColumns Of(const VIEW_ATTR_15& attr) {
    StoredColumns stored{static_cast<uint32_t>(std::min(attr.columns.size(), N)),
                         attr.fixed_columns, attr.sort_column};
    std::copy_n(attr.columns.begin(), stored.count, stored.ids.begin());
    return stored;
  }

  bool IsSound() const { return count <= N && fixed >= 0 && fixed <= static_cast<int>(N); }
  std::vector<uint8_t> Ids() const {
    return {ids.begin(), ids.begin() + std::min<size_t>(count, N)};
  }

  StoredColumns<kMaxViewColumns> Widened() const {
    StoredColumns<kMaxViewColumns> wide{count, fixed, sort};
    std::ranges::copy(ids, wide.ids.begin());
    return wide;
  }

  uint32_t count = 0;
  int32_t fixed = 0;
  int32_t sort = 0;
  std::array<uint8_t, N> ids{};
};

template <typename Id, size_t N>
struct StoredBlockIds {
  bool IsSound() const { return count <= N; }
  BlockId Current() const { return static_cast<BlockId>(current); }

  std::vector<BlockId> Ids() const {
    std::vector<BlockId> list;
    for (size_t i = 0; i < std::min<size_t>(count, N); ++i) list.push_back(BlockId(ids[i]));
    return list;
  }

  void Assign(std::span<const BlockId> list, BlockId current_block) {
    *this = {static_cast<uint32_t>(std::min(list.size(), N)), static_cast<uint32_t>(current_block)};
    for (size_t i = 0; i < count; ++i) ids[i] = static_cast<Id>(list[i]);
  }

  uint32_t count = 0;
  uint32_t current = 0;
  Id ids[N] = {};
};

using StoredBlocks = StoredBlockIds<uint16_t, kMaxViewBlocks>;

struct StoredWindows {
  bool IsSound() const { return count <= kMaxChartWindows; }

  uint32_t count = 0;
  std::array<FormulaName, kMaxChartWindows> indicators;
};

struct CVxIndexRefLine {
  static constexpr uint64_t kEndMark = ~uint64_t{0};

  uint32_t color = 0;
  uint32_t padding = 0;
  // The bits of a double, or kEndMark after a window's last line.
  uint64_t value_bits = 0;
};

// What the charts of a pane remember.
struct ChartData {
  // Without overlays and reference lines.
  ChartData();

  // 0 stands for two.
  uint32_t trend_window_count = 0;
  StoredWindows windows;
  // An empty name ends this list, and STKPTR() the next.
  std::array<FormulaName, kMaxOverlays> overlay_indicators;
  STKPTR overlay_stocks[kMaxOverlays];
  int32_t single_overlay_parameter = 0;
  CVxIndexRefLine reference_lines[kMaxChartWindows][kMaxReferenceLines];
  struct {
    uint64_t end_mark = CVxIndexRefLine::kEndMark;
    uint8_t rest[120] = {};
  } unused[14];
  uint8_t single_overlay = 0;
  uint8_t overlay_display = 0;
  uint8_t linked = 0;
  uint8_t info_visible = 0;
};
static_assert(sizeof(ChartData) == 3600);

// The heights of the K-line windows as shares of the chart; 0 for the view's own choice.
using WindowRatios = std::array<float, kMaxChartWindows - 1>;
using OverlayTexts = std::array<StockText, kMaxOverlays>;

#pragma pack(pop)

}  // namespace vexa
