#include "core/settings/configure_mgr.h"
#include "marketdata/market/live_quotes.h"
#include "marketdata/market/lookups.h"
#include "support/platform/waiting.h"
#include "tradewindow/entry/ticket_rig.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

using EntryTicketTest = TicketRig;

const PositionKey kLongRebar{GbkView("rb2605"), PositionDirection::kLong};
const PositionKey kHedgedRebar{GbkView("rb2605"), PositionDirection::kShort, HedgeFlag::kHedge};

TEST_F(EntryTicketTest, ShowsAKindsPriceBareAndSendsItWithBothOffsets) {
  LogIn(kClassic);
  Set(&TradeSettings::manual_offset, 1);
  Set(&TradeSettings::auto_adjust_price, 2);
  ticket_.ChooseCode("RB2605");
  const struct {
    PriceKind kind;
    const char *buttons, *ask_and_bid;
    int bought, sold;
  } kCases[] = {
      {PriceKind::kOpposite, "3202 3199", "3202 3199", 3205, 3196},
      {PriceKind::kQueue, "3199 3202", "3202 3199", 3202, 3199},
      {PriceKind::kLast, "3200 3200", "3200 3200", 3203, 3197},
  };
  for (const auto& c : kCases) {
    ticket_.SetPriceKind(c.kind);
    EXPECT_EQ(ticket_.ButtonPrice(kBuy) + " " + ticket_.ButtonPrice(kSell), c.buttons);
    EXPECT_EQ(ticket_.ClassicPrice(kBuy) + " " + ticket_.ClassicPrice(kSell), c.ask_and_bid);
    ticket_.PlaceOrder(kBuy, OffsetFlag::kOpen);
    ticket_.PlaceOrder(kSell, OffsetFlag::kOpen);
    EXPECT_THAT(TakeSent(), ElementsAre(Format("rb2605 买入 开仓 投机 %i x1", c.bought),
                                        Format("rb2605 卖出 开仓 投机 %i x1", c.sold)));
  }
}

TEST_F(EntryTicketTest, StepsFromTheTypedPriceOrOntoTheBook) {
  LogIn(kClassic);
  ticket_.ChooseCode("rb2605");
  const struct {
    const char* typed;
    PriceKind kind;
    double bid, ask;
    const char *up, *down;
  } kCases[] = {
      {"3500.3", PriceKind::kOpposite, 3199, 3202, "3501", "3499"},
      {"1", PriceKind::kOpposite, 3199, 3202, "2", "1"},
      {"", PriceKind::kOpposite, 3199, 3202, "3202", "3199"},
      {"", PriceKind::kQueue, 3199, 0, "3199", "3199"},
      {"", PriceKind::kLast, 3199, 3202, "3201", "3199"},
      {"", PriceKind::kOpposite, 0, 0, "对手价", "对手价"},
  };
  for (const auto& c : kCases) {
    rig_.Quote("rb2605", 3200, c.bid, c.ask);
    for (const SpinDirection way : {SpinDirection::kUp, SpinDirection::kDown}) {
      ticket_.SetPriceKind(c.kind);
      if (*c.typed) ticket_.TypePrice(c.typed);
      ticket_.StepPrice(way);
      EXPECT_EQ(ticket_.price_text(), way == SpinDirection::kUp ? c.up : c.down) << c.typed;
    }
  }
  ticket_.SetAtMarket(true);
  ticket_.StepPrice(SpinDirection::kUp);
  EXPECT_EQ(ticket_.price_text(), "市价");
}

