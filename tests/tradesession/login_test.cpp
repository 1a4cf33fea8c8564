#include <gmock/gmock.h>

#include "marketdata/market/market_table.h"
#include "platform/os/files/file.h"
#include "platform/os/files/folder.h"
#include "support/tradesession/trade_rig.h"
#include "tradegw/account_folder.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

bool Says(const std::optional<QString>& text, const char* part) {
  return text && text->contains(part);
}

TEST(TradeLogin, LeadsThroughEveryPageAndArmsOnlyAtTheEnd) {
  TradeRig rig;
  WriteText("..\\cfg\\brokernote.txt", "风险自负");
  rig.broker().notices() = {"周五夜盘暂停"};
  rig.broker().banks() = {{BankPage::kDeposit, GbkView("https://bank.example/%s")}};
  rig.broker().AddStatement(kTraderAccount, 20260310);
  rig.broker().Account(kTraderAccount).statement_to_confirm = true;
  ASSERT_FALSE(rig.session().LogIn({.account = kTraderAccount, .password = kTraderPassword}));

  const std::pair<TradeStage, const char*> pages[] = {{TradeStage::kInvestorText, "模拟客户"},
                                                      {TradeStage::kBrokerNote, "风险自负"},
                                                      {TradeStage::kNotices, "周五夜盘暂停"},
                                                      {TradeStage::kStatement, "20260310"}};
  for (const auto& [stage, text] : pages) {
    rig.Settle();
    ASSERT_EQ(rig.session().stage(), stage);
    EXPECT_TRUE(Says(rig.events().stage_texts[stage], text)) << text;
    EXPECT_FALSE(rig.session().AccountForOrders());
    rig.session().ConfirmStage();
  }
  rig.Settle();
  ASSERT_TRUE(rig.session().IsTradeLoggedIn());
  EXPECT_FALSE(rig.broker().Account(kTraderAccount).statement_to_confirm);
  EXPECT_EQ(rig.events().stage_texts[TradeStage::kLoadingContracts], "更新合约列表...10");
  EXPECT_GT(rig.book().funds().available, 0);
  EXPECT_EQ(StoredBankAddress(rig.account().folder(), BankPage::kDeposit),
            "https://bank.example/%s");
  EXPECT_THAT(TradeLogRecords(TradeLogCode::kSettings),
              ElementsAre("0|1|0|1|0|0|1|1|0|1|0|0|5|1|0|0|1|2|0|5|1|0|0|1|2|0|5|1|0|1|0|0|0|0|"));
  EXPECT_THAT(TradeLogRecords(TradeLogCode::kStopEvent), ElementsAre("4|"));
}

TEST(TradeLogin, AFailedStepIsSkippedOrEndsTheSessionWithItsText) {
  using namespace gateway;
  const struct {
    Operation query;
    bool skipped;
  } cases[] = {{QueryNotices{}, true},      {StatementRequest{}, true}, {ConfirmStatement{}, false},
               {QueryInstruments{}, false}, {QueryOrders{}, false},     {QueryFills{}, false},
               {QueryPositions{}, false},   {QueryFunds{}, false},      {QueryBanks{}, true}};
  TradeRig rig;
  rig.broker().AddStatement(kTraderAccount, 20260310);
  for (const auto& [query, skipped] : cases) {
    SCOPED_TRACE(query.index());
    rig.broker().Account(kTraderAccount).statement_to_confirm = true;
    rig.broker().faults().Add(query, {.text = "柜台繁忙"});
    EXPECT_EQ(static_cast<bool>(rig.LogIn()), skipped);
    if (skipped) continue;
    EXPECT_EQ(rig.events().failure, "柜台繁忙");
    EXPECT_FALSE(rig.session().account());
    EXPECT_EQ(rig.broker().links().ClientCount(), 0u);
  }
}

TEST(TradeLogin, NeedsALogAndAContractThatTheQuotesKnow) {
  TradeRig rig;
  // The log of the trading day is not the one of the evening before.
  rig.clock().SetNow(UtcNow() - std::chrono::days(1));
  ASSERT_TRUE(CreateFolders(TradeLogPath("8801", 20260311)));
  EXPECT_FALSE(rig.LogIn());
  EXPECT_TRUE(Says(rig.events().failure, "无法创建日志"));
  RemoveTree(TradeLogPath("8801", 20260311));

  for (const auto& market : MarketTable()) market->ReplaceNames({});
  EXPECT_FALSE(rig.LogIn());
  EXPECT_EQ(rig.events().failure, "没有可以交易的合约。");
}

TEST(TradeLogin, OtherUsersAndTerminalsAreKeptOutOfTheAccountsFolder) {
  TradeRig rig;
  ASSERT_TRUE(rig.LogIn());
  EXPECT_FALSE(QFileInfo(AccountFolder("8801").Resolve()).permissions() &
               (QFile::ReadGroup | QFile::ReadOther));
  GatewayClient gateway(rig.model().LinkMaker());
  TradeSession second(gateway);
  const TradeLoginRequest login{.account = kTraderAccount, .password = kTraderPassword};
  EXPECT_TRUE(Says(second.LogIn(login), "已在本机的另一个客户端中登录"));
  rig.session().Close();
  EXPECT_FALSE(second.LogIn(login));
}

