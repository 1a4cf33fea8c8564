// One series of one instrument in memory, shared by all the windows that show it. UI thread only.
//
//   agent_ = CDataAgent::Acquire(stock, MapCycleToAgentKind(cycle, n), mailbox_.handle());
//   mailbox_.On<HistoryChanged>(...);  // And Msg::kHistoryBatchEnd. The first load sends neither.
//   Draw(CDataAgent::At(agent_).GetBuffer<KLineBar>());
//   CDataAgent::Release(agent_, mailbox_.handle());
#pragma once

#include <span>
#include <variant>
#include <vector>

#include "marketdata/history/history_events.h"
#include "marketdata/history/kline_series.h"
#include "marketdata/history/tick_series.h"
#include "marketdata/history/trend_series.h"
#include "platform/os/messages.h"

namespace vexa {

class CDataAgent {
 public:
  // Further users of the series get a second agent.
  static constexpr size_t kMaxSubscribers = 64;
  static constexpr size_t kMaxDependants = 32;

  // Joins the series' agent, or makes one that loads its file and asks the server for the rest.
  [[nodiscard]] static AgentId Acquire(STKPTR stock, AgentPeriod series, Handle window);
  // Does nothing for kNone, or for a window that is no subscriber.
  static void Release(AgentId id, Handle window);
  // For kNone or a released id, an agent that has no data and does nothing. Keep the id, never the
  // reference.
  static CDataAgent& At(AgentId id);

  // What the main frame passes on.
  static void ApplyQuoteUpdate(STKPTR stock, QuoteChanges changes);
  static void EndBatchAll();
  static void OnHistoryArrived(const HistoryArrived& arrived);
  // kNoMarket and kNoStockType stand for any.
  static void ReloadMarket(uint8_t market_index, uint8_t stock_type = kNoStockType);
  static void ReloadInstrument(STKPTR stock);
  // One entry for each agent; they all need live quotes.
  static std::vector<STKPTR> InstrumentsInUse();

  STKPTR stock() const { return stock_; }
  // A tick agent's period is its count of live ticks: once it has one, newcomers get another agent.
  AgentPeriod series() const;

  // Empty unless the agent holds records of this type: TickRecord, TrendRecord or KLineBar. It
  // lasts until control returns to the event loop, or the agent is reloaded.
  template <Record T>
  std::span<const T> GetBuffer() const;
  template <Record T>
  size_t CopyLastRecords(std::span<T> destination) const {
    const std::span<const T> records = GetBuffer<T>();
    const size_t count = std::min(destination.size(), records.size());
    std::ranges::copy(records.last(count), destination.begin());
    return count;
  }
  // Null for an agent of another kind.
  const TickSeries* ticks() const { return std::get_if<TickSeries>(&data_); }
  const TrendSeries* trend() const { return std::get_if<TrendSeries>(&data_); }
  // GetBuffer<TrendRecord>() for who draws it: without what stands in for missing minutes while
  // they are on their way from the server.
  std::span<const TrendRecord> KnownMinutes() const;
  // Of GetBuffer<KLineBar>().
  SettledBars settled_bars() const;
  // In units of the divisor, divided by `scale`; 0 without trades.
  double GetAveragePrice(double scale = 1) const;

  // Reads the file again, asks the server for the rest, and tells the subscribers.
  void Reload();
  // Asks for bars before the first, unless the server has said that there are none, or only today's
  // are shown.
  void RequestHistory() const;

 private:
  static AgentId FindOrCreate(STKPTR stock, AgentPeriod series, bool for_dependant);
  void Start(AgentId id, STKPTR stock, AgentPeriod series);
  bool InUse() const { return !subscribers_.empty() || !dependants_.empty(); }
  void FreeIfUnused();

  void Load(RequestId asker, BarsWanted wanted = BarsWanted::kMissing);
  void BuildKLines();
  bool IsServedBy(AgentPeriod file) const;
  void OnHistoryReply(const HistoryArrived& arrived);
  void NotifyLiveUpdate(QuoteChanges changes);
  void TakeClosingQuote(const HistoryChanged& change);
  void OnSourceChanged(const HistoryChanged& change);
  void TellSubscribers(HistoryChanged change) const;
  void TellAll(const HistoryChanged& change);
  void EndBatch() const;

  AgentId id_ = AgentId::kNone;
  STKPTR stock_;
  AgentPeriod series_;
  RequestId request_id_ = RequestId::kNone;
  std::variant<std::monostate, TickSeries, TrendSeries, KLineSeries> data_;
  // The trend agent from which an agent of bars takes today's.
  AgentId source_ = AgentId::kNone;
  std::vector<Handle> subscribers_;
  std::vector<AgentId> dependants_;
};

template <>
std::span<const TickRecord> CDataAgent::GetBuffer() const;
template <>
std::span<const TrendRecord> CDataAgent::GetBuffer() const;
template <>
std::span<const KLineBar> CDataAgent::GetBuffer() const;

}  // namespace vexa