TEST_F(EntryTicketTest, ANewContractDropsTheOldOnesPriceAndTakesItsOwnDefaults) {
  PresetTradeSetting("DefVol", "IF", "4");
  PresetTradeSetting("DefaultHeage", "IF", "2");
  PresetTradeSetting("DefaultHeage", "cu", "2");
  LogIn(kClassic);
  ticket_.ChooseCode("rb2605");
  ticket_.SetPrice(3100);
  ticket_.SetVolumeText("9");

  ticket_.ChooseCode("rb2605");
  EXPECT_EQ(ticket_.price_text() + " " + ticket_.volume_text(), "3100 9");
  EXPECT_TRUE(ticket_.FillOrderPanelFromView(TradeRig::StockOf("IF2603")));
  EXPECT_EQ(ticket_.code_text() + ticket_.price_text() + ticket_.volume_text(), "IF2603对手价4");
  EXPECT_EQ(ticket_.hedge(), HedgeFlag::kArbitrage);

  ticket_.ChooseCode("cu2604");
  EXPECT_THAT(ticket_.OfferedHedges(), SizeIs(2));
  EXPECT_EQ(ticket_.hedge(), HedgeFlag::kSpeculation);

  ticket_.SetPrice(70000);
  ticket_.TypeCode("rb2605");
  EXPECT_EQ(ticket_.price_text() + " " + ticket_.ClassicPrice(kBuy), "对手价 3202");

  EXPECT_FALSE(ticket_.FillOrderPanelFromView(STKPTR()));
  EXPECT_EQ(ticket_.code_text() + ticket_.price_text() + ticket_.volume_text(), "1");
  EXPECT_FALSE(ticket_.PlaceOrder(kBuy, OffsetFlag::kOpen));
  EXPECT_THAT(TakeSent(), IsEmpty());
}

TEST_F(EntryTicketTest, PreparesACloseUnderThePositionsHedgeFlagAndTheDefaultCap) {
  PresetTradeSetting("DefCloseVol", "rb", "4");
  rig_.broker().Hold(kTraderAccount, {.code = "rb2605", .volume = 3, .open_price = 3000});
  rig_.broker().Hold(kTraderAccount,
                     {"rb2605", PositionDirection::kShort, HedgeFlag::kHedge, 7, 3000});
  LogIn(kSimple);

  ticket_.PrepareClose(kLongRebar, true);
  EXPECT_EQ(ticket_.volume_text(), "3");
  EXPECT_EQ(ticket_.message().text, "可买平: 0  可卖平: 3");
  EXPECT_EQ(ticket_.OnlyButtonOffered(), kSell);

  ticket_.PrepareClose(kHedgedRebar, true);
  ticket_.FillOrderPanelFromView(TradeRig::StockOf("rb2605"));
  EXPECT_FALSE(ticket_.Offers(kSell));
  EXPECT_TRUE(ticket_.PlaceOrderInMode(kBuy));
  EXPECT_TRUE(ticket_.PlaceOrderInMode(kBuy));
  EXPECT_THAT(TakeSent(),
              ElementsAre("rb2605 买入 平仓 保值 3202 x4", "rb2605 买入 平仓 保值 3202 x3"));

  ticket_.SetVolumeText("5");
  ticket_.PlaceAutoOffsetOrder(kSell);
  EXPECT_THAT(TakeSent(),
              ElementsAre("rb2605 卖出 平仓 投机 3199 x3", "rb2605 卖出 开仓 投机 3199 x2"));
}

TEST_F(EntryTicketTest, AHedgeFlagEndsWithItsContractAndLeavesATypedVolume) {
  rig_.broker().Hold(kTraderAccount,
                     {"rb2605", PositionDirection::kShort, HedgeFlag::kHedge, 7, 3000});
  LogIn(kClassic);
  ticket_.ChooseCode("rb2605");
  ticket_.PrepareClose(kHedgedRebar, true);
  ticket_.FillOrderPanelFromView(TradeRig::StockOf("rb2605"));
  EXPECT_EQ(ticket_.hedge(), HedgeFlag::kHedge);
  ticket_.SetVolumeText("5");
  ticket_.SetHedge(HedgeFlag::kSpeculation);
  ticket_.SetHedge(HedgeFlag::kHedge);
  EXPECT_EQ(ticket_.volume_text(), "5");
  ticket_.ChooseCode("cu2604");
  EXPECT_EQ(ticket_.hedge(), HedgeFlag::kSpeculation);

  ASSERT_TRUE(ConfigureMgr::GetInstance().SetString(ConfigFile::kUserSetting, "Trade",
                                                    "OnlySpeculation", "1"));
  EXPECT_THAT(ticket_.OfferedHedges(), ElementsAre(HedgeFlag::kSpeculation));
  ticket_.PrepareClose(kHedgedRebar, true);
  EXPECT_EQ(ticket_.hedge(), HedgeFlag::kHedge) << "it could not be closed otherwise";
}

