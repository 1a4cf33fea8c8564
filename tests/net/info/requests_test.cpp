/*
 * Checks the client's side of the information protocol without a network: the bytes of request
 * frames, the login request and its answer, and the queue that pairs replies with requests. Frames
 * and login bodies are compared with hand-written hex, so a moved field shows as a difference in
 * bytes. The queue tests share a fixture that plays the link: requests are added, sent through a
 * callback, then answered fragment by fragment or left until a fake clock makes them expire. A
 * reply counts only for a request that has been sent before it.
 */
#include <QCryptographicHash>

#include "core/settings/configure_mgr.h"
#include "core/version.h"
#include "marketdata/column_id.h"
#include "net/info/login_exchange.h"
#include "net/info/ranking.h"
#include "net/info/request_frames.h"
#include "net/info/request_queue.h"
#include "net/wire/history_replies.h"
#include "platform/os/clock.h"
#include "scripted_link.h"

namespace vexa {
namespace {

using namespace std::chrono_literals;
using enum FrameType;

TEST(RequestFrames, HaveTheServersLayouts) {
  const TestStore store;
  // The date comes back in two bodies below: as 2026101302, down to the hour, in the request for
  // file "a", and as eight 16-bit fields in the client's time, where the third, 2, is the weekday,
  // a Tuesday.
  const FakeClock clock(FromCalendar({2026, 10, 13, 2, 3, 4, 5}));
  WriteBytes("..\\cfg\\Block\\BlockType.idx", Hex("01 02 03 04 05"));
  ASSERT_TRUE(SaveFile("..\\cfg\\a", Bytes(5), {.flush = false, .modified = UtcNow()}));
  const WireCode code = GbkView("AB");
  const Bytes wire_code = Padded(Hex("41 42"), 21);
  // Numbers go out low byte first, so this is 0x07d0, or 2000.
  const Bytes shfe = Hex("d007");
  const BlockId block = Blocks().SetBlock(
      {.identity = "G", .items = std::array{store.Stock("010902")}, .kind = BlockKind::kGroup});
  const std::vector stocks = {store.Stock("030105")};

  const struct {
    InfoRequest request;
    uint8_t type;
    Bytes body;
  } cases[] = {
      {MarketStatesRequest(), 61, {}},
      {HistoryRequest<KLineRequest>{{8, market_code::kShfe, code, 500, {}, {3, 2, {}}}}, 12,
       Join(Hex("08"), shfe, wire_code, Hex("f4010000 0000 00000000 0308 00000000"))},
      {HistoryRequest<TrendRequest>{{market_code::kShfe, code, 5}}, 10,
       Join(shfe, wire_code, Hex("0500 00"))},
      {HistoryRequest<TickHistoryRequest>{{market_code::kShfe, code, 50}}, 11,
       Join(shfe, wire_code, Hex("32000000"))},
      {HistoryRequest<WeightsRequest>{{market_code::kShfe, 1, code}}, 18,
       Join(shfe, Hex("01000000"), wire_code)},
      {HistoryRequest<TicksRequest>{{market_code::kShfe, code, 3}}, 20,
       Join(shfe, wire_code, Hex("03000000 d007 00000000"))},
      {HistoryRequest<DayTrendRequest>{{market_code::kShfe, code, 3}}, 31,
       Join(shfe, wire_code, Hex("03000000 00"))},
      {ClientVersionBody(), 70, Bytes(4)},
      {VersionReportRequest(), 53, Padded(Join(ProgramVersionText()), 72)},
      {RankingRequest{BuildSortRequest(ColumnId::kInterestRatio, stocks).value()}, 101,
       Hex("1a 00000000 0100 0000 9808 0100")},
      {RankingRequest{BuildSortRequest(ColumnId::kTf03Return, block).value()}, 101,
       Hex("0e 01000000 d007 0100")},
      {CfgFileByHourRequest{.file_name = GbkView("a")}, 206,
       Join(Padded(Hex("61"), 32), uint32_t{5}, uint32_t{2026101302}, Hex("00000000 00800000"))},
      {BlockTypesRequest(), 113, Hex("01020304")},
      {BlockIndexRequest{7}, 114, Hex("07000000")},
      {FinanceHead{.market_code = 1000, .market_clock = 0x7eaa6a80}, 14,
       Hex("01 e803 806aaa7e 0000")},
      {ClientTimeRequest(), 122, Padded(Hex("ea07 0a00 0200 0d00 0200 0300 0400 0500"), 32)},
      {BondInfoHead{2, 3}, 121, Padded(Hex("02 03"), 28)},
      {BondValuesHead{.market_code = market_code::kShfe}, 123, Padded(Hex("01 d007"), 24)},
  };
  for (const auto& [request, type, body] : cases) {
    const auto length = static_cast<uint16_t>(body.size());
    EXPECT_EQ(BuildRequestFrame(request, 0x0201),
              Join('&', type, Hex("01 00"), length, Hex("0102 00 00"), body));
  }

  EXPECT_FALSE(BuildSortRequest(ColumnId::kAccruedInterest, stocks));
  EXPECT_FALSE(BuildSortRequest(ColumnId::kLast, BlockId{999}));
  // With the ten bytes that precede a body this frame would be 8193 bytes long; it is refused, not
  // cut.
  EXPECT_FALSE(BuildRequestFrame(RawBodyRequest{Bytes(8183)}, 0));

  // A ranking over too many instruments is not refused: its list is shortened when the request is
  // built, so there is still a frame and it fits the send buffer.
  const std::vector<STKPTR> many(5000, store.Stock("030105"));
  const auto cut = BuildSortRequest(ColumnId::kInterestRatio, many);
  const auto frame = BuildRequestFrame(RankingRequest{cut.value()}, 0);
  ASSERT_TRUE(frame);
  EXPECT_LE(frame->size(), FrameLink::kSendBufferSize);
}

TEST(LoginExchange, TheRequestCarriesTheAccountUnderADigest) {
  const CoreHome home(TempHome::Content::kShipped);
  ConfigureMgr& config = ConfigureMgr::GetInstance();
  config.SetInt(ConfigFile::kServer, "Identity", "BrokerID", 9);
  config.SetString(ConfigFile::kUserSetting, "UserInfo", "fix", "ABCDEF");
  // Both parts of the name are cut: four characters of "ABCDEF" and eleven of these twenty digits
  // make fifteen, which leaves a closing zero in the field of sixteen.
  config.SetString(ConfigFile::kServer, "Server", "UserName", "01234567890123456789");
  config.SetString(ConfigFile::kServer, "Server", "Md5Pwd", "pw");

  const LoginRequest request = BuildLoginRequest();
  const Bytes fields =
      Join(Hex("09000000"), request.mac_text, Hex("01"), Padded(Join("ABCD01234567890"_gbk), 16),
           Padded(Join("pw"_gbk), 63), Hex("0200"), request.client_version, Hex("08000000"));
  // The text has 64 characters, as many as a SHA-512 digest has bytes. The sum is therefore taken
  // over a request of full size with the text in the digest's place, and covers the padding of the
  // fields too.
  const QByteArray digest = QCryptographicHash::hash(
      QByteArray(reinterpret_cast<const char*>(fields.data()), std::ssize(fields)) +
          "Vexa information login, version 2: this text makes way for a sum",
      QCryptographicHash::Sha512);
  EXPECT_EQ(Join(request), Join(fields, Bytes(digest.begin(), digest.end())));

  config.SetInt(ConfigFile::kServer, "AccountModule", "Enabled", 1);
  EXPECT_EQ(BuildLoginRequest().account_source, AccountSource::kAccountModule);
  EXPECT_EQ(BuildLoginRequest().user_name.view(), "qpltrvek#(58_zy");
}

TEST(LoginExchange, TheGrantIsBoundedByItsLimitsAndByTheBody) {
  const TestStore store;
  const LinkScope links;
  const Bytes head = Padded(Hex("00 00000000 00000000 78563412 0000 01020304 03"), 31);
  const Bytes answer =
      Join(head, uint32_t{300}, Padded(Hex("d007 01000040"), 1800), Hex("02000000 80 01"));
  const LoginGrant grant = ReadLoginAnswer(FrameType::kLoginAnswer, answer).grant;
  // The answer announces 300 masks of six bytes and 256 are kept. The reader must still step over
  // all 1800 bytes, or it would look for the information types in the wrong place.
  EXPECT_EQ(grant.service_masks.size(), 256u);
  SetLoginGrant(grant);
  EXPECT_EQ(CurrentSessionId(), 0x12345678u);
  EXPECT_EQ(AccountExpiryDate(), 0x04030201u);
  for (int i = -1; i < 130; ++i) {
    // The mask 01000040 is 0x40000001, with bits 0 and 30 set, and type n is bit n - 1, hence 1
    // and 31. The loop goes on past 32 because a shift that wrapped round would find bit 0 again
    // at type 33.
    EXPECT_EQ(IsMarketTypeOnline(kSampleShfe, i), i == 1 || i == 31) << i;
    EXPECT_EQ(IsMarketTypeOnline(i, 1), i == kSampleShfe) << i;
    // These bits count from the top of each byte: 80 is type 1, and the lowest bit of the second
    // byte, 01, is type 16.
    EXPECT_EQ(IsInfoTypeEnabled(i), i == 1 || i == 16) << i;
  }

  // The answer is cut off at each shorter length. Without its 31 bytes of head the login fails; a
  // missing or partial table after the head is no failure.
  for (size_t size = 0; size < answer.size(); ++size) {
    EXPECT_EQ(ReadLoginAnswer(FrameType::kLogin, {answer.data(), size}).result,
              size < head.size() ? ConnectResult::kFailed : ConnectResult::kOk);
  }
}

TEST(LoginExchange, ARedirectNeedsItsAddressAndNoMore) {
  // One result byte and four of address are far short of the 31 that a grant needs, so a redirect
  // has to be recognised before the length of that head is demanded.
  const LoginAnswer answer = ReadLoginAnswer(FrameType::kLogin, Hex("01 0a010203"));
  EXPECT_EQ(answer.result, ConnectResult::kRedirected);
  EXPECT_EQ(answer.redirect_address.ToText(), "10.1.2.3");
  EXPECT_EQ(ReadLoginAnswer(FrameType::kLogin, Hex("01 0a0102")).result, ConnectResult::kFailed);
}

// `kPart` is what else distinguishes two requests about one instrument.
template <typename Layout, auto kPart = nullptr>
InfoRequest Ask(GbkView code, uint64_t asker, uint8_t part = 0) {
  Layout body;
  body.code = code;
  if constexpr (!std::is_null_pointer_v<decltype(kPart)>) body.*kPart = part;
  return HistoryRequest<Layout>{body, RequestId{asker}};
}

class Queue : public testing::Test {
 protected:
  std::vector<InfoRequest> Send() {
    std::vector<InfoRequest> sent;
    queue_.SendSome([&](const InfoRequest& request) { sent.push_back(request); });
    return sent;
  }

