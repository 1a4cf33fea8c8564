/*
 * Writes a small set of markets as the files that the program loads, then loads them.
 * MakeStockType and MakeMarket build the descriptions, WriteMarkets turns them into a market list
 * and name tables, and the TestStore constructor adds settings, fixes the clock and calls Reload.
 * The files have to be in place before Reload, which creates the market data first and the blocks
 * second; Unload takes them down in reverse. Stock, Record and Quote then look instruments up in
 * the loaded data.
 */
#include "support/marketdata/test_store.h"

#include <cmath>

#include "core/process_values.h"
#include "core/settings/configure_mgr.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr uint16_t kSpareCapacity = 8;
constexpr uint8_t kShownLevels = 5;
constexpr PackedDateTime kUtcNow(2026, 10, 13, 2, 0);

// Day sessions follow the night on the same count, 24 hours on: 3300 to 3415 is 9:00 to 10:15, and
// 3730 to 3900 is 13:30 to 15:00. A night_close of 2500 is 01:00, while 2300 is still the same
// evening.
StockTypeInfo NightFutures(GbkView group_code, uint16_t night_close) {
  return MakeStockType(StockKind::kFuture, group_code,
                       {{2100, night_close}, {3300, 3415}, {3430, 3530}, {3730, 3900}});
}

void WriteNameTables(const TestMarket& market) {
  Bytes names;
  Bytes ext_names;
  // Both tables get one record for each instrument in the same order, so a row in one belongs to
  // the same row in the other. An instrument without an ext_name still takes its row.
  for (const TestInstrument& instrument : market.instruments) {
    AppendRecord(names, MakeNameRecord(instrument));
    AppendRecord(ext_names, StockExtName(instrument.ext_name));
  }
  const Path folder = Path(kDataFolder) / market.info.folder.view();
  WriteBytes(folder / Format("nametbl.%s", market.info.extension), names);
  WriteBytes(folder / Format("nametble.%s", market.info.extension), ext_names);
}

}  // namespace

StockTypeInfo MakeStockType(StockKind kind, GbkView group_code,
                            const std::vector<TestSession>& sessions) {
  StockTypeInfo type{.kind = kind,
                     .group_name = group_code,
                     .group_code = group_code,
                     .depth_levels = kShownLevels};
  // Sessions are expected in ascending order, as MakeMarket looks at the first opening only, and
  // must not outnumber the slots of the type.
  for (const TestSession& session : sessions) {
    type.opens[type.session_count] = session.open;
    type.closes[type.session_count++] = session.close;
  }
  return type;
}

TestMarket MakeMarket(uint16_t code, GbkView folder, MarketKind kind,
                      const std::vector<StockTypeInfo>& types,
                      std::vector<TestInstrument> instruments) {
  MarketInfo info{.code = code,
                  .kind = kind,
                  .name = folder,
                  .folder = folder,
                  .time_zone = static_cast<int16_t>(kChinaZone.count()),
                  .capacity = static_cast<uint16_t>(instruments.size() + kSpareCapacity),
                  .open = types.empty() ? uint16_t{0} : types.front().opens[0],
                  .extension = GbkView("dat")};
  for (const StockTypeInfo& type : types) {
    info.types[info.type_count++] = type;
    info.open = std::min(info.open, type.opens[0]);
    // Looks through all the slots, because the types may close at different times. CFFEX has
    // closes of 1500 and 1515 and opens at 930, so it runs from 930 to 1515.
    info.close = std::max(info.close, std::ranges::max(type.closes));
  }
  return {info, std::move(instruments)};
}

IDS MakeNameRecord(const TestInstrument& instrument) {
  // pow works in floating point, so its result is rounded and not cut off: 2 decimals give a
  // divisor of exactly 100.
  return {.type = instrument.type,
          .decimals = instrument.decimals,
          .code = instrument.code.view(),
          .name = instrument.name.view(),
          .divisor = static_cast<uint32_t>(std::lround(std::pow(10, instrument.decimals))),
          .trade_unit = instrument.trade_unit,
          .volume_unit = 1};
}