TEST_F(EntryTicketTest, OnlyAnOrderThatWentOutResetsThePriceAndTheButtons) {
  rig_.broker().Hold(kTraderAccount, {.code = "rb2605", .volume = 3, .open_price = 3000});
  LogIn(kClassic);
  Set(&TradeSettings::express_order, false);
  Set(&TradeSettings::reset_to_now, true);
  ticket_.PrepareClose(kLongRebar, true);
  ticket_.SetPrice(3210);
  ticket_.SetVolumeText("0");

  EXPECT_FALSE(ticket_.PlaceOrder(kSell, OffsetFlag::kClose));
  EXPECT_EQ(ticket_.price_text(), "3210");
  EXPECT_FALSE(ticket_.Offers(kSell, OffsetFlag::kOpen));

  prompts_.WillAnswer(Answer::kYes);
  EXPECT_TRUE(ticket_.PlaceOrder(kSell, OffsetFlag::kCloseToday));
  EXPECT_TRUE(ticket_.Offers(kSell, OffsetFlag::kOpen));
  EXPECT_EQ(ticket_.price_text(), "3210") << "another press may follow at once";
  LeaveAlone();
  EXPECT_EQ(ticket_.price_text(), "对手价");
  EXPECT_THAT(TakeSent(), ElementsAre("rb2605 卖出 平仓 投机 3210 x1"));

  rig_.session().Lock();
  prompts_.WillAnswer(Answer::kYes);
  EXPECT_FALSE(ticket_.PlaceOrder(kBuy, OffsetFlag::kOpen));
  EXPECT_THAT(TakeSent(), IsEmpty());
}

TEST_F(EntryTicketTest, LotsThatAreNoWholeNumberStayAndSendNothing) {
  LogIn(kClassic);
  ticket_.ChooseCode("rb2605");
  for (const char* typed : {"1.5", ""}) {
    ticket_.SetVolumeText(typed);
    EXPECT_FALSE(ticket_.PlaceOrder(kBuy, OffsetFlag::kOpen));
    ticket_.PlaceAutoOffsetOrder(kBuy);
    EXPECT_FALSE(ticket_.DraftConditionOrder());
    EXPECT_THAT(prompts_.TakeTexts(), SizeIs(3));
    EXPECT_THAT(TakeSent(), IsEmpty());
    EXPECT_EQ(ticket_.volume_text(), typed);
  }
}

TEST_F(EntryTicketTest, WhatWasConfirmedGoesOutWhateverHappensUnderTheQuestion) {
  const struct {
    std::function<void()> meanwhile;
    bool goes_out;
  } kCases[] = {
      {[this] { rig_.Quote("rb2605", 3300, 3299, 3301); }, true},
      {[this] { ticket_.FillOrderPanelFromView(TradeRig::StockOf("cu2604")); }, true},
      {[this] { rig_.session().Lock(); }, false},
      {[this] { rig_.session().Close(); }, false},
      {[this] { LogIn(kClassic); }, false},
  };
  for (const auto& c : kCases) {
    LogIn(kSimple);
    Set(&TradeSettings::express_order, false);
    ticket_.ChooseCode("rb2605");
    const PromptPresenter before = SetPromptPresenter([&](const Prompt&) {
      c.meanwhile();
      return Answer::kYes;
    });
    EXPECT_EQ(ticket_.PlaceOrderInMode(kBuy), c.goes_out);
    SetPromptPresenter(before);
    EXPECT_EQ(TakeSent().join(""), c.goes_out ? "rb2605 买入 开仓 投机 3202 x1" : "");
  }
}

