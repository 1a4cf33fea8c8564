#include <QCryptographicHash>

#include "core/settings/configure_mgr.h"
#include "core/version.h"
#include "net/info/login_exchange.h"
#include "net/info/request_frames.h"
#include "net/info/request_queue.h"
#include "platform/os/clock.h"
#include "scripted_link.h"

namespace vexa {
namespace {

using namespace std::chrono_literals;
using enum RequestKind;

TEST(RequestFrames, HaveTheServersLayouts) {
  const TestStore store;
  const FakeClock clock(FromCalendar({2026, 10, 13, 2, 3, 4, 5}));
  WriteBytes("..\\cfg\\Block\\BlockType.idx", Hex("01 02 03 04 05"));
  ASSERT_TRUE(SaveFile("..\\cfg\\a", Bytes(5), {.flush = false, .modified = UtcNow()}));
  const WireCode code = GbkView("AB");
  const Bytes wire_code = Padded(Hex("41 42"), 21);
  const Bytes shfe = Hex("d007");
  const auto block = static_cast<uint16_t>(Blocks().SetBlock(
      {.identity = "G", .items = std::array{store.Stock("010902")}, .kind = BlockKind::kGroup}));

  const struct {
    InfoRequest request;
    uint8_t type;
    Bytes body;
  } cases[] = {
      {{.kind = kMarketStates}, 61, {}},
      {{.kind = kKLine, .code = code, .param_a = 8, .param_b = 0x11223344},
       12,
       Join(Hex("08"), shfe, wire_code, Hex("f4010000 0000 44332211 0000 00000000"))},
      {{.kind = kKLine, .code = code, .param_a = 1, .param_c = 9},
       12,
       Join(Hex("01"), shfe, wire_code, Hex("c8000000 0000 00000000 0000 09000000"))},
      {{.kind = kTrend, .code = code, .word_h = 5}, 10, Join(shfe, wire_code, Hex("0500 00"))},
      {{.kind = kTickHistory, .code = code, .param_b = 50},
       11,
       Join(shfe, wire_code, Hex("32000000"))},
      {{.kind = kWeights, .code = code, .param_b = 1}, 18, Join(shfe, Hex("01000000"), wire_code)},
      {{.kind = kTicks, .code = code, .param_b = 3},
       20,
       Join(shfe, wire_code, Hex("03000000 d007 00000000"))},
      {{.kind = kDayTrend, .code = code, .param_b = 3},
       31,
       Join(shfe, wire_code, Hex("03000000 00"))},
      {{.kind = kClientVersion}, 70, Bytes(4)},
      {{.kind = kVersionReport}, 53, Padded(Join(ProgramVersionText()), 72)},
      {{.kind = kSort, .param_a = 90, .stocks = {store.Stock("030105")}},
       101,
       Hex("1a 00000000 0100 0000 9808 0100")},
      {{.kind = kSort, .param_a = 70, .word_i = block}, 101, Hex("0e 01000000 d007 0100")},
      {{.kind = kCfgFileByHour, .file = {.file_name = GbkView("a")}},
       206,
       Join(Padded(Hex("61"), 32), uint32_t{5}, uint32_t{2026101302}, Hex("00000000 00800000"))},
      {{.kind = kBlockTypes}, 113, Hex("01020304")},
      {{.kind = kBlockIndex, .param_a = 7}, 114, Hex("07000000")},
      {{.kind = kFinance, .market = kSampleShse}, 14, Hex("01 e803 806aaa7e 0000")},
      {{.kind = kClientTime}, 122, Padded(Hex("ea07 0a00 0200 0d00 0200 0300 0400 0500"), 32)},
      {{.kind = kBondInfo, .subtype = 2, .param_b = 3}, 121, Padded(Hex("02 03"), 28)},
      {{.kind = kBondValues, .subtype = 1, .market = 2000}, 123, Padded(Hex("01 d007"), 24)},
      {{.kind = kBondValues, .subtype = 2, .market = kSampleShfe}, 123, Padded(Hex("01 d007"), 24)},
  };
  for (const auto& [request, type, body] : cases) {
    const auto length = static_cast<uint16_t>(body.size());
    EXPECT_EQ(BuildRequestFrame(request, 0x0201),
              Join('&', type, Hex("01 00"), length, Hex("0102 00 00"), body))
        << "kind " << static_cast<int>(request.kind);
  }

  const InfoRequest refused[] = {
      {.kind = kChangePassword},
      {.kind = kSort, .param_a = 63, .stocks = {store.Stock("010101")}},
      {.kind = kSort, .param_a = 6, .word_i = 999},
      {.kind = kRawBody, .body = Bytes(8183)},
  };
  for (const InfoRequest& request : refused) EXPECT_FALSE(BuildRequestFrame(request, 0));

  const std::vector<STKPTR> many(5000, store.Stock("030105"));
  const auto cut = BuildRequestFrame({.kind = kSort, .param_a = 90, .stocks = many}, 0);
  ASSERT_TRUE(cut);
  EXPECT_LE(cut->size(), FrameLink::kSendBufferSize);
}

TEST(LoginExchange, TheRequestCarriesTheAccountUnderADigest) {
  const CoreHome home(TempHome::Content::kShipped);
  ConfigureMgr& config = ConfigureMgr::GetInstance();
  config.SetInt(ConfigFile::kServer, "Identity", "BrokerID", 9);
  config.SetString(ConfigFile::kUserSetting, "UserInfo", "fix", "ABCDEF");
  config.SetString(ConfigFile::kServer, "Server", "UserName", "01234567890123456789");
  config.SetString(ConfigFile::kServer, "Server", "Md5Pwd", "pw");

  const LoginRequest request = BuildLoginRequest();
  const Bytes fields =
      Join(Hex("09000000"), request.mac_text, Hex("01"), Padded(Join("ABCD01234567890"_gbk), 16),
           Padded(Join("pw"_gbk), 63), Hex("0200"), request.client_version, Hex("08000000"));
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
  EXPECT_EQ(grant.service_masks.size(), 256u);
  SetLoginGrant(grant);
  EXPECT_EQ(CurrentSessionId(), 0x12345678u);
  EXPECT_EQ(AccountExpiryDate(), 0x04030201u);
  for (int i = -1; i < 130; ++i) {
    EXPECT_EQ(IsMarketTypeOnline(kSampleShfe, i), i == 1 || i == 31) << i;
    EXPECT_EQ(IsMarketTypeOnline(i, 1), i == kSampleShfe) << i;
    EXPECT_EQ(IsInfoTypeEnabled(i), i == 1 || i == 16) << i;
  }

  for (size_t size = 0; size < answer.size(); ++size) {
    EXPECT_EQ(ReadLoginAnswer(FrameType::kLogin, {answer.data(), size}).result,
              size < head.size() ? ConnectResult::kFailed : ConnectResult::kOk);
  }
}

TEST(LoginExchange, ARedirectNeedsItsAddressAndNoMore) {
  const LoginAnswer answer = ReadLoginAnswer(FrameType::kLogin, Hex("01 0a010203"));
  EXPECT_EQ(answer.result, ConnectResult::kRedirected);
  EXPECT_EQ(answer.redirect_address.ToText(), "10.1.2.3");
  EXPECT_EQ(ReadLoginAnswer(FrameType::kLogin, Hex("01 0a0102")).result, ConnectResult::kFailed);
}

class Queue : public testing::Test {
 protected:
  bool Add(RequestKind kind, const Gbk& code, uint64_t window = 0, uint32_t param = 0) {
    return queue_.Add(
        {.kind = kind, .code = code.view(), .param_a = param, .param_b = param, .window = window});
  }

