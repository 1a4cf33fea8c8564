/*
 * Feeds byte frames to a client joined to a scripted peer and checks what comes out: events
 * collected from mailboxes, requests the peer reads, and files left on disk. A test usually makes
 * the client ask first, because many replies count only against a pending request, then passes in
 * a frame and drains the events before it looks at the collected lists. Malformed frames, lost
 * fragments, oversized replies and silence from the server are covered along with the normal
 * exchanges.
 */
#include "core/settings/configure_mgr.h"
#include "marketdata/column_id.h"
#include "marketdata/market/data_limits.h"
#include "net/info/info_events.h"
#include "net/info/local_files.h"
#include "net/info/request_queue.h"
#include "net/link/session.h"
#include "scripted_link.h"
#include "sim/lzw_encoder.h"

namespace vexa {
namespace {

using enum FrameType;

// Arms the client for each test, since queued requests stay unsent until then. The last test in
// the document uses the unarmed base for that reason.
class Replies : public ScriptedLink {
 protected:
  void SetUp() override {
    ScriptedLink::SetUp();
    ASSERT_TRUE(client_.ArmAsyncSelect());
  }

  // Wraps the body in one fragment and returns whether the client keeps the link open. Events are
  // drained before returning, so the collected lists are up to date for the next check.
  bool Receive(FrameType type, const Bytes& body, uint8_t index = 0, uint8_t count = 1) {
    const bool open = client_.Receive(Fragment(type, body, index, count));
    DrainEvents();
    return open;
  }

  // With code 1 and an empty text this serves below as the server's answer that it has nothing for
  // the pending request.
  static Bytes Text(uint8_t code, const Gbk& text) { return Join(Hex("eeee"), code, text); }

  // The message number fills the first four bytes of each record and padding the rest, so a popup
  // file can be compared as a plain list of numbers.
  static Bytes Popups(std::vector<uint32_t> numbers) {
    Bytes records;
    for (uint32_t number : numbers) Append(records, Padded(Join(number), kMessageRecordSize));
    return records;
  }

  // The value 42 has to come back unchanged in the reply as caller_value.
  void AskForRanking(const Mailbox& view, SortDelivery delivery) {
    client_.RequestSortData(42, ColumnId::kFastChange, {store_.Stock("010101")}, view.handle(),
                            delivery);
  }