TEST_F(EntryTicketTest, APriceFromBeforeABreakIsAskedAboutOnce) {
  LogIn(kSimple);
  ticket_.ChooseCode("rb2605");
  GetQuoteRecord(ticket_.stock())->time = {3, 9, 14, 59, 58};
  rig_.session().SetQuoteLink(false);
  rig_.clock().Advance(std::chrono::seconds(3));
  EXPECT_FALSE(ticket_.PlaceOrderInMode(kBuy));
  for (int times = 0; times < 2; ++times) {
    prompts_.WillAnswer(Answer::kYes);
    EXPECT_TRUE(ticket_.PlaceOrderInMode(kBuy));
  }
  const QString question = "行情已断开，3202 是 03-09 14:59:58 的价格，是否仍以此价格下单？  ";
  EXPECT_THAT(prompts_.TakeTexts(), ElementsAre(question, question));
  for (const bool up : {true, false}) rig_.session().SetQuoteLink(up);
  rig_.clock().Advance(std::chrono::seconds(3));
  ticket_.TypePrice("3200");
  EXPECT_TRUE(ticket_.PlaceOrderInMode(kBuy));
  EXPECT_THAT(TakeSent(), SizeIs(3));
  EXPECT_THAT(prompts_.TakeTexts(), IsEmpty());
}

TEST_F(EntryTicketTest, ClosesThatHaveWaitedForTheirQuoteCloseWhatIsLeft) {
  rig_.broker().Hold(kTraderAccount, {.code = "rb2605", .volume = 3, .open_price = 3000});
  LogIn(kClassic);
  ticket_.ChooseCode("rb2605");
  ticket_.SetVolumeText("2");
  EndLiveQuote(ticket_.stock());
  for (int press = 0; press < 3; ++press) {
    EXPECT_TRUE(ticket_.PlaceOrder(kSell, OffsetFlag::kClose));
  }
  EXPECT_THAT(TakeSent(), IsEmpty());
  rig_.Quote("rb2605", 3200, 3199, 3202);
  EXPECT_TRUE(WaitUntil([this] { return !prompts_.shown().empty(); }));
  EXPECT_THAT(TakeSent(),
              ElementsAre("rb2605 卖出 平仓 投机 3199 x2", "rb2605 卖出 平仓 投机 3199 x1"));
  EXPECT_THAT(prompts_.TakeTexts(), ElementsAre("要平的持仓已平，委托没有发出。  "));
}

TEST_F(EntryTicketTest, ACloseIsForWhatThereIsWhateverWasTyped) {
  LogIn(kClassic);
  ticket_.ChooseCode("rb2605");
  ticket_.SetVolumeText("3");
  rig_.broker().desk().SetMatching(true);
  rig_.Trade("rb2605", 3200);
  rig_.Order("rb2605", kBuy, OffsetFlag::kOpen, 2);
  rig_.broker().desk().SetMatching(false);
  TakeSent();
  const auto close = [this] {
    ticket_.PlaceOrder(kSell, OffsetFlag::kClose);
    return TakeSent().join("").section(' ', -1);
  };
  EXPECT_EQ(close(), "x2") << "one lot of the opening order is still to come";
  EXPECT_EQ(close(), "");
  EXPECT_THAT(prompts_.TakeTexts(), SizeIs(1));

  rig_.account().orders().CancelAllOrders();
  rig_.Settle();
  ticket_.SetVolumeText("4");
  EXPECT_EQ(close(), "x2");
}

TEST_F(EntryTicketTest, AnOpeningOrderFirstWritesOverWhatARowHasFilledIn) {
  PresetTradeSetting("DefVol", "rb", "2");
  PresetTradeSetting("DefaultHeage", "rb", "1");
  rig_.broker().Hold(kTraderAccount, {.code = "rb2605", .volume = 10, .open_price = 3000});
  rig_.broker().Hold(kTraderAccount,
                     {"rb2605", PositionDirection::kShort, HedgeFlag::kHedge, 1, 3000});
  LogIn(kClassic);
  Set(&TradeSettings::express_order, false);
  const auto fields = [this] {
    return Format("%s手 %s", ticket_.volume_text(), HedgeFlagName(ticket_.hedge()));
  };
  const struct {
    PositionKey row;
    QString filled_in, written;
  } kCases[] = {{kLongRebar, "10手 投机", "2手 投机"}, {kHedgedRebar, "1手 保值", "1手 保值"}};
  for (const auto& [row, filled_in, written] : kCases) {
    ticket_.PrepareClose(row, false);
    for (const Answer answer : {Answer::kNo, Answer::kYes}) {
      EXPECT_EQ(fields(), filled_in);
      const PromptPresenter before = SetPromptPresenter([&](const Prompt& question) {
        EXPECT_EQ(fields(), written);
        for (const QString& word : written.split(' ')) EXPECT_TRUE(question.text.contains(word));
        return answer;
      });
      ticket_.PlaceOrder(kBuy, OffsetFlag::kOpen);
      SetPromptPresenter(before);
    }
    EXPECT_EQ(fields(), written);
    EXPECT_THAT(TakeSent(), SizeIs(1));
  }
}