std::vector<TestMarket> SampleMarkets() {
  using enum MarketKind;
  using enum StockKind;
  constexpr StockKind kShare{20};
  constexpr uint16_t kForexCode = 4000;
  const std::vector<TestSession> day = {{930, 1130}, {1300, 1500}};
  // The order must match SampleMarket, whose values serve as indexes. After its three names an
  // instrument gives its type, as an index into the market's types, then decimals and trade unit:
  // 沪金2702 has type 1, PRECIOUS, and so trades until 2630, or 02:30.
  std::vector<TestMarket> markets = {
      MakeMarket(market_code::kShfe, "SHFE", kDomesticFutures,
                 {NightFutures("METAL", 2500), NightFutures("PRECIOUS", 2630)},
                 {{"010101", "沪铜2701", "cu2701", 0, 0, 5},
                  {"010102", "沪铜2702", "cu2702", 0, 0, 5},
                  {"010120", "沪铜主连", "", 0, 0, 5},
                  {"010902", "沪金2702", "au2702", 1, 2, 1000}}),
      MakeMarket(
          market_code::kCzce, "CZCE", kDomesticFutures, {NightFutures("NIGHT", 2300)},
          {{"030101", "白糖2701", "SR2701", 0, 0, 10}, {"030105", "白糖2705", "SR2705", 0, 0, 10}}),
      MakeMarket(market_code::kCffex, "CFFEX", kDomesticFutures,
                 {MakeStockType(kFuture, "INDEX", day),
                  MakeStockType(kBondFuture, "BOND", {{930, 1130}, {1300, 1515}})},
                 {{"040112", "沪深2612", "IF2612", 0, 1, 300},
                  {"040512", "十债2612", "T2612", 1, 3, 10000}}),
      MakeMarket(market_code::kShse, "SHSE", kDomesticStocks,
                 {MakeStockType(kStockIndex, "INDEX", day), MakeStockType(kShare, "A", day)},
                 {{"000001", "上证指数", "", 0, 2},
                  {"000300", "沪深300", "", 0, 2},
                  {"600000", "浦发银行", "", 1, 2, 100},
                  {"600519", "贵州茅台", "", 1, 2, 100}}),
      MakeMarket(kForexCode, "FOREX", kForex, {MakeStockType(kCurrency, "MAJOR", {{0, 2359}})},
                 {{"EURUSD", "欧元美元", "", 0, 4}}),
  };
  // MakeMarket puts every market in China's zone; this one alone counts its times from UTC.
  markets[kSampleForex].info.time_zone = 0;
  return markets;
}

void WriteMarkets(const std::vector<TestMarket>& markets) {
  std::vector<MarketInfo> infos;
  for (const TestMarket& market : markets) {
    infos.push_back(market.info);
    WriteNameTables(market);
  }
  WriteBytes(kMarketListFile, EncodeMarketList({}, infos));
  WriteBytes(Path(kDataFolder) / "ver.id", Hex("02 00 00 00"));
}

TestStore::TestStore(const std::vector<TestMarket>& markets, Content content) : CoreHome(content) {
  if (content == Content::kEmpty) {
    // Value is a time as HHMM: Friday night ends at 02:30 for SHFE, and at midnight for CZCE.
    WriteText("..\\cfg\\FridayEx.ini", "[SHFE]\nFlag=1\nValue=230\n[CZCE]\nFlag=1\nValue=0\n");
    // Without a version each would be written anew, and flushed, by every test.
    WriteText("..\\cfg\\blocks.ini", "[FileInfo]\nVersion=1\n");
  }
  WriteText(UserFolder() / "blocks.ini", "[FileInfo]\nVersion=1\n");
  WriteMarkets(markets);
  SetSystemNow(kUtcNow);
  Reload();
}

void TestStore::Reload() {
  // Both old objects go before either new one is made; emplacing data_ at once would destroy the
  // old data while the old blocks still stood. The caches are cleared in between, so that the new
  // objects see the settings as they are in the files now.
  Unload();
  ConfigureMgr::GetInstance().ClearCaches();
  data_.emplace();
  blocks_.emplace();
}

void TestStore::Unload() {
  blocks_.reset();
  data_.reset();
}

STKPTR TestStore::Stock(GbkView code) {
  // Searches by code alone, so a test's own markets should not share a code between them.
  const IDS* record = FindStockRecordAnyMarket(code);
  if (!record) qFatal("No instrument has the code %s", qUtf8Printable(code.ToQString()));
  return STKPTR::FromNameRecord(record);
}

}  // namespace vexa
