#include "shell/quotes/subscription_planner.h"

#include "calc/bonds/bonds_data_center.h"
#include "marketdata/market/lookups.h"
#include "net/link/clients.h"
#include "net/link/session.h"
#include "net/realtime/real_data_clnt.h"
#include "shell/frame/main_frame.h"
#include "views/panes/multi_view_main.h"

namespace vexa {
namespace {

// The bonds' figures are worked out against them.
void AddTreasuryFutures(WantedStocks& wanted) {
  for (const STKPTR future : BondsDataCenter::ListTreasuryFutures()) wanted.AddSubscription(future);
}

}  // namespace

void WantedStocks::AddSubscription(STKPTR stock) {
  const IDS* record = GetNameRecord(stock);
  if (record && IsMarketTypeOnline(stock.market, record->type)) {
    keys_.insert(STKMS::FromStkPtr(stock));
  }
}

SubscriptionPlanner::SubscriptionPlanner(TMFrame& frame) : frame_(frame) {
  frame.hooks().subscription_sources.Add(AddTreasuryFutures);
  frame.mailbox().On(Msg::kRefreshSubscriptions, [this] { RefreshSubscriptions(true); });
  frame.mailbox().On<ResendSubscriptions>([this](const auto&) { RefreshSubscriptions(false); });
}

void SubscriptionPlanner::RefreshSubscriptions(bool incremental) {
  if (!NormalClient || !RealDataClient || !frame_.page()) return;
  std::set<STKMS> keys;
  WantedStocks wanted(keys);
  frame_.page()->CollectStocks(keys);
  frame_.hooks().subscription_sources.Run(wanted);
  RealDataClient->UpdateSubscriptions(keys, incremental);
}

}  // namespace vexa
