#include "shell/trading/frame_order_panels.h"

#include "shell/frame/frame_hooks.h"
#include "shell/quotes/subscription_planner.h"

namespace vexa {

FrameOrderPanels::FrameOrderPanels(QWidget& frame, FrameHooks& hooks, FramePage& page,
                                   TradeSession& session)
    : views_(hooks, page, session), manager_(session, views_, &frame) {
  hooks.quote.Add(QuoteStage::kOrderPrice,
                  [this](const QuoteUpdate& update) { manager_.DispatchQuote(update.stock); });
  hooks.batch_end.Add([this] { manager_.ShowMarkedQuotes(); });
  hooks.quotes_cleared.Add([this](uint8_t) { manager_.OnQuotesCleared(); });
  hooks.each_second.Add(SecondStage::kTrading, [this](uint32_t) { manager_.OnQueryFinished(); });
  hooks.style_changed.Add([this] { manager_.ApplyColourSchemeAll(); });
  hooks.subscription_sources.Add([this](WantedStocks& wanted) {
    for (const STKPTR stock : manager_.GetPanelContracts()) wanted.AddSubscription(stock);
  });
}

}  // namespace vexa
