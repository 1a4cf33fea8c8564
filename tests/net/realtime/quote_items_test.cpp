/*
 * Feeds hand-built item frames to a client and checks the quote records, recent trades, clocks and
 * notices that come out. The fixture wraps items in a frame, passes it on and reads the change
 * flags from the last recorded notice. Order matters, because a quote is judged against the record
 * that the one before it left in the store, so many cases first seed or reset that record. Virtual
 * contracts need their map file written and the maps built before a quote arrives.
 */
#include <gmock/gmock.h>

#include "core/no_value.h"
#include "marketdata/codes/virtual_contracts.h"
#include "net/realtime/realtime_client.h"
#include "support/marketdata/test_store.h"
#include "support/net/rt_frames.h"
#include "support/platform/allocations.h"

namespace vexa {
namespace {

using namespace std::chrono_literals;
using enum QuoteChange;
using testing::ElementsAre;
using Quote5 = RtQuoteItem<5>;

class QuoteItemsTest : public testing::Test {
 protected:
  // Last 100 between 98 and 103.
  static Quote5 Standing(GbkView code = "010101") {
    Quote5 item{.market_code = GetMarketCode(TestStore::Stock(code).market),
                .time = 340000,
                .high = 110,
                .low = 90,
                .last = 100,
                .volume = 500,
                .last_volume = 4,
                .code = code};
    for (int i = 0; i < 5; ++i) {
      item.bids[i] = {98 - i, 10};
      item.asks[i] = {103 + i, 20};
    }
    return item;
  }

  void Receive(const Bytes& items) { ASSERT_TRUE(client_.Receive(ItemFrame(items))); }
  QuoteChanges Apply(const Quote5& item) {
    Receive(Item(RtItemType::kQuote5, item));
    // This needs at least one recorded notice. An item that changes nothing still sends one, with
    // empty flags. With mirrors the last notice may be a mirror's, whose flags are the same.
    return frame_.quotes.back().changes;
  }