  // Each fragment goes through Accept first. The last one must also pass Match, which hands over
  // the finished request, so for it the result is Match's. With the default index and count a
  // reply is a single fragment and thus the last.
  bool TakesReply(FrameType type, const Bytes& body, uint8_t index = 0, uint8_t count = 1) {
    const PacketHead head{.type = type, .fragment_count = count, .fragment_index = index};
    const bool accepted = queue_.Accept(head, body) != nullptr;
    return head.IsLastFragment() ? queue_.Match(head, body).has_value() : accepted;
  }

  // The counter starts a hundred short of the 32-bit limit, so advancing it by seconds takes it
  // through zero and ages must survive the wrap. It is declared before the queue, which is thus
  // built under the fake clock.
  FakeClock clock_{UtcTime(), UINT32_MAX - 100};
  RequestQueue queue_;
};

TEST_F(Queue, KeepsFifteenInFlightAndHoldsNoMoreThanItsCapacity) {
  const ExtendedNamesHead names;
  EXPECT_FALSE(queue_.Add(LoginRequest()));
  for (size_t i = 0; i < RequestQueue::kCapacity; ++i) ASSERT_TRUE(queue_.Add(names));
  EXPECT_FALSE(queue_.Add(names));
  EXPECT_EQ(Send().size(), 15u);

  EXPECT_FALSE(TakesReply(kSort, {1}));
  EXPECT_TRUE(TakesReply(kExtendedNames, Join(names)));
  EXPECT_FALSE(TakesReply(kServerText, Join(ServerTextHead{.code = 25}))) << "for the user";
  EXPECT_TRUE(TakesReply(kServerText, {1}));
  clock_.Advance(19'999ms);
  EXPECT_TRUE(queue_.Expire().empty());
  EXPECT_EQ(Send().size(), 2u);
  clock_.Advance(1ms);
  // Twenty seconds are up for the thirteen left of the first fifteen; the two sent a millisecond
  // ago stay in flight.
  EXPECT_EQ(queue_.Expire().size(), 13u);
  EXPECT_EQ(Send().size(), 13u);
}

TEST_F(Queue, TakesAReplyOnceInOrderAndOnlyForWhatWasAskedFor) {
  const auto ticks = [](const Gbk& code) {
    return Join(TicksReplyHead{.code = code.view()}, TickRecord());
  };
  // Asked for in lower case and answered in capitals: codes match without regard to case.
  queue_.Add(Ask<TicksRequest>("a", 1));
  EXPECT_FALSE(TakesReply(kTicks, ticks("A"), 0, 3)) << "not sent yet";
  Send();
  EXPECT_FALSE(TakesReply(kTicks, ticks("B"), 0, 3));
  EXPECT_FALSE(TakesReply(kTickHistory, ticks("A"), 0, 3));
  EXPECT_TRUE(TakesReply(kTicks, ticks("A"), 0, 3));
  EXPECT_TRUE(TakesReply(kTicks, ticks("A"), 1, 3));
  EXPECT_FALSE(TakesReply(kTicks, ticks("A"), 1, 3));
  clock_.Advance(20s);
  // The request is reported as given up, but how far its reply had come is remembered, so the last
  // fragment can still complete it.
  EXPECT_EQ(queue_.Expire().size(), 1u);
  EXPECT_TRUE(TakesReply(kTicks, ticks("A"), 2, 3)) << "late, but asked for";
  EXPECT_FALSE(TakesReply(kTicks, ticks("A"), 0, 3));
}

TEST_F(Queue, MergesByTheRulesOfEachKind) {
  const struct {
    InfoRequest (*ask)(GbkView code, uint64_t asker, uint8_t part);
    // How many of the four requests below go out: 2 where another part makes another request,
    // otherwise 1.
    size_t sent;
    // False if an answered request still counts as held 999 ms after its answer.
    bool again_at_once;
    // Whether an equal request goes out after a full second; weights are not asked for again even
    // then.
    bool again_later;
  } cases[] = {
      {Ask<KLineRequest, &KLineRequest::file_type>, 2, true, true},
      {Ask<TicksRequest, &TicksRequest::ticks_held>, 2, false, true},
      {Ask<DayTrendRequest, &DayTrendRequest::day>, 2, true, true},
      {Ask<TrendRequest>, 1, false, true},
      {Ask<TickHistoryRequest>, 1, true, true},
      {Ask<WeightsRequest>, 1, false, false},
  };
  for (const auto& [ask, sent, again_at_once, again_later] : cases) {
    const InfoRequest again = ask("B", 4, 0);
    SCOPED_TRACE(static_cast<int>(TypeOf(again)));
    queue_ = {};
    queue_.Add(ask("A", 1, 0));
    queue_.Add(ask("B", 1, 0));  // Takes the place of A.
    queue_.Add(ask("B", 2, 0));  // Equal.
    queue_.Add(ask("B", 3, 9));  // Equal unless the kind has parts.
    const std::vector<InfoRequest> requests = Send();
    EXPECT_EQ(requests.size(), sent);
    const auto names_b = [](const auto& request) {
      if constexpr (requires { request.body.code; }) return request.body.code.view() == "B";
      return false;
    };
    for (const InfoRequest& request : requests) EXPECT_TRUE(std::visit(names_b, request));
    queue_.Add(again);
    EXPECT_EQ(Send().size(), 0u);

    // The text answers the oldest request in flight, B with part 0, which is the one that `again`
    // repeats.
    TakesReply(kServerText, {1});
    clock_.Advance(999ms);
    EXPECT_EQ(queue_.HoldsEqual(again), !again_at_once);
    clock_.Advance(1ms);
    queue_.Add(again);
    EXPECT_EQ(Send().size(), again_later);
  }
}

TEST_F(Queue, ARankingReplacesOnlyItsOwnViewsUnsentOne) {
  const auto add = [&](uint64_t view, uint32_t value) {
    queue_.Add(RankingRequest{.target = Handle{view}, .caller_value = value});
  };
  add(1, 1);
  EXPECT_EQ(Send().size(), 1u);
  // The request already sent stays as it is. Among the unsent ones 4 replaces 2 and inherits its
  // place in line, ahead of the 3 of the other view.
  add(1, 2);
  add(2, 3);
  add(1, 4);
  std::vector<uint32_t> sent;
  for (const InfoRequest& request : Send()) {
    sent.push_back(std::get<RankingRequest>(request).caller_value);
  }
  EXPECT_EQ(sent, (std::vector<uint32_t>{4, 3}));
}

TEST_F(Queue, NoDataAnswersTheOldestRequestSinceTheLastAnswerThoughItWasGivenUp) {
  const auto bars_of = [](const Gbk& code) { return Join(KLineReplyHead{8, 0, code.view()}); };
  const auto days_of = [](const Gbk& code) {
    return Ask<KLineRequest, &KLineRequest::file_type>(code, 1, 8);
  };
  const auto ask = [&](const Gbk& code) {
    // All these requests come from asker 1, so each must be sent before the next is added, or the
    // next would take its place.
    queue_.Add(days_of(code));
    EXPECT_EQ(Send().size(), 1u);
  };
  const auto awaits = [&](const Gbk& code) { return queue_.HoldsEqual(days_of(code)); };
  const auto give_up = [&] {
    clock_.Advance(20s);
    queue_.Expire();
  };
  ask("A");
  ask("B");
  give_up();
  // The first B has been given up, so an equal one may go out. Answers are now due to A, B, B and
  // C in this order, and since the text names no code, that order alone tells whose it is.
  ask("B");
  ask("C");
  EXPECT_FALSE(TakesReply(kServerText, {1})) << "A has been told already";
  EXPECT_TRUE(TakesReply(kKLine, bars_of("B")));
  EXPECT_FALSE(awaits("B")) << "its bars are here, late";
  EXPECT_FALSE(TakesReply(kServerText, {1})) << "the second B";
  EXPECT_TRUE(awaits("C"));
  EXPECT_TRUE(TakesReply(kServerText, {1}));
  EXPECT_FALSE(awaits("C"));

  ask("D");
  ask("E");
  EXPECT_TRUE(TakesReply(kKLine, bars_of("E")));
  // The answer to E, which was asked for after D, rules D out as the one this text is about. D's
  // own bars are still taken afterwards, because they name their code.
  EXPECT_FALSE(TakesReply(kServerText, {1})) << "the server has passed over D";
  EXPECT_TRUE(TakesReply(kKLine, bars_of("D"))) << "it has not";
}

TEST_F(Queue, ARankingWithoutAnAnswerTakesNoneOfALaterOne) {
  const auto ask = [&](uint64_t view, uint8_t key, uint32_t value) {
    queue_.Add(RankingRequest{.body = {key}, .target = Handle{view}, .caller_value = value});
    Send();
  };
  const auto answered = [&](uint8_t key) {
    const PacketHead head{.type = kSort};
    queue_.Accept(head, Bytes{key});
    return std::get<RankingRequest>(queue_.Match(head, Bytes{key}).value()).caller_value;
  };
  ask(1, 14, 1);  // Never answered.
  ask(2, 25, 2);
  EXPECT_EQ(answered(25), 2u);
  // Request 1 had the same key 14 and is still unanswered, yet each of these replies must go to
  // the newest request and not to that old one.
  for (uint32_t again = 3; again < 6; ++again) {
    ask(1, 14, again);
    EXPECT_EQ(answered(14), again) << "the same question";
  }
  ask(2, 25, 6);
  EXPECT_EQ(answered(99), 6u) << "the next, for a server that names no key";
}

}  // namespace
}  // namespace vexa