TEST_F(EntryTicketTest, WhatARowHasFilledInIsForItsPositionAndGoesWithIt) {
  PresetTradeSetting("DefVol", "rb", "2");
  for (const auto& [hedge, lots] :
       {std::pair(HedgeFlag::kHedge, 7), {HedgeFlag::kSpeculation, 3}}) {
    rig_.broker().Hold(kTraderAccount, {"rb2605", PositionDirection::kShort, hedge, lots, 3000});
  }
  LogIn(kClassic);
  ticket_.PrepareClose(kHedgedRebar, false);
  ticket_.PlaceOrder(kBuy, OffsetFlag::kClose);
  EXPECT_FALSE(ticket_.PlaceOrder(kBuy, OffsetFlag::kClose)) << "the other lots are not meant";
  EXPECT_THAT(TakeSent(), ElementsAre("rb2605 买入 平仓 保值 3202 x7"));
  rig_.account().orders().CancelAllOrders();
  LeaveAlone();
  EXPECT_EQ(ticket_.volume_text(), "7") << "it is still held";

  ticket_.PrepareClose(kHedgedRebar, true);
  rig_.broker().desk().SetMatching(true);
  rig_.Trade("rb2605", 3200);
  ASSERT_TRUE(rig_.account().orders().SendOrder(
      {GbkView("rb2605"), kBuy, OffsetFlag::kClose, HedgeFlag::kHedge, OrderPrice::Market(), 7}));
  LeaveAlone();
  EXPECT_EQ(ticket_.volume_text(), "2");
  EXPECT_EQ(ticket_.hedge(), HedgeFlag::kSpeculation);
  EXPECT_TRUE(ticket_.Offers(kSell, OffsetFlag::kOpen));
}

TEST_F(EntryTicketTest, AHedgeFlagEndsWithTheRowOrTheOrderThatItCameFor) {
  rig_.broker().Hold(kTraderAccount,
                     {"rb2605", PositionDirection::kShort, HedgeFlag::kHedge, 3, 3000});
  LogIn(kSimple);
  for (const auto& [hedge, chosen] :
       {std::pair(std::optional(HedgeFlag::kHedge), HedgeFlag::kHedge),
        {HedgeFlag::kSpeculation, HedgeFlag::kSpeculation},
        {HedgeFlag::kHedge, HedgeFlag::kHedge},
        {std::nullopt, HedgeFlag::kSpeculation}}) {
    ticket_.ChooseCode("rb2605", hedge);
    EXPECT_EQ(ticket_.hedge(), chosen);
  }

  ticket_.PrepareClose(kHedgedRebar, false);
  ticket_.PlaceOrder(kBuy, OffsetFlag::kClose);
  ticket_.PlaceOrder(kBuy, OffsetFlag::kOpen);
  EXPECT_THAT(TakeSent(),
              ElementsAre("rb2605 买入 平仓 保值 3202 x3", "rb2605 买入 开仓 投机 3202 x1"));

  ticket_.SetHedge(HedgeFlag::kHedge);
  ticket_.ChooseCode("rb2605");
  EXPECT_EQ(ticket_.hedge(), HedgeFlag::kHedge) << "the user's own choice";
}

