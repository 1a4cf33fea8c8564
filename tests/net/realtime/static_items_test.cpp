/*
 * Hands hand-built real-time items to TRealDataClnt and checks what comes out in the quote
 * records, the market clocks, the option feed and the notices that the recording frame gathers.
 * Receive frames an item, passes it to the client and drains the event queue, so a check right
 * after it sees the finished result. ReceiveTags and ReceiveTime build their items on top of it.
 * The lists in the frame grow until a test clears them.
 */
#include <gmock/gmock.h>

#include "core/process_values.h"
#include "marketdata/codes/virtual_contracts.h"
#include "net/realtime/option_feed.h"
#include "net/realtime/realtime_client.h"
#include "support/marketdata/test_store.h"
#include "support/net/rt_frames.h"
#include "support/platform/waiting.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using enum MarketStatus;

class MockOptionFeed final : public OptionFeed {
 public:
  // The feed is set process-wide, so tags received before a mock exists meet no feed, and the
  // destructor has to clear it before the mock is gone.
  MockOptionFeed() { SetOptionFeed(this); }
  ~MockOptionFeed() { SetOptionFeed(nullptr); }

  MOCK_METHOD(void, SetFigure, (STKPTR, OptionFigure, double));
  MOCK_METHOD(void, SetExerciseStyle, (STKPTR, int32_t));
  MOCK_METHOD(void, SetContractUnit, (STKPTR, int32_t));
  MOCK_METHOD(void, SetServerExpiry, (STKPTR, PackedDateTime));
};

class StaticItemsTest : public testing::Test {
 protected:
  void Receive(const Bytes& items) {
    ASSERT_TRUE(client_.Receive(ItemFrame(items)));
    DrainEvents();
  }

  void ReceiveTags(std::initializer_list<std::pair<uint16_t, double>> values) {
    // d0 07 is market 2000, low byte first. After it and the code come pairs of a two-byte tag and
    // a double.
    Bytes body = Join({Hex("d0 07"), code_});
    for (const auto& [tag, value] : values) {
      AppendRecord(body, tag);
      AppendRecord(body, value);
    }
    Receive(Item(RtItemType{12}, body));
  }

  void ReceiveTime(uint32_t date, uint32_t time, uint16_t market = 2000) {
    Receive(Item(RtItemType::kMarketTime, RtMarketTimeItem{market, date, time}));
  }

  TestStore store_;
  FrameRecorder frame_;
  TRealDataClnt client_;
  const Bytes code_ = ByteView::Of(RtCode("010101")).ToBytes();
  TMarketData& shfe_ = *GetMarket(kSampleShfe);
};

TEST_F(StaticItemsTest, StaticFiguresFillTheRecordAndTheCloseStandsInForTheSettlement) {
  const Bytes rest =
      Hex("03 00 00 00  04 00 00 00  05 00 00 00  06 00 00 00  07 00 00 00  08 00 00 00");
  for (const char* settlement : {"02 00 00 00", "00 00 00 00"}) {
    // The figures are 1, the settlement and 3 to 8; then come the code and a double ending in 22
    // 40, which is 9.0, the volume ratio base.
    Receive(Join({Hex("cb 11  d0 07  01 00 00 00"), Hex(settlement), rest, code_,
                  Hex("00 00 00 00 00 00 22 40  ee ee ee ee ee ee ee ee")}));
    const QuoteRecord& quote = store_.Quote("010101");
    // The eight four-byte figures open the record in the order they are sent. A settlement of 2 is
    // kept, while 0 gives way to the first figure, 1.
    EXPECT_EQ(
        ByteView(&quote, 32).ToBytes(),
        Join({Hex("01 00 00 00"), Hex(settlement[1] == '2' ? settlement : "01 00 00 00"), rest}));
    EXPECT_EQ(quote.volume_ratio_base, 9);
  }
  EXPECT_EQ(frame_.static_records.back(),
            QuoteNotice(store_.Stock("010101"), QuoteChange::kSettlement));
  EXPECT_THAT(frame_.quotes, IsEmpty());
}

