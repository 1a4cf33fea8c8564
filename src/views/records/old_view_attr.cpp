#include "views/records/old_records.h"
#include "views/records/stored_names.h"

namespace vexa {
namespace {

#pragma pack(push, 1)

struct VIEW_ATTR_5 {
  StoredViewHead head;
  StoredColumns<64> columns;
  StoredBlockIds<int32_t, 16> blocks;
  uint32_t unused;
  StoredChartWindows chart;
};

struct VIEW_ATTR_10 : VIEW_ATTR_5 {
  int32_t font_step;
  int32_t first_row_or_multiplier;
};

struct VIEW_ATTR_11 {
  StoredViewHead head;
  StoredColumns<64> columns;
  StoredBlocks blocks;
  uint32_t unused;
  StoredChartWindows chart;
  int32_t font_step;
  int32_t first_row_or_multiplier;
};

struct VIEW_ATTR_12 : VIEW_ATTR_11 {
  std::array<uint8_t, 32> detail_items;
  uint32_t property_flags;
};

struct VIEW_ATTR_13 : VIEW_ATTR_12 {
  WebAddress web_address;
};

struct VIEW_ATTR_14 : VIEW_ATTR_13 {
  std::array<uint8_t, 64> more_detail_items;
};

// A record followed by the names of its blocks.
template <typename Attr, size_t kBlocks>
struct WithBlockNames {
  Attr attr;
  std::array<BlockName, kBlocks> block_names;
};

// The same, followed by the text of its instrument.
template <typename Attr, size_t kBlocks>
struct WithAllNames : WithBlockNames<Attr, kBlocks> {
  StockText stock;
};

using VIEW_ATTR_FILE_VERSION_7 = WithBlockNames<VIEW_ATTR_5, 16>;
using VIEW_ATTR_FILE_VERSION_8 = WithBlockNames<VIEW_ATTR_10, 16>;
using VIEW_ATTR_FILE_VERSION_10 = WithAllNames<VIEW_ATTR_10, 16>;
using VIEW_ATTR_FILE_VERSION_11 = WithAllNames<VIEW_ATTR_11, 64>;
using VIEW_ATTR_FILE_VERSION_12 = WithAllNames<VIEW_ATTR_12, 64>;
using VIEW_ATTR_FILE_VERSION_13 = WithAllNames<VIEW_ATTR_13, 64>;
using VIEW_ATTR_FILE_VERSION_15 = WithAllNames<StoredViewAttr, 64>;

struct VIEW_ATTR_FILE_VERSION_14 {
  VIEW_ATTR_14 unread;
  VIEW_ATTR_FILE_VERSION_13 embedded;
};

#pragma pack(pop)

static_assert(sizeof(VIEW_ATTR_5) == 268);
static_assert(sizeof(VIEW_ATTR_FILE_VERSION_7) == 524);
static_assert(sizeof(VIEW_ATTR_FILE_VERSION_8) == 532);
static_assert(sizeof(VIEW_ATTR_FILE_VERSION_10) == 564);
static_assert(sizeof(VIEW_ATTR_FILE_VERSION_11) == 1396);
static_assert(sizeof(VIEW_ATTR_FILE_VERSION_12) == 1432);
static_assert(sizeof(VIEW_ATTR_FILE_VERSION_13) == 1560);
static_assert(sizeof(VIEW_ATTR_FILE_VERSION_14) == 2128);
static_assert(sizeof(VIEW_ATTR_FILE_VERSION_15) == 1716);

// Each Upgrade takes one step and hands on to the next.

StoredViewAttr Upgrade(const StoredViewAttr& current) { return current; }

// Also serves versions 13 and 14, whose web address gives way to the configured one.
StoredViewAttr Upgrade(const VIEW_ATTR_12& old) {
  StoredViewAttr attr{.head = old.head,
                      .columns = old.columns.Widened(),
                      .blocks = old.blocks,
                      .chart = old.chart,
                      .font_step = old.font_step,
                      .first_row_or_multiplier = old.first_row_or_multiplier,
                      .property_flags = old.property_flags,
                      .web_address = VIEW_ATTR_15().web_address};
  std::ranges::copy(old.detail_items, attr.detail_items.begin());
  return attr;
}

StoredViewAttr Upgrade(const VIEW_ATTR_11& old) {
  return Upgrade(VIEW_ATTR_12{old, {}, UserPropertyFlags()});
}

StoredViewAttr Upgrade(const VIEW_ATTR_10& old) {
  VIEW_ATTR_11 attr{
      old.head, old.columns, {}, 0, old.chart, old.font_step, old.first_row_or_multiplier};
  attr.blocks.Assign(old.blocks.Ids(), old.blocks.Current());
  return Upgrade(attr);
}

StoredViewAttr Upgrade(const VIEW_ATTR_5& old) {
  return Upgrade(VIEW_ATTR_10{old, 1, old.head.type == ViewType::kReport ? kNoFirstRow : 1});
}

template <typename File>
std::optional<StoredViewAttr> ReadNamed(ByteView& in) {
  const auto file = in.Read<File>();
  if (!file || !IsSound(file->attr)) return std::nullopt;
  StoredViewAttr attr = Upgrade(file->attr);
  if (IsQuoteList(attr.head.type) || attr.head.type == ViewType::kRanking) {
    FindBlocksAgain(attr.blocks, file->block_names);
  }
  if constexpr (requires { file->stock; }) {
    attr.head.stock = FindStockByText(file->stock).value_or(attr.head.stock);
  }
  return attr;
}

std::optional<StoredViewAttr> ReadVersion5(ByteView& in) {
  const auto attr = in.Read<VIEW_ATTR_5>();
  if (!attr || !IsSound(*attr)) return std::nullopt;
  return Upgrade(*attr);
}

// It had the field for the first row, but did not fill it yet.
std::optional<StoredViewAttr> ReadVersion8(ByteView& in) {
  auto attr = ReadNamed<VIEW_ATTR_FILE_VERSION_8>(in);
  if (attr && attr->head.type == ViewType::kReport) attr->first_row_or_multiplier = kNoFirstRow;
  return attr;
}

std::optional<StoredViewAttr> ReadVersion14(ByteView& in) {
  if (!in.Skip(sizeof(VIEW_ATTR_FILE_VERSION_14::unread))) return std::nullopt;
  return ReadNamed<decltype(VIEW_ATTR_FILE_VERSION_14::embedded)>(in);
}

constexpr struct {
  int version;
  std::optional<StoredViewAttr> (*read)(ByteView&);
} kAttrReaders[] = {
    {5, ReadVersion5},
    {7, ReadNamed<VIEW_ATTR_FILE_VERSION_7>},
    {8, ReadVersion8},
    {9, ReadNamed<VIEW_ATTR_FILE_VERSION_8>},
    {10, ReadNamed<VIEW_ATTR_FILE_VERSION_10>},
    {11, ReadNamed<VIEW_ATTR_FILE_VERSION_11>},
    {12, ReadNamed<VIEW_ATTR_FILE_VERSION_12>},
    {13, ReadNamed<VIEW_ATTR_FILE_VERSION_13>},
    {14, ReadVersion14},
    {15, ReadNamed<VIEW_ATTR_FILE_VERSION_15>},
    {16, ReadNamed<VIEW_ATTR_FILE_VERSION_15>},
};

}  // namespace

std::optional<StoredViewAttr> ReadOldViewAttr(ByteView& in, int version) {
  for (const auto& reader : kAttrReaders) {
    if (reader.version == version) return reader.read(in);
  }
  return std::nullopt;
}

}  // namespace vexa
