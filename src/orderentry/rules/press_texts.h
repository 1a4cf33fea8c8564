// What a press is told of the lots that are held.
#pragma once

#include "tradesession/session/trade_account.h"

namespace vexa {

// "持有多仓2手".
QString HeldText(PositionDirection side, int lots, const QString& flag = {});
// Why there was nothing to close. The contract may be held with another hedge flag, which the
// fields do not show; otherwise it is the given text.
QString NoneToCloseText(const TradeBook& book, GbkView code, HedgeFlag hedge, const QString& text);
// To who closes in the contracts that are picked: what his working orders may yet open there, if
// they may.
QString MayOpenText(const TradeAccount& account,
                    const std::function<bool(const ContractCode&)>& picks);

}  // namespace vexa
