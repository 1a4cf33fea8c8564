#include "shell/quotes/history_feed.h"

#include "marketdata/history/data_agent.h"
#include "shell/frame/main_frame.h"
#include "shell/quotes/subscription_planner.h"

namespace vexa {

void FeedHistoryAgents(TMFrame& frame) {
  FrameHooks& hooks = frame.hooks();
  hooks.quote.Add(QuoteStage::kHistory, [](const QuoteUpdate& update) {
    CDataAgent::ApplyQuoteUpdate(update.stock, update.changes);
  });
  hooks.packet_end.Add(&CDataAgent::EndBatchAll);
  hooks.subscription_sources.Add([](WantedStocks& wanted) {
    for (const STKPTR stock : CDataAgent::InstrumentsInUse()) wanted.AddSubscription(stock);
  });
  frame.mailbox().On<HistoryArrived>(&CDataAgent::OnHistoryArrived);
}

}  // namespace vexa
