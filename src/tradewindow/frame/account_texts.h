// What the account's strip and the floating window's caption say.
#pragma once

#include "tradesession/session/trade_session.h"

namespace vexa {

// That the link to the broker is lost, or that stops and conditions see no quotes. Empty while all
// is well.
QString LinkWarning(const TradeSession& session);
// What the end of trading leaves unwatched, ahead of the question about it. Empty if that is
// nothing.
QString RestingStopsText(const TradeSession& session);

// In the base currency, and then in brackets those others of which there is any.
QString AvailableFundsText(const TradeBook& book);
// Empty while the session is locked or has no account.
QString AvailableFundsText(const TradeSession& session);

}  // namespace vexa
