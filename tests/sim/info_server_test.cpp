/*
 * Tests the information port of the simulator frame by frame: login, market lists, name tables,
 * files, popups and rankings. The fixture starts a simulator and logs one client in, and the tests
 * then change the simulator and compare what that client receives. Replies may come in several
 * fragments, which Payload strips of their heads and joins.
 */
#include <gtest/gtest.h>

#include "net/wire/replies.h"
#include "raw_client.h"
#include "support/platform/temp_home.h"

namespace vexa {
namespace {

using namespace market_code;
using namespace sim_stock;

// What follows the head of each fragment.
Bytes Payload(const std::vector<RawClient::Frame>& frames, size_t head_size) {
  Bytes payload;
  for (const RawClient::Frame& frame : frames) {
    ByteView body(frame.body);
    EXPECT_TRUE(frame.head.IsWellFormed() && body.Skip(head_size));
    Append(payload, body);
  }
  return payload;
}

class SimInfoServerTest : public testing::Test {
 protected:
  // The options reach the simulator through here so that a derived fixture can ask for a larger
  // world.
  explicit SimInfoServerTest(SimOptions options = {}) : sim_(options) { client_.LogIn(); }

  Bytes Rank(RankingKey key, const std::vector<WireStock>& stocks) {
    Bytes request;
    // False asks for the listed instruments, whose count must match the list that follows the
    // head.
    AppendRecord(request, SortRequestHead{key, false, static_cast<uint16_t>(stocks.size())});
    Append(request, ByteView::OfAll(stocks));
    return Payload(client_.Ask(FrameType::kSort, request), sizeof(SortReplyHead));
  }

  MarketStateRecord StateOfShfe() {
    // The record for SHFE is the first in the reply.
    return As<MarketStateRecord>(client_.Ask(FrameType::kMarketStates, {}).at(0).body);
  }

