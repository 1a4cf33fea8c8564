// Any trading hours and any files of minutes and ticks, through the intraday chart's model and its
// painters. A head says how they are shown; the rest is today's minutes, a past day and the ticks.
#include "core/settings/theme.h"
#include "marketdata/history/files/history_files.h"
#include "marketdata/market/market_table.h"
#include "platform/gui/paint/image.h"
#include "support/home_image.h"
#include "support/marketdata/history_aids.h"
#include "support/marketdata/test_store.h"
#include "support/offscreen.h"
#include "trend/model/multi_trend.h"
#include "trend/model/tick_trend.h"
#include "trend/paint/trend_painter.h"
#include "trend/paint/trend_readout.h"

namespace vexa {
namespace {

#pragma pack(push, 1)
// Read straight from the head of the input, hence packed: with padding, some bytes would reach no
// field.
struct TrendCase {
  uint8_t instrument;
  uint8_t days;  // Less one; the odd tens overlay another instrument instead.
  uint8_t zoom_and_average;
  uint16_t width;
  uint16_t height;
  uint16_t properties;  // The lowest bit is for 一图.
  int32_t reference;
  uint8_t session_count;
  uint16_t opens[kMaxSessions];
  uint16_t closes[kMaxSessions];
  uint16_t minutes_size;
  uint16_t past_size;
};
#pragma pack(pop)

constexpr const char* kCodes[] = {"010902", "040112", "600519", "000300", "EURUSD"};
constexpr int kLargestSide = 700;
constexpr AverageRule kRules[] = {std::nullopt, AveragePriceMethod::kAmount,
                                  AveragePriceMethod::kAccumulatedAmount,
                                  AveragePriceMethod::kAccumulatedCount};

// The hours lie in the stock's own type, which outlives this call, so ShowTrend copies it
// beforehand and puts it back at the end. The total is summed last because it depends on the
// sessions just set.
void SetHours(const LoadedStock& stock, const TrendCase& test) {
  auto& hours = const_cast<StockTypeInfo&>(stock.type());
  hours.session_count = test.session_count;
  for (int i = 0; i < kMaxSessions; ++i) {
    hours.opens[i] = test.opens[i];
    hours.closes[i] = test.closes[i];
  }
  hours.total_minutes = hours.SumSessionMinutes();
}

// Each begins with the clock, or today's would be deleted unread.
void WriteFiles(const LoadedStock& stock, const TrendCase& test, ByteView input) {
  const auto write = [&](const RecordFile& file, size_t size) {
    Bytes content;
    Append(content, ByteView::Of(stock.market.clock()));
    // Take moves the shared input on, so the order of the calls decides which file gets which
    // bytes. With 100 left, sizes of 60 and 65535 give 60 bytes of minutes, 40 of the past day and
    // no ticks.
    Append(content, *input.Take(std::min(size, input.size())));
    if (file.WriteHeader({})) Overwrite(file.path(), content);
  };
  DateTimeFields yesterday = stock.market.clock();
  yesterday.PrevDay();
  write(FileOf(stock.stock, HistoryFileKind::kTrend), test.minutes_size);
  write(HisTrendFile(stock.market, stock.name.code, yesterday), test.past_size);
  write(FileOf(stock.stock, HistoryFileKind::kTicks), input.size());
}

void PaintWithCursors(const TrendScene& scene) {
  const QSize size = scene.look().size;
  // Either side of the scene may be 0, but an image without pixels cannot be painted on. The scene
  // itself keeps its true size.
  QImage image = MakeImage(size.expandedTo({1, 1}), Color::kBlack);
  Canvas canvas(&image);
  PaintTrend(canvas, scene);
  // At 500 by 300 the cursor's x is 500, 250 and 100, and its y is 0, 150 and 240. The first x is
  // already one past the last column.
  for (const int part : {1, 2, 5}) {
    const TrendCursor cursor{scene.SlotAt(size.width() / part),
                             size.height() - size.height() / part};
    TrendReadout(scene, cursor).Paint(canvas);
  }
}

void ShowTrend(ByteView input) {
  static TestStore store(TempHome::Content::kShipped);
  const auto test = input.Read<TrendCase>();
  if (!test) return;
  SelectTheme(0);
  const LoadedStock stock =
      *LoadedStock::Of(store.Stock(Gbk(kCodes[test->instrument % std::size(kCodes)])));
  const StockTypeInfo hours_before = stock.type();
  // This must precede WriteFiles, which copies the clock into each file and counts yesterday from
  // it. Hour 38 is 24 + 14.
  SetMarketClock(stock.stock, {2026, 10, 14, stock.market.HasNightSession() ? 38 : 14, 50});
  SetHours(stock, *test);
  stock.quote = {.prev_close = test->reference, .prev_settlement = test->reference};
  WriteFiles(stock, *test, input);

  CMultiTrend days(Handle::kNone, RequestId::kNone);
  days.Load(stock.stock);
  // 23 has an even ten and recalls 3 + 1 = 4 days; 13 has an odd one and overlays kCodes[13 % 5],
  // "000300".
  if (test->days / 10 % 2 == 0) {
    days.Recall({.days = test->days % 10 + 1});
  } else {
    std::ignore = days.AddOverlay(store.Stock(Gbk(kCodes[test->days % std::size(kCodes)])));
  }
  TrendLook look{.size = {test->width % kLargestSide, test->height % kLargestSide},
                 .stock = stock.stock,
                 .properties = test->properties,
                 .with_volume = test->properties % 2 == 0};
  const HistoryWindow minutes(stock.stock, {AgentKind::kTrend});
  const AverageRule rule = kRules[test->zoom_and_average % std::size(kRules)];
  PaintWithCursors({look, [&](int width) { return days.Plot(minutes.trend(), width, rule); }});

  const HistoryWindow trades(stock.stock, {AgentKind::kTicks});
  TickTrend ticks;
  ticks.SetZoom(test->zoom_and_average % TickTrend::kZoomLevels);
  ticks.Scroll(-test->days, trades.ticks().size(), look.size.width());
  look.ticks = true;
  PaintWithCursors(
      {look, [&](int width) { return ticks.Plot(stock.stock, trades.ticks(), width, true); }});
  // The store is static, so hours left behind would reach later inputs, and a result would depend
  // on what ran before. A return added after SetHours has to restore them too.
  const_cast<StockTypeInfo&>(stock.type()) = hours_before;
}

}  // namespace
}  // namespace vexa

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  vexa::StartOffscreen();
  vexa::ShowTrend({data, size});
  return 0;
}
