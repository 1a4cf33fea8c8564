// The terms of the bonds and of the treasury futures' notional bonds, and which bonds can be
// delivered into which future.
#pragma once

#include <map>
#include <set>
#include <vector>

#include "calc/bonds/bond_data.h"
#include "calc/common_data_center.h"
#include "core/time/packed_time.h"

namespace vexa {

class TBlockGroup;

inline constexpr char kConversionFactorPath[] = "..\\cfg\\ChangeFactor.csv";

// The months in which treasury futures are delivered, as their names end.
inline constexpr GbkView kTreasuryMonths[] = {"03", "06", "09", "12"};

class BondsDataCenter final : public CommonDataCenter {
 public:
  static constexpr DataCenterType kType = DataCenterType::kBonds;

  // The blocks of deliverable bonds follow at the block group's next reload.
  void Load() override;
  void Clear();

  // For a treasury future, its notional bond. Null when there is none; good until the next load.
  const BondData* GetBondData(STKPTR stock) const;
  // 0 unless the bond can be delivered into the future.
  double GetConversionFactor(STKPTR bond, STKPTR future) const;

  // These search the markets of the financial futures exchange as they are now.
  static std::vector<STKPTR> ListTreasuryFutures();
  // "TF" and "03" find TF2603. No instrument when none is listed.
  static STKPTR FindFutureByMonth(GbkView product, GbkView month);
  // By our code or the exchange's.
  static const IDS* FindFutureByCode(GbkView code);

  // One for each future that has deliverable bonds, such as "TF03可交割券".
  void BuildBondBlocks(TBlockGroup& blocks) const;

 private:
  // No instrument when the market or the code is not loaded.
  static STKPTR FindListed(uint16_t market_code, GbkView code);

  void LoadBondsInfo(PackedDateTime today);
  void BuildNotionalBonds(PackedDateTime today);
  void AddNotionalBond(STKPTR future, int term_years, PackedDateTime today);
  void LoadBondValues();
  void LoadConversionFactors();

  std::map<STKPTR, BondData> bond_data_;
  // By future.
  std::map<STKPTR, std::set<STKPTR>> deliverable_bonds_;
  // By bond and future.
  std::map<std::pair<STKPTR, STKPTR>, double> conversion_factors_;
};

}  // namespace vexa