TEST_F(StaticItemsTest, MirrorsOfMirrorsAreReachedOnceEvenInACircle) {
  // The three entries form a ring, so following mirrors without noting the codes already served
  // would never end. Three static and three quote notices mean one for each code.
  WriteText("../cfg/vmap4clnt.ini",
            "[SHFE]\r\n010120=0,010101\r\n010101=2200,030105\r\n[CZCE]\r\n030105=2000,010120\r\n");
  BuildVirtualContractMaps();
  Receive(Item(RtItemType::kStatic,
               RtStaticItem{.market_code = 2000, .open = 7, .code = GbkView("010101")}));
  ReceiveTags({{48, 1.5}});

  EXPECT_EQ(frame_.static_records.size(), 3u);
  EXPECT_EQ(frame_.quotes.size(), 3u);
  EXPECT_EQ(store_.Quote("030105").open, 7);
  EXPECT_EQ(store_.Quote("030105").activity, 1.5);
}

TEST_F(StaticItemsTest, TagsReachTheRecordOrTheOptionFeedUntilOneIsUnknown) {
  using enum OptionFigure;
  const STKPTR stock = store_.Stock("010101");
  // The four option tags are passed over, and tag 49 behind them still lands in the record, with
  // one notice for the whole item.
  ReceiveTags({{3009, 1}, {3003, 1}, {3005, 1}, {3006, 1}, {49, 2.5}});  // No feed yet.
  EXPECT_EQ(store_.Quote("010101").tagged_value, 2.5);
  EXPECT_THAT(frame_.quotes, ElementsAre(QuoteNotice(stock, QuoteChange::kTaggedValues)));

  MockOptionFeed feed;
  const std::pair<uint16_t, OptionFigure> figures[] = {
      {6, kHistVolatility}, {3008, kImpliedVolatility},
      {3009, kDelta},       {3010, kGamma},
      {3011, kRho},         {3012, kTheta},
      {3013, kVega}};
  for (const auto& [tag, figure] : figures) {
    EXPECT_CALL(feed, SetFigure(stock, figure, tag / 8.));
    ReceiveTags({{tag, tag / 8.}});
  }

  frame_.quotes.clear();
  EXPECT_CALL(feed, SetExerciseStyle(stock, 1));
  EXPECT_CALL(feed, SetContractUnit(stock, INT32_MAX));
  EXPECT_CALL(feed, SetServerExpiry(stock, PackedDateTime(2024, 12, 20)));
  // 1.9 is cut to 1, 1e30 is held at INT32_MAX and 20241220 is split into a date. The unknown tag
  // 7 ends the reading, so the 3 for tag 48 behind it is lost.
  ReceiveTags({{3003, 1.9}, {3006, 1e30}, {3005, 20241220}, {7, 0}, {48, 3}});
  EXPECT_EQ(store_.Quote("010101").activity, 0);
  EXPECT_THAT(frame_.quotes, IsEmpty());
}

TEST_F(StaticItemsTest, ANewServerTimeMovesTheClocksAndANewDayStartsTheMarket) {
  ReceiveTime(20261012, 340000);
  EXPECT_THAT(frame_.utc_minutes, IsEmpty());

  Receive(Hex("9f 02  d0 07  94 28 35 01  21 30 05 00"));  // 20261012 340001
  EXPECT_EQ(shfe_.server_time(), DateTimeFields(2026, 10, 12, 34, 0, 1));
  EXPECT_THAT(frame_.statuses, IsEmpty());
  EXPECT_FALSE(shfe_.NewDayPending());

  // Friday's session goes on, on Monday.
  ReceiveTime(20261016, 333000);
  EXPECT_THAT(frame_.statuses, ElementsAre(MarketStatusChanged(kSampleShfe, kDormant, kRunning)));
  EXPECT_TRUE(shfe_.NewDayPending() && shfe_.IsRunning());
  EXPECT_EQ(shfe_.trading_day(), DateTimeFields(2026, 10, 16));
  // Hours run on past 24 into the next trading day: 33:30 on Friday the 16th is 09:30 on Monday
  // the 19th in China, which is 01:30 UTC or minute 90. The 120 is 02:00 UTC, from the 34:00:01
  // before it.
  EXPECT_EQ(SystemNow(), PackedDateTime(2026, 10, 19, 1, 30));
  EXPECT_THAT(frame_.utc_minutes, ElementsAre(120, 90));
}

