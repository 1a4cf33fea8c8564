/*
 * Lets a test watch a history series, play its server and prepare its files. HistoryWindow
 * acquires an agent and collects the messages that reach its mailbox; HistoryServer registers
 * itself as the requester and counts or stores the requests. The Write functions take the path and
 * the creation time from the stock's loaded market, so a store must be loaded, and SetMarketClock
 * called first where the time matters.
 */
#include "support/marketdata/history_aids.h"

#include <ostream>

#include "support/platform/temp_home.h"

namespace vexa {
namespace {

void WriteRecords(const RecordFile& file, ByteView header, ByteView records) {
  Bytes content = header.ToBytes();
  Append(content, records);
  WriteBytes(file.path(), content);
}

TMarketData& MarketOf(STKPTR stock) { return LoadedStock::Of(stock).value().market; }

HistoryRequester* present_server = nullptr;

}  // namespace

HistoryServer::HistoryServer() {
  // One server at a time: a second would take over the requests, and the end of either clears the
  // source for both.
  present_server = this;
  SetHistoryRequesterSource([] { return present_server; });
}

HistoryWindow::HistoryWindow(STKPTR stock, AgentPeriod series)
    : id_(CDataAgent::Acquire(stock, series, mailbox_.handle())) {
  mailbox_.On<HistoryChanged>([this](const HistoryChanged& change) { changes.push_back(change); });
  mailbox_.On(Msg::kHistoryBatchEnd, [this] { ++batch_ends; });
}

// Released in the destructor's body, while the mailbox that the handle belongs to is still alive.
HistoryWindow::~HistoryWindow() { CDataAgent::Release(id_, mailbox_.handle()); }

// GoogleTest finds this by its name and argument, and uses it to show bars in failure messages.
void PrintTo(const ShownBar& bar, std::ostream* out) {
  PrintTo(bar.time, out);
  *out << " O" << bar.open << " H" << bar.high << " L" << bar.low << " C" << bar.close << " V"
       << bar.volume << " OI" << bar.open_interest;
}

std::vector<ShownBar> Shown(std::span<const KLineBar> bars) {
  std::vector<ShownBar> shown;
  for (const KLineBar& bar : bars) {
    shown.push_back(
        {bar.time, bar.open, bar.high, bar.low, bar.close, bar.volume, bar.open_interest});
  }
  return shown;
}

void SetMarketClock(STKPTR stock, const DateTimeFields& clock) {
  TMarketData& market = MarketOf(stock);
  market.set_status(MarketStatus::kRunning);
  market.SetServerTime(clock);
  // Computed after the clock is set, so that the trading day follows from `clock` and not from an
  // earlier time.
  market.ComputeTradingDay();
}

RecordFile FileOf(STKPTR stock, HistoryFileKind kind) {
  return HistoryFile(MarketOf(stock), LoadedStock::Of(stock).value().name.code, kind);
}

RecordFile FileOf(STKPTR stock, KLineFileType type) {
  return KLineFile(MarketOf(stock), LoadedStock::Of(stock).value().name.code, type);
}

void WriteBars(STKPTR stock, KLineFileType type, const std::vector<ShownBar>& bars) {
  std::vector<KLineBar> stored;
  for (const ShownBar& bar : bars) {
    // KLineBar takes its close before its open, unlike ShownBar. Both are integers, so a mix-up
    // here would compile.
    stored.push_back(
        {bar.time, bar.close, bar.open, bar.high, bar.low, bar.volume, bar.open_interest});
  }
  const RecordFile file = FileOf(stock, type);
  // The bars are merged into the file, so an earlier one has to go first, or its bars could remain
  // among the new.
  RemoveFile(file.path());
  MergeIntoKLineFile(file, stored, MarketOf(stock));
}

void WriteTicks(STKPTR stock, HistoryFileKind kind, const std::vector<TickRecord>& ticks) {
  WriteRecords(FileOf(stock, kind), ByteView::Of(TickFileHeader{MarketOf(stock).clock()}),
               ByteView::OfAll(ticks));
}

void WriteTrend(STKPTR stock, const std::vector<TrendRecord>& minutes, uint32_t trade_count) {
  const TrendFileHeader header{.created = MarketOf(stock).clock(), .trade_count = trade_count};
  WriteRecords(FileOf(stock, HistoryFileKind::kTrend), ByteView::Of(header),
               ByteView::OfAll(minutes));
}

}  // namespace vexa
