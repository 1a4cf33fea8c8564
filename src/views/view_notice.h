// What the frame and the page tell a view.
#pragma once

#include "core/time/packed_time.h"
#include "marketdata/block/block.h"
#include "marketdata/market/quote_notice.h"

namespace vexa {

struct VIEW_ATTR_15;

enum class NoticeCode {
  // `stock`, `changes`. A view only marks what changed, and repaints at kBatchEnd.
  kQuoteChanged = 0,
  // `stock`, `block`; for a chart `source`, for a quote table `sort_column`.
  kShowStock = 1,
  // `pulse`.
  kTimer = 8,
  // `block`.
  kBlocksChanged = 10,
  // `zoom_step`.
  kFontZoom = 15,
  // `stock`.
  kWeightsArrived = 17,
  // `stock`, `day`.
  kPastTrendArrived = 18,
  kToggleInfoMarks = 19,
  kBatchEnd = 20,
  // The user has changed the columns of some quote table or option board.
  kColumnsChanged = 21,
  // `stock`.
  kReferenceLinesChanged = 22,
};

enum class TimerPulse { kTurnPage = 0, kSort = 1, kRefresh = 2, kChartSecond = 3 };

struct ViewNotice {
  NoticeCode code;
  STKPTR stock;
  QuoteChanges changes;
  BlockId block = BlockId::kFirst;
  const VIEW_ATTR_15* source = nullptr;
  // With kShowStock: a timer has turned to it, and not the user.
  bool by_timer = false;
  int sort_column = 0;
  TimerPulse pulse = TimerPulse::kTurnPage;
  // +1 enlarges, -1 reduces.
  int zoom_step = 0;
  PackedDateTime day{};
};

}  // namespace vexa
