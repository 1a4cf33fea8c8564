// The words for the codes of orders, fills and positions.
#pragma once

#include <QString>

#include "tradesession/context/position_key.h"

namespace vexa {

QString OrderStatusText(const CVexaOrderField& order);

// "买入" or "卖出".
QString TradeDirectionName(TradeDirection direction);
// "买" or "卖".
QString PositionSideName(PositionDirection side);
QString OffsetFlagName(OffsetFlag offset);
QString HedgeFlagName(HedgeFlag hedge);
// One character, indented but for speculation.
QString HedgeFlagShortName(HedgeFlag hedge);

// "rb2605 买开2手". Of an order: what has yet to fill, or all of it once it is filled.
QString OrderTermsText(GbkView code, TradeDirection direction, OffsetFlag offset, int volume);
QString OrderTermsText(const CVexaOrderField& order);
// "rb2605 买持仓2手".
QString HeldLotsText(const PositionKey& position, int lots);

// "12.5" of "12.5000", "0" of "-0.00".
QString TrimTrailingZeros(QString number);

}  // namespace vexa
