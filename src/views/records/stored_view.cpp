#include "views/records/stored_view.h"

#include "marketdata/market/lookups.h"
#include "views/records/old_records.h"
#include "views/records/stored_names.h"

namespace vexa {
namespace {

bool HasSoundWindows(const MVCDATA_17& data) {
  const WindowRatios ratios = data.window_ratios;
  return data.chart.trend_window_count <= kMaxChartWindows &&
         std::ranges::all_of(ratios, [](float ratio) { return ratio >= 0 && ratio <= 1; });
}

STKPTR FindStoredStock(const StockText& text) {
  return IsWaiting(text) ? StandInFor(text) : FindStockByText(text).value_or(STKPTR());
}

std::optional<StoredViewAttr> ReadViewAttr(ByteView& in) {
  auto file = in.Read<VIEW_ATTR_FILE_VERSION_17>();
  if (!file || !IsSound(file->attr)) return std::nullopt;
  FindBlocksAgain(file->attr.blocks, file->block_identities);
  file->attr.head.stock = FindStoredStock(file->stock);
  return file->attr;
}

std::optional<MVCDATA_17> ReadViewData(ByteView& in) {
  auto data = in.Read<MVCDATA_17>();
  if (!data || !IsSound(*data)) return std::nullopt;
  FindBlocksAgain(data->blocks, data->block_identities);
  FindOverlaysAgain(data->chart, data->overlay_texts);
  return data;
}

}  // namespace

StoredViewAttr StoredViewAttr::Of(const VIEW_ATTR_15& attr) {
  StoredViewAttr stored{
      .head = {attr.type, attr.stock},
      .columns = StoredColumns<kMaxViewColumns>::Of(attr),
      .chart = {{attr.window_count, attr.indicators}, attr.period, {}, attr.flags},
      .font_step = attr.font_step,
      .first_row_or_multiplier = attr.first_row_or_multiplier,
      .detail_items = attr.detail_items,
      .property_flags = attr.property_flags,
      .web_address = attr.web_address,
  };
  stored.blocks.Assign(attr.blocks, attr.current_block);
  return stored;
}

VIEW_ATTR_15 StoredViewAttr::ToViewAttr() const {
  VIEW_ATTR_15 attr;
  attr.type = head.type;
  attr.stock =
      IsStandIn(head.stock) ? head.stock : STKPTR::FromNameRecord(GetNameRecord(head.stock));
  if (!FollowsStockList(attr.type)) attr.blocks = blocks.Ids();
  attr.current_block = blocks.Current();
  attr.columns = columns.Ids();
  attr.fixed_columns = columns.fixed;
  attr.sort_column = columns.sort;
  attr.font_step = font_step;
  attr.first_row_or_multiplier = first_row_or_multiplier;
  attr.window_count = chart.windows.count;
  attr.indicators = chart.windows.indicators;
  attr.period = chart.period;
  attr.detail_items = detail_items;
  attr.flags = chart.flags;
  attr.property_flags = property_flags;
  attr.web_address = web_address;
  return attr;
}

void AppendPaneRecords(Bytes& out, const PaneRecords& pane) {
  const StoredViewAttr attr = StoredViewAttr::Of(pane.attr);
  AppendRecord(out, VIEW_ATTR_FILE_VERSION_17{attr, IdentitiesOf(attr.blocks),
                                              StockTextOf(pane.attr.stock)});
  MVCDATA_17 data = pane.data;
  data.block_identities = IdentitiesOf(data.blocks);
  data.overlay_texts = OverlayTextsOf(data.chart);
  KeepWaitingTexts(data.overlay_texts, pane.data.overlay_texts);
  AppendRecord(out, data);
}

std::optional<PaneRecords> ReadPaneRecords(ByteView& in, int version) {
  const auto attr = version == kPageVersion ? ReadViewAttr(in) : ReadOldViewAttr(in, version);
  if (!attr) return std::nullopt;
  const auto data = version == kPageVersion ? ReadViewData(in) : ReadOldViewData(in, version);
  if (!data || !HasSoundWindows(*data)) return std::nullopt;

  PaneRecords pane{attr->ToViewAttr(), *data};
  if (pane.attr.type == ViewType::kReport) {
    pane.data.blocks.Assign(pane.attr.blocks, pane.data.blocks.Current());
  }
  return pane;
}

}  // namespace vexa
