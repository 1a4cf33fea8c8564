// A small market store, loaded from files in a temporary home.
//
//   TestStore store;
//   store.Quote("010101").last = 70120;
//   view.Show(store.Stock("010101"));
#pragma once

#include <optional>
#include <vector>

#include "marketdata/block/block_group.h"
#include "marketdata/loading/market_loader.h"
#include "marketdata/market/lookups.h"
#include "support/core/core_home.h"

namespace vexa {

struct TestInstrument {
  Gbk code;
  Gbk name;
  Gbk ext_name;
  uint8_t type = 0;
  // The divisor is ten to this power.
  uint8_t decimals = 0;
  uint16_t trade_unit = 1;
};

struct TestMarket {
  // As in the file: times are HHMM.
  MarketInfo info;
  std::vector<TestInstrument> instruments;
};

// As HHMM. A night market's day sessions count on from 2400: 9:00 is 3300.
struct TestSession {
  uint16_t open;
  uint16_t close;
};

StockTypeInfo MakeStockType(StockKind kind, GbkView group_code,
                            const std::vector<TestSession>& sessions = {{900, 1500}});
// In zone +8, open for as long as any of its types, with room for a few more instruments.
TestMarket MakeMarket(uint16_t code, GbkView folder, MarketKind kind,
                      const std::vector<StockTypeInfo>& types,
                      std::vector<TestInstrument> instruments = {});
IDS MakeNameRecord(const TestInstrument& instrument);

// 0 SHFE, nights to 01:00 (type 0) and 02:30 (1): 010101 沪铜2701 cu2701, 010102, 010120 沪铜主连,
//   010902 沪金2702 au2702
// 1 CZCE, nights to 23:00: 030101 白糖2701 SR2701, 030105
// 2 CFFEX, days: 040112 IF2612, and the bond future 040512 T2612
// 3 SHSE: the indices 000001 and 000300, the shares 600000 and 600519
// 4 FOREX, around the clock in zone 0: EURUSD
std::vector<TestMarket> SampleMarkets();

// Their indexes.
enum SampleMarket : uint8_t { kSampleShfe, kSampleCzce, kSampleCffex, kSampleShse, kSampleForex };

// The market list, the name tables and the data version, into the current home.
void WriteMarkets(const std::vector<TestMarket>& markets);

// SystemNow is Tuesday 13 October 2026, 10:00 in Beijing. The markets are dormant and have no
// quotes. Friday night ends at 02:30 on SHFE and at midnight on CZCE.
class TestStore : public CoreHome {
 public:
  explicit TestStore(const std::vector<TestMarket>& markets = SampleMarkets(),
                     Content content = Content::kEmpty);
  explicit TestStore(Content content) : TestStore(SampleMarkets(), content) {}

  // As a restart does: after a test has written settings, calendars or block files.
  void Reload();
  // Leaves the files, for a test that makes a TDataIO or a TBlockGroup of its own.
  void Unload();

  // In any market; these end the test program when there is no such code.
  static STKPTR Stock(GbkView code);
  static const IDS& Record(GbkView code) { return *GetNameRecord(Stock(code)); }
  static QuoteRecord& Quote(GbkView code) { return *GetQuoteRecord(Stock(code)); }

 private:
  std::optional<TDataIO> data_;
  std::optional<TBlockGroup> blocks_;
};

}  // namespace vexa