TEST_F(StaticItemsTest, ADayMarketStartsAfreshAtMidnightAndOnceMoreAsItOpens) {
  TMarketData& cffex = *GetMarket(kSampleCffex);
  const std::tuple<const char*, uint32_t, uint32_t, size_t, int, bool> times[] = {
      {"the evening before", 20261013, 235900, 0, 13, false},
      {"midnight", 20261014, 0, 1, 13, true},
      {"before the open", 20261014, 92900, 0, 13, false},
      {"the open", 20261014, 93000, 1, 14, true},
      {"after it", 20261014, 93100, 0, 14, false},
  };
  ReceiveTime(20261013, 150000, 2300);
  for (const auto& [what, date, time, starts_afresh, trading_day, wants_names] : times) {
    frame_.statuses.clear();
    // Both flags are reset in each round, so a row shows what its own time sets and nothing left
    // from the row before.
    cffex.SetNewDayPending(false);
    cffex.SetNeedNameDownload(false);
    ReceiveTime(date, time, 2300);
    EXPECT_EQ(frame_.statuses.size(), starts_afresh) << what;
    EXPECT_EQ(cffex.trading_day().day, trading_day) << what;
    EXPECT_EQ(cffex.NeedNameDownload(), wants_names) << what;
  }
}

TEST_F(StaticItemsTest, AStatusIsReportedWhenItChangesAndOnlyARunningOneBringsATime) {
  const Bytes running = Hex("e0 02  d0 07  02  94 28 35 01  21 30 05 00");
  // The repeated running item adds no second notice. The last item turns the market dormant, and
  // the clock stays at the time the running ones brought.
  Receive(Join({running, running, Item(RtItemType::kMarketStatus, RtMarketStatusItem{2000})}));
  EXPECT_THAT(frame_.statuses, ElementsAre(MarketStatusChanged(kSampleShfe, kDormant, kRunning),
                                           MarketStatusChanged(kSampleShfe, kRunning, kDormant)));
  EXPECT_EQ(shfe_.clock(), DateTimeFields(2026, 10, 12, 34, 0, 1));
}

TEST_F(StaticItemsTest, AnImpossibleDateOrTimeIsIgnored) {
  const DateTimeFields before = shfe_.clock();
  // Month 13, 30 February, hour 48 and minute 60 are refused, though hour 34 is valid above. A bad
  // time drops the whole status item too, so its status 2 isn't reported.
  const std::pair<uint32_t, uint32_t> times[] = {
      {0, 0}, {20261301, 0}, {20260230, 0}, {UINT32_MAX, 0}, {20261013, 480000}, {20261013, 6000}};
  for (const auto& [date, time] : times) {
    ReceiveTime(date, time);
    Receive(Item(RtItemType::kMarketStatus, RtMarketStatusItem{2000, 2, date, time}));
  }
  EXPECT_EQ(shfe_.clock(), before);
  EXPECT_THAT(frame_.statuses, IsEmpty());
}

TEST_F(StaticItemsTest, OnlyTheRestartCommandReachesTheFrame) {
  Receive(Join({Hex("a8 12  c5 2f"), Bytes(72), Hex("a8 12  c6 2f"), Bytes(72)}));
  EXPECT_EQ(frame_.restarts, 1);
}

}  // namespace
}  // namespace vexa
