// A market store with a few options of every kind, and the data centres loaded from it.
//
//   OptionStore store;
//   store.Quote("m2701").last = 3000;
//   CalcCenter::Get<OptionsCalculator>().CalcIntrinsicValue(store.Stock("m-call"));
#pragma once

#include "support/calc/calc_scope.h"
#include "support/marketdata/test_store.h"

namespace vexa {

// In each market type 0 holds what is written on, and the last type the options.
//
//   market  underlyings            options
//   SHFE    cu2701                 cu-call (70000)
//   DCE     m2701, m2705           m-call, m-put (2800), m-far (a call on m2705 at 3100)
//   CZCE    SR2701                 SR-put (5800, written SR701)
//   GFEX    si2701                 si-call (9000; needs [OptionParseRule] Rule1=2400)
//   CFFEX   IF2612, SHSE's 000300  IO-call, IO-put (4000)
//   SHOP    SHSE's 510050          50-call (2.8), 50-put (3.2), both of 2612
//   SZOP    SZSE's 159919          300-call (4.0) of 2703
std::vector<TestMarket> OptionMarkets();

// Their indexes.
enum OptionMarket : uint8_t {
  kOptionShfe,
  kOptionDce,
  kOptionCzce,
  kOptionGfex,
  kOptionCffex,
  kOptionShse,
  kOptionSzse,
  kOptionShop,
  kOptionSzop,
};

class OptionStore : public TestStore {
 public:
  explicit OptionStore(const std::vector<TestMarket>& markets = OptionMarkets(),
                       Content content = Content::kEmpty);

  // The markets and then the centres, after a test has written settings or lists.
  void Reload();

 private:
  CalcScope registries_;
};

}  // namespace vexa
