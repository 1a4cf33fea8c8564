// Holding the terminal's store against the simulator's markets.
#pragma once

#include <gtest/gtest.h>

#include "marketdata/market/quote_record.h"
#include "marketdata/market/stk_ptr.h"
#include "support/sim/test_simulator.h"

namespace vexa {

// The store's handle of the instrument; one of no instrument if the store lacks it.
STKPTR StoredStock(const SimStock& stock);

// Whether the store has all of the simulator's present quote. A failure names the first field that
// differs.
testing::AssertionResult StoreHasQuote(TestSimulator& simulator, const SimStock& stock);

}  // namespace vexa