TEST(TradeLogin, DeletesLogsOlderThanThirtyDays) {
  TradeRig rig;
  const Path folder = TradeLogFolder("8801");
  for (const char* name : {"20260208.phl", "20260209.phl", "notes.phl", "20250101.txt"}) {
    WriteText(folder / name, "x");
  }
  ASSERT_TRUE(CreateFolders(folder / "20250101.phl"));
  ASSERT_TRUE(rig.LogIn());
  EXPECT_FALSE(PathExists(folder / "20260208.phl"));
  EXPECT_THAT(ListFolder(folder), SizeIs(5));
}

TEST(TradeLock, HoldsBackTheUserButNotTheSession) {
  TradeRig rig;
  ASSERT_TRUE(rig.LogIn());
  rig.Trade("rb2605", 3200);
  const int resting = rig.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 1, 3190);
  const Handle id = rig.session().id();
  rig.session().Lock();

  OrderService& orders = rig.account().orders();
  EXPECT_FALSE(rig.session().Resume(id));
  EXPECT_EQ(rig.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 1), 0);
  EXPECT_FALSE(
      orders.PlaceManualOrder({.instrument_id = "rb2605", .at_market = true, .volume = 1}));
  EXPECT_EQ(orders.CancelAllOrders().sent, 0);
  EXPECT_EQ(orders.ModifyOrder(resting, 3191), OrderError::kLocked);
  EXPECT_FALSE(rig.account().tasks().StartByHand(std::vector<OrderScript>(1)));

  rig.broker().requests().clear();
  rig.broker().links().Drop();
  rig.PassSeconds(2);
  EXPECT_THAT(rig.broker().Requests<gateway::QueryPositions>(), SizeIs(1));
  EXPECT_THAT(rig.Inserts(), IsEmpty());

  EXPECT_FALSE(rig.session().Unlock(""));
  EXPECT_FALSE(rig.session().Unlock("Secret"));
  EXPECT_TRUE(rig.session().Unlock("secret"));
  EXPECT_TRUE(rig.session().Resume(id));
  ASSERT_TRUE(rig.LogIn());
  EXPECT_FALSE(rig.session().Resume(id));
}

TEST(TradeSession, TheLockWantsTheNewPasswordOnceTheBrokerHasTakenIt) {
  TradeRig rig;
  ASSERT_TRUE(rig.LogIn());
  const auto change_to = [&](GbkView fresh) {
    rig.session().gateway().TradeUpdatePassword(PasswordKind::kTrading, kTraderPassword, fresh);
    rig.Settle();
  };
  rig.broker().faults().Add<gateway::ChangePassword>({});
  change_to("refused");
  change_to("fresh");
  rig.session().Lock();
  EXPECT_FALSE(rig.session().Unlock("refused"));
  EXPECT_FALSE(rig.session().Unlock(kTraderPassword));
  EXPECT_TRUE(rig.session().Unlock("fresh"));
}

// The first login's folder notes whose it is.
TEST(TradeSession, AnotherBrokersAccountOfTheSameNumberHasItsOwnStops) {
  TradeRig rig;
  rig.broker().Hold(kTraderAccount, {.code = "rb2605", .volume = 2, .open_price = 3000});
  ASSERT_TRUE(rig.LogIn());
  rig.SetStops("rb2605", PositionDirection::kLong, {{.volume = 2, .stop_price = 2900}});
  const std::pair<const char*, int> logins[] = {{"live", 1}, {"test", 0}, {"live", 1}, {"", 1}};
  for (const auto& [site, stops] : logins) {
    SCOPED_TRACE(site);
    rig.session().Close();
    rig.broker().site() = site;
    ASSERT_TRUE(rig.LogIn());
    EXPECT_EQ(rig.Position("rb2605")->CountStopOrders(), stops);
  }
}

TEST(TradeSession, TellsOfWhatTheBrokerSaysUnasked) {
  TradeRig rig;
  ASSERT_TRUE(rig.LogIn());
  const auto failure = [](ReplyCode code, const Gbk& text) { return TradeReply{code, true, text}; };
  for (const TradeReply& reply : {
           TradeReply{ReplyCode::kTradingNotice, false, "追加保证金"},
           TradeReply{.code = ReplyCode::kPasswordChanged, .data = PasswordKind::kFunds},
           TradeReply{ReplyCode::kPasswordChanged, true, "没有应答", PasswordKind::kTrading},
           TradeReply{.code = ReplyCode::kExchangeStatus,
                      .data = ExchangeTradingState{GbkView("CME"), false}},
           failure(ReplyCode::kOrderRejected, "资金不足Server message: 31"),
           failure(ReplyCode::kCancelFailed, "找不到委托"),
           failure(ReplyCode::kConditionRejected, "条件无效"),
       }) {
    rig.session().HandleTradeReply(reply);
  }
  rig.Settle();
  EXPECT_THAT(
      rig.events().TakeNotices(),
      ElementsAre("追加保证金", "修改资金密码成功，下次请使用新密码。",
                  "没有应答\r\n\r\n密码是否已修改尚不清楚，下次请先试新密码，再试原密码。  ",
                  "资金不足", "找不到委托", "条件无效"));
  EXPECT_THAT(TradeLogRecords(TradeLogCode::kOrderResult),
              ElementsAre("1||资金不足", "1||条件无效"));
  EXPECT_THAT(TradeLogRecords(TradeLogCode::kCancelFailure), ElementsAre("1|找不到委托"));
  EXPECT_EQ(TradeLogRecords(TradeLogCode::kExchangeState).back(), "2|CME");
}

}  // namespace
}  // namespace vexa
