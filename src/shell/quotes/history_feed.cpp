#include "shell/quotes/history_feed.h"

#include "indicator/formula_bars.h"
#include "marketdata/history/data_agent.h"
#include "net/info/request_queue.h"
#include "shell/frame/frame_hooks.h"
#include "shell/quotes/subscription_planner.h"

namespace vexa {

void FeedHistoryAgents(FrameHooks& hooks, Mailbox& mailbox) {
  hooks.quote.Add(QuoteStage::kHistory, [](const QuoteUpdate& update) {
    CDataAgent::ApplyQuoteUpdate(update.stock, update.changes);
  });
  hooks.batch_end.Add(&CDataAgent::EndBatchAll);
  hooks.subscription_sources.Add([](WantedStocks& wanted) {
    for (const STKPTR stock : CDataAgent::InstrumentsInUse()) wanted.AddSubscription(stock);
    for (const STKPTR stock : CVxDataReady::InstrumentsInUse()) wanted.AddSubscription(stock);
  });
  hooks.each_second.Add(SecondStage::kLinks, [](uint32_t) { ExpireQueuedRequests(); });
  mailbox.On<HistoryArrived>(&CDataAgent::OnHistoryArrived);
}

}  // namespace vexa
