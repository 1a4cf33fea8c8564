// The records of the drawn-line file, and the way between them and lines.
#pragma once

#include "drawing/model/line.h"
#include "marketdata/market/instrument.h"
#include "marketdata/market/stk_ptr.h"
#include "platform/os/bytes.h"

namespace vexa {

// Of the intraday chart. The others are a K-line chart's ChartCycle.
inline constexpr int kIntradayLinePeriod = 0;

// Whose lines: those of one instrument in one period. Unlike a handle it outlasts a name table.
struct LineOwner {
  // Empty if there is no such instrument.
  static LineOwner Of(STKPTR stock, int period);

  bool empty() const { return code.empty(); }
  bool IsDayBased() const;
  // Null when the instrument is gone.
  const IDS* FindRecord() const;
  // Lines keep the market's time. The user reads and types it in the zone that he has chosen.
  PackedDateTime ToShownTime(PackedDateTime stamp) const;
  PackedDateTime FromShownTime(PackedDateTime shown) const;
  // Blind to case.
  bool operator==(const LineOwner& other) const;

  Gbk market;
  Gbk code;
  int period = kIntradayLinePeriod;
};

#pragma pack(push, 1)

struct LKEEPER_VSL7 {
  LineOwner owner() const { return {market.view(), code.view(), period}; }

  int32_t pane = 0;
  int32_t period = 0;
  FixedGbk<9> market;
  FixedGbk<21> code;
  uint16_t kind = 0;
  PackedDateTime stamps[16];
  float prices[16] = {};
  FixedGbk<256> text;
  int32_t font_size = 0;
  uint32_t color = 0;
  int32_t font_flags = 0;
  FixedGbk<32> font_face;
  int32_t pen_style = 0;
  int32_t pen_width = 0;
  int32_t visible = 0;
};
static_assert(sizeof(LKEEPER_VSL7) == 480);

struct LKEEPER_VSL6 {
  // The formula that the pane showed.
  FixedGbk<16> pane_name;
  int32_t period = 0;
  FixedGbk<9> market;
  FixedGbk<21> code;
  uint16_t kind = 0;
  PackedDateTime stamps[2];
  float prices[2] = {};
  FixedGbk<256> text;
  int32_t font_size = 0;
  uint32_t color = 0;
  int32_t font_flags = 0;
  FixedGbk<32> font_face;
};
static_assert(sizeof(LKEEPER_VSL6) == 368);

#pragma pack(pop)

// All records of a file of either version, but for what the old one kept of sub-charts. Nothing for
// any other file.
std::optional<std::vector<LKEEPER_VSL7>> DecodeLineRecords(ByteView file);
Bytes EncodeLineRecords(std::span<const LKEEPER_VSL7> records);

// False for one of a later version, or damaged. It stays in the file.
bool IsPossibleLine(const LKEEPER_VSL7& record);
// An intraday line lasts for its trading day.
bool IsStaleLineRecord(const LKEEPER_VSL7& record);

// For a possible line.
TLine ToDrawnLine(const LKEEPER_VSL7& record);
LKEEPER_VSL7 ToLineRecord(const TLine& line, const LineOwner& owner);

}  // namespace vexa