  TestStore store_;
  FrameRecorder frame_;
  TRealDataClnt client_;
};

Bytes Code(GbkView code) { return ByteView::Of(RtCode(code)).ToBytes(); }

TEST_F(QuoteItemsTest, EachFieldOfTheWireLandsInItsPlace) {
  const struct {
    int type, levels;
    bool settlement;
  } layouts[] = {{1, 1, false}, {2, 5, false}, {3, 10, false}, {4, 3, false},
                 {5, 1, true},  {6, 5, true},  {7, 10, true}};
  for (const auto& layout : layouts) {
    SCOPED_TRACE(layout.type);
    // Distinct little-endian values make a swapped field show up: market 2000, time 0, high 3, low
    // 1, last 2, settlement 4 where the layout has it, volume 5.0, open interest 6, amount 7.0,
    // last volume 8.0 and, after the code, average 9.
    Bytes body = Join({Hex("d0 07  00 00 00 00  03 00 00 00  01 00 00 00  02 00 00 00"),
                       Hex(layout.settlement ? "04 00 00 00" : ""),
                       Hex("00 00 00 00 00 00 14 40  06 00 00 00  00 00 00 00 00 00 1c 40"),
                       Hex("00 00 00 41"), Code("010101"), Hex("09 00 00 00")});
    for (int32_t word = 100; word < 100 + 4 * layout.levels; ++word) AppendRecord(body, word);
    // The -1 markers show what must be left alone: the settlement where the layout has none, and
    // the levels beyond its depth.
    QuoteRecord& quote = store_.Quote("010101") = {.settlement = -1};
    std::ranges::fill(quote.bids, DepthLevel{-1, 1});
    AppendRecord(body, uint8_t{0xEE});  // Longer than its layout.

    Bytes item;
    AppendRecord(item, static_cast<uint16_t>(body.size() << 6 | layout.type));
    Receive(Join({item, body}));

    EXPECT_EQ((std::vector<double>{1. * quote.low, 1. * quote.last, 1. * quote.high, quote.volume,
                                   1. * quote.open_interest, quote.amount, quote.last_volume,
                                   1. * quote.average}),
              (std::vector<double>{1, 2, 3, 5, 6, 7, 8, 9}));
    EXPECT_EQ(quote.settlement, layout.settlement ? 4 : -1);
    EXPECT_EQ(frame_.quotes.back().Has(kSettlement), layout.settlement);
    EXPECT_EQ(quote.bids[0], DepthLevel(100, 101));
    EXPECT_EQ(quote.asks[layout.levels - 1].volume, 99u + 4 * layout.levels);
    EXPECT_EQ(std::ranges::count(quote.bids, DepthLevel{-1, 1}), 10 - layout.levels);
  }
}

TEST_F(QuoteItemsTest, WalkSkipsWhatItCannotUseAndKeepsWhatCameBeforeACut) {
  Quote5 stranger = Standing();
  stranger.code = GbkView("nobody");
  Quote5 alien = Standing();
  alien.market_code = 9;
  // Four unusable items come first: an unknown type, a code that is not in the store, a market
  // code that is not the stock's own, and a five-level body sent as ten levels. The fifth must
  // still be reached and give the one notice.
  const Bytes start =
      Join({Item(RtItemType{9}, ByteView(Hex("01 02 03 04 05"))),
            Item(RtItemType::kQuote5, stranger), Item(RtItemType::kQuote5, alien),
            Item(RtItemType::kQuote10, Standing()), Item(RtItemType::kQuote5, Standing("010102"))});
  const Bytes last = Item(RtItemType::kQuote5, Standing());
  for (size_t cut = 0; cut < last.size(); ++cut) {
    frame_.quotes.clear();
    Receive(Join({start, {last.begin(), last.begin() + cut}}));
    ASSERT_EQ(frame_.quotes.size(), 1u) << cut;
    EXPECT_EQ(frame_.quotes[0].stock, store_.Stock("010102"));
  }
}

TEST_F(QuoteItemsTest, ChangesAreJudgedAgainstTheOldRecord) {
  const struct {
    const char* name;
    void (*change)(Quote5&);
    QuoteChanges expected;
    GbkView code = "010101";
  } cases[] = {
      {"nothing", [](Quote5&) {}, {}},
      {"price alone", [](Quote5& q) { q.last = 103; }, kLast},
      {"volume falls", [](Quote5& q) { q.volume = 400; }, kVolume},
      {"part of a lot", [](Quote5& q) { q.volume = 500.5; }, kNewTrade | kSellerInitiated},
      {"last volume", [](Quote5& q) { q.last_volume = 5; }, kLastVolume},
      {"best bid", [](Quote5& q) { q.bids[0] = {99, 1}; }, kBidPrice | kBidVolume},
      {"best ask", [](Quote5& q) { q.asks[0] = {99, 1}; }, kAskPrice | kAskVolume},
      {"deep prices", [](Quote5& q) { q.bids[1].price = q.asks[4].price = 1; },
       kDeepBidPrice | kDeepAskPrice},
      {"deep bid volume", [](Quote5& q) { q.bids[4].volume = 1; }, kDeepBidVolume},
      {"deep ask volume", [](Quote5& q) { q.asks[1].volume = 1; }, kDeepAskVolume},
      {"index book", [](Quote5& q) { q.bids[0] = q.asks[3] = {1, 1}; }, {}, "000001"},
      {"index price", [](Quote5& q) { q.last = 103; }, kLast | kNewTrade | kBuyerInitiated,
       "000001"},
  };
  // Applying the standing quote first puts the record back to a known state between cases. A rise
  // from 500 to 500.5 counts as a trade but not as a volume change, while a fall to 400 is the
  // reverse. The index 000001 raises no flags for its book and takes a price move alone as a
  // trade.
  for (const auto& test : cases) {
    Quote5 item = Standing(test.code);
    Apply(item);
    test.change(item);
    EXPECT_EQ(Apply(item).toInt(), test.expected.toInt()) << test.name;
  }
}

// The record is still blank, so the volume flags stay down although the volume goes from 0 to 500.
// With no earlier book, 103 meets the item's own best ask and counts as buying.
TEST_F(QuoteItemsTest, TheDaysFirstQuoteChangesNoVolumeAndTakesItsSideFromItsOwnBook) {
  Quote5 item = Standing();
  item.last = 103;
  EXPECT_EQ(Apply(item), kLast | kBidPrice | kAskPrice | kDeepBidPrice | kDeepAskPrice | kNewTrade |
                             kBuyerInitiated);
}

TEST_F(QuoteItemsTest, TradeSideComesFromTheBookThatStoodBefore) {
  // The expected sides fit a midpoint truncated toward zero, with buyers above it: 98 and 103 give
  // 100, so 101 buys and 100 sells, and -5 and -2 give -3, so -3 sells. The last row's prices add
  // up to 4'000'000'010, too much for 32 bits. If one side of the book is missing, the other
  // decides, and a last price of 0 gets no side.
  const struct {
    int32_t bid, ask, last;
    QuoteChanges side;
  } cases[] = {
      {98, 103, 103, kBuyerInitiated},
      {98, 103, 98, kSellerInitiated},
      {98, 103, 101, kBuyerInitiated},
      {98, 103, 100, kSellerInitiated},
      {98, 0, 99, kSellerInitiated},
      {0, 103, 102, kBuyerInitiated},
      {0, 103, 0, {}},
      {-5, -2, -3, kSellerInitiated},
      {2'000'000'000, 2'000'000'010, 2'000'000'002, kSellerInitiated},
  };
  for (const auto& test : cases) {
    store_.Quote("010101") = {.bids = {{test.bid, 1}}, .asks = {{test.ask, 1}}};
    Quote5 item = Standing();
    item.last = test.last;
    EXPECT_EQ(Apply(item) & (kBuyerInitiated | kSellerInitiated), test.side)
        << test.bid << " " << test.ask << " " << test.last;
  }
}

TEST_F(QuoteItemsTest, RecentTradesHoldThePricesBeforeTheCurrentOne) {
  Quote5 item = Standing();
  // Each round sends a trade and then, 30 seconds later, a book change that must not enter the
  // history. Of seven trades five remain: the current 106 is left out and 100 has dropped off.
  for (int trade = 0; trade < 7; ++trade) {
    item.last = 100 + trade;
    item.volume += 1;
    // Trade 4 has no ask, so the history holds its last price, 104, in that place.
    item.asks[0].price = trade == 4 ? 0 : 200 + trade;
    item.time = 340000 + trade;
    Apply(item);
    item.time += 30;
    item.bids[0].volume += 1;
    Apply(item);
  }
  const RecentTrades& recent = *GetRecentTrades(store_.Stock("010101"));
  EXPECT_THAT(recent.last, ElementsAre(105, 104, 103, 102, 101));
  EXPECT_THAT(recent.bid, testing::Each(98));
  EXPECT_THAT(recent.ask, ElementsAre(205, 104, 203, 202, 201));
  EXPECT_THAT(recent.volume, ElementsAre(506, 505, 504, 503, 502));
  EXPECT_EQ(store_.Quote("010101").traded_at.second(), 6);
  EXPECT_EQ(store_.Quote("010101").time.second(), 36);

  store_.Quote("010101").traded_at = {};  // As a volume from the day's history leaves it.
  // With the trade time blank, even an item without a trade fills it in from the quote's time.
  item.bids[0].volume += 1;
  Apply(item);
  EXPECT_EQ(store_.Quote("010101").traded_at.second(), 36);
}

TEST_F(QuoteItemsTest, OnlyAChangeMovesTheClockAndMirrorsFollowInTheirOwnMarkets) {
  // Under SHFE a 0 is enough for a real contract in the same market, while CZCE has to name 2000.
  WriteText("../cfg/vmap4clnt.ini",
            "[SHFE]\r\n010120=0,010101\r\n[CZCE]\r\n030105=2000,010101\r\n");
  BuildVirtualContractMaps();
  for (const uint8_t market : {kSampleShfe, kSampleCzce}) {
    GetMarket(market)->set_status(MarketStatus::kRunning);
    GetMarket(market)->SetServerTime({2026, 10, 12, 34, 5});
  }
  Quote5 item = Standing();
  item.time = 340507;
  const QuoteChanges changes = Apply(item);
  EXPECT_THAT(frame_.quotes,
              testing::UnorderedElementsAre(QuoteNotice{store_.Stock("010101"), changes},
                                            QuoteNotice{store_.Stock("010120"), changes},
                                            QuoteNotice{store_.Stock("030105"), changes}));

  // Two seconds later but otherwise unchanged, so neither the record nor the market clock moves on
  // from 34:05:07.
  item.time = 340509;
  Apply(item);
  EXPECT_EQ(store_.Quote("010101").time, PackedTickTime(10, 12, 34, 5, 7));
  EXPECT_EQ(GetMarket(kSampleCzce)->clock().ToHms(), 340507u);

  ++item.volume;
  constexpr float kRanked = 1.5;
  // A mirror is a copy of the real record, but its own fast_change_percent must survive the
  // copying. The exchange below reads that value and zeroes it, so the whole records can be
  // compared byte by byte.
  for (const GbkView mirror : {GbkView("010120"), GbkView("030105")}) {
    store_.Quote(mirror).fast_change_percent = kRanked;
  }
  Apply(item);
  for (const GbkView mirror : {GbkView("010120"), GbkView("030105")}) {
    EXPECT_EQ(std::exchange(store_.Quote(mirror).fast_change_percent, 0), kRanked);
    EXPECT_EQ(std::memcmp(&store_.Quote(mirror), &store_.Quote("010101"), sizeof(QuoteRecord)), 0);
    EXPECT_EQ(GetRecentTrades(store_.Stock(mirror))->last[0], 100);
  }
}

TEST_F(QuoteItemsTest, YesterdaysLastQuoteKeepsItsTimeAndLeavesTheClockAlone) {
  TMarketData& shfe = *GetMarket(kSampleShfe);
  shfe.set_status(MarketStatus::kRunning);
  shfe.SetServerTime({2026, 10, 12, 34});
  Quote5 item = Standing();
  // 38:59:58 is far ahead of the clock's 34:00:00, so it belongs to the previous trading day. The
  // 12th is a Monday, which makes that Friday the 9th.
  item.time = 385958;
  Apply(item);
  EXPECT_EQ(store_.Quote("010101").time, PackedTickTime(10, 9, 38, 59, 58));
  EXPECT_EQ(shfe.clock().ToHms(), 340000u);
}

TEST_F(QuoteItemsTest, TheFirstTradeOpensTheDayWhereNoStaticRecordDoes) {
  const RtStaticItem without_open{.market_code = 2000, .open = kNoValue, .code = GbkView("010101")};
  const auto quote = [](int32_t low, int32_t last, int32_t high, double volume) {
    Quote5 item = Standing();
    item.low = low;
    item.last = last;
    item.high = high;
    item.volume = volume;
    return item;
  };
  const Quote5 before = quote(kNoValue, kNoValue, kNoValue, 0);
  // The open can be told in two ways: an untraded quote came before, so the next last price is the
  // open, or low, last and high are equal. Joining at 90, 100 and 110 leaves it unknown, as 0.
  const struct {
    const char* what;
    std::vector<Quote5> items;
    int32_t open;
  } cases[] = {
      {"not traded yet", {before}, 0},
      {"the first trade", {before, quote(100, 100, 100, 2), quote(90, 90, 100, 3)}, 100},
      {"several at once", {before, quote(99, 100, 101, 5)}, 100},
      {"joined after the first", {quote(100, 100, 100, 2)}, 100},
      {"joined later", {quote(90, 100, 110, 500), quote(90, 101, 110, 501)}, 0},
  };
  for (const auto& test : cases) {
    store_.Quote("010101") = {};
    Receive(Item(RtItemType::kStatic, without_open));
    for (const Quote5& item : test.items) Apply(item);
    // This repeated static record has no open either and must not wipe the one found from trades.
    Receive(Item(RtItemType::kStatic, without_open));
    EXPECT_EQ(store_.Quote("010101").open, test.open) << test.what;
    EXPECT_EQ(store_.Quote("010101").low, ValueOrZero(test.items.back().low)) << test.what;
  }
}

TEST_F(QuoteItemsTest, TheStoreMayGoAwayUnderANotice) {
  WriteText("../cfg/vmap4clnt.ini", "[SHFE]\r\n010120=0,010101\r\n010102=0,010101\r\n");
  BuildVirtualContractMaps();
  // One item would give three notices, for itself and two mirrors. Unloading the store during the
  // second must stop the third and the next item too.
  frame_.mailbox.On<QuoteNotice>([&](const QuoteNotice&) {
    if (frame_.quotes.size() == 2) store_.Unload();
  });
  const Bytes item = Item(RtItemType::kQuote5, Standing());
  Receive(Join({item, item}));
  EXPECT_EQ(frame_.quotes.size(), 2u);
}

TEST_F(QuoteItemsTest, ATradeItemWorksOutTheLastVolume) {
  // The head 0x11ca is 71 << 6 | 10: a body of 71 bytes, of type 10. The ee bytes are filler. With
  // no earlier volume to subtract, the last volume is 0 and not 500.
  Receive(Join({Hex("ca 11  e8 03  00 00 00 00  03 00 00 00  01 00 00 00  02 00 00 00"),
                Hex("00 00 00 00 00 40 7f 40  00 00 00 00 00 00 1c 40  ee ee ee ee ee ee"),
                Hex("0a 00 0b 00 0c 00  ee ee ee ee"), Code("000001")}));
  const QuoteRecord& quote = store_.Quote("000001");
  EXPECT_EQ((std::vector<double>{1. * quote.low, 1. * quote.last, 1. * quote.high, quote.volume,
                                 quote.amount, quote.last_volume}),
            (std::vector<double>{1, 2, 3, 500, 7, 0}));
  EXPECT_THAT(quote.index_values, ElementsAre(10, 11, 12));

  // The last volume is the rise in total volume, such as 545 - 540 = 5. A falling total keeps the
  // old value, unless the price moves as well: that counts as a trade with a last volume of 0.
  const struct {
    int32_t last;
    double volume;
    QuoteChanges changes;
    float last_volume;
  } steps[] = {
      {2, 520, kVolume | kNewTrade, 20},
      {2, 540, kVolume | kNewTrade, 20},
      {2, 545, kVolume | kNewTrade | kLastVolume, 5},
      {2, 400, kVolume, 5},
      {3, 300, kLast | kVolume | kNewTrade | kLastVolume, 0},
  };
  for (const auto& step : steps) {
    Receive(Item(RtItemType::kTrade, RtTradeItem{.market_code = 1000,
                                                 .last = step.last,
                                                 .volume = step.volume,
                                                 .code = GbkView("000001")}));
    EXPECT_EQ(frame_.quotes.back().changes, step.changes) << step.volume;
    EXPECT_EQ(quote.last_volume, step.last_volume) << step.volume;
  }
}

TEST_F(QuoteItemsTest, AQuoteAllocatesNothing) {
  WriteText("../cfg/vmap4clnt.ini", "[SHFE]\r\n010120=0,010101\r\n");
  BuildVirtualContractMaps();
  GetMarket(kSampleShfe)->set_status(MarketStatus::kRunning);
  // Reserving room for two notices and building the frame beforehand keeps the test's own
  // allocations out of the count.
  frame_.quotes.reserve(2);
  const Bytes frame = ItemFrame(Item(RtItemType::kQuote5, Standing()));
  EXPECT_EQ(CountAllocations([&] { client_.Receive(frame); }), 0u);
  EXPECT_EQ(frame_.quotes.size(), 2u);
}

}  // namespace
}  // namespace vexa
