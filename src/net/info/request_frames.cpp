#include "net/info/request_frames.h"

#include "core/version.h"
#include "marketdata/market/market_table.h"
#include "net/info/local_files.h"
#include "net/info/login_exchange.h"
#include "net/info/ranking.h"
#include "net/wire/history_requests.h"
#include "platform/os/clock.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

struct Body {
  Body(FrameType type, ByteView bytes) : type(type), bytes(bytes.ToBytes()) {}
  template <Record Layout>
  Body(const Layout& layout) : Body(Layout::kType, ByteView::Of(layout)) {}

  FrameType type;
  Bytes bytes;
};

uint16_t MarketCodeOf(const InfoRequest& request) {
  return GetMarketCode(static_cast<uint8_t>(request.market));
}

ReplyHeadNameTable NameTableBody(const InfoRequest& request) {
  ReplyHeadNameTable body = request.names;
  body.market_code = MarketCodeOf(request);
  return body;
}

KLineRequest KLineBody(const InfoRequest& request) {
  const bool catching_up = request.param_b != 0 && request.param_c == 0;
  return {static_cast<uint8_t>(request.param_a),
          MarketCodeOf(request),
          request.code,
          catching_up ? KLineRequest::kBarsToCatchUp : KLineRequest::kBarsOtherwise,
          PackedMsDateTime::FromInt(PackedDateTime(request.param_b)),
          PackedMsDateTime::FromInt(PackedDateTime(request.param_c))};
}

MessagesHead MessagesBody(const InfoRequest& request) {
  const MessageSubtype subtype{request.subtype};
  if (subtype != MessageSubtype::kPopups) return {subtype};
  const uint32_t newest = MessageMode{request.market} == MessageMode::kAll ? 0 : NewestPopupHeld();
  return {subtype, newest == 0 ? MessageMode::kAll : MessageMode::kNewer, newest};
}

CfgFileHead CfgFileBody(const InfoRequest& request) {
  CfgFileHead body = request.file;
  if (body.received == 0) DescribeLocalCopy(body);
  return body;
}

CfgFileByHourRequest CfgFileByHourBody(const InfoRequest& request) {
  constexpr uint32_t kTwoDigits = 100;
  CfgFileHead file = request.file;
  const bool measured = file.received == 0 && DescribeLocalCopy(file);
  const uint32_t date_hour = measured ? file.date * kTwoDigits + file.time / kTwoDigits : file.date;
  return {file.file_name, file.size, date_hour, file.received};
}

Body BlockStampBody(FrameType type, const Path& index_file, uint32_t fallback) {
  return {type, ByteView::Of(ReadFileStart<uint32_t>(index_file).value_or(fallback))};
}

FinanceHead FinanceBody(const InfoRequest& request) {
  const TMarketData* market = FindMarketByIndex(request.market);
  if (!market) return {};
  return {.market_code = market->code(), .market_clock = market->clock().ToPacked().value()};
}

ClientTimeReport ClientTimeBody() {
  const UtcTime now = UtcNow();
  const CalendarTime time = ToCalendar(now);
  const std::chrono::weekday weekday(std::chrono::floor<std::chrono::days>(now));
  const auto word = [](auto value) { return static_cast<uint16_t>(value); };
  return {word(time.year), word(time.month),  word(weekday.c_encoding()), word(time.day),
          word(time.hour), word(time.minute), word(time.second),          word(time.millisecond)};
}

BondValuesHead BondValuesBody(const InfoRequest& request) {
  const BondMarketBy by{request.subtype};
  if (by == BondMarketBy::kCode) return {.market_code = request.market};
  if (by == BondMarketBy::kIndex) return {.market_code = MarketCodeOf(request)};
  return {.mode = static_cast<uint8_t>(request.subtype)};
}

std::optional<Body> SortBody(const InfoRequest& request) {
  const auto bytes = BuildSortRequest(request);
  if (!bytes) return std::nullopt;
  return Body(FrameType::kSort, *bytes);
}

std::optional<Body> BuildBody(const InfoRequest& r) {
  using enum RequestKind;
  switch (r.kind) {
    case kMarketList:
      return Body(FrameType::kMarketList, ByteView::Of(MarketListStamp{r.param_b, r.param_c}));
    case kMarketStates:
      return Body(FrameType::kMarketStates, {});
    case kNameTable:
      return NameTableBody(r);
    case kKLine:
      return KLineBody(r);
    case kTrend:
      return TrendRequest{MarketCodeOf(r), r.code, r.word_h};
    case kTickHistory:
      return TickHistoryRequest{MarketCodeOf(r), r.code, r.param_b};
    case kWeights:
      return WeightsRequest{MarketCodeOf(r), r.param_b, r.code};
    case kTicks:
      return TicksRequest{MarketCodeOf(r), r.code, r.param_b};
    case kLogin:
      return Body(FrameType::kLogin, ByteView::Of(BuildLoginRequest()));
    case kClientVersion:
      return ClientVersionBody{};
    case kVersionReport:
      return VersionReport{ProgramVersionText()};
    case kMessages:
      return MessagesBody(r);
    case kSort:
      return SortBody(r);
    case kCfgFileByHour:
      return CfgFileByHourBody(r);
    case kCfgFile:
      return CfgFileBody(r);
    case kBlockTypes:
      return BlockStampBody(FrameType::kBlockTypes, "..\\cfg\\Block\\BlockType.idx", 0);
    case kBlockIndex:
      return BlockStampBody(FrameType::kBlockIndex,
                            Format("..\\cfg\\Block\\Block%d.idx", r.param_a),
                            static_cast<uint8_t>(r.param_a));
    case kRawBody:
      return Body(FrameType::kRawBody, r.body);
    case kDayTrend:
      return DayTrendRequest{MarketCodeOf(r), r.code, r.param_b};
    case kExtendedNames:
      return ExtendedNamesHead{MarketCodeOf(r)};
    case kFinance:
      return FinanceBody(r);
    case kClientTime:
      return ClientTimeBody();
    case kBondInfo:
      return BondInfoHead{static_cast<uint8_t>(r.subtype), r.param_b};
    case kBondValues:
      return BondValuesBody(r);
    default:
      return std::nullopt;
  }
}

}  // namespace

std::optional<Bytes> BuildRequestFrame(const InfoRequest& request, uint16_t serial) {
  const auto body = BuildBody(request);
  if (!body || sizeof(PacketHead) + body->bytes.size() > kMaxWireBodySize) return std::nullopt;
  return BuildFrame({.type = body->type, .serial = serial}, body->bytes);
}

}  // namespace vexa
