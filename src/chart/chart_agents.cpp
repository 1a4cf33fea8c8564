#include "chart/chart_agents.h"

#include "marketdata/history/files/stale_history.h"
#include "net/info/request_queue.h"

namespace vexa {

void ChartAgents::Bind(STKPTR stock) {
  trend_ = {};
  recent_ticks_ = {};
  day_ticks_ = {};
  stock_ = stock.IsValid() ? stock : STKPTR();
  if (!stock_.IsValid()) return;
  trend_ = HeldAgent(stock_, {AgentKind::kTrend}, window_);
  recent_ticks_ = HeldAgent(stock_, {AgentKind::kRecentTicks}, window_);
}

const HeldAgent& ChartAgents::HoldDayTicks() {
  if (!day_ticks_ && stock_.IsValid()) day_ticks_ = HeldAgent(stock_, {AgentKind::kTicks}, window_);
  return day_ticks_;
}

void DeleteDayFiles(STKPTR stock) {
  const auto loaded = LoadedStock::Of(stock);
  if (!loaded) return;
  DeleteDayOf(*loaded);
  ForgetAnswersAbout(loaded->name.code, stock.market);
}

}  // namespace vexa
