// A window on the history agents, and history files written without a server.
#pragma once

#include <iosfwd>
#include <vector>

#include "marketdata/history/data_agent.h"
#include "marketdata/history/files/kline_files.h"

namespace vexa {

// Holds one series for as long as it lives, and remembers what it is told.
class HistoryWindow {
 public:
  HistoryWindow(STKPTR stock, AgentPeriod series);
  ~HistoryWindow();

  AgentId id() const { return id_; }
  CDataAgent& agent() const { return CDataAgent::At(id_); }
  std::span<const KLineBar> bars() const { return agent().GetBuffer<KLineBar>(); }
  std::span<const TickRecord> ticks() const { return agent().GetBuffer<TickRecord>(); }
  std::span<const TrendRecord> trend() const { return agent().GetBuffer<TrendRecord>(); }

  std::vector<HistoryChanged> changes;
  int batch_ends = 0;

 private:
  Mailbox mailbox_;
  AgentId id_;
};

// Stands for the server, and notes what is asked of it.
class HistoryServer : public HistoryRequester {
 public:
  HistoryServer();
  ~HistoryServer() override { SetHistoryRequesterSource(nullptr); }

  void RequestKLineHistory(STKPTR, BarCycle, BarsWanted wanted, RequestId) override {
    bars.push_back(wanted);
  }
  void RequestTicks(STKPTR, RequestId) override { ++ticks; }
  void RequestTickHistory(STKPTR, uint32_t, RequestId) override { ++ticks; }
  bool RequestTrend(STKPTR, RequestId) override {
    ++trends;
    return true;
  }
  bool RequestDayTrend(STKPTR, PackedDateTime day, RequestId) override {
    days.push_back(day);
    return true;
  }

  std::vector<BarsWanted> bars;
  std::vector<PackedDateTime> days;
  int ticks = 0;
  int trends = 0;
};

// The figures of a bar that a chart draws, in a form that compares and prints.
struct ShownBar {
  bool operator==(const ShownBar&) const = default;

  PackedDateTime time;
  int32_t open = 0;
  int32_t high = 0;
  int32_t low = 0;
  int32_t close = 0;
  double volume = 0;
  uint32_t open_interest = 0;
};
void PrintTo(const ShownBar& bar, std::ostream* out);
std::vector<ShownBar> Shown(std::span<const KLineBar> bars);

// Running, with night hours counted on from 24.
void SetMarketClock(STKPTR stock, const DateTimeFields& clock);

RecordFile FileOf(STKPTR stock, HistoryFileKind kind);
RecordFile FileOf(STKPTR stock, KLineFileType type);
// Each as if written at the market's present time.
void WriteBars(STKPTR stock, KLineFileType type, const std::vector<ShownBar>& bars);
void WriteTicks(STKPTR stock, HistoryFileKind kind, const std::vector<TickRecord>& ticks);
void WriteTrend(STKPTR stock, const std::vector<TrendRecord>& minutes, uint32_t trade_count = 0);

}  // namespace vexa
