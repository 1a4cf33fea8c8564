// History requests and replies, with the server played by hand.
#include "core/process_values.h"
#include "net/info/info_events.h"
#include "net/info/request_queue.h"
#include "net/link/session.h"
#include "net/wire/history_replies.h"
#include "platform/os/files/folder.h"
#include "scripted_link.h"
#include "support/marketdata/history_aids.h"
#include "support/platform/waiting.h"

namespace vexa {
namespace {

using enum FrameType;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr RequestId kAsker{7};

PackedDateTime October(int day, int hour = 0, int minute = 0) {
  return {2026, 10, day, hour, minute};
}

// The fixture plays the server by passing frames straight to client_.Receive and then draining the
// events, so arrived_ holds the announcements by the time a helper returns. The client stores no
// reply that nothing waits for, hence Receive queues a matching request unless a test has made its
// own. Most of it is about one instrument, copper_, and its files.
class History : public ScriptedLink {
 protected:
  void SetUp() override {
    ScriptedLink::SetUp();
    ASSERT_TRUE(client_.ArmAsyncSelect() && WaitUntil([&] { return client_.IsArmed(); }));
    // Bit 31 covers the type of copper_ but not that of 010902, which the last test needs to be
    // refused.
    SetLoginGrant({.service_masks = {{market_code::kShfe, 1u << 31}}});
    SetMarketClock(copper_, tuesday_);
  }

  void Receive(FrameType type, const Bytes& body, uint8_t index = 0, uint8_t count = 1) {
    // Only a first fragment may queue a request. A later one has to fit what is under way, and a
    // request queued for it would hide that the client had given up.
    if (index == 0 && !Asked(type)) AskFor(type, body);
    ReceiveUnasked(type, body, index, count);
  }
  void ReceiveUnasked(FrameType type, const Bytes& body, uint8_t index = 0, uint8_t count = 1) {
    ASSERT_TRUE(client_.Receive(Fragment(type, body, index, count)));
    DrainEvents();
  }

  // Queues the request that the reply answers.
  template <Record Reply, typename Request>
  static void AskLike(ByteView reply, Request request) {
    const auto head = reply.Read<Reply>();
    // A reply too short for its head names nothing to ask about; it goes out unasked and must be
    // ignored.
    if (!head) return;
    request.market_code = head->market_code;
    request.code = head->code.view();
    if constexpr (requires { request.file_type; }) request.file_type = head->file_type;
    if constexpr (requires { request.day; }) request.day = head->day.Date().value();
    // Otherwise an instrument answered a moment ago might not be asked about again, and tests that
    // send the same reply repeatedly would fail.
    ForgetAnswersAbout(request.code, kSampleShfe);
    QueueInfoRequest(HistoryRequest<Request>{request});
  }
  static void AskFor(FrameType type, ByteView reply) {
    if (type == kTicks) AskLike<TicksReplyHead>(reply, TicksRequest());
    if (type == kTickHistory) AskLike<TickHistoryReplyHead>(reply, TickHistoryRequest());
    if (type == kTrend) AskLike<TrendReplyHead>(reply, TrendRequest());
    if (type == kDayTrend) AskLike<DayTrendReplyHead>(reply, DayTrendRequest());
    if (type == kKLine) AskLike<KLineReplyHead>(reply, KLineRequest());
    if (type == kWeights) AskLike<WeightsReplyHead>(reply, WeightsRequest());
  }
  // File type 8 is the day file. wanted repeats the count of the request that the bars answer, 500
  // when catching up and 200 otherwise, which tells two waiting requests apart.
  void ReceiveBars(const std::vector<PackedDateTime>& times, uint32_t wanted = 200, int close = 0,
                   uint8_t index = 0, uint8_t count = 1) {
    Bytes body = Join(KLineReplyHead{8, market_code::kShfe, code_, wanted});
    for (const PackedDateTime time : times)
      AppendRecord(body, WireBar{.time = time, .close = close});
    Receive(kKLine, body, index, count);
  }
  // of_day is the number of ticks the server has for the day. While fewer are on file, the client
  // asks for more.
  void ReceiveTicks(uint32_t of_day, std::initializer_list<int> prices, uint8_t index = 0,
                    uint8_t count = 1) {
    Bytes body = Join(TicksReplyHead{market_code::kShfe, code_, of_day});
    for (const int price : prices)
      AppendRecord(body, TickRecord{.price = price, .volume = 1. * price});
    Receive(kTicks, body, index, count);
  }
  void ReceiveMinutes(std::initializer_list<int> prices, uint8_t index = 0, uint8_t count = 1) {
    Bytes body = Join(TrendReplyHead{market_code::kShfe, code_});
    if (index == 0) AppendRecord(body, TrendReplyPreface());
    for (const int price : prices) AppendRecord(body, WireMinute{.price = price});
    Receive(kTrend, body, index, count);
  }

  template <typename T>
  std::vector<int> Prices(HistoryFileKind kind) {
    std::vector<int> prices;
    for (const T& record : FileOf(copper_, kind).Read<T>()) prices.push_back(int{record.price});
    return prices;
  }
  // The codes are percentages of progress, such as 50 after one fragment of two and 100 at the
  // end.
  std::vector<int> Codes() {
    std::vector<int> codes;
    for (const HistoryArrived& arrived : arrived_) codes.push_back(arrived.code);
    return codes;
  }
  template <Record Request>
  Request Take() {
    return ByteView(TakeRequest(Request::kType)).Read<Request>().value();
  }
  static bool Asked(FrameType type) { return FindPendingRequest(type) != nullptr; }

