/*
 * Drives the client in two ways: by passing bytes straight to its receive call, mainly for framing
 * and decompression, or over a link to a peer whose reads and writes the test controls, for login,
 * subscriptions, lost links and notices that re-enter the event loop. The client, the server list
 * and the decoder choice are global, so the fixture resets the client and the choice after each
 * test. A link must be logged in before it can subscribe.
 */
#include "net/realtime/realtime_client.h"

#include <gmock/gmock.h>

#include <numeric>

#include <QDeadlineTimer>

#include "net/link/clients.h"
#include "net/link/server_list.h"
#include "net/link/session.h"
#include "platform/os/format.h"
#include "sim/link/compress.h"
#include "support/marketdata/test_store.h"
#include "support/net/hand_peer.h"
#include "support/net/rt_frames.h"
#include "support/platform/waiting.h"

namespace vexa {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;

constexpr uint16_t kListed = 400;

// Its codes are "0", "1" and so on.
TestMarket NumberedMarket() {
  std::vector<TestInstrument> instruments;
  for (int i = 0; i < kListed; ++i) instruments.push_back({FormatGbk("%d", i)});
  return MakeMarket(2000, "SHFE", MarketKind::kDomesticFutures,
                    {MakeStockType(StockKind::kFuture, "ALL")}, instruments);
}

Bytes QuoteItem(int32_t last) {
  return Item(RtItemType::kQuote1,
              RtQuoteItem<1>{.market_code = 2000, .last = last, .code = GbkView("0")});
}

Bytes QuoteFrame(int32_t last) { return ItemFrame(QuoteItem(last)); }

class RealDataClntTest : public testing::Test {
 protected:
  RealDataClntTest() {
    InfoServerList.Assign({server_.host()});
    SetLoginGrant({.session_id = 0x01020304});
  }
  // This body runs before the members are destroyed, so the client goes while the store and the
  // server still exist.
  ~RealDataClntTest() override {
    RealDataClient.Reset();
    RtDecoderChoice = RtCompression::kUndecided;
  }

  // Returns what the server has received.
  Bytes LogIn(GbkView user = "trader") {
    // Hanging up first lets a test log in repeatedly. The 96 bytes read below are a 10-byte head
    // and an 86-byte login body, taken off the stream so that later reads start at the next
    // packet.
    server_.HangUp();
    EXPECT_TRUE(RealDataClient.Create().ConnectAndLogin(user) && RealDataClient->ArmAsyncSelect());
    return server_.Read(96);
  }

  static std::set<STKMS> Keys(const std::vector<int>& indexes) {
    std::set<STKMS> keys;
    for (const int index : indexes) keys.emplace(0, index);
    return keys;
  }

  // One text for each packet that the update sends, such as "32: 1 2".
  QStringList Subscribe(const std::vector<int>& indexes, bool incremental = true) {
    EXPECT_TRUE(RealDataClient->UpdateSubscriptions(Keys(indexes), incremental));
    // A heartbeat has a body length of 0, which ends the loop below even when the update sent
    // nothing.
    RealDataClient->SendHeartbeat();
    QStringList packets;
    while (const auto length = ByteView(server_.Read(10)).Read<PacketHead>().value().length) {
      const Bytes bytes = server_.Read(length);
      ByteView body(bytes);
      const RtSubscriptionHead head = body.Read<RtSubscriptionHead>().value();
      EXPECT_EQ(body.size(), head.count * sizeof(STK_INFO));
      packets << Format("%d:", static_cast<int>(head.operation));
      while (const auto stock = body.Read<STK_INFO>()) packets.back() += Format(" %s", stock->code);
    }
    return packets;
  }

  int32_t Last() { return store_.Quote("0").last; }

