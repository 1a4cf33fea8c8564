/*
 * Pins down the gateway's wire format, from escaped text bodies to length-prefixed frames that may
 * be compressed. Expected bytes and bodies are mostly written by hand, because encoder and decoder
 * could otherwise share a mistake and still agree. The first tests cover encoding and decoding of
 * single packets, with the rules for bad, long and secret fields. The later ones feed a
 * FrameReader, which wants the greeting first and then gives out packets until the stream breaks.
 */
#include <gmock/gmock.h>
#include <zlib.h>

#include "platform/os/format.h"
#include "support/platform/temp_home.h"
#include "tradegw/wire/codec.h"
#include "tradegw/wire/frames.h"

namespace vexa::gateway {
namespace {

// Anything but a readable push throws here and fails the test. A bad item inside a push does not,
// as it decodes to Unreadable.
Item PushedItem(const Gbk& body) { return std::get<Push>(Decode(body).value()).item; }

TEST(GatewayWire, TheDocumentsFramesAreTheseBytes) {
  EXPECT_EQ(ByteView(kTerminalGreeting).ToBytes(), Hex("56 58 54 54 31"));
  EXPECT_EQ(ByteView(kBrokerGreeting).ToBytes(), Hex("56 58 54 53"));
  // The length comes first, low byte first: 16 hex is the 22 bytes of "R|1|login|8801|a%7Cbc|".
  // Then follows the flag byte, 0 for a plain body. The bar in the password is escaped, and the
  // empty last field still has its separator.
  EXPECT_EQ(
      FrameOf(Request{1, Login{GbkView("8801"), "a|bc", ""}}),
      Hex("16 00 00 00 00 52 7C 31 7C 6C 6F 67 69 6E 7C 38 38 30 31 7C 61 25 37 43 62 63 7C"));
  EXPECT_EQ(FrameOf(Heartbeat{}), Hex("01 00 00 00 00 48"));
}

// The simulator shares the layouts, so only texts written by hand can show a field out of place.
TEST(GatewayWire, FieldsStandInTheDocumentsOrder) {
  // The wire has the volume before the traded volume, 5 and then 2, while the printed form turns
  // them round to 2/5.
  const auto order = std::get<CVexaOrderField>(PushedItem(
      "P|1|order|1001|SHFE|rb2605|9|3|7|X1|1|0|3|2|3500.5|5|2|4|5|20260302|20260227|21:00:01|"
      "21:00:02|已撤"));
  EXPECT_EQ(
      FormatGbk("%i %s %s %s %i %i %s %c%c%c%c %g %i/%i %c%c %i %i %s %s %s", order.order_number,
                order.exchange_id, order.instrument_id, order.order_ref, order.front_id,
                order.session_id, order.order_sys_id, CodeOf(order.direction), CodeOf(order.offset),
                CodeOf(order.hedge), CodeOf(order.price_type), order.limit_price,
                order.traded_volume, order.volume, CodeOf(order.submit_status),
                CodeOf(order.status), order.trading_day, order.insert_date, order.insert_time,
                order.cancel_time, order.status_message),
      "1001 SHFE rb2605 9 3 7 X1 1032 3500.5 2/5 45 20260302 20260227 21:00:01 21:00:02 已撤");

  // The trade id is text and keeps its leading zeros.
  const auto fill = std::get<Trade_Lite>(
      PushedItem("P|2|fill|1001|0042|rb2605|X1|1|0|3|3499.5|2|20260302|20260227|21:00:01"));
  EXPECT_EQ(FormatGbk("%i %s %s %s %c%c%c %g %i %i %i %s", fill.order_number, fill.trade_id,
                      fill.instrument_id, fill.order_sys_id, CodeOf(fill.direction),
                      CodeOf(fill.offset), CodeOf(fill.hedge), fill.price, fill.volume,
                      fill.trading_day, fill.trade_date, fill.trade_time),
            "1001 0042 rb2605 X1 103 3499.5 2 20260302 20260227 21:00:01");

  // Ten different numbers, so two fields in each other's place would show.
  const auto funds = std::get<CurrencyFunds>(PushedItem("P|3|funds|USD|1|2|3|4|5|6|7|8|9|10"));
  EXPECT_THAT((std::array{funds.previous_balance, funds.deposits, funds.close_profit,
                          funds.position_profit, funds.premium, funds.fees, funds.margin,
                          funds.frozen, funds.equity, funds.available}),
              testing::ElementsAre(1, 2, 3, 4, 5, 6, 7, 8, 9, 10));
}

TEST(GatewayWire, ATrailByteThatLooksLikeABarIsEscaped) {
  // The first two bytes are one GBK character whose second byte is the bar's code. Left as it is,
  // it would split the field, so it becomes %7C while the lead byte stays. The percent sign and
  // the line break are escaped as well.
  const Gbk text = Gbk::FromBytes("\x96\x7c 5%\r\n");
  const Gbk body = Encode(Push{1, Text{text}});
  EXPECT_EQ(body.bytes(), "P|1|text|\x96%7C 5%25%0D%0A");
  EXPECT_EQ(std::get<Text>(PushedItem(body)).text, text);
}

TEST(GatewayWire, AnItemThatBreaksARuleIsUnreadable) {
  // One rule is broken in each: numbers must be finite, within bounds and present, volumes whole
  // and not negative, codes a single character, escapes complete and without a zero byte.
  // 4294967298 is 2^32 + 2 and would pass as 2 if cut to 32 bits. The last code has 32 characters,
  // too long for its field.
  const char* const cases[] = {
      "position|rb2605|2|1|2|nan|1",   "position|rb2605|2|1|2|1|-inf",
      "position|rb2605|2|1|2|1e300|1", "position|rb2605|2|1|-2|1|1",
      "position|rb2605|2|1|2.5|1|1",   "position|rb2605|2|1|4294967298|1|1",
      "position|rb2605|22|1|2|1|1",    "position|rb2605|2|1|2|1",
      "position|rb%2|2|1|2|1|1",       "position|rb%00x|2|1|2|1|1",
      "position|rb2605|2|1|2||1",      "position|12345678901234567890123456789012|2|1|2|1|1",
  };
  for (const char* item : cases) {
    EXPECT_TRUE(std::holds_alternative<Unreadable>(PushedItem(FormatGbk("P|1|%s", item)))) << item;
  }
  // A kind that is not known is told apart from a known one that is malformed, and surplus fields
  // at the end are ignored.
  EXPECT_TRUE(std::holds_alternative<Unknown>(PushedItem("P|1|weather|fine")));
  EXPECT_EQ(std::get<Accepted>(PushedItem("P|1|accepted|7|a later version's")).order_number, 7);
  // Here a number too large is capped, whereas a position with such a volume is refused.
  EXPECT_EQ(std::get<MaxVolumeReply>(PushedItem("P|1|max-volume|rb2605|0|0|1|9999999999")).volume,
            INT32_MAX);
  // The name has 17 characters of two bytes. It is shortened to 15 whole ones, not refused and not
  // cut inside a character.
  const auto session = std::get<Session>(
      PushedItem("P|1|session|1|一二三四五六七八九十一二三四五六七|20260302|1|1|s|0|0"));
  EXPECT_EQ(session.investor_name.view(), "一二三四五六七八九十一二三四五");
}

TEST(GatewayWire, OnlyWhatHoldsNoSecretIsCompressedOrLogged) {
  // The flag follows the four bytes of the length.
  constexpr size_t kFlagAt = 4;
  const Gbk secret = Gbk::FromBytes(std::string(2000, 's'));
  // Shows that 2000 equal bytes do get compressed, so the zeros below are due to the secret and
  // not to the size.
  EXPECT_EQ(FrameOf(Push{1, Text{secret}})[kFlagAt], 1);
  for (const Packet& packet : std::initializer_list<Packet>{
           Request{1, Login{{}, secret, {}}},
           Request{1, Login{{}, {}, secret}},
           Request{1, Resume{{}, secret}},
           Request{1, ChangePassword{.current = secret, .fresh = secret}},
           Push{1, MarginCentreToken{.password = secret.view()}},
       }) {
    EXPECT_EQ(FrameOf(packet)[kFlagAt], 0);
    // A run of three is enough to reveal any longer part of the secret in the log.
    EXPECT_FALSE(EncodeForLog(packet).view().Contains("sss")) << EncodeForLog(packet).bytes();
  }
}

TEST(GatewayWire, FramesMayArriveByteByByte) {
  // Long enough to travel compressed, so the reader must also collect a packed body piece by
  // piece.
  const Gbk long_text = Gbk::FromBytes(std::string(3000, 'x'));
  Bytes stream = ByteView(kBrokerGreeting).ToBytes();
  Append(stream, FrameOf(Push{1, Text{long_text}}));
  Append(stream, FrameOf(Answer{2}));
  FrameReader reader(kBrokerGreeting);
  std::vector<Gbk> bodies;
  // The greeting must yield no packet, and a frame yields its packet only with its last byte.
  for (const uint8_t byte : stream) {
    reader.Feed(ByteView::Of(byte));
    while (const auto packet = reader.Next()) bodies.push_back(Encode(*packet));
  }
  EXPECT_THAT(bodies, testing::ElementsAre("P|1|text|" + long_text, "A|2|0"_gbk));
}

// Builds a heartbeat with a long surplus field, whose body has exactly body_size bytes once
// unpacked. The size must be at least 2, for the "H|" in front.
Bytes GreetingAndPackedHeartbeat(size_t body_size) {
  const std::string body = "H|" + std::string(body_size - 2, 'x');
  Bytes packed(body_size);
  // Goes in as the room available and comes out as the packed length. A run of one letter shrinks
  // far below that room.
  uLongf size = packed.size();
  compress(packed.data(), &size, reinterpret_cast<const Bytef*>(body.data()), body.size());
  Bytes stream = Hex("56585453");
  AppendRecord(stream, static_cast<uint32_t>(size));
  stream.push_back(1);
  Append(stream, {packed.data(), size});
  return stream;
}

TEST(GatewayWire, AStreamThatIsNotOursOrTooLargeBreaks) {
  // The flag says whether the stream must count as broken. A length of 00001000 is 0x100000,
  // exactly a mebibyte, and merely waits for its body. The broken ones have a wrong greeting, an
  // unknown flag, a body that is not compressed as claimed, or an answer without a proper number.
  // The last two show that the limit also holds for the unpacked size, however small the frame.
  const std::pair<Bytes, bool> cases[] = {
      {Hex("48"), true},
      {Hex("56585453 01001000 00"), true},  // One byte more than a mebibyte, seen at once.
      {Hex("56585453 00001000 00"), false},
      {Hex("56585453 01000000 02 48"), true},
      {Hex("56585453 01000000 01 48"), true},
      {Hex("56585453 03000000 00 417c78"), true},
      {GreetingAndPackedHeartbeat(kMaxBodySize), false},
      {GreetingAndPackedHeartbeat(kMaxBodySize + 1), true},
  };
  for (const auto& example : cases) {
    FrameReader reader(kBrokerGreeting);
    reader.Feed(example.first);
    // The packet is of no interest, but the call is needed for the reader to examine what it was
    // fed.
    std::ignore = reader.Next();
    EXPECT_EQ(reader.broken(), example.second) << &example - cases;
  }
}

}  // namespace
}  // namespace vexa::gateway
