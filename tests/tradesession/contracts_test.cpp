/*
 * Checks how contract codes are tied to quotes, positions, stops and product defaults, and how
 * settings and shortcuts are read and written back. Tests on a TradeRig place holdings with its
 * broker, while those on a HandSession pass the instrument and position lists straight to LogIn.
 * Presets and stop files are written before the login that has to pick them up, and a second login
 * or Restart shows what was really stored. Stops are tested by storing a quote, running the
 * monitor and looking at the orders inserted.
 */
#include <gmock/gmock.h>

#include "platform/os/files/file.h"
#include "platform/os/files/profile_files.h"
#include "support/platform/waiting.h"
#include "support/tradesession/hand_session.h"
#include "support/tradesession/trade_rig.h"
#include "tradegw/account_folder.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::Field;
using testing::IsEmpty;
using testing::SizeIs;

TEST(ContractCodes, GiveALookupCodeAndAProduct) {
  // The lookup code drops the year and keeps the month, so rb1805 gives rb05, and contracts a year
  // apart share one. Some products are renamed on the way: CN1809 becomes A5009 and TA605 becomes
  // T05. Codes without a trailing month pass unchanged, and an option's product keeps everything
  // before the strike.
  const std::array<GbkView, 3> cases[] = {
      {"CN1809", "A5009", "CN"},   {"rb1805", "rb05", "rb"},
      {"a1805", "a05", "a"},       {"TA605", "T05", "TA"},
      {"HSI1806", "HSI06", "HSI"}, {"CAD3M", "CAD3M", "CAD"},
      {"XAU", "XAU", "XAU"},       {"m2605-C-3000", "m2605-C-3000", "m2605-C-"}};
  for (const auto& [code, lookup, product] : cases) {
    EXPECT_EQ(QuoteLookupCode(code), lookup);
    EXPECT_EQ(CodeWithoutMonth({.instrument_id = code}), product);
  }
}

TEST(Contracts, ADomesticFutureNeverBindsToAForeignNamesake) {
  const OptionStore store(TradeMarkets());
  EXPECT_TRUE(FindQuotedInstrument({GbkView("COMEX"), GbkView("GC2604")}));
  // Ignoring case this would match the COMEX contract found just above, so the exchange has to
  // count in the match.
  EXPECT_FALSE(FindQuotedInstrument({GbkView("GFEX"), GbkView("gc2604")}));
}

// SI2605 is New York's silver, and si2605 Guangzhou's silicon.
TEST(Contracts, ThoseThatDifferOnlyInCaseShareNothing) {
  TradeRig rig;
  rig.broker().Hold(kTraderAccount, {.code = "SI2605", .volume = 2, .open_price = 37});
  rig.broker().Hold(kTraderAccount, {.code = "si2605", .volume = 4, .open_price = 8700});
  PresetTradeSetting("DefVol", "si", "5");
  ASSERT_TRUE(rig.LogIn());
  // The position is looked up anew at each call, so the values read after the restart and the
  // order are current ones. A stop that got lost makes at(0) throw and fails the test.
  const auto stops_at = [&](const Gbk& code) {
    return rig.Position(code)->stops.entries.at(0).stop_price;
  };
  rig.SetStops("SI2605", PositionDirection::kLong, {{.volume = 2, .stop_price = 30}});
  rig.SetStops("si2605", PositionDirection::kLong, {{.volume = 4, .stop_price = 8000}});
  EXPECT_TRUE(rig.account().contracts().SetProductDefaults({{"SI", {.default_open_volume = 3}}}));
  // The restart makes the 3 set for SI come back from storage, next to the 5 preset for si. If the
  // keys were compared without case, one would overwrite the other.
  rig.Restart();
  ASSERT_TRUE(rig.LogIn());
  const ContractTable& contracts = rig.account().contracts();
  EXPECT_EQ(contracts.FindTradableContract("SI2605")->default_open_volume, 3);
  EXPECT_EQ(contracts.FindTradableContract("si2605")->default_open_volume, 5);
  // Si2605 fits both namesakes once case is ignored and neither exactly, so it finds nothing.
  // RB2605 has a single candidate and resolves to rb2605.
  EXPECT_FALSE(contracts.FindTradableContract("Si2605"));
  EXPECT_EQ(contracts.FindTradableContract("RB2605")->instrument_id.view(), "rb2605");

  rig.Trade("si2605", 8500);
  EXPECT_THAT(rig.Inserts(), IsEmpty()) << "silver's stop followed silicon";
  // Closing 1 of silver's 2 lots must leave 1 there and all 4 of silicon, with both stops
  // unchanged.
  rig.Order("SI2605", TradeDirection::kSell, OffsetFlag::kClose, 1, 30);
  EXPECT_EQ(rig.Inserts().back().exchange_id.view(), "CME");
  EXPECT_EQ(rig.Held("si2605"), 4);
  EXPECT_EQ(rig.Held("SI2605"), 1);
  EXPECT_EQ(stops_at("SI2605"), 30);
  EXPECT_EQ(stops_at("si2605"), 8000);
}

