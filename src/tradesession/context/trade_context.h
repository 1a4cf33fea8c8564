// What all the parts of one logged-in account work with.
#pragma once

#include "tradegw/trade_gateway.h"
#include "tradesession/context/quote_link.h"
#include "tradesession/context/trade_observer.h"
#include "tradesession/log/trade_log.h"
#include "tradesession/settings/trade_settings.h"

namespace vexa {

// Tells whose query a reply answers.
enum class QueryTag : uint32_t { kNone, kLogin, kRefresh, kAfterOrder, kQueryPage };

inline QueryTerms Queued(QueryTag tag) { return {.wait = true, .tag = CodeOf(tag)}; }
inline bool Answers(const TradeReply& reply, QueryTag tag) { return reply.tag == CodeOf(tag); }

struct TradeContext {
  Path ConsignFile() const { return folder / "Consign.ini"; }

  TradeGateway& gateway;
  TradeLog& log;
  const TradeEvents& events;
  const TradeState& state;
  const QuoteLink& quotes;
  Gbk user_id;
  Gbk investor_name;
  Path folder;
  // YYYYMMDD. A session does not outlast it.
  int32_t trading_day = 0;
  TradeSettings settings;
  // Dead once the session has closed: the thing to check after a box.
  Mailbox life;
};

}  // namespace vexa