  TestStore store_{{NumberedMarket()}};
  FrameRecorder frame_;
  HandPeer server_{kRealTimePort};
};

TEST_F(RealDataClntTest, LoginAndSubscriptionTravelAsTheServerExpects) {
  // The user name is cut to 16 bytes, which keeps the body at 0x56, or 86.
  EXPECT_EQ(LogIn("0123456789abcdefTOO LONG"),
            Join({Hex("26 67 01 00 56 00 00 00 00 00  01 00  04 03 02 01"),
                  Hex("30 31 32 33 34 35 36 37 38 39 61 62 63 64 65 66"), Bytes(64)}));
  ASSERT_TRUE(RealDataClient->UpdateSubscriptions(Keys({12}), true));
  // Operation 16 goes first and lists no stocks, then operation 32 lists one. Their bodies take 11
  // and 11 + 23 = 34 bytes, so 21 and 44 with the heads.
  EXPECT_EQ(server_.Read(21 + 44), Join({Hex("26 69 01 00 0b 00 00 00 00 00  10  00 00"), Bytes(8),
                                         Hex("26 69 01 00 22 00 00 00 00 00  20  01 00"), Bytes(8),
                                         Hex("d0 07  31 32"), Bytes(19)}));
}

TEST_F(RealDataClntTest, ARefusedLoginFailsQuietlyAndNothingCountsAsSubscribedBeforeOne) {
  TRealDataClnt& client = RealDataClient.Create();
  // The temporary peer is gone at the end of this statement, so nothing answers at its address.
  InfoServerList.Assign({HandPeer().host()});
  EXPECT_FALSE(client.ConnectAndLogin("trader"));
  EXPECT_FALSE(client.UpdateSubscriptions(Keys({1}), true));
  DrainEvents();
  EXPECT_TRUE(frame_.lost_links.empty());

  InfoServerList.Assign({server_.host()});
  ASSERT_TRUE(client.ConnectAndLogin("trader") && client.ArmAsyncSelect());
  server_.Read(96);
  EXPECT_THAT(Subscribe({1}), ElementsAre("16:", "32: 1"));
}

TEST_F(RealDataClntTest, SubscriptionsAreSentAsDifferencesAddingFirst) {
  // Code 9 mirrors 3, so 3 is what gets subscribed, and asking for both later sends nothing.
  // Additions (32) go out before removals (17). A full update starts over with 16 and leaves out
  // index 400, which is past the listed 0 to 399.
  WriteText("../cfg/vmap4clnt.ini", "[SHFE]\r\n9=0,3\r\n");
  LogIn();
  EXPECT_THAT(Subscribe({1, 2}), ElementsAre("16:", "32: 1 2"));
  EXPECT_THAT(Subscribe({2, 9}), ElementsAre("32: 3", "17: 1"));
  EXPECT_THAT(Subscribe({2, 3, 9}), ElementsAre());
  EXPECT_THAT(Subscribe({2, 3, 9, kListed}, false), ElementsAre("16:", "32: 2 3"));
  EXPECT_THAT(Subscribe({}, false), ElementsAre("16:"));

  std::vector<int> many(300);
  std::iota(many.begin(), many.end(), 100);
  std::vector<qsizetype> counts;
  // Each code follows one space, so the spaces count the stocks: 300 of them travel as 128, 128
  // and 44.
  for (const QString& packet : Subscribe(many)) counts.push_back(packet.count(' '));
  EXPECT_THAT(counts, ElementsAre(0, 128, 128, 44));
}

TEST_F(RealDataClntTest, AServerThatStopsReadingLosesTheLinkInsteadOfBlockingUs) {
  LogIn();
  std::vector<int> all(kListed);
  std::iota(all.begin(), all.end(), 0);
  const std::set<STKMS> keys = Keys(all);
  // The server reads nothing here, so repeated full updates fill the buffers until a send fails.
  // The limit ends the loop if none does.
  const QDeadlineTimer limit(2min);
  while (RealDataClient->UpdateSubscriptions(keys, false)) ASSERT_FALSE(limit.hasExpired());
  DrainEvents();
  EXPECT_THAT(frame_.lost_links, ElementsAre(LinkKind::kRealTime));
}

TEST_F(RealDataClntTest, EachRunOfWholeFramesEndsWithOneNoticeWhereverTheStreamIsCut) {
  const Bytes first = QuoteFrame(1);
  const Bytes stream = Join({first, BuildFrame({.type = FrameType::kMarketItems}, QuoteItem(2))});
  for (size_t cut = 0; cut < stream.size(); ++cut) {
    SCOPED_TRACE(cut);
    FrameRecorder frame;
    TRealDataClnt client;
    // A cut inside the first frame holds both quotes back for the second call, with one batch end.
    // From first.size() on, the first quote comes early, with a batch end of its own.
    const int early = cut >= first.size() ? 1 : 0;
    ASSERT_TRUE(client.Receive({stream.data(), cut}));
    EXPECT_EQ(std::ssize(frame.quotes), early);
    ASSERT_TRUE(client.Receive({stream.data() + cut, stream.size() - cut}));
    EXPECT_EQ(frame.quotes.size(), 2u);
    EXPECT_EQ(frame.batch_ends, early + 1);
  }
}

TEST_F(RealDataClntTest, OtherFramesArePassedOverAndTheLeadTellsOfCongestion) {
  TRealDataClnt client;
  ASSERT_TRUE(client.Receive(BuildFrame({.lead = '#', .type = FrameType{105}}, QuoteItem(1))));
  EXPECT_TRUE(client.SlowNetwork());
  // Type 9 and the kick with a zero body must leave the price at 1, while the ordinary lead clears
  // the congestion mark.
  ASSERT_TRUE(client.Receive(Join({BuildFrame({}), BuildFrame({.type = FrameType{9}}, QuoteItem(2)),
                                   BuildFrame({.type = FrameType::kKick}, Bytes(148))})));
  EXPECT_FALSE(client.SlowNetwork());
  EXPECT_EQ(Last(), 1);
}

TEST_F(RealDataClntTest, AFaultEndsTheLinkOnceAndWhatCameBeforeStays) {
  // The stated length is 0x2001, or 8193. The kick carries the granted session id 0x01020304 in
  // little-endian order, then 16 bytes and the text.
  const std::pair<const char*, Bytes> faults[] = {
      {"lead", Hex("24 08 01 00 00 00 00 00 00 00")},
      {"length", Hex("26 08 01 00 01 20 00 00 00 00")},
      {"fragment", Hex("26 08 01 01 00 00 00 00 00 00")},
      {"compression", Hex("26 08 01 00 02 00 00 00 80 00  ff ff")},
      {"kick", Join({Hex("26 34 01 00 16 00 00 00 00 00  04 03 02 01"), Bytes(16), Hex("68 69")})},
  };
  for (const auto& [name, fault] : faults) {
    SCOPED_TRACE(name);
    FrameRecorder frame;
    LogIn();
    // One write holds a quote, the fault and another quote. The first is applied and gets its
    // batch end, the last is not applied.
    server_.Write(Join({QuoteFrame(1), fault, QuoteFrame(2)}));
    ASSERT_TRUE(WaitUntil([&] { return !frame.lost_links.empty(); }));
    DrainEvents();
    EXPECT_THAT(frame.lost_links, ElementsAre(LinkKind::kRealTime));
    EXPECT_EQ(frame.quotes.size(), 1u);
    EXPECT_EQ(frame.batch_ends, 1);
    EXPECT_EQ(frame.kick_texts,
              name == std::string_view("kick") ? std::vector<Gbk>{"hi"} : std::vector<Gbk>());
  }
}

TEST_F(RealDataClntTest, TheDecoderThatWorkedIsRememberedAcrossLinks) {
  using enum Compression;
  const struct {
    std::vector<Compression> accepted;
    Compression refused;
  } cases[] = {{{kZlib, kLzw, kNone, kZlib}, kBrotli},
               {{kLzw}, kBrotli},
               {{kBrotli, kNone, kBrotli}, kZlib},
               {{kBrotli}, kLzw}};
  int32_t price = 0;
  const auto receive = [&](Compression method) {
    // A fresh client for each frame means that what is remembered must sit in the global choice.
    // Uncompressed frames leave that choice alone.
    if (method == kNone) return TRealDataClnt().Receive(QuoteFrame(++price));
    const PacketHead head{.type = FrameType::kQuoteItems, .flags = PacketHead::kCompressed};
    return TRealDataClnt().Receive(BuildFrame(head, Compress(method, QuoteItem(++price))));
  };
  for (const auto& test : cases) {
    RtDecoderChoice = RtCompression::kUndecided;
    for (const Compression method : test.accepted) {
      EXPECT_TRUE(receive(method));
      EXPECT_EQ(Last(), price);
    }
    EXPECT_FALSE(receive(test.refused));
    // The refusal also opens the choice again, so the same method now works.
    EXPECT_TRUE(receive(test.refused)) << "on the next link";
  }
}

TEST_F(RealDataClntTest, AModalBoxUnderANoticeHoldsLaterQuotesBack) {
  LogIn();
  std::vector<int32_t> prices;
  frame_.mailbox.On<QuoteNotice>([&](const QuoteNotice&) {
    if (Last() == 1) {
      server_.Write(QuoteFrame(3));
      // This nested wait runs the event loop as a modal box would. Price 3 is already sent, yet
      // the record must stay at 1 until the notice returns, and 2 still comes before 3.
      EXPECT_FALSE(WaitUntil([&] { return Last() != 1; }, 50ms));
    }
    prices.push_back(Last());
  });
  server_.Write(ItemFrame(Join({QuoteItem(1), QuoteItem(2)})));
  ASSERT_TRUE(WaitUntil([&] { return prices.size() == 3; }));
  EXPECT_THAT(prices, ElementsAre(1, 2, 3));
}

TEST_F(RealDataClntTest, AClientThatIsDroppedUnderANoticeAppliesNothingMore) {
  LogIn();
  frame_.mailbox.On<QuoteNotice>([](const QuoteNotice&) { RealDataClient.Reset(); });
  server_.Write(Join({ItemFrame(Join({QuoteItem(1), QuoteItem(2)})), QuoteFrame(3)}));
  // Dropping the client during the first notice stops the rest of its frame and the next frame,
  // but the batch end is still sent.
  ASSERT_TRUE(WaitUntil([&] { return frame_.batch_ends == 1; }));
  EXPECT_EQ(Last(), 1);
}

}  // namespace
}  // namespace vexa