TEST(Contracts, AStopFileFromBeforeTheNamesakeStaysWithItsContract) {
  TradeRig rig;
  rig.broker().Hold(kTraderAccount, {.code = "SI2605", .volume = 1, .open_price = 37});
  rig.broker().Hold(kTraderAccount, {.code = "si2605", .volume = 1, .open_price = 8700});
  WriteBytes(StopOrderFolder(kTraderAccount) / "SI260521.sto",
             EncodeStopFile({{{.volume = 1, .stop_price = 30}}}));
  ASSERT_TRUE(rig.LogIn());
  EXPECT_THAT(rig.Position("SI2605")->stops.entries,
              ElementsAre(Field(&StopOrder::stop_price, 30)));
  EXPECT_THAT(rig.Position("si2605")->stops.entries, IsEmpty());
}

// An id on two exchanges names neither. One that has expired leaves its quote to the next year's.
TEST(Contracts, OnlyWhatCanBeToldApartAndStillTradesHasAQuote) {
  const OptionStore store(TradeMarkets());
  HandSession hand;
  hand.LogIn(
      {{.exchange_id = GbkView("CME"), .instrument_id = GbkView("GC2504"), .expiry_date = 20250428},
       {.exchange_id = GbkView("CME"), .instrument_id = GbkView("GC2604"), .expiry_date = 20260428},
       {.exchange_id = GbkView("SHFE"), .instrument_id = GbkView("cu2604")},
       {.exchange_id = GbkView("INE"), .instrument_id = GbkView("cu2604")}},
      {});
  const auto tradable = hand.session().account()->contracts().all();
  // GC2504 and GC2604 both shorten to GC04, and the expired one gives way. The two cu2604 rows
  // cancel each other out, which leaves one of four.
  ASSERT_THAT(tradable, SizeIs(1));
  EXPECT_EQ(tradable[0].instrument_id.view(), "GC2604");
  EXPECT_TRUE(tradable[0].stock.IsValid());
}

TEST(Contracts, AForeignQuoteIsTheNearestYearsAndNoLaterStopWatchesIt) {
  const OptionStore store(TradeMarkets());
  HandSession hand;
  TradeRecorder events;
  // The observer has to be in place before the login, or notices raised there would be missed.
  hand.session().AddObserver(events);
  const GbkView later = "GC2704";
  // The later year is listed first, so GC2604 can't win the shared quote merely by its place in
  // the list.
  hand.LogIn({{.instrument_id = later, .expiry_date = 20270428},
              {.instrument_id = GbkView("GC2604"), .expiry_date = 20260428}},
             {{.instrument_id = later, .volume = 1}});
  TradeAccount& account = *hand.session().account();
  const STKPTR gold = account.contracts().StockOf("GC2604");
  EXPECT_EQ(account.contracts().FindByStock(gold)->instrument_id.view(), "GC2604");

  SetPositionStops(account, {later}, {{.volume = 1, .stop_price = 2000}});
  // 1900 is below the 2000 stop of the long GC2704 position, so an order would go out if that stop
  // watched GC2604's quote.
  StoreQuote(gold, 1900, 1900, 1901);
  hand.session().MonitorStopsAndConditions(gold);
  EXPECT_THAT(hand.inserts, IsEmpty());
  // Notices are queued, so they must be drained before the recorder is read.
  DrainEvents();
  EXPECT_THAT(events.notices, ElementsAre("没有以下合约的行情，其止损止盈不会触发：GC2704  "));
}

TEST(Contracts, AStopIgnoresTheStrangerThatTakesItsPlaceInAnyMarket) {
  TradeRig rig;
  rig.broker().Hold(kTraderAccount, {.code = "GC2604", .volume = 1, .open_price = 2000});
  ASSERT_TRUE(rig.LogIn());
  rig.SetStops("GC2604", PositionDirection::kLong, {{.volume = 1, .stop_price = 1900}});
  // Taken before the names are replaced, since afterwards this place belongs to another contract.
  const STKPTR old_place = rig.StockOf("GC2604");
  ReplaceTradeNames(kTradeComex, 1);
  // The first pass quotes the stranger before the contract list is rebuilt, the second after it.
  // The price of 5 is far under the 1900 stop, so either pass would sell if the old place were
  // still trusted.
  for (int twice = 0; twice < 2; ++twice) {
    StoreQuote(old_place, 5, 5, 6);
    rig.session().MonitorStopsAndConditions(old_place);
    rig.session().RebuildContractInfoList(kTradeComex);
  }
  EXPECT_THAT(rig.Inserts(), IsEmpty());
  // The stop must have moved to the contract's new place rather than been dropped, so a quote
  // there fires it once.
  rig.Quote("GC2604", 1900);
  EXPECT_THAT(rig.Inserts(), SizeIs(1));
}

