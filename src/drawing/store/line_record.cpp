/*
 * Reads and writes the binary records of drawn lines and converts them to and from the lines that
 * charts work with. Decoding takes either of two layouts and brings the older one to the newer,
 * which is the one written. A record must pass IsPossibleLine before ToDrawnLine, which relies on
 * a known kind and its anchor count. LineOwner ties a record to an instrument by market and code,
 * and moves stamps between the market's zone and the user's. Intraday records carry a flag that
 * tells in which of the two their stamps are.
 */
#include "drawing/store/line_record.h"

#include <algorithm>
#include <cmath>

#include "drawing/model/line_defaults.h"
#include "marketdata/calendar/display_zone.h"
#include "marketdata/history/periods.h"
#include "marketdata/market/lookups.h"
#include "views/records/view_attr.h"

namespace vexa {
namespace {

constexpr GbkView kLineMagic = "VSL7";
constexpr GbkView kOldLineMagic = "VSL6";
constexpr size_t kOldTextLength = 149;
constexpr GbkView kMainPaneNames[] = {"K", "BAR", "HIGH", "LOW", "CLOSE", "TWR"};
// A record's pane has the number of its formula above this byte. Versions that know no formulas
// take it for a pane that there cannot be, and keep it.
constexpr int kPaneBits = 8;
// Pane 2 with formula 5 is stored as 5 * 256 + 2 = 1282; the mask gives back the 2 and the shift
// the 5.
constexpr int kPaneMask = (1 << kPaneBits) - 1;
constexpr int kLineFontFlags = kFontBold | kFontItalic | kFontUnderline | kFontStrikeOut;
// Among a record's font flags, where earlier versions do not look at it.
constexpr int kMarketTimeFlag = 0x100;

size_t AnchorCountOf(int kind) {
  const DrawingKindInfo* info = FindDrawingKind(kind);
  // IsPossibleLine refuses the 0 of an unknown kind, while IsConvertible lets it through, so such
  // an old record can stay in the file without becoming a line.
  return info ? info->anchor_count : 0;
}

// The old layout has no pane number, and no room for a third anchor.
bool IsConvertible(const LKEEPER_VSL6& old) {
  return AnchorCountOf(old.kind) <= std::size(old.stamps) &&
         std::ranges::count(kMainPaneNames, old.pane_name.view()) > 0;
}

// The pane stays 0, the main chart, as IsConvertible accepts only the names listed for it. The old
// layout holds no pen and no visibility, so the pen is that of a new line and the line is shown.
// The stored colour is kept for text alone.
LKEEPER_VSL7 ConvertLineRecordV6(const LKEEPER_VSL6& old) {
  auto kind = static_cast<DrawingKind>(old.kind);
  if (kind == DrawingKind::kCompoundLevels) kind = DrawingKind::kPercentLevels;
  return {.period = old.period,
          .market = old.market,
          .code = old.code,
          .kind = static_cast<uint16_t>(kind),
          .stamps = {old.stamps[0], old.stamps[1]},
          .prices = {old.prices[0], old.prices[1]},
          .text = old.text.view().Left(kOldTextLength),
          .font_size = old.font_size,
          .color = kind == DrawingKind::kText ? old.color : static_cast<uint32_t>(NewLineColor()),
          .font_flags = old.font_flags,
          .font_face = old.font_face,
          .pen_style = NewLineStyle(),
          .pen_width = kNewLineWidth.Get(),
          .visible = 1};
}

// In the market's time, as a line's stamps are.
PackedDateTime TradingDayStartOf(const IDS& instrument) {
  const TMarketData& market = *GetMarket(instrument.market);
  DateTimeFields start = market.FromTradingDate(market.GetTradingDayDate());
  const int minute = market.IndexToMinute(0, instrument.type);
  // A first minute of 570 gives 9:30.
  start.hour = minute / kMinutesPerHour;
  start.minute = minute % kMinutesPerHour;
  return NormalizeNightTime(start, GetFridayExMinute(market)).ToPacked();
}

// Earlier versions stored the minutes of an intraday chart in the zone that the user had chosen.
bool HasShownTimes(const LKEEPER_VSL7& record) {
  return record.period == kIntradayLinePeriod && !(record.font_flags & kMarketTimeFlag);
}

}  // namespace

LineOwner LineOwner::Of(STKPTR stock, int period) {
  const IDS* record = GetNameRecord(stock);
  if (!record) return {};
  return {GetMarket(stock.market)->folder(), record->code.view(), period};
}

bool LineOwner::IsDayBased() const {
  return BarCycle{static_cast<ChartCycle>(period)}.IsDayBased();
}

const IDS* LineOwner::FindRecord() const {
  const TMarketData* found = FindMarketByName(market);
  return found ? found->FindStockByCode(code) : nullptr;
}

PackedDateTime LineOwner::ToShownTime(PackedDateTime stamp) const {
  const TMarketData* found = FindMarketByName(market);
  // Day-based stamps stand for dates, which a change of zone could shift by a day. For an unknown
  // market there is no zone to go by.
  if (!found || IsDayBased()) return stamp;
  return CReferMgr::GetInstance().ExchangeToDisplay(found->index(), stamp);
}

PackedDateTime LineOwner::FromShownTime(PackedDateTime shown) const {
  const TMarketData* found = FindMarketByName(market);
  if (!found || IsDayBased()) return shown;
  const auto time = DateTimeFields::FromPacked(shown);
  return CReferMgr::GetInstance().DisplayToExchange(found->index(), time).ToPacked();
}

bool LineOwner::operator==(const LineOwner& other) const {
  return period == other.period && EqualsIgnoringCase(code, other.code) &&
         EqualsIgnoringCase(market, other.market);
}

std::optional<std::vector<LKEEPER_VSL7>> DecodeLineRecords(ByteView file) {
  const GbkView magic = file.TakeUpTo(kLineMagic.size()).AsText();
  const std::optional<uint32_t> count = file.Read<uint32_t>();
  // The count is read before this test, so a file too short for its header is refused like one of
  // another kind.
  if (!count || (magic != kLineMagic && magic != kOldLineMagic)) return std::nullopt;
  std::vector<LKEEPER_VSL7> records;
  if (magic == kLineMagic) {
    records = file.ReadUpTo<LKEEPER_VSL7>(*count);
  } else {
    for (const LKEEPER_VSL6& old : file.ReadUpTo<LKEEPER_VSL6>(*count)) {
      if (IsConvertible(old)) records.push_back(ConvertLineRecordV6(old));
    }
  }
  return records;
}

Bytes EncodeLineRecords(std::span<const LKEEPER_VSL7> records) {
  // Four bytes of magic, four of count, then 480 for each record: two lines take 968 bytes.
  Bytes file = ByteView(kLineMagic).ToBytes();
  AppendRecord(file, static_cast<uint32_t>(records.size()));
  Append(file, ByteView::OfAll(records));
  return file;
}

bool IsPossibleLine(const LKEEPER_VSL7& record) {
  const auto is_below = [](int32_t value, size_t limit) {
    return value >= 0 && static_cast<size_t>(value) < limit;
  };
  const size_t anchors = AnchorCountOf(record.kind);
  // The mask hides the sign: -256 would pass as pane 0, so the whole number is tested too. Only
  // the prices in use must be finite; the other slots may hold anything.
  return anchors > 0 && is_below(record.period, kChartCycleCount) && record.pane >= 0 &&
         is_below(record.pane & kPaneMask, kMaxChartWindows) &&
         std::all_of(record.prices, record.prices + anchors,
                     [](float price) { return std::isfinite(price); });
}

bool IsStaleLineRecord(const LKEEPER_VSL7& record) {
  if (record.period != kIntradayLinePeriod || !IsPossibleLine(record)) return false;
  const IDS* instrument = record.owner().FindRecord();
  // Without its instrument the start of the trading day is unknown, and the record is kept.
  if (!instrument) return false;
  const std::vector<LineAnchor> anchors = ToDrawnLine(record).anchors;
  // The earliest anchor decides, so one from the day before makes the line stale even if another
  // is of today. IsPossibleLine has made sure that there is an anchor to compare.
  return std::ranges::min(anchors, {}, &LineAnchor::stamp).stamp < TradingDayStartOf(*instrument);
}

TLine ToDrawnLine(const LKEEPER_VSL7& record) {
  TLine line{.kind = static_cast<DrawingKind>(record.kind),
             .pane = record.pane & kPaneMask,
             .formula = record.pane >> kPaneBits,
             .visible = record.visible != 0,
             .color = ToColor(record.color),
             .pen_width = record.pen_width,
             .pen_style = static_cast<int8_t>(record.pen_style)};
  for (size_t i = 0; i < line.info().anchor_count; ++i) {
    const PackedDateTime stamp = record.stamps[i];
    line.anchors.push_back(
        {HasShownTimes(record) ? record.owner().FromShownTime(stamp) : stamp, record.prices[i]});
  }
  if (line.kind == DrawingKind::kText) {
    // The last byte of each field is left out, so at most 255 bytes of text and 31 of the font's
    // name are taken.
    line.text = record.text.view().Left(sizeof record.text - 1);
    // The mask keeps kMarketTimeFlag out of the line's font.
    line.font = {record.font_face.view().Left(sizeof record.font_face - 1), record.font_size,
                 record.font_flags & kLineFontFlags};
  }
  return line;
}

LKEEPER_VSL7 ToLineRecord(const TLine& line, const LineOwner& owner) {
  LKEEPER_VSL7 record{.pane = line.pane | line.formula << kPaneBits,
                      .period = owner.period,
                      .market = owner.market.view(),
                      .code = owner.code.view(),
                      .kind = static_cast<uint16_t>(line.kind),
                      .text = line.text.view(),
                      .font_size = line.font.size,
                      .color = static_cast<uint32_t>(line.color),
                      .font_flags = line.font.flags,
                      .font_face = line.font.face.view(),
                      .pen_style = line.pen_style,
                      .pen_width = line.pen_width,
                      .visible = line.visible};
  // The stamps are stored in the market's time. Without the flag, ToDrawnLine would take them for
  // the user's zone and shift them.
  if (owner.period == kIntradayLinePeriod) record.font_flags |= kMarketTimeFlag;
  // The record has room for 16 anchors, and a line must not bring more. Slots past its last anchor
  // keep their defaults.
  std::ranges::transform(line.anchors, record.stamps, &LineAnchor::stamp);
  std::ranges::transform(line.anchors, record.prices, &LineAnchor::price);
  return record;
}

}  // namespace vexa