TEST_F(EntryTicketTest, TheHedgeFlagOfAMarkedRowGoesWithItsLots) {
  rig_.broker().Hold(kTraderAccount,
                     {"rb2605", PositionDirection::kShort, HedgeFlag::kHedge, 7, 3000});
  LogIn(kClassic);
  ticket_.ChooseCode("rb2605", HedgeFlag::kHedge);
  ticket_.MarkPosition(kHedgedRebar);
  rig_.broker().desk().SetMatching(true);
  rig_.Trade("rb2605", 3200);
  ASSERT_TRUE(rig_.account().orders().SendOrder(
      {GbkView("rb2605"), kBuy, OffsetFlag::kClose, HedgeFlag::kHedge, OrderPrice::Market(), 7}));
  LeaveAlone();
  TakeSent();
  ticket_.PlaceOrder(kSell, OffsetFlag::kOpen);
  EXPECT_THAT(TakeSent(), ElementsAre("rb2605 卖出 开仓 投机 3200 x1"));
}

TEST_F(EntryTicketTest, TheLotsOfAPreparedCloseAreNotOfferedToOpen) {
  const PositionKey copper{GbkView("cu2604"), PositionDirection::kLong};
  rig_.broker().Hold(kTraderAccount, {.code = "rb2605", .volume = 3, .open_price = 3000});
  rig_.broker().Hold(kTraderAccount, {.code = "cu2604", .volume = 5, .open_price = 70000});
  LogIn(kSimple);
  rig_.Quote("cu2604", 70000, 69990, 70010);
  ticket_.PrepareClose(kLongRebar, false);
  EXPECT_EQ(ticket_.volume_text(), "3");
  ticket_.TypeCode("cu2604");
  ticket_.ApplyCode(ChosenBy::kProgram);
  EXPECT_EQ(ticket_.volume_text(), "1");

  ticket_.PrepareClose(kLongRebar, false);
  ticket_.PlaceOrder(kSell, OffsetFlag::kClose);
  ticket_.PlaceOrder(kBuy, OffsetFlag::kOpen);
  EXPECT_THAT(TakeSent(),
              ElementsAre("rb2605 卖出 平仓 投机 3199 x3", "rb2605 买入 开仓 投机 3202 x1"));

  ticket_.PrepareClose(copper, false);
  ticket_.PlaceOrder(kSell, OffsetFlag::kClose);
  LeaveAlone();
  EXPECT_EQ(ticket_.volume_text(), "5") << "the order may still be cancelled";
  ticket_.ChooseCode("rb2605");
  EXPECT_EQ(ticket_.volume_text(), "1");
}

TEST_F(EntryTicketTest, TakesNewDefaultsButKeepsWhatWasTyped) {
  LogIn(kClassic);
  ticket_.ChooseCode("rb2605");
  const auto volume_after = [this](int lots) {
    EXPECT_TRUE(
        rig_.account().contracts().SetProductDefaults({{"rb", {.default_open_volume = lots}}}));
    ticket_.TakeNewDefaultVolume();
    return ticket_.volume_text();
  };
  EXPECT_EQ(volume_after(4), "4");
  ticket_.SetVolumeText("9");
  EXPECT_EQ(volume_after(5), "9");
  ticket_.TypePrice("3150");
  Set(&TradeSettings::default_price, CodeOf(PriceKind::kLast));
  ticket_.TakeNewDefaultPriceKind();
  EXPECT_EQ(ticket_.price_text(), "3150");
  ticket_.SetOrderPriceFromChart(ticket_.stock(), 3160);
  EXPECT_EQ(ticket_.price_text() + " " + ticket_.volume_text(), "3160 9");
}