  TempHome home_;
  TestSimulator sim_;
  RawClient client_{sim_, kInfoPort};
};

TEST_F(SimInfoServerTest, ServesNobodyWithoutARightDigest) {
  RawClient forger(sim_, kInfoPort);
  // The digest is left as it is by default, where RawClient::LogIn would compute it. The server
  // answers with a text and closes the link, so the next request gets no frames.
  const auto answer = forger.Ask(FrameType::kLogin, ByteView::Of(LoginRequest()));
  EXPECT_EQ(answer.at(0).head.type, FrameType::kServerText);
  EXPECT_TRUE(forger.Ask(ClientVersionBody()).empty());
  // The one client counted is the fixture's own.
  EXPECT_EQ(sim_.ClientCount(Port::kInfo), 1u);
}

TEST_F(SimInfoServerTest, RefusesOrRedirectsWhenTold) {
  sim_.RedirectTo("127.1.2.3");
  // A leading 01 and then the four bytes of the address 127.1.2.3.
  EXPECT_EQ(ByteView(client_.LogIn().body).TakeUpTo(5).ToBytes(), Hex("01 7f 01 02 03"));
  sim_.Refuse(5, "no");
  // The body holds the code 5 and the text "no", 6e 6f, with a closing zero.
  EXPECT_EQ(client_.LogIn().body, Hex("00 00 05 6e 6f 00"));
}

TEST_F(SimInfoServerTest, AnswersEveryRequestInOrderEvenWithoutData) {
  const FrameType requests[] = {FrameType::kWeights, FrameType::kNameTable, FrameType::kSort,
                                FrameType::kCfgFile, FrameType::kMessages,  FrameType::kFinance};
  // All requests go out before any reply is read, and one byte is too little for a real request.
  for (const FrameType type : requests) client_.Send(type, Hex("ff"));
  client_.Send(FrameType::kClientVersion, {});
  for (size_t i = 0; i < std::size(requests); ++i) {
    const RawClient::Frame frame = client_.Receive().value();
    EXPECT_EQ(frame.head.type, FrameType::kServerText);
    // Codes below this bound are not meant for the user's eyes.
    EXPECT_LT(As<ServerTextHead>(frame.body).code, ServerTextHead::kFirstShownCode);
  }
  // A request that does have an answer comes last: its reply in seventh place shows that none of
  // the six was skipped or answered twice.
  EXPECT_EQ(client_.Receive().value().head.type, FrameType::kClientVersion);
}

TEST_F(SimInfoServerTest, SendsTheMarketListOnlyToAClientThatLacksIt) {
  const auto head = As<MarketListHead>(client_.Ask(FrameType::kMarketList, {}).at(0).body);
  EXPECT_EQ(head.count, SimExchanges().size());
  // Sending the stamp back says which list the client already has.
  const auto again = client_.Ask(FrameType::kMarketList, ByteView::Of(head.stamp));
  EXPECT_EQ(As<MarketListHead>(again.at(0).body).count, 0);
}

TEST_F(SimInfoServerTest, EachChangeOfANameTableChangesItsStamp) {
  const MarketStateRecord first = StateOfShfe();
  sim_.RenameInstrument(kGold, "黄金");
  const MarketStateRecord renamed = StateOfShfe();
  sim_.AddInstrument(kCopper, "010199", "新铜");
  const MarketStateRecord added = StateOfShfe();
  sim_.RemoveInstrument({kShfe, "010199"});
  EXPECT_NE(renamed.name_stamp, first.name_stamp);
  EXPECT_NE(added.name_stamp, renamed.name_stamp);
  EXPECT_EQ(added.stock_count, first.stock_count + 1);
  // Removing the added instrument brings the earlier stamp back, so the stamp follows from the
  // content of the table and does not count changes.
  EXPECT_EQ(StateOfShfe().name_stamp, renamed.name_stamp);
}

TEST_F(SimInfoServerTest, SendsALargeFileInChunks) {
  Bytes file(kCfgFileChunkSize + 100);
  // The pattern repeats every 251 bytes, a prime, so a chunk sent from the wrong place is unlikely
  // to match.
  for (size_t i = 0; i < file.size(); ++i) file[i] = i % 251;
  sim_.ServeFile("big.dat", file, 7);
  CfgFileHead request{.file_name = GbkView("big.dat"), .broker_id = 7};
  Bytes received = Payload(client_.Ask(request), sizeof request);
  // The count of bytes already received is the offset of the next chunk, here the last 100 bytes.
  request.received = kCfgFileChunkSize;
  Append(received, Payload(client_.Ask(request), sizeof request));
  EXPECT_EQ(received, file);
  // The file was stored for broker 7, so the same name under another broker gives a size of 0.
  request.broker_id = kCommonFilesBroker;
  EXPECT_EQ(As<CfgFileHead>(client_.Ask(request).at(0).body).size, 0u);
}

TEST_F(SimInfoServerTest, SendsOnlyThePopupsThatTheClientLacks) {
  sim_.SendPopup("first.html");
  sim_.SendPopup("second.html");
  // The client names 1 as the last popup it has, so just the second one is due.
  const auto frames = client_.Ask(MessagesHead{MessageSubtype::kPopups, MessageMode::kNewer, 1});
  EXPECT_EQ(As<MessagesHead>(frames.at(0).body).record_count, 1u);
  const Bytes record = Payload(frames, sizeof(MessagesHead));
  ASSERT_EQ(record.size(), 234u);
  EXPECT_EQ(As<uint32_t>(record), 2u);
  // The name sits at byte 106 of the record and ends with a zero, which the string comparison
  // needs.
  EXPECT_STREQ(reinterpret_cast<const char*>(&record[106]), "second.html");
}

TEST_F(SimInfoServerTest, ARankingHasOneRecordOfTheKeysSizeEvenForAnUnknownInstrument) {
  // Grouped by record size in bytes. Three instruments are asked for, so a key of size 12 must
  // give 36 bytes, even though index 9999 does not exist; a missing record would shift those
  // behind it.
  const std::map<size_t, std::vector<uint8_t>> keys_by_size = {
      {8, {0, 1, 2, 3, 4, 8, 9, 12, 21, 22, 23, 24}},
      {12, {5, 6, 7, 10, 11, 14, 15, 25, 26, 30, 31, 32, 40}},
      {16, {13}},
      {20, {16, 18, 37}}};
  for (const auto& [size, keys] : keys_by_size) {
    for (const uint8_t key : keys) {
      EXPECT_EQ(Rank(RankingKey{key}, {{kShfe, 0}, {kShfe, 9999}, {1, 0}}).size(), 3 * size)
          << +key;
    }
  }
}

TEST_F(SimInfoServerTest, RanksByTheLiveQuotesInTheOrderAsked) {
  sim_.PushPrice(kCopper, 80'000);
  // The reply follows the request and is not sorted: the share first, then copper. The share's
  // change is measured from its previous close, the future's from its previous settlement.
  const Bytes reply = Rank(RankingKey::kChangePercent, {{kSzse, 2}, {kShfe, 0}});
  const auto records = ByteView(reply).ReadUpTo<FastChangeRecord>();
  ASSERT_EQ(records.size(), 2u);
  EXPECT_EQ(records[0].earlier_price, sim_.Quote(kPingAnBank).prev_close);
  EXPECT_EQ(records[1].price, 80'000);
  EXPECT_EQ(records[1].earlier_price, sim_.Quote(kCopper).prev_settlement);

  // One instrument gives three records for this key, and the first of them is the Shanghai index.
  const Bytes strength = Rank(RankingKey::kStrength, {{kSzse, 2}});
  EXPECT_EQ(strength.size(), 3 * sizeof(FastChangeRecord));
  EXPECT_EQ(As<FastChangeRecord>(strength).price, sim_.Quote(kShanghaiIndex).last);
}

TEST_F(SimInfoServerTest, RanksAStockTypeOrAWholeMarket) {
  const auto count = [&](uint16_t stock_type) {
    // True asks for a whole market, so the market and stock type stand where the other form has
    // none and no list follows.
    const SortRequestHead request{RankingKey::kChange, true, kCffex, stock_type};
    return Payload(client_.Ask(request), sizeof(SortReplyHead)).size() / sizeof(FastChangeRecord);
  };
  EXPECT_EQ(count(1), 4 * (3 + 1u));
  // The catch-all type must return exactly what types 0, 1 and 2 return together.
  EXPECT_EQ(count(SortRequestHead::kAllStockTypes), count(0) + count(1) + count(2));
}

// Fills the world to its limit, so that a name table no longer fits in one page.
class LargeSimInfoServerTest : public SimInfoServerTest {
 protected:
  LargeSimInfoServerTest() : SimInfoServerTest({.instrument_count = SimWorld::kMaxInstruments}) {}
};

TEST_F(LargeSimInfoServerTest, SendsALongNameTableInPagesOfWholeRecords) {
  ReplyHeadNameTable head{.market_code = kShse};
  size_t records = 0;
  do {
    // The head is both the request and the place reached. Its count is 0 at first, and afterwards
    // each reply's count moves the start on: pages of 1000 out of 2500 would start at 0, 1000 and
    // 2000.
    head.first += head.count;
    const auto frames = client_.Ask(head);
    for (const auto& frame : frames) {
      // A record must not be split between two fragments.
      EXPECT_EQ((frame.body.size() - sizeof head) % kNameRecordSize, 0u);
    }
    records += Payload(frames, sizeof head).size() / kNameRecordSize;
    head = As<ReplyHeadNameTable>(frames.back().body);
  } while (head.first + head.count < head.total);
  EXPECT_EQ(records, head.total);
  // A start above zero proves that the table took more than one page.
  EXPECT_GT(head.first, 0);
}

}  // namespace
}  // namespace vexa
