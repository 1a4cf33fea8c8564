// The texts and colours that several trade lists share.
#pragma once

#include "platform/os/color.h"
#include "tradesession/book/trade_texts.h"
#include "tradesession/contracts/contract_info.h"

namespace vexa {

// Padded with a full-width blank, so that opposites stand apart in their column.
QString DirectionCell(TradeDirection direction);
QString DirectionCell(PositionDirection side);
QString OffsetCell(OffsetFlag offset);

// An average is as fine as the contract's tick, and has up to 4 decimals in any case.
QString PriceCell(double price, const CContractInfo* contract);
QString OrderPriceCell(const CVexaOrderField& order, const CContractInfo* contract);
// Empty for 0.
QString OptionalPriceCell(double price, const CContractInfo* contract);
QString ContractNameCell(const CContractInfo* contract);

Color DirectionTint(QStringView text);
Color OffsetTint(QStringView text);
Color ProfitTint(QStringView text);

}  // namespace vexa
