// The way from any view to the intraday chart of one day.
#pragma once

#include "core/time/packed_time.h"
#include "platform/os/messages.h"

namespace vexa {

class TMultiViewChild;

// Sent to a trend view.
struct TrendDayWanted {
  static constexpr Msg kId = Msg::kShowTrendChart;
  PackedDateTime trading_date;
};

// Has the view's pane turn to the minutes of that day, once control is back in the event loop.
void ShowTrendOfDay(TMultiViewChild& view, PackedDateTime trading_date);

}  // namespace vexa