TEST_F(EntryTicketTest, ShowsTheMaximumVolumeOfItsOwnContractOnly) {
  LogIn(kClassic);
  ticket_.TypeCode("rb2605");
  ticket_.ApplyCode(ChosenBy::kUser);
  DrainEvents();
  rig_.Settle();
  const QString own = ticket_.MaxOpenText();
  EXPECT_TRUE(own.startsWith("可买开: ")) << own.toStdString();

  const auto answer = [this](GbkView code) {
    ticket_.OnMaxVolumeReply({.instrument_id = code, .direction = kSell, .volume = 7});
  };
  answer("cu2604");
  EXPECT_EQ(ticket_.MaxOpenText(), own);
  answer("rb2605");
  answer("rb2605");
  EXPECT_EQ(ticket_.MaxOpenText(), own + " 可卖开: 7");

  rig_.Quote("rb2605", 3200, 3199, 0);
  ticket_.QueryMaxOpenVolume();
  ticket_.TypeCode("nothing");
  ticket_.ApplyCode(ChosenBy::kUser);
  DrainEvents();
  EXPECT_THAT(prompts_.TakeTexts(),
              ElementsAre("请填入正确的价格。  ", "指定的合约不存在或不可交易。  "));
  EXPECT_EQ(ticket_.MaxOpenText(), "可 开: ");
}

TEST_F(EntryTicketTest, TellsOfAnUnknownCodeOnceForEachTimeThatItIsTyped) {
  LogIn(kClassic);
  for (int typed = 0; typed < 2; ++typed) {
    ticket_.TypeCode("rb275");
    for (int left = 0; left < 2; ++left) {
      ticket_.ApplyCode(ChosenBy::kUser);
      DrainEvents();
    }
    EXPECT_THAT(prompts_.TakeTexts(), ElementsAre("指定的合约不存在或不可交易。  "));
  }
}

TEST_F(EntryTicketTest, OnlyTheUsersOwnQueryTellsOfItsFailureAndAFillEndsTheAnswer) {
  LogIn(kClassic);
  const auto boxes_after = [this](auto ask) {
    ask();
    max_volume_.QueryMaxVolume("cu2604", kBuy, HedgeFlag::kSpeculation);
    for (int query = 0; query < 2; ++query) {
      rig_.Settle();
      max_volume_.SendWaiting();
    }
    DrainEvents();
    return prompts_.TakeTexts().size();
  };
  const auto choose = [this] {
    ticket_.TypeCode("rb2605");
    ticket_.ApplyCode(ChosenBy::kUser);
  };
  const auto ask = [this] { ticket_.QueryMaxOpenVolume(); };
  rig_.broker().faults().Add<MaxVolumeRequest>({.times = 4});
  EXPECT_EQ(boxes_after(choose), 0);
  EXPECT_EQ(boxes_after(ask), 1);

  EXPECT_EQ(boxes_after(ask), 0);
  EXPECT_NE(ticket_.MaxOpenText(), "可 开: ");
  rig_.broker().requests().clear();
  ticket_.OnFill();
  rig_.Settle();
  EXPECT_EQ(ticket_.MaxOpenText(), "可 开: ");
  EXPECT_THAT(rig_.broker().requests(), IsEmpty());
}

TEST_F(EntryTicketTest, ChecksAConditionOrderBeforeItsDialog) {
  rig_.broker().Hold(kTraderAccount, {.code = "rb2605", .volume = 3, .open_price = 3000});
  LogIn(kClassic);
  const std::array<const char*, 3> kRefused[] = {
      {"", "3200", "请先选择合约。  "},
      {"rb2605", "最新价", "请填入正确的下单价格。  "},
      {"rb9999", "3200", "指定的合约不存在或不可交易。  "},
      {"IF2603", "4000.1", "下单价格应为 0.2 的倍数。  "},
  };
  for (const auto& [code, price, refusal] : kRefused) {
    ticket_.ChooseCode(Gbk(code));
    ticket_.TypePrice(price);
    EXPECT_FALSE(ticket_.DraftConditionOrder());
    EXPECT_THAT(prompts_.TakeTexts(), ElementsAre(refusal));
  }

  ticket_.PrepareClose(kLongRebar, true);
  const std::optional<ConditionDraft> draft = ticket_.DraftConditionOrder();
  ASSERT_TRUE(draft);
  EXPECT_EQ(draft->direction, kSell);
  EXPECT_EQ(draft->offset, OffsetFlag::kClose);
  EXPECT_EQ(draft->price_text, "对手价");
  EXPECT_EQ(draft->volume, 3);
}

}  // namespace
}  // namespace vexa
