// The requests for history. Each works out from the instrument's file what is missing.
#include "core/process_values.h"
#include "marketdata/calendar/trading_calendar.h"
#include "marketdata/history/files/kline_files.h"
#include "marketdata/history/kline_convert.h"
#include "marketdata/market/trading_day.h"
#include "net/info/info_client.h"
#include "net/info/request_queue.h"
#include "net/link/session.h"

namespace vexa {
namespace {

// Nothing for an instrument that the account may not see.
std::optional<LoadedStock> OnlineStock(STKPTR handle) {
  const auto stock = LoadedStock::Of(handle);
  return stock && IsMarketTypeOnline(handle.market, stock->name.type) ? stock : std::nullopt;
}

template <typename Layout>
bool QueueRequest(const LoadedStock& stock, Layout body, RequestId asker) {
  body.market_code = stock.market.code();
  body.code = stock.name.code.view();
  return QueueInfoRequest(HistoryRequest<Layout>{body, asker});
}

PackedDateTime DayBefore(PackedDateTime time) {
  DateTimeFields fields = DateTimeFields::FromPacked(time);
  fields.PrevDay();
  return fields.ToPacked();
}

// An empty time is no bound.
struct BarRange {
  PackedDateTime from;
  PackedDateTime to;
};

// Nothing when the file has what is wanted.
std::optional<BarRange> GetRequestRange(const RecordFile& file, KLineFileType type,
                                        BarsWanted wanted, const TMarketData& market) {
  const auto first = file.Read<KLineBar>(0, 1);
  const auto last = file.ReadLast<KLineBar>(1);
  if (first.empty() || last.empty()) return BarRange();
  const bool days = type == KLineFileType::kDay;
  if (wanted == BarsWanted::kOlder) {
    if (std::cmp_greater_equal(file.Count(), MaxDataRecords())) return std::nullopt;
    return BarRange{.to = days ? DayBefore(first[0].time) : MinuteBefore(first[0].time)};
  }
  // Some servers add a day at its close, and others hours later, when they announce the next one.
  const bool lacks_a_day = IsBefore(LastEndedDay(market), last[0], days, market);
  if (wanted == BarsWanted::kMissing && !lacks_a_day) return std::nullopt;
  return BarRange{.from = days ? PackedDateNextDay(last[0].time) : MinuteAfter(last[0].time)};
}

// What was fetched before the open belongs to the trading day before.
bool WeightsAreCurrent(const Path& file, const TMarketData& market) {
  auto day = MarketTimeOfFile(file, market);
  if (!day) return false;
  if (day->MinuteOfDay() < market.info().open) {
    int days_back = 0;
    do day->PrevDay();
    while (!market.IsTradingDay(market.ToTradingDate(*day)) && ++days_back < kLongestClosure);
  }
  return day->SameDate(market.trading_day());
}

}  // namespace

void TNormalClnt::RequestKLineHistory(STKPTR handle, BarCycle cycle, BarsWanted wanted,
                                      RequestId asker) {
  const auto stock = OnlineStock(handle);
  const KLineFileType type = FileTypeOf(cycle);
  const auto type_code = static_cast<uint32_t>(type);
  if (!stock || IsKLineRequestQueued(stock->name.code, handle.market, type_code, wanted)) return;
  const RecordFile file = KLineFile(stock->market, stock->name.code, type);
  const bool held_bars = file.Count() > 0;
  // A page of older bars would not bring the tail back, and newer ones go on from a tail that has
  // only just come.
  if (wanted == BarsWanted::kMissing) TrimStaleKLineFile(file, type, stock->market);
  // Older bars that are on their way go by a start that is no more.
  if (held_bars && file.Count() == 0) {
    AbandonKLineRequests(stock->name.code, handle.market, type_code);
  }
  const auto range = GetRequestRange(file, type, wanted, stock->market);
  if (!range) return;
  const bool catching_up = range->from != PackedDateTime() && range->to == PackedDateTime();
  QueueRequest(*stock,
               KLineRequest{.file_type = static_cast<uint8_t>(type),
                            .bar_count = catching_up ? KLineRequest::kBarsToCatchUp
                                                     : KLineRequest::kBarsOtherwise,
                            .from = PackedMsDateTime::FromInt(range->from),
                            .to = PackedMsDateTime::FromInt(range->to)},
               asker);
}

void TNormalClnt::RequestTicks(STKPTR handle, RequestId asker) {
  const auto stock = OnlineStock(handle);
  if (!stock) return;
  const RecordFile file = PurgeStaleFile(*stock, HistoryFileKind::kTicks);
  const auto held = static_cast<uint32_t>(file.Count());
  const auto header = file.ReadHeader<TickFileHeader>();
  if (header && !stock->market.IsRunningOrDormant() && held >= header->ticks_of_day) return;
  if (IsTickRequestQueued(stock->name.code, handle.market, held)) return;
  QueueRequest(*stock, TicksRequest{.ticks_held = held}, asker);
}

void TNormalClnt::RequestTickHistory(STKPTR handle, uint32_t count, RequestId asker) {
  const auto stock = OnlineStock(handle);
  if (!stock || IsTickHistoryRequestQueued(stock->name.code, handle.market)) return;
  QueueRequest(*stock, TickHistoryRequest{.count = count}, asker);
}

bool TNormalClnt::RequestTrend(STKPTR handle, RequestId asker) {
  const auto stock = OnlineStock(handle);
  if (!stock) return false;
  if (IsTrendRequestQueued(stock->name.code, handle.market)) {
    return IsTrendAwaited(stock->name.code, handle.market);
  }
  const RecordFile file = PurgeStaleFile(*stock, HistoryFileKind::kTrend);
  if (file.HasHeader() && !stock->market.IsRunningOrDormant()) return false;
  TrendRequest request;
  if (const auto last = file.ReadLast<TrendRecord>(1); !last.empty()) {
    stock->CatchUpQuote(last[0].volume, last[0].price);
    request.last_minute_held = static_cast<uint16_t>(file.Count() - 1);
  }
  return QueueRequest(*stock, request, asker);
}

bool TNormalClnt::RequestDayTrend(STKPTR handle, PackedDateTime day, RequestId asker) {
  const auto stock = OnlineStock(handle);
  return stock && QueueRequest(*stock, DayTrendRequest{.day = day.Date().value()}, asker);
}

void TNormalClnt::RequestWeights(STKPTR handle, RequestId asker) {
  const auto stock = OnlineStock(handle);
  // The queue asks once for each login: a file deleted after that would not come back.
  if (!stock || IsWeightsRequestQueued(stock->name.code, handle.market)) return;
  const Path file = HistoryFile(stock->market, stock->name.code, HistoryFileKind::kWeights).path();
  if (WeightsAreCurrent(file, stock->market)) return;
  RemoveFile(file);
  QueueRequest(*stock, WeightsRequest(), asker);
}

}  // namespace vexa
