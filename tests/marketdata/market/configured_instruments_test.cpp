/*
 * Checks instruments that are defined by settings files: virtual contracts that mirror real ones,
 * special indices and the overlay chosen for a stock. Each test writes its file first and then
 * reloads the store, rebuilds the maps or simply asks, so a changed file is followed by the step
 * that makes it count. Stocks are looked up afresh by code.
 */
#include "marketdata/codes/configured_instruments.h"

#include "marketdata/codes/virtual_contracts.h"
#include "support/marketdata/history_aids.h"
#include "support/marketdata/test_store.h"

namespace vexa {
namespace {

using enum HistoryFileKind;
using testing::ElementsAre;

TEST(VirtualContracts, MirrorRealOnesOfAnyMarket) {
  TestStore store;
  // A 0 means the section's own market, and text after the real code is ignored. 010101 lacks the
  // market number, 2100 has no such contract and "none" is no stock, so these three give no
  // mirror.
  WriteText("..\\cfg\\vmap4clnt.ini",
            "[SHFE]\n010120=0,010102,ignored\n010101=010102\n010902=2100,010102\nnone=0,010102\n"
            "[CZCE]\n030105=2000,010102\n[DCE]\n010101=0,010102\n");
  BuildVirtualContractMaps();
  const auto mirrors = FindVirtualContracts(store.Stock("010102"));
  EXPECT_THAT(std::vector(mirrors.begin(), mirrors.end()),
              ElementsAre(store.Stock("030105"), store.Stock("010120")));
  EXPECT_EQ(FindRealContract(store.Stock("010120")), store.Stock("010102"));
  EXPECT_FALSE(FindRealContract(store.Stock("010101")));

  WriteText("..\\cfg\\vmap4clnt.ini", "[SHFE]\n010120=0,010101\n");
  BuildVirtualContractMaps();
  EXPECT_TRUE(FindVirtualContracts(store.Stock("010102")).empty());
  // A reload empties the maps, and they stay empty until they are built again.
  store.Reload();
  EXPECT_FALSE(HasVirtualContracts());
}

TEST(VirtualContracts, ANewMainContractTakesTheDayOfTheFormerAlsoAfterARestart) {
  constexpr char kPairs[] = "..\\cfg\\vmap4clnt.ini";
  TestStore store;
  const auto day_of = [](GbkView code) { return FileOf(TestStore::Stock(code), kTrend).path(); };
  WriteText(kPairs, "[SHFE]\n010120=0,010101\n010902=0,010101\n");
  // This first call notes the present pairs, so it comes before the day files that must survive
  // it.
  DeleteDaysOfFormerMains();
  for (const GbkView code : {GbkView("010101"), GbkView("010120"), GbkView("010902")}) {
    WriteText(day_of(code), "");
  }
  EXPECT_THAT(DeleteDaysOfFormerMains(), ElementsAre());
  const PackedDateTime yesterday(2026, 10, 12, 15, 0);
  const std::vector<ShownBar> bars = {{yesterday}, {{2026, 10, 12, 21, 5}}, {{2026, 10, 13, 9, 5}}};
  WriteBars(store.Stock("010120"), KLineFileType::kMinute5, bars);

  WriteText(kPairs, "[SHFE]\n010120=0,010102\n010902=0,010101\n");
  // The former pairs must outlast the reload, or the change from 010101 to 010102 would go
  // unnoticed.
  store.Reload();
  EXPECT_THAT(DeleteDaysOfFormerMains(), ElementsAre(store.Stock("010120")));
  EXPECT_FALSE(PathExists(day_of("010120")));
  EXPECT_TRUE(PathExists(day_of("010101")) && PathExists(day_of("010902")));
  const RecordFile kept = FileOf(store.Stock("010120"), KLineFileType::kMinute5);
  // The bars of 21:05 and 09:05 belong to the current trading day of the former contract and go.
  // The file has just been rewritten, yet it must still count as written before today.
  EXPECT_THAT(Shown(kept.Read<KLineBar>()), ElementsAre(ShownBar{yesterday}));
  EXPECT_TRUE(WrittenBeforeToday(kept.path(), *FindMarketByCode(market_code::kShfe)));
  EXPECT_THAT(DeleteDaysOfFormerMains(), ElementsAre());
}

TEST(SpecialIndices, AreNamedByEitherCode) {
  TestStore store;
  // 030101 is found through its other code, SR701. The entry c names a different market than the
  // one asked for, and d has no code at all.
  WriteText("..\\cfg\\spconfig.ini",
            "[LXIDX]\na=1000,\"000300\"\nb=2200,SR701\nc=2100,010101\nd=2000\n");
  store.Reload();
  EXPECT_TRUE(IsLxIndexStock(kSampleShse, "000300"));
  EXPECT_TRUE(IsLxIndexStock(kSampleCzce, "030101"));
  EXPECT_FALSE(IsLxIndexStock(kSampleShfe, "010101"));
  EXPECT_FALSE(IsLxIndexStock(kSampleShfe, "none"));
}

TEST(FastOverlay, ComesFromTheSettingOrTheBuiltInList) {
  const TestStore store;
  // The key is the first four digits of a stock's code. Numbers after the overlay's code are kept
  // in 16 bits, so 65537 becomes 1.
  WriteText("..\\cfg\\Setting.ini", "[FastOverlap]\n0101=4000,EURUSD,65537\n");
  EXPECT_EQ(FindFastOverlapForStock(store.Stock("040112")), &store.Record("000300"));
  EXPECT_THAT(GetFastOverlapSetting("0401"), ElementsAre(0, 21004, 2300));
  EXPECT_EQ(FindFastOverlapForStock(store.Stock("010101")), &store.Record("EURUSD"));
  EXPECT_THAT(GetFastOverlapSetting("0101"), ElementsAre(1));
  EXPECT_EQ(FindFastOverlapForStock(store.Stock("030101")), nullptr);
  EXPECT_TRUE(GetFastOverlapSetting("0301").empty());

  // 04011 begins with the built-in key 0401 but has only five characters, and it gets no overlay.
  GetMarket(kSampleCffex)->ReplaceNames({{MakeNameRecord({"04011"})}});
  EXPECT_EQ(FindFastOverlapForStock(store.Stock("04011")), nullptr);
}

}  // namespace
}  // namespace vexa
