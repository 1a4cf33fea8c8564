// Virtual contracts, such as a product's main contract, which mirror the quotes of a real one.
#pragma once

#include <optional>
#include <set>
#include <span>
#include <vector>

#include "marketdata/market/stk_ptr.h"
#include "platform/os/gbk.h"

namespace vexa {

class TMarketData;

// Reads the pairs afresh from vmap4clnt.ini.
void BuildVirtualContractMaps();
void ClearVirtualContractMaps();
bool HasVirtualContracts();

std::optional<STKPTR> FindRealContract(STKPTR virtual_contract);
// In handle order; valid until the maps are built again.
std::span<const STKPTR> FindVirtualContracts(STKPTR real_contract);

// By that file, whether the maps are built or not.
std::set<Gbk> VirtualCodesOf(const TMarketData& market);
// Deletes the day's ticks, minutes and bars of those that mirror another contract than when this
// was last asked, be it in an earlier run, and returns them. Only for use online.
std::vector<STKPTR> DeleteDaysOfFormerMains();

}  // namespace vexa
