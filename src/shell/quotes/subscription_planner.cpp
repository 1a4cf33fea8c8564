/*
 * Gathers the instruments to stream and hands them to the real-time client. A request only sets
 * flags and posts one task. That task fills a single set from the page and from the
 * subscription_sources hooks, then drops what the login does not stream.
 */
#include "shell/quotes/subscription_planner.h"

#include "calc/bonds/bonds_data_center.h"
#include "marketdata/market/lookups.h"
#include "net/link/clients.h"
#include "net/link/session.h"
#include "net/realtime/realtime_client.h"
#include "shell/frame/frame_hooks.h"
#include "shell/frame/frame_page.h"
#include "views/panes/multi_view_main.h"
#include "views/view_host.h"

namespace vexa {
namespace {

// The bonds' figures are worked out against them.
void AddTreasuryFutures(WantedStocks& wanted) {
  for (const STKPTR future : BondsDataCenter::ListTreasuryFutures()) wanted.AddSubscription(future);
}

// Whether it exists, and the login has granted it.
bool IsStreamed(STKMS key) {
  const STKPTR stock = key.ToStkPtr();
  return IsMarketTypeOnline(stock.market, stock.type);
}

}  // namespace

// A stock that several sources want is held once, as the keys form a set.
void WantedStocks::AddSubscription(STKPTR stock) { keys_.insert(STKMS::FromStkPtr(stock)); }

SubscriptionPlanner::SubscriptionPlanner(FrameHooks& hooks, Mailbox& mailbox, FramePage& page)
    : hooks_(hooks), page_(page), handle_(mailbox.handle()) {
  hooks.subscription_sources.Add(AddTreasuryFutures);
  mailbox.On(Msg::kRefreshSubscriptions, [this] { RefreshSubscriptions(true); });
  mailbox.On<ResendSubscriptions>([this](const auto&) { RefreshSubscriptions(false); });
}

void SubscriptionPlanner::RefreshSubscriptions(bool incremental) {
  // One request for the whole set outweighs the others until the next send: true, false, true
  // gives false.
  incremental_ &= incremental;
  if (!std::exchange(due_, true)) PostTask(handle_, [this] { SendSubscriptions(); });
}

void SubscriptionPlanner::SendSubscriptions() {
  // Both flags are reset before the early return, so that a later request posts a task again.
  due_ = false;
  const bool incremental = std::exchange(incremental_, true);
  if (!NormalClient || !RealDataClient || !page_) return;
  std::set<STKMS> keys;
  WantedStocks wanted(keys);
  page_->CollectStocks(keys);
  hooks_.subscription_sources.Run(wanted);
  std::erase_if(keys, std::not_fn(IsStreamed));
  RealDataClient->UpdateSubscriptions(keys, incremental);
}

}  // namespace vexa
