/*
 * Sends a request through NormalClient and waits for its effect. A timeout is a fatal failure that
 * leaves only the function here, so the calling test runs on unless it checks for that.
 */
#include "support/shell/ranking_waits.h"

#include "marketdata/column_id.h"
#include "marketdata/market/market_table.h"
#include "net/info/info_client.h"
#include "net/info/info_events.h"
#include "shell/main_frame/main_frame.h"
#include "support/platform/waiting.h"
#include "support/sim/stored_quotes.h"

namespace vexa {

void AwaitRankingsSoFar() {
  bool answered = false;
  Mailbox mailbox;
  mailbox.On<FastChangeUpdated>([&](const FastChangeUpdated&) { answered = true; });
  // This request of its own is the marker: once it is answered, those before it have been too.
  NormalClient->RequestSortData(0, ColumnId::kFastChange, {StoredStock(sim_stock::kCopper)},
                                mailbox.handle(), SortDelivery::kFastChange);
  ASSERT_TRUE(WaitUntil([&] { return answered; }));
}

void FetchNewNames(TMFrame& frame, uint16_t market_code) {
  // The hook stays with the frame after this function returns, so the flag is shared with it
  // instead of being a local captured by reference.
  const auto rebuilt = std::make_shared<bool>(false);
  frame.hooks().after_blocks_rebuilt.Add([rebuilt](uint8_t) { *rebuilt = true; });
  NormalClient->RequestCodeUpdate(FindMarketIndexByCode(market_code));
  ASSERT_TRUE(WaitUntil([&] { return *rebuilt; }));
}

}  // namespace vexa
