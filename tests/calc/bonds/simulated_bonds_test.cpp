/*
 * Runs the whole chain on the shipped files and the simulator's prices: from each treasury future
 * to its notional bond, then to its block of deliverable bonds, and on to each bond's yield and
 * basis. The login comes first, then the load, then the blocks. FetchPrice both returns a price
 * and stores it, and the basis is worked out from the stored quotes, so a future and a bond must
 * have been fetched before their basis is asked for.
 */
#include <gtest/gtest.h>

#include "calc/bonds/bonds_calculator.h"
#include "calc/bonds/bonds_data_center.h"
#include "calc/data_center.h"
#include "marketdata/block/block_group.h"
#include "marketdata/market/lookups.h"
#include "support/calc/calc_scope.h"
#include "support/net/online_home.h"

namespace vexa {
namespace {

// Stores the simulator's quote, and returns the price in yuan.
double FetchPrice(TestSimulator& simulator, STKPTR stock) {
  const IDS& record = *GetNameRecord(stock);
  const int32_t last = simulator.Quote({GetMarketCode(stock.market), record.code.view()}).last;
  // The assignment inside the call is needed: CalcNetBasis gets no prices below and relies on this
  // record.
  return record.ToPrice(GetQuoteRecord(stock)->last = last);
}

TEST(SimulatedBonds, EveryDeliverableBondHasAYieldAndABasisAfterALogin) {
  OnlineHome home(TempHome::Content::kShipped);
  ASSERT_TRUE(home.LogIn());
  const CalcScope registries;
  const FakeClock clock(TestStartTime());
  DataCenter::GetInstance().LoadAll();
  const BondsDataCenter& center = DataCenter::Get<BondsDataCenter>();
  TBlockGroup blocks;

  std::set<PaymentType> payment_types;
  for (const STKPTR future : center.ListTreasuryFutures()) {
    const GbkView name = center.GetExtName(future);
    if (name.empty()) continue;
    SCOPED_TRACE(name.bytes());
    const BondData* notional = center.GetBondData(future);
    ASSERT_TRUE(notional);
    EXPECT_NEAR(
        BondsCalculator::CalcNotionalBondYield(*notional, FetchPrice(home.simulator(), future)),
        0.02, 0.01);
    // The identity is made of the product's letters and the two digits of the month: TF2612 gives
    // BuildIn_Bond_TF12.
    const BLOCK* block = blocks.FindBlockByIdentity(
        "BuildIn_Bond_" + BondsCalculator::GetLetterPrefix(name) + name.Mid(name.size() - 2));
    ASSERT_TRUE(block);
    for (const BLKSTKPTR& item : block->items) {
      const BondData* bond = center.GetBondData(item.ToStkPtr());
      ASSERT_TRUE(bond);
      SCOPED_TRACE(testing::PrintToString(bond->name.view()));
      payment_types.insert(bond->payment_type);
      const double price = FetchPrice(home.simulator(), bond->stock);
      EXPECT_NEAR(BondsCalculator::CalcYieldToMaturity(*bond, price), 0.02, 0.01);
      EXPECT_NEAR(bond->bond_value[0], price, 5);
      const double basis = BondsCalculator::CalcNetBasis(bond->stock, future);
      // 0 is what the calculator returns when something is missing, so the bound alone would let a
      // failure pass.
      EXPECT_TRUE(basis != 0 && std::abs(basis) < 4) << basis;
    }
  }
  // Also fails if the loops above never reached a bond.
  EXPECT_EQ(payment_types.size(), 3u);
}

}  // namespace
}  // namespace vexa