  // 10:00 on the 13th.
  const DateTimeFields tuesday_{2026, 10, 12, 34, 0};
  const GbkView code_ = "010101";
  const STKPTR copper_ = store_.Stock(code_);
  const std::deque<HistoryArrived>& arrived_ = Collect<HistoryArrived>(links_.frame());
};

TEST_F(History, EachReplyIsStoredInItsFilesLayout) {
  const auto head = [](size_t code_size) {
    return Padded(Hex("d007 303130313031"), 2 + code_size);
  };
  // Numbers of 32 bits, lowest byte first; the last four are hour 0x22 = 34, day 12, month 10 and
  // year 0x7ea = 2026, the clock that SetUp gives the market.
  const Bytes clock = Hex("00000000 00000000 22000000 0c000000 0a000000 ea070000");
  const Bytes day = Hex("00000000 00000000 00000000 09000000 0a000000 ea070000");
  const Bytes figures = Hex("a1000000 a2000000 a3000000 a4000000 a5000000");
  const Bytes tick = Hex("01020304 02 05000000 0000000000001440 06000000");
  // A volume of 5, an amount of 6, and a side volume of 2 that leaves 3.
  const Bytes totals = Hex("0000000000001440 0000000000001840");
  // Replies and files are not laid out alike. The file's header takes its time from the market
  // clock, or from the day of a past trend, and a side volume is stored together with the rest, 5
  // - 2 = 3. The two past-day replies carry different times of day, yet both go to the file of
  // 2026-10-09.
  const struct {
    FrameType type;
    Bytes body;
    const char* file;
    Bytes stored;
  } cases[] = {
      {kTicks, Join(head(27), Hex("01000000"), tick), "tick\\010101.tk1",
       Join(clock, Hex("01000000"), tick)},
      {kTickHistory, Join(head(25), tick), "tick\\010101.nt2", Join(clock, Hex("00000000"), tick)},
      {kTrend,
       Join(head(23), Hex("00"), figures, Hex("a6000000 01000000 02000000"), totals,
            Hex("03000000 04000000 05000000 00000040 06000000")),
       "trend\\010101.tr4",
       Join(clock, Hex("00"), figures,
            Hex("a6000000 01000000 0000000000001440 02000000 0000000000001840 03000000 04000000"
                "05000000 00004040 00000040 0000 0000 00000000 06000000"))},
      {kTrend,
       Join(head(23), Hex("02"), figures, Hex("a6000000 01000000 11000000"), totals,
            Hex("1200 1300 03000000 04000000 05000000 ffffffff")),
       "trend\\010101.tr4",
       Join(clock, Hex("02"), figures,
            Hex("a6000000 01000000 0000000000001440 00000000 0000000000001840 03000000 04000000"
                "05000000 00000000 00000000 1200 1300 11000000 00000000"))},
      {kDayTrend,
       Join(head(21), Hex("c04baa7e 00"), figures, Hex("01000000 02000000 03000000"), totals,
            Hex("0000000000000040")),
       "htrend\\010101\\2026-10-09.ot4",
       Join(day, Hex("00"), figures, Hex("00000000 01000000 02000000 03000000"), totals,
            Hex("00000000 0000 0000 0000000000000840 0000000000000040"))},
      {kDayTrend,
       Join(head(21), Hex("0048aa7e 02"), figures, Hex("01000000 11000000"), totals,
            Hex("1200 1300")),
       "htrend\\010101\\2026-10-09.ot4",
       Join(day, Hex("02"), figures, Hex("00000000 01000000 00000000 00000000"), totals,
            Padded(Hex("11000000 1200 1300"), 24))},
      {kKLine,
       Join(Hex("04"), head(21),
            Hex("c8000000 ffff c04baa7e 01000000 02000000 03000000 04000000 0000000000001440"
                "06000000 07000000 08000000 00000040")),
       "min5\\010101.mi2",
       Hex("c04baa7e 01000000 02000000 03000000 04000000 0000000000001440 06000000 07000000"
           "08000000 00000040 00004040")},
      {kWeights, Join(Padded(Hex("d007 00000000 303130313031"), 27), Padded(figures, 36)),
       "weight\\010101.wgt", Padded(figures, 36)}};
  for (const auto& [type, body, file, stored] : cases) {
    SCOPED_TRACE(file);
    const Path path = Path("..\\data\\SHFE") / file;
    // Cuts the reply at each length. Deleting the file first keeps the result of one length from
    // standing in for the next, and only the whole body may give the expected bytes.
    for (size_t length = 1; length <= body.size(); ++length) {
      RemoveFile(path);
      Receive(type, Padded(body, length));
      ASSERT_EQ(ReadBytes(path) == stored, length == body.size()) << length;
    }
  }
}

TEST_F(History, WhatNobodyHasAskedForLeavesNoFile) {
  const Bytes replies[] = {
      Fragment(kTicks, Join(TicksReplyHead{market_code::kShfe, code_, 9}, TickRecord())),
      Fragment(kTickHistory, Join(TickHistoryReplyHead{market_code::kShfe, code_}, TickRecord())),
      Fragment(kTrend, Join(TrendReplyHead{market_code::kShfe, code_}, TrendReplyPreface(),
                            WireMinute{.price = 1})),
      Fragment(kDayTrend, Join(DayTrendReplyHead{market_code::kShfe, code_, October(9)},
                               TrendDayFigures(), WirePastMinute{.price = 1})),
      Fragment(kKLine,
               Join(KLineReplyHead{8, market_code::kShfe, code_}, WireBar{.time = October(9)})),
      Fragment(kWeights, Join(WeightsReplyHead{market_code::kShfe, 0, code_}, WeightRecord()))};
  const auto files = [this] { return ListFolder(shfe_.DataFolder()).size(); };
  const size_t before = files();
  // These replies are sound, but they go to client_.Receive directly, since the helper Receive
  // would first queue a request for them.
  for (const Bytes& reply : replies) {
    ASSERT_TRUE(client_.Receive(reply));
    EXPECT_EQ(files(), before) << &reply - replies;
  }
}

TEST_F(History, NoFileHoldsMoreThanAnInstrumentCanHave) {
  const Bytes ticks = Join(TicksReplyHead{market_code::kShfe, code_, UINT32_MAX}, TickRecord());
  // Writing one record at position 999'999 makes a file that counts a million at once, which is
  // the limit. The head claims UINT32_MAX ticks, so the total of the day does not stop the client.
  const RecordFile tick_file = FileOf(copper_, HistoryFileKind::kTicks);
  ASSERT_TRUE(tick_file.WriteHeader(ByteView::Of(TickFileHeader{shfe_.clock(), UINT32_MAX})));
  ASSERT_TRUE(tick_file.WriteFrom(999'999, ByteView::Of(TickRecord())));
  client_.RequestTicks(copper_, kAsker);
  Receive(kTicks, ticks);
  EXPECT_LE(tick_file.Count(), 1'000'000u);

  Bytes weights = Join(WeightsReplyHead{market_code::kShfe, 0, code_});
  // Ten fragments of 150 records make 1500, more than the 1000 that a weights file may hold. As
  // many minutes go to both trends: today's file is capped, while a past day that is too long is
  // not stored at all.
  for (int i = 0; i < 150; ++i) AppendRecord(weights, WeightRecord());
  for (int i = 0; i < 10; ++i) Receive(kWeights, weights, i, 10);
  EXPECT_LE(FileOf(copper_, HistoryFileKind::kWeights).Count(), 1000u);

  Bytes minutes = Join(TrendReplyHead{market_code::kShfe, code_});
  Bytes past_minutes = Join(DayTrendReplyHead{market_code::kShfe, code_, October(9)});
  for (int i = 0; i < 150; ++i) {
    AppendRecord(minutes, WireMinute{.price = 1});
    AppendRecord(past_minutes, WirePastMinute{.price = 1});
  }
  for (int i = 0; i < 10; ++i) {
    Receive(kTrend, minutes, i, 10);
    Receive(kDayTrend, past_minutes, i, 10);
  }
  EXPECT_LE(FileOf(copper_, HistoryFileKind::kTrend).Count(), kMaxTrendRecords);
  EXPECT_FALSE(PathExists(HisTrendFile(shfe_, code_, {2026, 10, 9}).path()));
}

TEST_F(History, TicksComeInPagesAndAreAppendedAtARecordsBorder) {
  client_.RequestTicks(copper_, kAsker);
  EXPECT_EQ(Take<TicksRequest>().ticks_held + 0, 0u);
  // The day has 6 ticks. Two of them give 33 percent and three give 50. As the reply then ends
  // short of 6, the client asks for the rest by itself, from 3 on and for the same asker.
  ReceiveTicks(6, {1, 2}, 0, 2);
  ReceiveTicks(6, {3}, 1, 2);
  EXPECT_EQ(Take<TicksRequest>().ticks_held + 0, 3u);
  EXPECT_EQ(std::get<HistoryRequest<TicksRequest>>(FindPendingRequest(kTicks)->request).asker,
            kAsker);
  EXPECT_EQ(store_.Quote(code_).last + 0, 3);

  const Path file = FileOf(copper_, HistoryFileKind::kTicks).path();
  // Two stray bytes, as a write cut short would leave them. The next page has to go over them,
  // after 3 whole records, or all later ticks would be read out of step.
  WriteBytes(file, Join(ReadBytes(file), Hex("ee ee")));
  ReceiveTicks(6, {4, 5, 6});
  EXPECT_THAT(Prices<TickRecord>(HistoryFileKind::kTicks), ElementsAre(1, 2, 3, 4, 5, 6));
  EXPECT_THAT(Codes(), ElementsAre(33, 50, 100));
  EXPECT_FALSE(Asked(kTicks));
}

TEST_F(History, TicksAskedForTwiceAreStoredOnce) {
  client_.RequestTicks(copper_, kAsker);
  ReceiveTicks(3, {1, 2}, 0, 2);
  // Made while two ticks are on file, so its reply begins with the third, which the rest of the
  // first reply has stored by then. That tick has to be written over, not added.
  client_.RequestTicks(copper_, kAsker);
  ReceiveTicks(3, {3}, 1, 2);
  ReceiveTicks(4, {3, 4});
  EXPECT_THAT(Prices<TickRecord>(HistoryFileKind::kTicks), ElementsAre(1, 2, 3, 4));
}

TEST_F(History, ATrendGoesOnFromItsLastMinute) {
  // The last minute on file may have been stored before it was over, so it is asked for again:
  // with two on file the request says 1, and the reply starts by replacing the price 2 with 3.
  WriteTrend(copper_, {{.price = 1}, {.price = 2, .volume = 9}});
  client_.RequestTrend(copper_, kAsker);
  EXPECT_EQ(Take<TrendRequest>().last_minute_held + 0, 1);
  EXPECT_EQ(store_.Quote(code_).volume + 0, 9);
  ReceiveMinutes({3, 4}, 0, 2);
  ReceiveMinutes({5}, 1, 2);
  EXPECT_THAT(Prices<TrendRecord>(HistoryFileKind::kTrend), ElementsAre(1, 3, 4, 5));
  EXPECT_THAT(Codes(), ElementsAre(50, 100));
}

TEST_F(History, TheRestOfAFileThatWasDeletedMeanwhileIsNotTakenForItsStart) {
  WriteTrend(copper_, {{.price = 1}, {.price = 2}});
  WriteTicks(copper_, HistoryFileKind::kTicks, {{.price = 1}});
  client_.RequestTrend(copper_, kAsker);
  client_.RequestTicks(copper_, kAsker);
  Take<TrendRequest>();
  Take<TicksRequest>();
  // Both requests are out, saying what the files held. With the files gone, replies that begin in
  // the middle would be taken for the start of the day. They have to be dropped without an
  // announcement, and the client asks anew from 0.
  shfe_.ResetQuotesAndTrend();
  ReceiveMinutes({2}, 0, 2);
  ReceiveMinutes({3}, 1, 2);
  ReceiveTicks(2, {2});
  EXPECT_THAT(arrived_, IsEmpty());
  EXPECT_EQ(Take<TrendRequest>().last_minute_held + 0, 0);
  EXPECT_EQ(Take<TicksRequest>().ticks_held + 0, 0u);
}

TEST_F(History, AFileDeletedBetweenTwoFragmentsIsAskedForAnew) {
  client_.RequestTrend(copper_, kAsker);
  Take<TrendRequest>();
  ReceiveMinutes({1}, 0, 2);
  // The second fragment has lost the one it follows. It cannot be stored at the start of a new
  // file, so the client asks for the whole again.
  shfe_.ResetQuotesAndTrend();
  ReceiveMinutes({2}, 1, 2);
  ASSERT_TRUE(Asked(kTrend));
  Take<TrendRequest>();
  ReceiveMinutes({1, 2});
  EXPECT_THAT(Prices<TrendRecord>(HistoryFileKind::kTrend), ElementsAre(1, 2));

  client_.RequestTicks(copper_, kAsker);
  ReceiveTicks(2, {1}, 0, 2);
  shfe_.ResetQuotesAndTrend();
  ReceiveTicks(2, {2}, 1, 2);
  ASSERT_TRUE(Asked(kTicks));
  ReceiveTicks(2, {}, 0, 2);
  ReceiveTicks(2, {1, 2}, 1, 2);
  EXPECT_THAT(Prices<TickRecord>(HistoryFileKind::kTicks), ElementsAre(1, 2));
}

TEST_F(History, AfterAFragmentThatCannotBeWrittenTheRestIsNotStoredInItsPlace) {
  const Bytes past_day = Join(DayTrendReplyHead{market_code::kShfe, code_, October(9)});
  const Bytes weights = Join(WeightsReplyHead{market_code::kShfe, 0, code_}, WeightRecord());
  // The second of three fragments meets a FileFault, which lasts until the end of that turn of the
  // loop. The third could be written again, but would land where the second belongs.
  const std::function<void(uint8_t)> replies[] = {
      [&](uint8_t i) { ReceiveMinutes({i + 1}, i, 3); },
      [&](uint8_t i) { ReceiveTicks(3, {i + 1}, i, 3); },
      [&](uint8_t i) { Receive(kWeights, weights, i, 3); },
      [&](uint8_t i) {
        const Bytes figures = i == 0 ? Join(TrendDayFigures()) : Bytes();
        Receive(kDayTrend, Join(past_day, figures, WirePastMinute{.price = 1}), i, 3);
      }};
  client_.RequestTrend(copper_, kAsker);
  client_.RequestTicks(copper_, kAsker);
  for (const auto& receive : replies) {
    for (uint8_t index = 0; index < 3; ++index) {
      std::optional<FileFault> fault;
      if (index == 1) fault.emplace(1);
      receive(index);
    }
  }
  // Of today's minutes the first one stays, while the weights and the past day are not left half
  // done. If the client asked again after a failed write, a disk that stays full would keep it
  // asking forever.
  EXPECT_THAT(Prices<TrendRecord>(HistoryFileKind::kTrend), ElementsAre(1));
  EXPECT_THAT(Prices<TickRecord>(HistoryFileKind::kTicks), IsEmpty());
  EXPECT_FALSE(PathExists(FileOf(copper_, HistoryFileKind::kWeights).path()));
  EXPECT_FALSE(LoadHisTrend(copper_, {2026, 10, 9}, RequestId::kNone));
  EXPECT_FALSE(Asked(kTrend) || Asked(kTicks)) << "it would never end";
}

TEST_F(History, APastDayIsAskedForWhenMissingAndItsEmptyMinutesTakeTheOneBefore) {
  const auto& days = Collect<DayTrendArrived>(links_.frame());
  // The day is missing, so this call asks for it; the 15:00 is dropped from the day in the
  // request.
  EXPECT_FALSE(LoadHisTrend(copper_, {2026, 10, 9, 15, 0}, kAsker));
  EXPECT_EQ(Take<DayTrendRequest>().day + 0, October(9).value());
  // Passed on without draining the events, so that days can only be filled by an event that is
  // sent at once.
  ASSERT_TRUE(client_.Receive(
      Fragment(kDayTrend, Join(DayTrendReplyHead{market_code::kShfe, code_, October(9)},
                               TrendDayFigures(), WirePastMinute{.price = 5, .volume = 1},
                               WirePastMinute{.price = 6}, WirePastMinute{.volume = 1}))));
  EXPECT_EQ(days.size(), 1u) << "it is sent, not posted";
  const auto minutes = LoadHisTrend(copper_, {2026, 10, 9}, kAsker).value().minutes;
  // Minute 1 has a price of 6 but no volume, and takes 5 from minute 0. Minute 2 has volume but no
  // price, and takes the 6 that minute 1 came with, not the 5 it shows.
  EXPECT_EQ(minutes.at(1).price + 0, 5);
  EXPECT_EQ(minutes.at(2).price + 0, 6);
}

TEST_F(History, APastDayIsNotReadUntilItsLastFragmentHasCome) {
  const Bytes head = Join(DayTrendReplyHead{market_code::kShfe, code_, October(9)});
  const WirePastMinute minute{.price = 5, .volume = 1};
  const auto read = [&] { return LoadHisTrend(copper_, {2026, 10, 9}, RequestId::kNone); };
  // The link is lost after the first of these.
  for (int attempt = 0; attempt < 2; ++attempt) {
    // The same first fragment comes twice. Were the second added to the first, three minutes would
    // be read in the end instead of two.
    Receive(kDayTrend, Join(head, TrendDayFigures(), minute), 0, 2);
    EXPECT_FALSE(read());
  }
  Receive(kDayTrend, Join(head, minute), 1, 2);
  EXPECT_EQ(read().value().minutes.size(), 2u);
}

TEST_F(History, APastDayWithoutMinutesIsNoneAndItsChartIsTold) {
  const auto& days = Collect<DayTrendArrived>(links_.frame());
  const Bytes head = Join(DayTrendReplyHead{market_code::kShfe, code_, October(9)});
  // Neither reply holds a minute. The chart is told both times, as it would otherwise wait for a
  // day that never comes.
  for (const Bytes& body : {head, Join(head, TrendDayFigures())}) {
    Receive(kDayTrend, body);
    EXPECT_FALSE(LoadHisTrend(copper_, {2026, 10, 9}, RequestId::kNone));
  }
  EXPECT_EQ(days.size(), 2u);
  // As an earlier version has stored it.
  const RecordFile file = HisTrendFile(shfe_, code_, {2026, 10, 9});
  ASSERT_TRUE(file.WriteHeader(ByteView::Of(TrendFileHeader())));
  EXPECT_FALSE(LoadHisTrend(copper_, {2026, 10, 9}, RequestId::kNone));
}

TEST_F(History, WhatIsNeverAnsweredIsGivenUpAndAskedForAgainWhenNextWanted) {
  const auto& days = Collect<DayTrendArrived>(links_.frame());
  FakeClock clock(UtcTime(), 5);
  // Both requests time out, and each is reported: the bars with 100 but not complete, the past day
  // with its own event.
  const auto ask = [&] {
    ResetRequestQueue();
    client_.RequestKLineHistory(copper_, {ChartCycle::kDay}, BarsWanted::kMissing, kAsker);
    client_.RequestDayTrend(copper_, October(9), kAsker);
  };
  ask();
  clock.Advance(std::chrono::milliseconds(RequestQueue::kReplyLimitMs));
  ExpireQueuedRequests();
  DrainEvents();
  EXPECT_THAT(Codes(), ElementsAre(100));
  EXPECT_FALSE(arrived_.at(0).complete);
  EXPECT_EQ(days.size(), 1u);
  client_.RequestKLineHistory(copper_, {ChartCycle::kDay}, BarsWanted::kMissing, kAsker);
  EXPECT_TRUE(Asked(kKLine));

  // This answer does not say which request it belongs to, so the order decides. The first two
  // belong to the two requests given up and must not settle the new one; the third does.
  for (int late_answer = 0; late_answer < 2; ++late_answer) {
    Receive(kServerText, Hex("00"));
    EXPECT_THAT(Codes(), ElementsAre(100));
    EXPECT_TRUE(Asked(kKLine));
  }
  Receive(kServerText, Hex("00"));
  EXPECT_TRUE(arrived_.back().complete);
}

TEST_F(History, AnAnswerWithoutOlderBarsSaysThatThereAreNone) {
  WriteBars(copper_, KLineFileType::kDay, {{October(8)}, {October(9)}});
  // A bar of the 7th is older than the file and is news. An empty answer says that there is no
  // more, and so does the same bar a second time, since it adds nothing.
  const std::pair<std::vector<PackedDateTime>, bool> answers[] = {
      {{October(7)}, false}, {{}, true}, {{October(7)}, true}};
  for (const auto& [bars, complete] : answers) {
    client_.RequestKLineHistory(copper_, {ChartCycle::kDay}, BarsWanted::kOlder, kAsker);
    ReceiveBars(bars);
    EXPECT_EQ(arrived_.back().complete, complete);
  }
  client_.RequestKLineHistory(copper_, {ChartCycle::kDay}, BarsWanted::kOlder, kAsker);
  Receive(kServerText, Hex("00"));
  EXPECT_TRUE(arrived_.back().complete);
}

TEST_F(History, BarsAreMergedByTime) {
  // The close tells which reply a bar came in. In the first, both bars of the 7th are one day, and
  // the 6th, coming after the 7th, is out of order and dropped. The second replaces the 7th and
  // fits the 8th in between. The third has a bar of the year 0, and not even its bar of 1 October
  // is stored.
  ReceiveBars({October(5), October(7, 15, 0), October(7), October(6), October(9)}, 200, 1);
  ReceiveBars({October(2), October(7), October(8), October(12)}, 200, 2);
  ReceiveBars({October(1), PackedDateTime(0, 10, 13)}, 200, 3);
  const RecordFile file = FileOf(copper_, KLineFileType::kDay);
  const auto bar = [](int day, int close) {
    return ShownBar{.time = October(day), .close = close};
  };
  EXPECT_THAT(Shown(file.Read<KLineBar>()),
              ElementsAre(bar(2, 2), bar(5, 1), bar(7, 2), bar(8, 2), bar(9, 1), bar(12, 2)));
  // The file is stamped with the market clock: 34:00 on the 12th is 10:00 on the 13th in Beijing,
  // or 02:00 UTC.
  EXPECT_EQ(StatusOf(file.path()).value().modified, FromCalendar({2026, 10, 13, 2, 0}));
}

TEST_F(History, BarsAreStoredOnceTheirReplyIsWhole) {
  const RecordFile file = FileOf(copper_, KLineFileType::kDay);
  ReceiveBars({October(5), October(6)}, 200, 1, 0, 3);
  EXPECT_EQ(file.Count(), 0u) << "the link may drop now";
  // Stands for a lost link: the 5th and 6th came in the first of three fragments and must vanish
  // with it. In the next reply the second fragment puts the 7th before the 8th and replaces the
  // 8th.
  ResetRequestQueue();
  ReceiveBars({October(8)}, 200, 2, 0, 2);
  ReceiveBars({October(7), October(8)}, 200, 3, 1, 2);
  EXPECT_THAT(Shown(file.Read<KLineBar>()), ElementsAre(ShownBar{.time = October(7), .close = 3},
                                                        ShownBar{.time = October(8), .close = 3}));
  EXPECT_THAT(Codes(), ElementsAre(33, 50, 100));
}

TEST_F(History, AFileIsNotTakenForCurrentUntilItHasCaughtUp) {
  const auto asks = [this] {
    ResetRequestQueue();
    client_.RequestKLineHistory(copper_, {ChartCycle::kDay}, BarsWanted::kMissing, kAsker);
    return Asked(kKLine);
  };
  std::vector<ShownBar> days;
  for (int day = 1; day <= 9; ++day) days.push_back({October(day)});
  const std::function<void()> ends[] = {[&] { ReceiveBars({}, 500); },
                                        [&] { Receive(kServerText, Hex("00")); }};
  for (const auto& end : ends) {
    SetMarketClock(copper_, {2026, 10, 9, 34, 0});
    WriteBars(copper_, KLineFileType::kDay, days);
    SetMarketClock(copper_, tuesday_);
    // A file written on an earlier trading day is behind. A page of bars does not settle that, as
    // more may follow; an answer without any does, be it empty or in words.
    ASSERT_TRUE(asks());
    ReceiveBars({October(5), October(6)}, 500);
    EXPECT_TRUE(asks()) << "the chart has been closed in between";
    ReceiveBars({October(9), October(12)}, 500);
    client_.RequestKLineHistory(copper_, {ChartCycle::kDay}, BarsWanted::kNewer, kAsker);
    end();
    EXPECT_FALSE(asks());
  }
}

// The server announces the next day at 20:30, and only then has bars of the last.
TEST_F(History, ADayOfWhichOnlyAPageHasComeIsAskedForFromItsStart) {
  const auto ask = [this] {
    ResetRequestQueue();
    client_.RequestKLineHistory(copper_, {ChartCycle::kMinute1}, BarsWanted::kMissing, kAsker);
  };
  SetMarketClock(copper_, {2026, 10, 12, 40, 0});
  WriteBars(copper_, KLineFileType::kMinute1, {{October(12, 14, 59)}, {October(12, 15, 0)}});
  SetMarketClock(copper_, {2026, 10, 13, 20, 45});
  ask();
  EXPECT_EQ(Take<KLineRequest>().from, PackedMsDateTime::FromInt(October(12, 15, 1)));
  // These bars belong to the next trading day, which opens on the evening of the 12th, and leave
  // most of it out. The next request therefore has to start at 15:01 again, not after 11:00 on the
  // 13th.
  const KLineBar page[] = {{.time = October(12, 21, 1)}, {.time = October(13, 11, 0)}};
  MergeIntoKLineFile(FileOf(copper_, KLineFileType::kMinute1), page, shfe_, true);
  ask();
  EXPECT_EQ(Take<KLineRequest>().from, PackedMsDateTime::FromInt(October(12, 15, 1)));
}

TEST_F(History, ScrollingBackAfterTheCloseDoesNotCostTheEveningItsLastDay) {
  ReceiveBars({October(9), October(12)});
  // 40:00 on the 12th is 16:00 on the 13th, after the close. Storing an older bar now must not
  // make the newer ones, received at 10:00, look like those of a finished day.
  SetMarketClock(copper_, {2026, 10, 12, 40, 0});
  ReceiveBars({October(8)});
  SetMarketClock(copper_, {2026, 10, 13, 21, 0});
  client_.RequestKLineHistory(copper_, {ChartCycle::kDay}, BarsWanted::kMissing, kAsker);
  EXPECT_TRUE(Asked(kKLine));
}

TEST_F(History, AnAgentAsksAgainOnlyWhileNewBarsArrive) {
  links_.frame().On<HistoryArrived>(&CDataAgent::OnHistoryArrived);
  const HistoryWindow window(copper_, {AgentKind::kDays, 1});
  // Opening the window asks for the trend and the bars. An empty answer has to end the matter, or
  // agent and server would go round forever.
  Take<TrendRequest>();
  ReceiveMinutes({});
  Take<KLineRequest>();
  ReceiveBars({}, 500);
  EXPECT_FALSE(Asked(kKLine));

  client_.RequestKLineHistory(copper_, {ChartCycle::kDay}, BarsWanted::kMissing, kAsker);
  Take<KLineRequest>();
  // The bar of the 8th is new, so the agent asks on from the 9th. The same bar again adds nothing
  // and ends it.
  ReceiveBars({October(8)}, 500);
  EXPECT_EQ(Take<KLineRequest>().from, PackedMsDateTime::FromInt(October(9)));
  ReceiveBars({October(8)}, 500);
  EXPECT_FALSE(Asked(kKLine));
}

// Charts ask for older bars whenever they have painted, also between two pages of newer ones.
TEST_F(History, OlderBarsHoldBackNoNewerOnes) {
  links_.frame().On<HistoryArrived>(&CDataAgent::OnHistoryArrived);
  std::vector<ShownBar> days;
  for (int day = 1; day <= 12; ++day) days.push_back({October(day), 1, 1, 1, 1, 1});
  WriteBars(copper_, KLineFileType::kDay, days);
  // The server has announced the next day, and added the last to the past ones.
  SetMarketClock(copper_, {2026, 10, 13, 20, 45});
  const HistoryWindow window(copper_, {AgentKind::kDays, 1});
  Take<TrendRequest>();
  ReceiveMinutes({});
  Take<KLineRequest>();
  Bytes page = Join(KLineReplyHead{8, market_code::kShfe, code_, 500});
  for (const int day : {8, 9, 12, 13}) {
    AppendRecord(page, WireBar{0, October(day), 1, 1, 1, 1, 1});
  }
  // Received without draining the events, so the request for older bars is made before the agent
  // learns of this page and asks for the next. The empty answer to the older one, 200 bars, must
  // then leave the newer one, 500, waiting.
  ASSERT_TRUE(client_.Receive(Fragment(kKLine, page)));
  window.agent().RequestHistory();
  DrainEvents();
  ReceiveBars({}, 200);
  ASSERT_TRUE(Asked(kKLine));
  ReceiveBars({}, 500);
  ASSERT_FALSE(window.bars().empty());
  EXPECT_EQ(window.bars().back().time, October(13));
}

TEST_F(History, OlderBarsAreNotTakenIntoAFileThatHasBeenEmptiedMeanwhile) {
  SetMarketClock(copper_, {2026, 10, 9, 34, 0});
  WriteBars(copper_, KLineFileType::kDay, {{October(8)}, {October(9)}});
  // Asked for while the file held the 8th and 9th. The next request finds both stale and empties
  // the file, so the bar of the 7th has nothing to join on to and is dropped.
  client_.RequestKLineHistory(copper_, {ChartCycle::kDay}, BarsWanted::kOlder, kAsker);
  SetMarketClock(copper_, tuesday_);
  client_.RequestKLineHistory(copper_, {ChartCycle::kDay}, BarsWanted::kMissing, kAsker);
  ReceiveBars({October(7)});
  EXPECT_EQ(FileOf(copper_, KLineFileType::kDay).Count(), 0u) << "it would have a gap";
  ReceiveBars({October(9), October(12)});
  EXPECT_EQ(FileOf(copper_, KLineFileType::kDay).Count(), 2u);
}

TEST_F(History, BarsAreAskedForFromWhereTheFileEndsOnceAStaleTailIsCut) {
  using enum BarsWanted;
  // Hours run on past 24 until the trading day is over, so 34:00 on Friday the 9th is Monday at
  // 10:00, with the market open, and 40:00 is 16:00, after the close.
  const DateTimeFields monday{2026, 10, 9, 34, 0};
  const DateTimeFields monday_afternoon{2026, 10, 9, 40, 0};
  const std::vector<ShownBar> minutes = {
      {October(8, 0, 0)}, {October(8, 23, 59)}, {October(9, 0, 0)}, {October(9, 15, 0)}};
  std::vector<ShownBar> days;
  for (int day = 1; day <= 9; ++day) days.push_back({October(day)});
  using Range = std::pair<PackedDateTime, PackedDateTime>;
  // kept is how many bars remain once the request is made. An empty end of the range is open, and
  // no range means no request. Of nine stale days five are dropped and the request starts on the
  // 5th; a file with one stale day is emptied. Minutes are dropped from 23:59 on the 8th, as that
  // evening belongs to the 9th. Older bars are asked for up to a day, or a minute, before the
  // first on file.
  const struct {
    KLineFileType type;
    std::vector<ShownBar> bars;
    DateTimeFields written;
    BarsWanted wanted;
    size_t kept;
    std::optional<Range> range;
  } cases[] = {
      {KLineFileType::kDay, {}, tuesday_, kOlder, 0, Range()},
      {KLineFileType::kDay, days, monday, kMissing, 4, Range(October(5), {})},
      {KLineFileType::kDay, {days[0]}, monday, kMissing, 0, Range()},
      {KLineFileType::kDay, days, monday_afternoon, kMissing, 4, Range(October(5), {})},
      {KLineFileType::kDay, days, tuesday_, kMissing, 9, Range(October(10), {})},
      {KLineFileType::kDay, {{October(12)}}, tuesday_, kMissing, 1, std::nullopt},
      {KLineFileType::kDay, days, monday, kOlder, 9, Range({}, {2026, 9, 30})},
      {KLineFileType::kMinute1, minutes, monday, kMissing, 1, Range(October(8, 0, 1), {})},
      {KLineFileType::kMinute5, minutes, tuesday_, kNewer, 4, Range(October(9, 15, 1), {})},
      {KLineFileType::kMinute60, minutes, tuesday_, kOlder, 4, Range({}, October(7, 23, 59))}};
  for (const auto& [type, bars, written, wanted, kept, range] : cases) {
    SetMarketClock(copper_, written);
    WriteBars(copper_, type, bars);
    SetMarketClock(copper_, tuesday_);
    const RecordFile file = FileOf(copper_, type);
    const auto stamp = MarketTimeOfFile(file.path(), shfe_);
    ResetRequestQueue();
    client_.RequestKLineHistory(copper_, CycleOf(type), wanted, kAsker);
    // Asking twice must not cut the file twice. The cut must also leave the file's time alone,
    // since with a fresh one the rest would pass for current.
    client_.RequestKLineHistory(copper_, CycleOf(type), wanted, kAsker);
    EXPECT_EQ(file.Count(), kept);
    EXPECT_EQ(MarketTimeOfFile(file.path(), shfe_), stamp);
    ASSERT_EQ(Asked(kKLine), range.has_value());
    if (!range) continue;
    const auto request = Take<KLineRequest>();
    EXPECT_EQ(request.file_type, static_cast<uint8_t>(type));
    EXPECT_EQ(request.from, PackedMsDateTime::FromInt(range->first));
    EXPECT_EQ(request.to, PackedMsDateTime::FromInt(range->second));
    // A start without an end means catching up, with 500 bars at a time; a first load or older
    // bars get 200.
    const bool catching_up = range->first.value() != 0 && range->second.value() == 0;
    EXPECT_EQ(request.bar_count + 0, catching_up ? 500u : 200u);
  }
}

TEST_F(History, WeightsAreFetchedOnceATradingDay) {
  const auto& announced = Collect<WeightsArrived>(links_.frame());
  const RecordFile file = FileOf(copper_, HistoryFileKind::kWeights);
  // In UTC: Monday before the evening's open, and after it.
  for (const int hour : {12, 13}) {
    // 12:30 UTC is 20:30 in Beijing and 13:30 is 21:30. A new trading day begins in between, so
    // the weights are fetched in both turns, though only an hour apart.
    SetSystemNow(October(12, hour, 30));
    ResetRequestQueue();
    client_.RequestWeights(copper_, kAsker);
    Take<WeightsRequest>();
    Receive(kWeights, Join(WeightsReplyHead{market_code::kShfe, 0, code_}, WeightRecord()));
    client_.RequestWeights(copper_, kAsker);
    EXPECT_EQ(file.Count(), 1u);
  }
  EXPECT_EQ(announced.size(), 2u);
  ResetRequestQueue();
  client_.RequestWeights(copper_, kAsker);
  EXPECT_FALSE(Asked(kWeights));
}

TEST_F(History, NothingIsAskedAboutATypeThatTheLoginHasNotGranted) {
  const STKPTR gold = store_.Stock("010902");
  // Opening these windows would ask for history if the type were granted, as it does for copper_
  // in the tests above.
  const HistoryWindow bars(gold, {AgentKind::kDays, 1}), ticks(gold, {AgentKind::kTicks});
  EXPECT_FALSE(client_.RequestDayTrend(gold, October(9), kAsker));
  for (const FrameType type : {kKLine, kTrend, kTicks}) EXPECT_FALSE(Asked(type));
}

}  // namespace
}  // namespace vexa
