// The texts that replies carry for the user to read, in a font of fixed width.
#pragma once

#include <span>

#include "tradegw/wire/messages.h"

namespace vexa::gateway {

Gbk InvestorText(const Session& session);
Gbk FundsText(std::span<const CurrencyFunds> currencies);
Gbk PositionDetailText(std::span<const Lot> lots);

}  // namespace vexa::gateway
