#include "views/records/old_records.h"
#include "views/records/stored_names.h"

namespace vexa {
namespace {

#pragma pack(push, 1)

struct MVCDATA_5 {
  StoredBlockIds<int32_t, 16> blocks;
  StoredColumns<64> columns;
  ChartData chart;
  uint32_t padding_5;
};

struct MVCDATA_7 : MVCDATA_5 {
  WindowRatios window_ratios;
  uint32_t padding_7;
};

struct MVCDATA_8 : MVCDATA_7 {
  uint64_t padding_8;
};

struct MVCDATA_10 : MVCDATA_8 {
  OverlayTexts overlay_texts;
};

struct MVCDATA_11 {
  StoredBlocks blocks;
  StoredColumns<64> columns;
  ChartData chart;
  WindowRatios window_ratios;
  OverlayTexts overlay_texts;
};

struct MVCDATA_12 : MVCDATA_11 {
  uint8_t unused[32];
  uint32_t property_flags;
  uint32_t padding;
};

#pragma pack(pop)

static_assert(sizeof(MVCDATA_5) == 3752);
static_assert(sizeof(MVCDATA_7) == 3776);
static_assert(sizeof(MVCDATA_8) == 3784);
static_assert(sizeof(MVCDATA_10) == 4040);
static_assert(sizeof(MVCDATA_11) == 4088);
static_assert(sizeof(MVCDATA_12) == 4128);

// Each Upgrade takes one step and hands on to the next.

MVCDATA_17 Upgrade(const MVCDATA_15& old) {
  MVCDATA_17 data{old, IdentitiesOf(old.blocks)};
  FindOverlaysAgain(data.chart, data.overlay_texts);
  return data;
}

MVCDATA_17 Upgrade(const MVCDATA_12& old) {
  return Upgrade(MVCDATA_15{old.blocks, old.columns.Widened(), old.chart, old.window_ratios,
                            old.overlay_texts, old.property_flags});
}

MVCDATA_17 Upgrade(const MVCDATA_10& old) {
  MVCDATA_11 data{{}, old.columns, old.chart, old.window_ratios, old.overlay_texts};
  data.blocks.Assign(old.blocks.Ids(), old.blocks.Current());
  return Upgrade(MVCDATA_12{data, {}, UserPropertyFlags()});
}

// Also serves version 8, which only added padding.
MVCDATA_17 Upgrade(const MVCDATA_7& old) {
  return Upgrade(MVCDATA_10{{old}, OverlayTextsOf(old.chart)});
}

MVCDATA_17 Upgrade(const MVCDATA_5& old) { return Upgrade(MVCDATA_7{old}); }

template <typename Data>
std::optional<MVCDATA_17> Read(ByteView& in) {
  const auto data = in.Read<Data>();
  if (!data || !IsSound(*data)) return std::nullopt;
  return Upgrade(*data);
}

constexpr struct {
  int last_version;
  std::optional<MVCDATA_17> (*read)(ByteView&);
} kDataReaders[] = {
    {5, Read<MVCDATA_5>},   {7, Read<MVCDATA_7>},   {9, Read<MVCDATA_8>},
    {10, Read<MVCDATA_10>}, {14, Read<MVCDATA_12>}, {16, Read<MVCDATA_15>},
};

}  // namespace

std::optional<MVCDATA_17> ReadOldViewData(ByteView& in, int version) {
  for (const auto& reader : kDataReaders) {
    if (version <= reader.last_version) return reader.read(in);
  }
  return std::nullopt;
}

}  // namespace vexa