TEST(Contracts, AStopIsWatchedAgainWhenAMarketWithoutPriorityGetsItsContractBack) {
  TradeRig rig;
  rig.broker().Hold(kTraderAccount, {.code = "GC2604", .volume = 1, .open_price = 2000});
  ASSERT_TRUE(rig.LogIn());
  rig.SetStops("GC2604", PositionDirection::kLong, {{.volume = 1, .stop_price = 1900}});
  // The first round rebuilds the list without GC2604, the second with it again. A stop forgotten
  // in the first round and not taken up in the second would leave the quote below without an
  // order.
  for (const bool with_own : {false, true}) {
    ReplaceTradeNames(kTradeComex, 1, with_own);
    rig.session().RebuildContractInfoList(kTradeComex);
  }
  rig.Quote("GC2604", 1900);
  EXPECT_THAT(rig.Inserts(), SizeIs(1));
}

TEST(Contracts, ProductDefaultsComeBackAtTheNextLogin) {
  TradeRig rig;
  PresetTradeSetting("AutoBuyStop", "rb", "0,10,3");
  PresetTradeSetting("AutoSellStop", "cu", "7");
  PresetTradeSetting("DefVol", "IF", "4");
  ASSERT_TRUE(rig.LogIn());
  // The records come out ordered by product, not by preset, and end with an empty one. Side 2
  // stands for AutoBuyStop and 3 for AutoSellStop; cu's lone 7 leaves its other figures at 0.
  EXPECT_THAT(TradeLogRecords(TradeLogCode::kAutoStops),
              ElementsAre("cu|3|7|0|0", "rb|2|0|10|0", ""));
  EXPECT_EQ(rig.account().contracts().names()[0].display_name, "cu 沪铜");

  const ProductDefaults option{2, 3, 1, {AutoStop{}, AutoStop{0, 0, 4, 0.5, 1.25}}};
  EXPECT_TRUE(rig.account().contracts().SetProductDefaults({{"m_o", option}}));
  EXPECT_EQ(TradeLogRecords(TradeLogCode::kAutoStops).back(), "m_o|3|0.50|1.25|4");
  // The first pass reads the values as just set, the second after a new login.
  for (int login = 0; login < 2; ++login) {
    const ContractTable& contracts = rig.account().contracts();
    EXPECT_EQ(ProductDefaults(*contracts.FindTradableContract("M2605-c-3000")), option);
    EXPECT_EQ(contracts.FindTradableContract("IF2603")->default_open_volume, 4);
    ASSERT_TRUE(rig.LogIn());
  }
}

// They were once kept by the first digits of each option's code.
TEST(Contracts, AnOptionHasTheDefaultsOfItsProductWhichTakesOverWhatTheOldKeysAgreeOn) {
  const OptionStore store(TradeMarkets());
  const GbkView call = "m2605-C-3000";
  // The product id of the future is the parameter because old keys are taken over only when the
  // options' m_o is not shared with a future.
  const auto log_in = [call](HandSession& hand, GbkView futures_product) {
    std::vector<BrokerInstrument> listed = {
        {.instrument_id = GbkView("m2605"), .product_id = futures_product}};
    for (const GbkView option : {call, GbkView("m2605-P-3000"), GbkView("m2607-C-3000")}) {
      listed.push_back({.instrument_id = option,
                        .product_id = GbkView("m_o"),
                        .product_class = ProductClass::kOptions});
    }
    hand.LogIn(listed, {});
    return ProductDefaults(*hand.session().account()->contracts().FindTradableContract(call));
  };
  // Old keys are the option code without its strike. DefVol has 5 and 6 for the same product, so
  // neither is taken over and the volume ends at 1. The single AutoBuyStop key passes on its 20,
  // and the DefCloseVol already under m_o, 3, beats the old 2.
  PresetTradeSetting("AutoBuyStop", "m2607-C-", "20.00,0.00,0");
  PresetTradeSetting("DefVol", "m2605-C-", "5");
  PresetTradeSetting("DefVol", "m2605-P-", "6");
  PresetTradeSetting("DefCloseVol", "m2605-P-", "2");
  PresetTradeSetting("DefCloseVol", "m_o", "3");
  {
    // This login must come first: it still reads the old key's 5, and must leave the old keys for
    // the takeover below.
    HandSession hand;
    EXPECT_EQ(log_in(hand, "m_o").default_open_volume, 5) << "a future goes by the same";
  }
  // The takeover is announced once; the second login finds it done and gives the same defaults
  // without a notice.
  for (const int notices : {1, 0}) {
    HandSession hand;
    TradeRecorder events;
    hand.session().AddObserver(events);
    const ProductDefaults defaults = log_in(hand, "m");
    EXPECT_EQ(defaults.auto_stops[ProductDefaults::kLong].stop_loss_percent, 20);
    EXPECT_EQ(defaults.default_open_volume, 1);
    EXPECT_EQ(defaults.default_close_volume, 3);
    DrainEvents();
    EXPECT_THAT(events.TakeNotices(), SizeIs(notices));
  }
}

