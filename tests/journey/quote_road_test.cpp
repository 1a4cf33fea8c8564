// From the real-time link to the views and the frame's listeners, and back as subscriptions.
#include <random>

#include "calc/bonds/bonds_data_center.h"
#include "calc/data_center.h"
#include "calc/status_bar/status_bar_indices.h"
#include "core/process_values.h"
#include "core/settings/configure_mgr.h"
#include "core/settings/frame_options.h"
#include "journey/watch_view.h"
#include "marketdata/block/block_group.h"
#include "marketdata/codes/virtual_contracts.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/shown_facts.h"
#include "net/info/info_client.h"
#include "net/info/info_events.h"
#include "net/info/request_queue.h"
#include "net/link/clients.h"
#include "net/wire/realtime_frames.h"
#include "net/wire/replies.h"
#include "shell/frame/frame_timer.h"
#include "shell/frame/view_pulses.h"
#include "shell/menus/look_menus.h"
#include "shell/quotes/subscription_planner.h"
#include "support/platform/allocations.h"

namespace vexa {
namespace {

using namespace sim_stock;
using testing::ElementsAre;

// What the server is asked for: a virtual contract stands for its real one.
SimStock Streamed(STKPTR stock) {
  const STKPTR real = FindRealContract(stock).value_or(stock);
  return {GetMarketCode(real.market), GetNameRecord(real)->code.view()};
}

class QuoteRoad : public testing::Test {
 protected:
  QuoteRoad() { terminal_.view_kinds().Register<WatchView>(WatchView::kType); }

  // With a page that shows copper alone, and the timer in the test's hands.
  WatchView& Start() {
    EXPECT_TRUE(terminal_.Start());
    terminal_.frame().timer().Stop();
    WatchView& view = WatchView::Show(terminal_, kCopper);
    EXPECT_TRUE(WaitUntil([&] { return StoreHasQuote(simulator_, kCopper); }));
    return view;
  }

  FrameHooks& hooks() { return terminal_.frame().hooks(); }