  // The codes that go out now.
  Gbk Send() {
    Gbk codes;
    queue_.SendSome([&](const InfoRequest& request) { codes += request.code; });
    return codes;
  }

  FakeClock clock_{UtcTime(), UINT32_MAX - 100};
  RequestQueue queue_;
};

TEST_F(Queue, KeepsFifteenInFlightAndHoldsNoMoreThanItsCapacity) {
  EXPECT_FALSE(Add(kLogin, "x"));
  for (size_t i = 0; i < RequestQueue::kCapacity; ++i) ASSERT_TRUE(Add(kExtendedNames, "x"));
  EXPECT_FALSE(Add(kExtendedNames, "x"));
  EXPECT_EQ(Send().size(), 15u);

  EXPECT_FALSE(queue_.Match(FrameType::kSort));
  EXPECT_TRUE(queue_.Match(FrameType::kExtendedNames));
  EXPECT_TRUE(queue_.Match(FrameType::kServerText));
  clock_.Advance(19'999ms);
  EXPECT_TRUE(queue_.Expire().empty());
  EXPECT_EQ(Send().size(), 2u);
  clock_.Advance(1ms);
  EXPECT_EQ(queue_.Expire().size(), 13u);
  EXPECT_EQ(Send().size(), 13u);
}

TEST_F(Queue, MergesByTheRulesOfEachKind) {
  const struct {
    RequestKind kind;
    const char* sent;
    bool again_at_once;
    bool again_later;
  } cases[] = {
      {kKLine, "BB", true, true}, {kTicks, "BB", false, true},     {kDayTrend, "BB", true, true},
      {kTrend, "B", false, true}, {kTickHistory, "B", true, true}, {kWeights, "B", false, false},
  };
  for (const auto& [kind, sent, again_at_once, again_later] : cases) {
    SCOPED_TRACE(static_cast<int>(kind));
    queue_ = {};
    Add(kind, "A", 1);
    Add(kind, "B", 1);     // Takes the place of A.
    Add(kind, "B", 2);     // Equal.
    Add(kind, "B", 3, 9);  // Equal unless the kind has a parameter.
    EXPECT_EQ(Send(), sent);
    Add(kind, "B", 4);
    EXPECT_EQ(Send(), "");

    queue_.Match(FrameType::kServerText);
    const InfoRequest again{.kind = kind, .code = GbkView("B")};
    clock_.Advance(999ms);
    EXPECT_EQ(queue_.HoldsEqual(again), !again_at_once);
    clock_.Advance(1ms);
    queue_.Add(again);
    EXPECT_EQ(Send(), again_later ? "B" : "");
  }
}

TEST_F(Queue, ARankingReplacesOnlyItsOwnViewsUnsentOne) {
  Add(kSort, "A", 1);
  EXPECT_EQ(Send(), "A");
  Add(kSort, "B", 1);
  Add(kSort, "A", 2);
  Add(kSort, "C", 1);
  EXPECT_EQ(Send(), "CA");
}

}  // namespace
}  // namespace vexa
