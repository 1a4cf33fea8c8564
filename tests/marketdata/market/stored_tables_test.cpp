/*
 * Pins down the binary tables on disk byte by byte, and what loading, resetting and adopting
 * served tables does to them. Layout builds the expected bytes from zeros and a few fields, so a
 * shifted field fails the comparison. Names, extended names, quotes and finance figures lie in
 * separate files whose records correspond by position alone. That is why replacing a name table
 * has to move the rest with it, and why the order and success of the saves matter. Damaged, short
 * or oversized files must load within fixed bounds.
 */
#include "marketdata/market/data_limits.h"
#include "platform/os/files/file.h"
#include "platform/os/format.h"
#include "support/marketdata/served_names.h"
#include "support/marketdata/test_store.h"

namespace vexa {
namespace {

using testing::ElementsAre;

// The names and the extended names lie in files that differ by a single letter, nametbl and
// nametble.
constexpr char kNames[] = "..\\data\\SHFE\\nametbl.dat";
constexpr char kExtNames[] = "..\\data\\SHFE\\nametble.dat";
constexpr char kQuotes[] = "..\\data\\SHFE\\real.dat";
constexpr char kFinance[] = "..\\data\\SHSE\\Finance.dat";

// `size` zeros, with the given bytes at the given offsets.
Bytes Layout(size_t size, std::initializer_list<std::pair<size_t, const char*>> fields) {
  // Nothing checks the bounds here, so a field must end within `size`.
  Bytes bytes(size);
  for (const auto& [offset, hex] : fields) std::ranges::copy(Hex(hex), bytes.begin() + offset);
  return bytes;
}

// Goes through the file and back. value() throws if the list does not load at all, so callers can
// index the result after checking its size.
std::vector<MarketInfo> WriteAndLoad(const std::vector<MarketInfo>& markets) {
  WriteBytes(kMarketListFile, EncodeMarketList({}, markets));
  return LoadMarketInfoFile().value();
}

TEST(MarketList, HasTheStoredLayoutAndLoadsInMinutes) {
  const CoreHome home;
  MarketInfo market =
      MakeMarket(2000, "SH", MarketKind::kDomesticFutures,
                 {MakeStockType(StockKind::kFuture, "M", {{2100, 2500}, {3300, 3900}})})
          .info;
  market.name = "沪"_gbk;
  market.time_zone = -5;
  // A header of 10 bytes is followed by 256 slots of 1743 bytes, 446218 in all, even for a single
  // market. The header holds two numbers and the count. Integers are little-endian, so d007 is
  // 2000 and fbff is -5.
  const Bytes expected = Layout(446218, {{0, "01000000 02000000 0100"},
                                         {10, "d007 01 bba6"},
                                         {10 + 24, "5348"},
                                         {10 + 33, "fbff 0800 0100 3408 3c0f"},
                                         {10 + 43, "64 4d"},
                                         {10 + 43 + 22, "4d"},
                                         {10 + 43 + 31, "02 3408 e40c 0000 0000 c409 3c0f"},
                                         {10 + 43 + 48, "05"},
                                         {10 + 1739, "646174"}});
  EXPECT_TRUE(EncodeMarketList({1, 2}, {&market, 1}) == expected);

  WriteBytes(kMarketListFile, expected);
  const MarketInfo loaded = LoadMarketInfoFile().value().at(0);
  // The file keeps times as hour and minute digits and loading turns them into minutes: 2100 is 21
  // * 60 = 1260, and 3900 is 39 * 60 = 2340.
  EXPECT_EQ(loaded.open, 1260);
  EXPECT_EQ(loaded.close, 2340);
  EXPECT_THAT(loaded.types[0].opens, ElementsAre(1260, 1980, 0, 0));
  EXPECT_THAT(loaded.types[0].closes, ElementsAre(1500, 2340, 0, 0));
}

TEST(MarketList, KeepsTheWholeRecordsOfAShortFile) {
  TestStore store;
  const Bytes whole = ReadBytes(kMarketListFile);
  // Fewer than 10 bytes hold no header and yield no list, written as -1, while a bare header is an
  // empty list. The first record is complete at 10 + 1743 = 1753 bytes, and 5300 bytes reach past
  // the third, which ends at 5239.
  const std::pair<size_t, int> cases[] = {{0, -1},   {9, -1},   {10, 0},
                                          {1752, 0}, {1753, 1}, {5300, 3}};
  for (const auto& [size, count] : cases) {
    WriteBytes(kMarketListFile, {whole.data(), size});
    const auto markets = LoadMarketInfoFile();
    EXPECT_EQ(markets ? static_cast<int>(markets->size()) : -1, count) << size << " bytes";
  }
}

// Counts from the file are cut to what the arrays hold: 32 types and 4 sessions. One market of the
// 256 is dropped. The extension lies behind the types in the record and must come through
// unharmed.
TEST(MarketList, BoundsItsCounts) {
  const CoreHome home;
  MarketInfo market = SampleMarkets()[kSampleShfe].info;
  market.type_count = 1000;
  market.types[31].session_count = 200;
  const auto loaded = WriteAndLoad(std::vector(256, market));
  ASSERT_EQ(loaded.size(), 255u);
  EXPECT_EQ(loaded[0].type_count, 32);
  EXPECT_EQ(loaded[0].types[31].session_count, 4);
  EXPECT_EQ(loaded[0].extension.view(), "dat");
}

// Folder and extension become parts of paths, so a record with an empty folder, a parent reference
// or a separator in either is dropped, and the good one among them still loads.
TEST(MarketList, RefusesNamesThatWouldLeaveTheDataFolder) {
  const CoreHome home;
  const auto named = [](GbkView folder, GbkView extension) {
    return MarketInfo{.folder = folder, .extension = extension};
  };
  const auto loaded = WriteAndLoad({named("..", "dat"), named("..\\cfg", "dat"), named("", "dat"),
                                    named("GOOD", "dat"), named("a/b", "dat"), named("X", "/..")});
  ASSERT_EQ(loaded.size(), 1u);
  EXPECT_EQ(loaded[0].folder.view(), "GOOD");
}

TEST(NameTable, HasTheStoredLayout) {
  TestStore store;
  TMarketData& market = *GetMarket(kSampleCzce);
  market.ReplaceNames({{MakeNameRecord({"A"}), MakeNameRecord({"B1", "糖", "", 0, 2, 10})}});
  market.SetExtName("B1", "SR");
  ASSERT_TRUE(market.SaveNameTable() && market.SaveExtNames());

  // A record takes 55 bytes, starting with the type and the decimals and ending with the market
  // and its own index. Two decimals are stored as 02 and again as the scale 100, which is
  // 64000000; this is what turns 12345 into 123.45 below.
  EXPECT_EQ(ReadBytes("..\\data\\CZCE\\nametbl.dat"),
            Layout(110, {{2, "41"},
                         {44, "01000000 0100 0100 01 0000"},
                         {55, "00 02 4231"},
                         {55 + 23, "ccc7"},
                         {55 + 44, "64000000 0a00 0100 01 0100"}}));
  // Extended names are 21 bytes each and have no key. SR belongs to B1 because it is the second
  // record, so the first is written too, though empty.
  EXPECT_EQ(ReadBytes("..\\data\\CZCE\\nametble.dat"), Layout(42, {{21, "5352"}}));
  store.Reload();
  EXPECT_EQ(store.Record("B1").ToPrice(12345), 123.45);
  EXPECT_EQ(GetExtNameRecord(store.Stock("B1"))->view(), "SR");
}

// A new share comes first, and the last one has gone.
ServedTables RearrangedShares() {
  // Starting from what the market holds makes the shift the main change: 600000 moves from index 2
  // to 3. The finance entry names index 0, the new share, and says nothing of the others.
  ServedTables tables = TablesOf(*GetMarket(kSampleShse));
  tables.names.insert(tables.names.begin(), MakeNameRecord({"000000"}));
  tables.names.pop_back();
  tables.finance = {{0, {.net_profit = 9}}};
  tables.version = Hex("0102");
  return tables;
}

TEST(ServedNames, WhatIsHeldOfAnInstrumentFollowsItAlsoOnDisk) {
  TestStore store;
  store.Quote("600000").last = 7;
  // This puts the 7 on disk, while the 8 set next exists in memory alone. Both have to follow
  // their instruments.
  store.Reload();
  store.Quote("000300").last = 8;
  GetFinanceRecord(store.Stock("600000"))->figures.total_shares = 3;
  TMarketData& market = *GetMarket(kSampleShse);
  const ServedTables tables = RearrangedShares();
  // The new names and version are not the market's yet; Holds turns true once they are adopted.
  EXPECT_FALSE(Holds(market, tables));

  AdoptTables(market, tables);
  EXPECT_TRUE(Holds(market, tables));
  EXPECT_EQ(store.Stock("600000").index, 3);
  EXPECT_EQ(store.Quote("600000").last, 7);
  EXPECT_EQ(store.Quote("000300").last, 8);
  EXPECT_EQ(GetFinanceRecord(store.Stock("600000"))->figures.total_shares, 3);
  EXPECT_EQ(GetFinanceRecord(store.Stock("000000"))->figures.net_profit, 9);
  // As a kill would leave it.
  EXPECT_EQ(ReadBytes("..\\data\\SHSE\\Finance.dat").size(), 4 * 36u);
  // Record 3 is where 600000 is now, and the last price is at offset 46 of its 274 bytes. The
  // store is still loaded, so AdoptTables itself must have written the file.
  EXPECT_EQ(ReadBytes("..\\data\\SHSE\\real.dat")[3 * 274 + 46], 7);
  EXPECT_EQ(ReadBytes(market.FilePath(MarketFile::kNameHead)), tables.version);
}

// The code alone does not identify a contract, since the extended name can change under it. 010101
// turns from cu2701 into cu2801 and loses its quote and its series, and so does 010902, which is
// gone. 010102 keeps them, as neither the new name nor the other case of its extended name makes
// it another contract.
TEST(ServedNames, ACodeThatIsAnotherContractsNowInheritsNothing) {
  constexpr const char* kSeries[] = {"trend\\%s.tr4", "htrend\\%s\\2026-10-09.ot4",
                                     "min1\\%s.m12",  "min5\\%s.mi2",
                                     "min60\\%s.hr2", "day\\%s.da2"};
  TestStore store;
  TMarketData& market = *GetMarket(kSampleShfe);
  market.SetExtName("010120", "cu2701");
  const struct {
    GbkView code;
    bool keeps;
  } kCodes[] = {{"010101", false}, {"010102", true}, {"010120", true}, {"010902", false}};
  const auto file_of = [&](const char* series, GbkView code) {
    return market.DataFolder() / Format(series, code);
  };
  for (const auto& [code, keeps] : kCodes) {
    store.Quote(code).last = 7;
    for (const char* series : kSeries) WriteText(file_of(series, code), "");
  }
  // 010120 is mapped to other contracts here, so its extended name may go from cu2701 to cu2702
  // without costing it its history.
  WriteText("..\\cfg\\vmap4clnt.ini", "[SHFE]\n010120=0,010102\n");

  ServedTables tables = TablesOf(market);
  tables.names.pop_back();
  tables.names[1].name = "沪铜02"_gbk;
  tables.ext_names[0].name = "cu2801";
  tables.ext_names[1].name = "CU2702";
  tables.ext_names[2].name = "cu2702";
  AdoptTables(market, tables);
  for (const auto& [code, keeps] : kCodes) {
    for (const char* series : kSeries) {
      EXPECT_EQ(PathExists(file_of(series, code)), keeps) << series << code.ToInt();
    }
  }
  EXPECT_EQ(store.Quote("010101").last, 0);
  EXPECT_EQ(store.Quote("010102").last, 7);
  EXPECT_EQ(store.Quote("010120").last, 7);
}

// Each turn makes one of the files impossible to write. The head carries the version of the names,
// so if it outlived a failed save it would vouch for tables that are not on disk.
TEST(ServedNames, NoFailedSaveLeavesAHeadOrFiguresThatAreNotTheirs) {
  for (const MarketFile full :
       {MarketFile::kNames, MarketFile::kQuotes, MarketFile::kFinance, MarketFile::kNameHead}) {
    TestStore store;
    TMarketData& market = *GetMarket(kSampleShse);
    GetFinanceRecord(store.Stock("600000"))->figures.total_shares = 3;
    // An older head has to be there beforehand, or its absence afterwards would prove nothing.
    WriteBytes(market.FilePath(MarketFile::kNameHead), Hex("01"));
    // A folder that is not empty can neither be removed nor replaced.
    const Path blocked = market.FilePath(full);
    RemoveFile(blocked);
    WriteText(blocked / "x", "");
    AdoptTables(market, RearrangedShares());
    EXPECT_FALSE(ReadWholeFile(market.FilePath(MarketFile::kNameHead))) << +static_cast<int>(full);
    // If the head alone fails, the other files agree with each other and the figures may stay.
    if (full == MarketFile::kNameHead) continue;
    // Figures belong to names by position. Beside names or quotes that were not saved with them
    // they could be read as another instrument's, so the file has to go.
    EXPECT_FALSE(ReadWholeFile(market.FilePath(MarketFile::kFinance))) << +static_cast<int>(full);
  }
}

// Nine markets of 65535 names ask for 589815 in all, more than the common limit admits. The second
// turn replaces full tables and must reach the same total, which shows that a market's old names
// are given back before the new ones count.
TEST(ServedNames, AllMarketsTogetherHoldNoMoreThanThereAre) {
  std::vector<TestMarket> markets;
  for (uint16_t code = 1; code <= 9; ++code) {
    markets.push_back(MakeMarket(code, FormatGbk("M%d", code), MarketKind::kForex,
                                 {MakeStockType(StockKind::kCurrency, "A")}));
    markets.back().info.capacity = UINT16_MAX;
  }
  const TestStore store(markets);
  const std::vector<IDS> names(UINT16_MAX, MakeNameRecord({"A"}));
  size_t count = 0;
  for (int turn = 0; turn < 2; ++turn) {
    count = 0;
    for (const auto& market : MarketTable()) {
      market->ReplaceNames(names);
      count += market->stock_count();
    }
    EXPECT_EQ(count, kMostInstruments);
  }
}

TEST(NameTable, IsTrimmedRenumberedAndBoundedAsItLoads) {
  TestStore store;
  // Trailing spaces go, and a name of spaces becomes empty. Type 77 is beyond the market's types
  // and is brought down to 1, its last.
  std::vector<IDS> records(100, MakeNameRecord({"cu  ", "   ", "", 77}));
  // This fills the code without leaving a terminator; the loader has to end it at 20 characters.
  std::memset(records[1].code.raw, 'x', sizeof records[1].code);
  // The stored market is not believed: the record ends up with SHFE and its own position as index.
  records[1].market = 9;
  WriteBytes(kNames, ByteView::OfAll(records));
  store.Reload();

  const auto loaded = GetMarket(kSampleShfe)->instruments();
  ASSERT_EQ(loaded.size(), GetMarket(kSampleShfe)->info().capacity);
  EXPECT_EQ(loaded[0].code.view(), "cu");
  EXPECT_TRUE(loaded[0].name.empty());
  EXPECT_EQ(loaded[1].code.size(), 20u);
  EXPECT_EQ(STKPTR::FromNameRecord(&loaded[1]), (STKPTR{kSampleShfe, 1, 1}));
}

// Both files are cut at the same time but at different rates. At 55 bytes of names the first
// record is whole while its extended name has 13 of 21 bytes and stays empty; it appears from 84
// bytes on, since 84 / 4 = 21. The number of instruments depends on the names alone.
TEST(NameTable, CutAnywhereLoadsItsWholeRecords) {
  TestStore store;
  const Bytes names = ReadBytes(kNames);
  const Bytes ext_names = ReadBytes(kExtNames);
  TMarketData& market = *GetMarket(kSampleShfe);
  for (size_t size = 0; size <= names.size(); ++size) {
    WriteBytes(kNames, {names.data(), size});
    WriteBytes(kExtNames, {ext_names.data(), size / 4});
    market.LoadLocalNameTable();
    ASSERT_EQ(market.stock_count(), size / 55);
    if (size >= 55) {
      ASSERT_EQ(market.ext_names()[0].view(), size / 4 >= 21 ? "cu2701"_gbk : Gbk()) << size;
    }
  }
}

TEST(QuoteTable, HasTheStoredLayoutAndSurvivesARestart) {
  TestStore store;
  constexpr PackedTickTime kQuoted(16);
  constexpr PackedTickTime kTraded(22);
  // Each field has a number of its own, so two swapped fields cannot cancel out in the comparison.
  store.Quote("010101") = {1,          2,          3,  4,   5,    6,    7,      8,    {9, 10, 11},
                           12,         13,         14, 2.0, 15,   4.0,  2.0F,   4.0F, kQuoted,
                           {{17, 18}}, {{19, 20}}, 21, 8.0, 16.0, 32.0, kTraded};
  // The last depth level of the last instrument shows that the records do not drift: the asks
  // start at 162, and level 9 lies 72 bytes further, at 234.
  store.Quote("010902").asks[9] = {-1, 7};
  store.Unload();
  EXPECT_EQ(ReadBytes(kQuotes),
            Layout(4 * 274, {{0, "01000000 02000000 03000000 04000000 05000000 06000000"},
                             {24, "07000000 08000000 0900 0a00 0b00 0c000000 0d000000 0e000000"},
                             {50, "0000000000000040 0f000000 0000000000001040 00000040 00008040"},
                             {78, "10000000 11000000 12000000"},
                             {162, "13000000 14000000"},
                             {242, "15000000 0000000000002040 0000000000003040"},
                             {262, "0000000000004040 16000000"},
                             {3 * 274 + 234, "ffffffff 07000000"}}));
  store.Reload();
  EXPECT_EQ(store.Quote("010101").last, 14);
  EXPECT_EQ(store.Quote("010902").asks[9], (DepthLevel{-1, 7}));
}

// Three records leave the fourth instrument empty. One byte more makes the whole file unusable,
// and surplus records do no harm. The fill byte 1 makes the last price nonzero wherever a record
// was loaded.
TEST(QuoteTable, LoadsOnlyFromAWholeNumberOfRecords) {
  struct Case {
    size_t size;
    bool first_loads;
    bool last_loads;
  };
  TestStore store;
  for (const Case& each :
       {Case{3 * 274, true, false}, Case{3 * 274 + 1, false, false}, Case{50 * 274, true, true}}) {
    // Unloading saves the quotes, so it has to come before the file is replaced.
    store.Unload();
    WriteBytes(kQuotes, Bytes(each.size, 1));
    store.Reload();
    EXPECT_EQ(store.Quote("010101").last != 0, each.first_loads) << each.size;
    EXPECT_EQ(store.Quote("010902").last != 0, each.last_loads) << each.size;
  }
}

TEST(QuoteTable, ResetKeepsOnlyTheOpenInterestOfFutures) {
  TestStore store;
  for (const char* cache : {"..\\data\\SHFE\\tick\\a", "..\\data\\SHFE\\trend\\a"})
    WriteText(cache, "");
  store.Quote("010101") = store.Quote("600000") = {.last = 5, .open_interest = 9};
  GetRecentTrades(store.Stock("010101"))->last[0] = 5;

  GetMarket(kSampleShfe)->ResetQuotes(false);
  GetMarket(kSampleShse)->ResetQuotes(false);
  EXPECT_EQ(store.Quote("600000").open_interest, 0u);
  EXPECT_EQ(GetRecentTrades(store.Stock("010101"))->last[0], 0);
  // The open interest is at offset 58 of the first record, and everything else is zero. The file
  // covers the market's whole capacity, not just its four instruments.
  EXPECT_EQ(ReadBytes(kQuotes),
            Layout(GetMarket(kSampleShfe)->info().capacity * 274, {{58, "09"}}));
  EXPECT_FALSE(PathExists("..\\data\\SHFE\\tick"));
  // An ordinary reset drops the tick cache but spares the trend, which takes the stronger call
  // below.
  EXPECT_TRUE(PathExists("..\\data\\SHFE\\trend"));

  GetMarket(kSampleShfe)->ResetQuotesAndTrend();
  EXPECT_FALSE(PathExists("..\\data\\SHFE\\trend"));
}

TEST(FinanceTable, IsKeptForTheStockExchangesAlone) {
  TestStore store;
  EXPECT_EQ(GetFinanceRecord(store.Stock("010101")), nullptr);
  *GetFinanceRecord(store.Stock("000300")) = {{.net_assets_per_share = 1, .float_shares = 2}, 0.5F};
  store.Reload();
  // Records of 36 bytes lie by index, and 000300 has index 1. The 0.5 at offset 32 lies behind the
  // block of figures.
  EXPECT_EQ(ReadBytes(kFinance),
            Layout(4 * 36, {{36, "0000803f"}, {36 + 20, "00000040"}, {36 + 32, "0000003f"}}));
  EXPECT_EQ(GetFinanceRecord(store.Stock("000300"))->figures.float_shares, 2);
  EXPECT_FALSE(PathExists("..\\data\\SHFE\\Finance.dat"));
}

}  // namespace
}  // namespace vexa