  // These are references to lists that keep growing, so a test sees the new events after each
  // drain without collecting again.
  const std::deque<LinkLost>& lost_ = Collect<LinkLost>(links_.frame());
  const std::deque<ServerTextArrived>& texts_ = Collect<ServerTextArrived>(links_.frame());
};

// Each pass sends the same four frames in two pieces, the first of cut bytes, which is empty when
// cut is 0. Only the two texts with code 20 become events, so after the pass with cut 3 there are
// 2 * 4 = 8, and those of this pass are at 6 and 7.
TEST_F(Replies, FramesCountOnceHoweverTheStreamIsCut) {
  const Bytes stream = Join(Fragment(kServerText, Text(20, "一")), Fragment(kHeartbeat, {}),
                            Fragment(kServerText, Text(19, "unshown")),
                            BuildFrame({.type = kServerText, .flags = PacketHead::kCompressed},
                                       LzwCompress(Text(20, "二"))));
  for (size_t cut = 0; cut < stream.size(); ++cut) {
    ByteView rest(stream);
    ASSERT_TRUE(client_.Receive(rest.TakeUpTo(cut)));
    ASSERT_TRUE(client_.Receive(rest));
    DrainEvents();
    ASSERT_EQ(texts_.size(), 2 * (cut + 1));
    ASSERT_EQ(texts_[2 * cut].text + texts_.back().text, "一二");
  }
}

// An 8192-byte body is still accepted. The bad frames are, in order: a wrong first byte, a length
// of 0x2001 = 8193, index 1 of a count of 1, a count of 0, type 4d, and a flag byte of 80 over the
// single body byte ff.
TEST_F(Replies, WhatBreaksTheProtocolClosesTheLinkOnce) {
  EXPECT_TRUE(Receive(kHeartbeat, Bytes(8192)));
  const char* const cases[] = {
      "23 01 01 00 0000 0000 00 00",    "26 01 01 00 0120 0000 00 00",
      "26 01 01 01 0000 0000 00 00",    "26 01 00 00 0000 0000 00 00",
      "26 4d 01 00 0100 0000 00 00 ff", "26 02 01 00 0100 0000 80 00 ff",
  };
  // OnClose follows a link the client has already given up, and must not add a second loss. The
  // total therefore rises by exactly one per case.
  size_t losses = 0;
  for (const char* frame : cases) {
    ASSERT_TRUE(client_.Create());
    EXPECT_FALSE(client_.Receive(Hex(frame))) << frame;
    client_.OnClose();
    DrainEvents();
    EXPECT_EQ(lost_.size(), ++losses) << frame;
  }
}

// The kick for session 8 leaves the link open and raises no event. The second body is just the
// four little-endian bytes of 7, and that is enough to end the session.
TEST_F(Replies, OnlyAKickForOurSessionCountsAndItMayBeShort) {
  SetLoginGrant({.session_id = 7});
  const auto& ended = Collect<SessionEnded>(links_.frame());
  EXPECT_TRUE(Receive(kKick, Join(RtKickNotice{8})));
  EXPECT_FALSE(Receive(kKick, Hex("07000000")));
  EXPECT_EQ(ended.size(), 1u);
}

// The empty text names neither stock nor day, so both must come from the queued request it
// answers.
TEST_F(Replies, AMissingDayIsReportedSoThatTheChartStopsWaiting) {
  const auto& days = Collect<DayTrendArrived>(links_.frame());
  const PackedDateTime day(2026, 10, 9);
  QueueInfoRequest(HistoryRequest<DayTrendRequest>{
      {.market_code = market_code::kShfe, .code = GbkView("010102"), .day = day.value()}});
  Receive(kServerText, Text(1, ""));
  ASSERT_EQ(days.size(), 1u);
  EXPECT_EQ(days[0].stock, store_.Stock("010102"));
  EXPECT_EQ(days[0].day, day);
}

// Names come in parts, and a part is taken only where the last one ended. Once the names are
// complete, the extended names must follow before the tables are announced.
TEST_F(Replies, ACodeUpdateComesOnlyWhenItIsWhole) {
  const auto& more = Collect<MoreNamesWanted>(links_.frame());
  const auto& next_step = Collect<ExtendedNamesWanted>(links_.frame());
  const auto& arrived = Collect<MarketTablesArrived>(links_.frame());
  // Each part carries one name of a total of two, under the stamp 5, 6.
  const auto part = [](uint16_t first, const Gbk& code) {
    return Join(ReplyHeadNameTable{{5, 6}, market_code::kShfe, first, 1, 2}, WireName(code));
  };
  const Bytes replies[] = {
      part(1, "B"), Join(ReplyHeadNameTable{.market_code = market_code::kShfe}), part(0, "A ")};
  // The first two replies are refused: one starts at 1 though 0 was asked for, the other has no
  // names. Each following request is again all zeros apart from the market code d007 = 2000, so
  // nothing of a refused reply is carried over.
  for (const Bytes& reply : replies) {
    EXPECT_TRUE(more.empty());
    client_.RequestCodeUpdate(kSampleShfe);
    EXPECT_EQ(TakeRequest(kNameTable), Hex("00000000 0000 d007 0000 0000 0000"));
    Receive(kNameTable, reply);
  }
  ASSERT_EQ(more.size(), 1u);
  // Continuing from the last head repeats its stamp 5, 6 and total 2, and asks from position 0 + 1
  // = 1.
  client_.RequestCodeUpdate(more[0].market_index, more[0].last_head);
  EXPECT_EQ(TakeRequest(kNameTable), Hex("05000000 0600 d007 0100 0c00 0200"));

  Receive(kNameTable, part(1, "B"));
  EXPECT_TRUE(next_step.size() == 1 && arrived.empty());
  client_.RequestNameTableEx(kSampleShfe);
  Receive(kExtendedNames, Join(ExtendedNamesHead{market_code::kShfe},
                               ExtendedNameRecord{GbkView("B"), GbkView("b1")}));
  ASSERT_EQ(arrived.size(), 1u);
  EXPECT_EQ(arrived[0].tables.names.size(), 2u);
  EXPECT_EQ(arrived[0].tables.ext_names[0].name.view(), "b1");
  // The new tables travel in the event only; the live market still has its four stocks.
  EXPECT_EQ(shfe_.stock_count(), 4);
}

// The second part has the right position but the stamp 1, 0 where the first had 0, 0. Parts of two
// table states must not be joined, so the update stops and the download is marked as wanted. The
// flag is cleared first so that only the client can have set it.
TEST_F(Replies, ATableThatChangesWhileItComesIsAskedForAnew) {
  const auto& next_step = Collect<ExtendedNamesWanted>(links_.frame());
  shfe_.SetNeedNameDownload(false);
  std::optional<ReplyHeadNameTable> last;
  for (const uint16_t first : {0, 1}) {
    client_.RequestCodeUpdate(kSampleShfe, last);
    last = {NameTableStamp{first, 0}, market_code::kShfe, first, 1, 2};
    Receive(kNameTable, Join(*last, WireName("A")));
  }
  EXPECT_TRUE(next_step.empty());
  EXPECT_TRUE(shfe_.NeedNameDownload());
}

// Three limits are tried: a reply without a request leaves no file, a reply with 100 names per
// fragment against a stated total of 2 leaves none either, and extended names are cut at the
// market's capacity.
TEST_F(Replies, NoMoreNamesAreTakenThanWereAskedForAndThanAMarketHas) {
  const auto& next_step = Collect<ExtendedNamesWanted>(links_.frame());
  const auto& arrived = Collect<MarketTablesArrived>(links_.frame());
  const Path collected = shfe_.FilePath(MarketFile::kCodeUpdate);
  Bytes names = Join(ReplyHeadNameTable{{5, 6}, market_code::kShfe, 0, 1, 2});
  for (int i = 0; i < 100; ++i) Append(names, WireName("A"));
  Receive(kNameTable, names, 0, 255);
  EXPECT_FALSE(PathExists(collected)) << "not asked for";

  client_.RequestCodeUpdate(kSampleShfe);
  for (int i = 0; i < 3; ++i) Receive(kNameTable, names, i, 255);
  EXPECT_FALSE(PathExists(collected)) << "more than the server said";

  // A proper reply of one name out of one is needed to reach the extended names step.
  client_.RequestCodeUpdate(kSampleShfe);
  Receive(kNameTable, Join(ReplyHeadNameTable{{5, 6}, market_code::kShfe, 0, 1, 1}, WireName("A")));
  ASSERT_EQ(next_step.size(), 1u);
  client_.RequestNameTableEx(kSampleShfe);
  Bytes extended = Join(ExtendedNamesHead{market_code::kShfe});
  for (int i = 0; i < 100; ++i) AppendRecord(extended, ExtendedNameRecord{GbkView("A")});
  Receive(kExtendedNames, extended);
  ASSERT_EQ(arrived.size(), 1u);
  EXPECT_EQ(arrived[0].tables.ext_names.size(), shfe_.info().capacity);
}

// Sends three full replies of 255 fragments for each kind of request, every body packed with as
// many records as fit, and checks how many records remain.
TEST_F(Replies, FloodsLeaveNoMoreThanThereCanBe) {
  constexpr int kFrames = 255;
  const auto count_in = [](const Path& file, size_t size) { return ReadBytes(file).size() / size; };
  Mailbox view;
  const auto& rankings = Collect<RankingReply>(view);
  // The left field is the number of records that may remain, and count_left reads the actual
  // number from the file or event where that kind ends up.
  const struct {
    InfoRequest request;
    Bytes head;
    Bytes record;
    size_t left;
    std::function<size_t()> count_left;
  } floods[] = {
      {MarketListRequest(), Join(MarketListHead{{3, 4}, UINT16_MAX}),
       Padded(Join(MarketInfo{.folder = GbkView("A")}), kMarketListEntrySize), kMaxMarkets,
       [] { return LoadMarketInfoFile()->size(); }},
      {MessagesHead(), Join(MessagesHead{.subtype = MessageSubtype::kPopups, .record_count = 34}),
       Bytes(kMessageRecordSize), kMostMessages,
       [&] { return count_in(kPopupFile, kMessageRecordSize); }},
      {RankingRequest{.target = view.handle()}, Join(SortReplyHead()), Bytes(20),
       kLongestRanking / 20, [&] { return rankings.back().records.size() / 20; }},
      // Three replies are too many, so the last begins anew.
      {BondValuesHead{.market_code = market_code::kShfe},
       Join(BondValuesHead{.market_code = market_code::kShfe}), Bytes(kBondValueRecordSize),
       kFrames * 138, [&] { return count_in(kBondValuePath, kBondValueRecordSize); }},
  };
  uint32_t number = 0;
  for (const auto& [request, head, record, left, count_left] : floods) {
    const FrameType type = TypeOf(request);
    for (int frame = 0; frame < 3 * kFrames; ++frame) {
      const int index = frame % kFrames;
      if (index == 0) QueueInfoRequest(request);
      // In a market list only the first fragment carries the head; the other kinds repeat it in
      // every fragment.
      Bytes body = type == kMarketList && index > 0 ? Bytes() : head;
      while (body.size() + record.size() <= kMaxWireBodySize) {
        Append(body, record);
        // A rising number in the first four bytes makes every record different. For popups it is
        // also the message number, so each one counts as newer than those before it.
        std::memcpy(&body[body.size() - record.size()], &++number, sizeof number);
      }
      Receive(type, body, static_cast<uint8_t>(index), kFrames);
    }
    EXPECT_EQ(count_left(), left) << static_cast<int>(type);
  }
}

// The handlers play the part of the window that starts each next step. They run while Receive
// drains events, so the next request is already pending when the next text comes. Each empty text
// closes one remaining step, and after the second the tables arrive with the names alone.
TEST_F(Replies, AnUpdateGoesOnWithoutWhatTheServerLacks) {
  const auto& arrived = Collect<MarketTablesArrived>(links_.frame());
  links_.frame().On<BondValuesWanted>(
      [this](const auto& wanted) { client_.RequestBondValues(wanted.market_index); });
  links_.frame().On<ExtendedNamesWanted>(
      [this](const auto& wanted) { client_.RequestNameTableEx(wanted.market_index); });
  client_.RequestCodeUpdate(kSampleCffex);
  Receive(kNameTable,
          Join(ReplyHeadNameTable{{5, 6}, market_code::kCffex, 0, 1, 1}, WireName("A")));
  Receive(kServerText, Text(1, ""));
  EXPECT_TRUE(arrived.empty());
  Receive(kServerText, Text(1, ""));
  ASSERT_EQ(arrived.size(), 1u);
  EXPECT_EQ(arrived[0].tables.names[0].code.view(), "A");
}

// The steps are the start of an update, its continuation after one name of two, and the extended
// names. Silence in any of them must set the flag again, or the market would keep its old names.
TEST_F(Replies, AnUpdateWithAStepThatIsNeverAnsweredIsWantedAgain) {
  FakeClock clock(UtcNow());
  const std::function<void()> steps[] = {
      [&] { client_.RequestCodeUpdate(kSampleShfe); },
      [&] { client_.RequestCodeUpdate(kSampleShfe, ReplyHeadNameTable{.count = 1, .total = 2}); },
      [&] { client_.RequestNameTableEx(kSampleShfe); }};
  for (const auto& ask : steps) {
    shfe_.SetNeedNameDownload(false);
    ask();
    clock.Advance(std::chrono::milliseconds(RequestQueue::kReplyLimitMs));
    ExpireQueuedRequests();
    EXPECT_TRUE(shfe_.NeedNameDownload());
  }
}

// Expiry must put the request back in the queue, not just drop it.
TEST_F(Replies, AFileThatIsNeverAnsweredIsAskedForAgain) {
  FakeClock clock(UtcNow());
  client_.UpdateConfigFiles();
  clock.Advance(std::chrono::milliseconds(RequestQueue::kReplyLimitMs));
  ExpireQueuedRequests();
  EXPECT_TRUE(FindPendingRequest(kCfgFile));
}

TEST_F(Replies, TheMarketListHasOneCheckAtATimeAndANewOneIsAnnounced) {
  const auto& changed = Collect<MarketListChanged>(links_.frame());
  client_.CheckMarketInfo();
  client_.CheckMarketInfo();
  client_.SendHeartbeat();
  TakeRequest(kMarketList);
  // The heartbeat comes straight after the single list request, which shows that the second check
  // added nothing.
  EXPECT_EQ(peer_.Read(10), Hex("26 01 01 00 0000 0000 00 00"));

  Receive(kMarketList, Join(MarketListHead{{3, 4}, 0}));
  EXPECT_TRUE(changed.empty());
  // The empty list has answered the first check, so a new one may go out. Its reply has the head
  // in one fragment and the entry in the other, and is announced once, after both.
  client_.CheckMarketInfo();
  client_.SendHeartbeat();
  TakeRequest(kMarketList);
  Receive(kMarketList, Join(MarketListHead{{3, 4}, 1}), 0, 2);
  Receive(kMarketList, Padded(Join(MarketInfo{.folder = GbkView("NEW")}), kMarketListEntrySize), 1,
          2);
  EXPECT_EQ(changed.size(), 1u);
  EXPECT_EQ(LoadMarketInfoFile()->at(0).folder.view(), "NEW");
}

// The last stored number decides what is new, both in the request and in the reply.
TEST_F(Replies, OnlyNewerPopupsAreAskedForAndKept) {
  const auto& arrived = Collect<MessagesArrived>(links_.frame());
  WriteBytes(kPopupFile, Popups({2, 6}));
  client_.RequestNotices();
  ConfigureMgr::GetInstance().SetInt(ConfigFile::kSetting, "Parameter", "EnableWebMsg", 1);
  client_.RequestPopupMessages(false);
  client_.RequestPopupMessages(true);
  // The call with false asks from 6, the last number in the file; the call with true asks from 0.
  EXPECT_EQ(TakeRequest(kMessages), Hex("0200 0200 06000000 00000000"));
  EXPECT_EQ(TakeRequest(kMessages), Hex("0200 0100 00000000 00000000"));

  client_.RequestPopupMessages(true);
  client_.RequestPopupMessages(true);
  const Bytes head = Hex("0200 0000 00000000 03000000");
  // The stray byte after three records spoils the first reply, and the second has nothing above 6.
  // Neither raises an event or touches the file.
  Receive(kMessages, Join(head, Popups({5, 6, 7}), 'x'));
  Receive(kMessages, Join(head, Popups({4, 5, 6})));
  EXPECT_TRUE(arrived.empty());
  Receive(kMessages, Join(head, Popups({5, 6, 7})));
  EXPECT_EQ(arrived.size(), 1u);
  // The new records replace the file: 7 alone takes the place of 2 and 6, and later 8 to 11 take
  // the place of 7.
  EXPECT_EQ(ReadBytes(kPopupFile), Popups({7}));

  Receive(kMessages, Join(head, Popups({6, 7, 8})), 0, 2);
  Receive(kMessages, Join(head, Popups({9, 10, 11})), 1, 2);
  EXPECT_EQ(arrived.size(), 2u);
  EXPECT_EQ(ReadBytes(kPopupFile), Popups({8, 9, 10, 11}));
}

// The leading byte of each fragment is a head and is stripped before the records are joined, so 04
// aa and 04 bb give aa bb.
TEST_F(Replies, RankingsGoToThoseWhoAskedInTurn) {
  Mailbox first;
  Mailbox second;
  const auto& replies = Collect<RankingReply>(first);
  const auto& repaints = Collect<FastChangeUpdated>(second);
  AskForRanking(first, SortDelivery::kReply);

  Receive(kSort, Hex("04 aa"), 0, 2);
  Receive(kSort, Hex("04 bb"), 1, 2);
  ASSERT_EQ(replies.size(), 1u);
  EXPECT_EQ(replies[0].records, Hex("aa bb"));
  EXPECT_EQ(replies[0].caller_value, 42u);

  AskForRanking(first, SortDelivery::kReply);
  // Fragment 1 of 3 never comes, so the reply is dropped rather than delivered with a gap.
  for (const uint8_t index : {0, 2}) Receive(kSort, Hex("04 cc"), index, 3);
  EXPECT_EQ(replies.size(), 1u) << "one fragment is missing";

  for (const SortDelivery delivery : {SortDelivery::kReply, SortDelivery::kFastChange}) {
    // Both quotes start at 9 so that each must be overwritten. The first record gives 205 / 200 -
    // 1 = 2.5 percent, the second has a base of 0 and yields 0 instead of a division, and position
    // 999 lies beyond the market's table and is passed over. Both deliveries update the quotes,
    // but only kFastChange posts a repaint.
    store_.Quote("010101").fast_change_percent = store_.Quote("010102").fast_change_percent = 9;
    AskForRanking(second, delivery);
    Receive(kSort, Join(Hex("19  d007 0000 cd000000 c8000000"),
                        FastChangeRecord{{market_code::kShfe, 1}, 205, 0},
                        FastChangeRecord{{market_code::kShfe, 999}, 1, 1}));
    EXPECT_EQ(store_.Quote("010101").fast_change_percent, 2.5F);
    EXPECT_EQ(store_.Quote("010102").fast_change_percent, 0);
  }
  EXPECT_EQ(repaints.size(), 1u);
}

// Nothing reads the peer at first, so requests pile up until the client refuses one. Every
// accepted request must still arrive, in order.
TEST_F(Replies, FramesThatTheSocketCannotTakeGoOutLaterInOrder) {
  const InfoRequest request = RawBodyRequest{Bytes(2000)};
  size_t accepted = 0;
  while (client_.SendRequest(request)) ++accepted;
  std::atomic<size_t> in_order = 0;
  // A frame is 10 bytes of head and 2000 of body. The serial has 16 bits, hence the cast of the
  // index. The thread is declared after the counter it changes, so it is joined before the counter
  // goes away.
  const std::jthread reader([&] {
    for (size_t i = 0; i < accepted; ++i) {
      const auto head = ByteView(peer_.Read(2010)).Read<PacketHead>();
      if (!head || head->serial != static_cast<uint16_t>(i)) return;
      ++in_order;
    }
  });
  EXPECT_TRUE(WaitUntil([&] { return in_order == accepted; }));
}

using Unarmed = ScriptedLink;

// SendRequest goes out at once even when unarmed, while the queued name request waits. The market
// states therefore reach the peer first, although they were asked for last.
TEST_F(Unarmed, TheUiThreadSendsNothingUntilTheClientIsArmed) {
  client_.RequestNameTableEx(kSampleCzce);
  client_.SendHeartbeat();
  ASSERT_TRUE(client_.SendRequest(MarketStatesRequest()));
  ASSERT_TRUE(client_.ArmAsyncSelect());
  TakeRequest(kMarketStates);
  EXPECT_EQ(TakeRequest(kExtendedNames), Hex("9808 00000000"));
}

}  // namespace
}  // namespace vexa
