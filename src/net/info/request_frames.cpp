#include "net/info/request_frames.h"

#include "core/version.h"
#include "net/info/local_files.h"
#include "platform/os/clock.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

template <Record Layout>
Bytes BodyOf(const Layout& layout) {
  return ByteView::Of(layout).ToBytes();
}

template <typename Layout>
Bytes BodyOf(const HistoryRequest<Layout>& request) {
  return BodyOf(request.body);
}

Bytes BodyOf(const RankingRequest& request) { return request.body; }
Bytes BodyOf(const RawBodyRequest& request) { return request.body; }
Bytes BodyOf(const MarketStatesRequest&) { return {}; }

Bytes BodyOf(CfgFileHead file) {
  if (file.received == 0) DescribeLocalCopy(file);
  return ByteView::Of(file).ToBytes();
}

Bytes BodyOf(CfgFileByHourRequest request) {
  constexpr uint32_t kTwoDigits = 100;
  CfgFileHead file{.file_name = request.file_name};
  if (request.received == 0 && DescribeLocalCopy(file)) {
    request.size = file.size;
    request.date_hour = file.date * kTwoDigits + file.time / kTwoDigits;
  }
  return ByteView::Of(request).ToBytes();
}

Bytes BodyOf(const VersionReportRequest&) { return BodyOf(VersionReport{ProgramVersionText()}); }

Bytes BodyOf(const ClientTimeRequest&) {
  const UtcTime now = UtcNow();
  const CalendarTime time = ToCalendar(now);
  const std::chrono::weekday weekday(std::chrono::floor<std::chrono::days>(now));
  const auto word = [](auto value) { return static_cast<uint16_t>(value); };
  return BodyOf(ClientTimeReport{word(time.year), word(time.month), word(weekday.c_encoding()),
                                 word(time.day), word(time.hour), word(time.minute),
                                 word(time.second), word(time.millisecond)});
}

Bytes StampOfBlocks(const Path& index_file, uint32_t fallback) {
  return BodyOf(ReadFileStart<uint32_t>(index_file).value_or(fallback));
}

Bytes BodyOf(const BlockTypesRequest&) { return StampOfBlocks("..\\cfg\\Block\\BlockType.idx", 0); }

Bytes BodyOf(const BlockIndexRequest& request) {
  return StampOfBlocks(Format("..\\cfg\\Block\\Block%d.idx", request.block_type),
                       static_cast<uint8_t>(request.block_type));
}

}  // namespace

std::optional<Bytes> BuildRequestFrame(const InfoRequest& request, uint16_t serial) {
  const Bytes body = std::visit([](const auto& asked) { return BodyOf(asked); }, request);
  if (sizeof(PacketHead) + body.size() > kMaxWireBodySize) return std::nullopt;
  return BuildFrame({.type = TypeOf(request), .serial = serial}, body);
}

}  // namespace vexa
