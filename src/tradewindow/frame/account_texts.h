// What the account's strip and the floating window's caption say.
#pragma once

#include "tradesession/trade_session.h"

namespace vexa {

inline constexpr char kTradeLinkLostText[] = "交易服务器已断开。正在自动重连，请等待...";

// In the base currency, and then in brackets those others of which there is any.
QString AvailableFundsText(const TradeBook& book);
// Empty while the session is locked or has no account.
QString AvailableFundsText(const TradeSession& session);

}  // namespace vexa