  Terminal terminal_;
  TestSimulator& simulator_ = terminal_.simulator();
};

TEST_F(QuoteRoad, EveryQuoteReachesTheViewsAndThenTheListenersInOrder) {
  WatchView& view = Start();
  FrameOptions::Current().anti_blocked = true;  // It holds back repaints, but no quote.
  const STKPTR copper = StoredStock(kCopper);
  std::vector<std::pair<QuoteStage, int32_t>> heard;
  for (const QuoteStage stage : {QuoteStage::kAlarms, QuoteStage::kStops}) {
    hooks().quote.Add(stage, [&, stage](const QuoteUpdate& update) {
      if (update.stock != copper) return;
      EXPECT_EQ(view.notices.back().stock, copper);
      heard.emplace_back(stage, update.quote.last);
    });
  }

  simulator_.PushPrice(kCopper, 70'120);
  simulator_.PushPrice(kCopper, 70'130);

  ASSERT_TRUE(WaitUntil([&] { return heard.size() >= 4; }));
  EXPECT_THAT(
      heard,
      ElementsAre(std::pair(QuoteStage::kStops, 70'120), std::pair(QuoteStage::kAlarms, 70'120),
                  std::pair(QuoteStage::kStops, 70'130), std::pair(QuoteStage::kAlarms, 70'130)));
  EXPECT_TRUE(WaitUntil([&] { return view.notices.back().code == NoticeCode::kBatchEnd; }));
}

TEST_F(QuoteRoad, AQuoteAllocatesNothing) {
  WatchView& view = Start();
  view.notices.clear();
  view.notices.reserve(2);
  const QuoteNotice notice{StoredStock(kCopper), QuoteChange::kLast};

  EXPECT_EQ(CountAllocations([&] { Send(FrameHandle(), notice); }), 0U);
  EXPECT_EQ(view.notices.size(), 1U);
}

TEST_F(QuoteRoad, TheIndicesAndTreasuryFuturesStreamWhateverIsShown) {
  Start();
  std::vector<STKPTR> wanted = BondsDataCenter::ListTreasuryFutures();
  wanted.push_back(StoredStock({kShanghaiIndex.market_code, "000300"}));

  ASSERT_GT(wanted.size(), 1U);
  for (const STKPTR stock : wanted) {
    ASSERT_TRUE(terminal_.WaitForStream(Streamed(stock)));
  }
}

TEST_F(QuoteRoad, ViewsAndSourcesGetOnlyWhatExistsAndIsGranted) {
  simulator_.DenyMarket(kSugar.market_code);
  Start();
  hooks().subscription_sources.Add([](WantedStocks& wanted) {
    for (const STKPTR stock : {StoredStock(kSugar), STKPTR(), StoredStock(kRebar)}) {
      wanted.AddSubscription(stock);
    }
  });

  WatchView::Show(terminal_, kSugar);

  ASSERT_TRUE(terminal_.WaitForStream(kRebar));
  EXPECT_FALSE(simulator_.Subscriptions().contains(kSugar));
}

TEST_F(QuoteRoad, WhatIsWantedIsGatheredOnceHoweverManyAskAndAfterAllThatIsUnderWay) {
  Start();
  DrainEvents();
  SimStock wanted_stock = kRebar;
  int gathered = 0;
  hooks().subscription_sources.Add([&](WantedStocks& wanted) {
    ++gathered;
    wanted.AddSubscription(StoredStock(wanted_stock));
  });
  Post(FrameHandle(), ResendSubscriptions{});
  PostTask([&] { wanted_stock = kSugar; });
  Post(FrameHandle(), Msg::kRefreshSubscriptions);
  DrainEvents();
  EXPECT_EQ(gathered, 1);
  EXPECT_TRUE(terminal_.WaitForStream(kSugar));
}

TEST_F(QuoteRoad, TheSubscriptionsFollowRandomChangesOfThePanes) {
  const SimStock stocks[] = {kCopper, kGold, kRebar, kSugar, kIndexFuture, kPingAnBank, kEuro};
  const Msg commands[] = {Msg::kSplitHorizontally, Msg::kSplitVertically, Msg::kClosePane,
                          Msg::kZoomPane, Msg::kRestorePane};
  Start();
  TMultiViewMain& page = terminal_.page();
  const auto in_step = [&] {
    std::set<STKMS> wanted;
    WantedStocks others(wanted);
    hooks().subscription_sources.Run(others);
    for (const TMultiViewChild* view : page.views()) {
      if (view->isVisible() && view->type() == WatchView::kType)
        others.AddSubscription(view->attr().stock);
    }
    std::set<SimStock> streamed;
    for (const STKMS key : wanted) {
      if (const STKPTR stock = key.ToStkPtr(); stock.IsValid()) streamed.insert(Streamed(stock));
    }
    return simulator_.Subscriptions() == streamed;
  };
  simulator_.StartWalk(200);

  for (unsigned seed = 1; seed <= 3; ++seed) {
    std::mt19937 random(seed);
    const auto pick = [&](const auto& among) { return among[random() % std::size(among)]; };
    WatchView::Show(terminal_, kCopper);
    for (int step = 0; step < 40; ++step) {
      TMultiViewChild& view = page.zoomed_view() ? *page.zoomed_view() : *pick(page.views());
      if (random() % 2 == 0) {
        page.ReplaceView(view, WatchView::Of(pick(stocks)));
      } else {
        view.PostToPage(pick(commands));
      }
      DrainEvents();
      ASSERT_TRUE(WaitUntil(in_step)) << seed << ", step " << step;
    }
  }
}

TEST_F(QuoteRoad, AThemeSwitchSubscribesToEverythingAfresh) {
  Start();
  const auto resets = [&] {
    return std::ranges::count_if(simulator_.Requests(Port::kRealtime), [](const auto& request) {
      return request.type == FrameType::kSubscription &&
             SubscriptionOp{request.body[0]} == SubscriptionOp::kReset;
    });
  };
  const auto resets_before = resets();

  NextTheme(terminal_.frame().menus());

  ASSERT_TRUE(WaitUntil([&] { return resets() > resets_before; }));
  EXPECT_TRUE(terminal_.WaitForStream(kCopper));
}

TEST_F(QuoteRoad, ANewTradingDayResetsTheMarketAndRefillsIt) {
  Start();
  simulator_.PushPrice(kCopper, 70'120);
  std::set<uint8_t> reset;
  hooks().quotes_cleared.Add([&](uint8_t market) { reset.insert(market); });
  const uint8_t market = StoredStock(kCopper).market;

  simulator_.RollDay();

  ASSERT_TRUE(WaitUntil([&] { return reset.contains(market); }));
  EXPECT_TRUE(WaitUntil([&] { return StoreHasQuote(simulator_, kCopper); }));
  EXPECT_FALSE(GetMarket(market)->NewDayPending());
}

TEST_F(QuoteRoad, ADateThatMovesOnInBeijingIsANewDay) {
  FakeClock clock(FromCalendar({2026, 3, 11, 15, 58}));
  Start();
  DrainEvents();
  int days = 0;
  hooks().new_day.Add([&] { ++days; });
  const std::tuple<const char*, CalendarTime, int> notices[] = {
      {"still the 11th", {2026, 3, 11, 15, 59}, 0},
      {"midnight", {2026, 3, 11, 16, 0}, 1},
      {"after a night's sleep", {2026, 3, 13, 1, 0}, 2},
      {"the machine's clock is wrong", {2031, 1, 1, 0, 0}, 3},
      {"and put right", {2026, 3, 13, 1, 1}, 3},
      {"the next midnight", {2026, 3, 13, 16, 0}, 4}};
  for (const auto& [what, utc, expected] : notices) {
    clock.SetNow(FromCalendar(utc));
    SetSystemNow({2030, 1, 1, 0, 0});  // As a market's wrong date has it.
    Send(FrameHandle(), MarketTimeChanged{});
    EXPECT_EQ(days, expected) << what;
  }
}

// The contract that Shanghai lists at the start of the next day.
const SimStock kListedOvernight = {market_code::kShfe, "010905"};

TEST_F(QuoteRoad, ContractsListedOvernightArriveWithinSixMinutesAndDisturbOnce) {
  Start();
  const STKPTR rebar_before = StoredStock(kRebar);
  int rebuilds = 0;
  hooks().after_blocks_rebuilt.Add(
      [&](uint8_t market) { rebuilds += market == rebar_before.market; });
  // The server has no exchange codes any more. Those that are known are kept.
  simulator_.Tamper(Port::kInfo, [](OutgoingFrame& frame) {
    if (frame.head.type != FrameType::kExtendedNames) return;
    frame.head = {.type = FrameType::kServerText};
    frame.body = ByteView::Of(ServerTextHead{}).ToBytes();
  });
  simulator_.RollDay();
  TMarketData& market = *GetMarket(rebar_before.market);
  ASSERT_TRUE(WaitUntil([&] { return market.NeedNameDownload(); }));

  terminal_.PassSeconds(360);
  ASSERT_TRUE(WaitUntil([&] { return rebuilds == 1; }));
  EXPECT_NE(StoredStock(kRebar), rebar_before);
  EXPECT_EQ(DisplayCode(StoredStock(kRebar)), "rb2605");
  EXPECT_TRUE(Blocks().FindBlockByIdentity("SYSBLK_SHFE")->Contains(StoredStock(kListedOvernight)));
  WatchView::Show(terminal_, kRebar);
  EXPECT_TRUE(WaitUntil([&] { return StoreHasQuote(simulator_, kRebar); }));

  market.SetNeedNameDownload(true);
  const size_t answered = simulator_.RequestCount(Port::kInfo, FrameType::kNameTable);
  terminal_.PassSeconds(360);
  ASSERT_TRUE(WaitUntil([&] {
    return simulator_.RequestCount(Port::kInfo, FrameType::kNameTable) > answered &&
           !FindPendingRequest(FrameType::kNameTable);
  }));
  DrainEvents();
  EXPECT_EQ(rebuilds, 1) << "nothing was new";
}

TEST_F(QuoteRoad, AReLoginFindsWhatWasListedMeanwhile) {
  Start();
  ASSERT_TRUE(terminal_.WaitForLink(LinkState::kNormal));
  simulator_.Stop();
  ASSERT_TRUE(terminal_.WaitForLink(LinkState::kOffline));
  simulator_.RollDay();
  simulator_.Return();
  ASSERT_TRUE(terminal_.WaitForLink(LinkState::kNormal));
  terminal_.PassSeconds(360);
  EXPECT_TRUE(WaitUntil([] {
    return FindStockByCode(kListedOvernight.code, FindMarketIndexByCode(market_code::kShfe));
  }));
}

TEST_F(QuoteRoad, TheIndicesAreFoundAgainInANewNameTable) {
  Start();
  bool rebuilt = false;
  hooks().after_blocks_rebuilt.Add([&](uint8_t) { rebuilt = true; });
  simulator_.AddInstrument(kShanghaiIndex, "000999", "新指数");

  NormalClient->RequestCodeUpdate(StoredStock(kShanghaiIndex).market);

  ASSERT_TRUE(WaitUntil([&] { return rebuilt; }));
  const auto& indices = DataCenter::Get<SBStockDataCenter>();
  EXPECT_EQ(indices.GetIndexRecord(SBStockDataCenter::kReferenceSlot)->code.view(), "000300");
}

TEST_F(QuoteRoad, AChangedMarketListShowsTheConfiguredText) {
  ConfigureMgr::GetInstance().SetString(ConfigFile::kSetting, "Message", "MKInfoChanged", "a^pb");
  Start();
  for (int changes = 0; changes < 2; ++changes) Send(FrameHandle(), MarketListChanged{});
  EXPECT_THAT(terminal_.prompts().TakeTexts(), ElementsAre("a\r\nb"));
}

TEST_F(QuoteRoad, AMarketListThatIsNotAnsweredIsAskedForAgain) {
  Start();
  simulator_.Tamper(Port::kInfo, [](OutgoingFrame& frame) {
    if (frame.head.type == FrameType::kMarketList) frame.head = {.type = FrameType::kHeartbeat};
  });
  const auto asked = [&] { return simulator_.RequestCount(Port::kInfo, FrameType::kMarketList); };
  const size_t before = asked();
  NormalClient->CheckMarketInfo();
  ASSERT_TRUE(WaitUntil([&] { return asked() == before + 1; }));
  {
    const FakeClock later(UtcNow(), TickCount() + RequestQueue::kReplyLimitMs);
    ExpireQueuedRequests();
  }
  DrainEvents();
  terminal_.PassSeconds(60);
  EXPECT_TRUE(WaitUntil([&] { return asked() == before + 2; }));
}

TEST_F(QuoteRoad, TheTimerPulsesTheViewsAtTheConfiguredIntervals) {
  ConfigureMgr::GetInstance().SetInt(ConfigFile::kSetting, "Parameter", "SortTime", 10);
  WatchView& view = Start();
  const auto pulses_in_a_minute = [&] {
    view.notices.clear();
    terminal_.PassSeconds(60);
    return std::array{view.CountPulses(TimerPulse::kSort), view.CountPulses(TimerPulse::kRefresh),
                      view.CountPulses(TimerPulse::kTurnPage),
                      view.CountPulses(TimerPulse::kChartSecond)};
  };

  EXPECT_THAT(pulses_in_a_minute(), ElementsAre(6U, 2U, 0U, 60U));
  terminal_.frame().pulses().set_paging(true);
  EXPECT_THAT(pulses_in_a_minute(), ElementsAre(6U, 2U, 4U, 60U));
}

TEST_F(QuoteRoad, OnlyLinkedChartsFollowALinkedView) {
  WatchView& leader = Start();
  TMultiViewMain& page = terminal_.page();
  const auto add_chart = [&](Side side, bool linked) -> WatchView& {
    page.Split(leader, side);
    TMultiViewChild& view = page.ReplaceView(*page.views().back(), WatchView::Of(kGold));
    view.set_linked(linked);
    DrainEvents();
    return dynamic_cast<WatchView&>(view);
  };
  WatchView* const views[] = {&leader, &add_chart(Side::kRight, true),
                              &add_chart(Side::kBottom, false)};
  const auto followers = [&] {
    for (WatchView* view : views) view->notices.clear();
    Send(FrameHandle(), LinkedViewChanged{leader});
    return std::array{views[0]->notices.size(), views[1]->notices.size(), views[2]->notices.size()};
  };

  leader.set_linked(false);
  EXPECT_THAT(followers(), ElementsAre(0U, 0U, 0U));
  leader.set_linked(true);
  ASSERT_THAT(followers(), ElementsAre(0U, 1U, 0U));
  EXPECT_EQ(views[1]->notices[0].stock, StoredStock(kCopper));
}

}  // namespace
}  // namespace vexa
