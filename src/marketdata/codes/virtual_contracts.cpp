/*
 * Reads pairs of virtual and real contracts from the settings and keeps them in two maps, one for
 * each direction. The maps serve the lookups by handle and are empty until
 * BuildVirtualContractMaps runs. VirtualCodesOf and DeleteDaysOfFormerMains walk the settings
 * themselves through ForEachPair, and the latter compares them with a stored copy to find the
 * pairs that have changed.
 */
#include "marketdata/codes/virtual_contracts.h"

#include <unordered_map>

#include "core/settings/configure_mgr.h"
#include "core/text.h"
#include "marketdata/history/files/stale_history.h"
#include "marketdata/market/lookups.h"
#include "platform/os/files/profile_files.h"

namespace vexa {
namespace {

// Stands in a pair's value for the virtual contract's own market.
constexpr GbkView kSameMarket = "0";
// The pairs by which the cached days of the virtual contracts were fetched.
constexpr char kPairsOfCachedDays[] = "..\\data\\vmap4clnt.ini";

std::unordered_map<STKPTR, STKPTR> real_of_virtual;
std::unordered_map<STKPTR, std::vector<STKPTR>> virtuals_of_real;

// Calls `visit(market, virtual_code, value)`.
void ForEachPair(const auto& visit) {
  const ConfigureMgr& config = ConfigureMgr::GetInstance();
  for (const Gbk& folder : config.GetSectionNames(ConfigFile::kVirtualMap)) {
    const TMarketData* market = FindMarketByName(folder);
    // A section that names no known market is passed over.
    if (!market) continue;
    for (const auto& [code, real] : config.ReadSection(ConfigFile::kVirtualMap, folder)) {
      visit(*market, code, real);
    }
  }
}

// `target` is the real contract's market code and code.
void AddPair(const TMarketData& market, GbkView virtual_code, std::span<const Gbk> target) {
  if (target.size() < 2) return;
  // A target of "0" and a code stays in the virtual contract's market; any other first field is
  // looked up as a market code.
  const uint8_t real_market =
      target[0] == kSameMarket ? market.index() : FindMarketIndexByCode(target[0].view().ToInt());
  const auto mirror = LookupStockCode(virtual_code, market.index(), false);
  const auto real = LookupStockCode(target[1], real_market, false);
  // Both sides must be in the name tables, so the maps have to be rebuilt when those change. A
  // later pair for the same virtual contract replaces the earlier one.
  if (mirror && real) real_of_virtual[*mirror] = *real;
}

}  // namespace

void BuildVirtualContractMaps() {
  ClearVirtualContractMaps();
  ForEachPair([](const TMarketData& market, GbkView code, GbkView real) {
    AddPair(market, code, SplitQuoted(real));
  });
  // Derived from the finished map, so that a replaced pair leaves no trace in the reverse
  // direction. The hash order is arbitrary, hence the sort afterwards.
  for (const auto& [mirror, real] : real_of_virtual) virtuals_of_real[real].push_back(mirror);
  for (auto& [real, mirrors] : virtuals_of_real) std::ranges::sort(mirrors);
}

void ClearVirtualContractMaps() {
  real_of_virtual.clear();
  virtuals_of_real.clear();
}

bool HasVirtualContracts() { return !real_of_virtual.empty(); }

std::optional<STKPTR> FindRealContract(STKPTR virtual_contract) {
  const auto found = real_of_virtual.find(virtual_contract);
  if (found == real_of_virtual.end()) return std::nullopt;
  return found->second;
}

std::span<const STKPTR> FindVirtualContracts(STKPTR real_contract) {
  const auto found = virtuals_of_real.find(real_contract);
  if (found == virtuals_of_real.end()) return {};
  return found->second;
}

std::set<Gbk> VirtualCodesOf(const TMarketData& market) {
  std::set<Gbk> codes;
  ForEachPair([&](const TMarketData& listed, GbkView code, GbkView) {
    // Compares addresses, so the caller must pass the market object from the table and not a copy.
    if (&listed == &market) codes.insert(code);
  });
  return codes;
}

std::vector<STKPTR> DeleteDaysOfFormerMains() {
  std::vector<STKPTR> changed;
  const auto bring_up_to_date = [&](Profile& cached) {
    ForEachPair([&](const TMarketData& market, GbkView code, GbkView real) {
      // The whole text is compared, so a pair not yet stored counts as changed, and so does one
      // that is merely written differently.
      if (cached.GetString(market.folder(), code) == real) return;
      cached.Set(market.folder(), code, real);
      const auto mirror = LookupStockCode(code, market.index(), false);
      const auto stock = mirror ? LoadedStock::Of(*mirror) : std::nullopt;
      // Only contracts that are loaded have days deleted and are returned.
      if (!stock) return;
      DeleteDayOf(*stock);
      DeleteBarsOfDay(*stock);
      changed.push_back(*mirror);
    });
  };
  std::ignore = EditProfile(kPairsOfCachedDays, bring_up_to_date, {.flush = false});
  return changed;
}

}  // namespace vexa