TEST(TradeSettings, FollowTheirKeysAndStayWithTheirAccount) {
  TradeRig rig;
  PresetTradeSetting("Script", "TimeOut", "8");
  PresetTradeSetting("Script", "PriceOffset", "-2");
  PresetTradeSetting("Script", "PriceOffsetS", "1");
  PresetTradeSetting("Script", "SimpleUI", "2");
  PresetTradeSetting("UI", "PPercent", "many");
  ASSERT_TRUE(rig.LogIn());
  TradeSettings settings = rig.session().settings();
  // Unset keys follow related ones: price_offset_s_sell takes -2 from PriceOffset and time_out_s
  // takes 8 from TimeOut, while PriceOffsetS has its own 1.
  EXPECT_EQ(settings, (TradeSettings{.keyboard_order = true,
                                     .p_percent = 293'023,
                                     .price_offset = -2,
                                     .time_out = 8,
                                     .price_offset_s = 1,
                                     .price_offset_s_sell = -2,
                                     .time_out_s = 8}));

  settings.express_order = settings.min_hide = true;
  settings.deal_sound = "叮.wav";
  EXPECT_TRUE(rig.account().ApplySettings(settings));
  // The assignment inside the call keeps the local copy in step, so it can be compared whole after
  // the last login.
  EXPECT_TRUE(rig.account().ChangeSetting(&TradeSettings::lay_out_2, settings.lay_out_2 = 3));
  const Path file = rig.account().ConsignFile();
  EXPECT_EQ(GetProfileString(file, "Script", "SimpleUI"), "0");
  EXPECT_EQ(GetProfileString(file, "Config", "ExpressOrder"), "1");
  EXPECT_EQ(GetProfileString(file, "Script", "FocusInputOrder"), "");

  // Another account must see plain defaults, and going back must bring the first one's settings
  // unchanged.
  ASSERT_TRUE(rig.LogIn(TradeStage::kTrading, "8802"));
  EXPECT_EQ(rig.session().settings(), TradeSettings());
  ASSERT_TRUE(rig.LogIn());
  EXPECT_EQ(rig.session().settings(), settings);
}

TEST(Shortcuts, AreReadUpToTheFirstGapAndSavedWhole) {
  // sc2 has no code and is skipped, and the missing sc4 ends the reading before sc5. The two left
  // are renumbered, so sc3 becomes sc2 with its name cut to seven characters.
  Profile file{
      ByteView(GbkView("[ShortCut]\nsc1=r,rb2605\nsc2=x,\nsc3=toolongname,cu2604\nsc5=i,IF\n"))};
  SaveContractShortcuts(file, LoadContractShortcuts(file));
  EXPECT_THAT(file.Entries("ShortCut"), SizeIs(2));
  EXPECT_EQ(file.GetString("ShortCut", "sc2"), "toolong,cu2604");

  const TempHome home;
  OptionShortcuts keys;
  keys.LoadOptionShortcuts(home.root());
  keys.SetOptionShortcut(9, '7', 258);
  ASSERT_TRUE(keys.SaveOptionShortcuts());
  keys.LoadOptionShortcuts(home.root());
  // Key 4 was never set, so this is its default, which saving wrote out along with the changed key
  // 9.
  EXPECT_EQ(keys.GetOptionShortcut(4), (OptionShortcut{4, '2', 0, 2}));
  const Bytes stored = ReadBytes(home.root() / "OptionShortcut.dat");
  // Records take 8 bytes, so key 9 starts at 72. It holds the index, the character '7' as 37, two
  // zero bytes and 258 in little-endian order, 02 01 00 00.
  EXPECT_EQ(Bytes(stored.begin() + 72, stored.end()), Hex("09 37 0000 02010000"));
}

}  // namespace
}  // namespace vexa
