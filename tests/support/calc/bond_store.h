// A store with treasury futures and bonds, on Tuesday 13 October 2026, and their files.
#pragma once

#include "calc/bonds/bond_data.h"
#include "support/calc/calc_scope.h"
#include "support/marketdata/test_store.h"

namespace vexa {

// CFFEX: 040212 TF2612, 040203 TF2703, 040512 T2612, 040912 TT2612, the virtual 040220, and the
//   index future 040112 IF2612
// CIB: 240001 and 240002; SHSE: 019701 and 019702; SZSE: 102201
// All have three decimals. No bond file is written, and no centre is loaded.
class BondStore : public TestStore {
 public:
  BondStore();

  // 2.5 % once a year, from 15 March 2024 to 15 March 2031.
  static BondsInfoRecord Terms(GbkView code);
  static void WriteTerms(const std::vector<BondsInfoRecord>& records);

 private:
  FakeClock clock_;
  CalcScope registries_;
};

}  // namespace vexa
