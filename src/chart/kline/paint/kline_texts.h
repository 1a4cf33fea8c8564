// What a K-line chart writes about its instrument, its period and its bars.
#pragma once

#include "chart/cursor_marks.h"
#include "chart/kline/model/kline_data.h"

namespace vexa {

// A piece of a line, and the room after it.
struct TextRun {
  QString text;
  Color color{};
  int gap = 0;
};

// "日线", "7分".
QString KLinePeriodText(BarCycle cycle);
// "沪铜2701(CU2701)<日线>"; empty without an instrument.
QString KLineTitle(const KLineData& data);
// The day's prices, for a chart without its information panel.
std::vector<TextRun> TitleQuoteOf(const KLineData& data);

// The day of a position, or the minutes that it covers.
QString PositionDateText(const KLineData& data, int position);
DataWindow DataWindowOf(const KLineData& data, std::optional<int> position);

}  // namespace vexa
