/*
 * Shares loaded market data among windows through a table of agents, each holding one series of
 * one instrument. Acquire finds or starts an agent and Release gives it up. An agent of bars
 * depends on a trend agent, its source, from which it builds today's bars. Quotes and history
 * replies enter through the static methods, change the matching agents' data and travel from
 * source to dependants, and each agent posts the change to its own windows. An agent stays while
 * it has a window or dependant, and its id is its place in the table.
 */
#include "marketdata/history/data_agent.h"

#include <algorithm>
#include <deque>

#include "marketdata/market/trading_day.h"

namespace vexa {
namespace {

using enum AgentKind;

// It never shrinks, and an agent stays where it is while the table grows.
std::deque<CDataAgent>& Agents() {
  static std::deque<CDataAgent> agents;
  return agents;
}

RequestId NextRequestId() {
  static uint64_t last = 0;
  return RequestId{++last};
}

template <typename T>
void EraseFirst(std::vector<T>& list, T value) {
  if (const auto found = std::ranges::find(list, value); found != list.end()) list.erase(found);
}

// The day's last trades are stamped with the close itself.
bool InClosingMinute(const TMarketData& market) {
  if (market.clock_minute() != market.info().close) return false;
  // The minute before still belongs to the session, even where the close is midnight and the clock
  // shows the next date.
  DateTimeFields last_minute = market.clock();
  last_minute.PrevMinute();
  return market.IsTradingDay(market.ToTradingDate(last_minute));
}

// Gives an empty span when the agent holds another kind of series, so GetBuffer may be asked for
// any type.
template <typename Series, typename Data>
auto RecordsOf(const Data& data) -> decltype(std::declval<Series>().records()) {
  if (const auto* series = std::get_if<Series>(&data)) return series->records();
  return {};
}

}  // namespace

// A window that acquires the same agent twice is listed twice and must release it twice, since
// Release removes one entry.
AgentId CDataAgent::Acquire(STKPTR stock, AgentPeriod series, Handle window) {
  const AgentId id = FindOrCreate(stock, series, false);
  Agents()[static_cast<size_t>(id)].subscribers_.push_back(window);
  return id;
}

AgentId CDataAgent::FindOrCreate(STKPTR stock, AgentPeriod series, bool for_dependant) {
  std::deque<CDataAgent>& agents = Agents();
  for (const CDataAgent& agent : agents) {
    // Windows and dependants have separate limits. When the list in question is full, a further
    // agent is started for the same series.
    const bool has_room = for_dependant ? agent.dependants_.size() < kMaxDependants
                                        : agent.subscribers_.size() < kMaxSubscribers;
    if (agent.InUse() && agent.stock_.SameInstrument(stock) && agent.series() == series &&
        has_room) {
      return agent.id_;
    }
  }
  // A place is taken once it has an id, which is before its agent has a user.
  const size_t place = std::ranges::find(agents, AgentId::kNone, &CDataAgent::id_) - agents.begin();
  if (place == agents.size()) agents.emplace_back();
  agents[place].Start(static_cast<AgentId>(place), stock, series);
  return static_cast<AgentId>(place);
}

void CDataAgent::Start(AgentId id, STKPTR stock, AgentPeriod series) {
  // Set before the source is sought below, because that search looks for a free place in the same
  // table and would otherwise take this one.
  id_ = id;
  stock_ = stock;
  series_ = series;
  request_id_ = NextRequestId();
  const AgentKind kind = series.kind;
  if (kind == kTicks) data_.emplace<TickSeries>(TickSeries::Reach::kWholeDay);
  if (kind == kRecentTicks) data_.emplace<TickSeries>(TickSeries::Reach::kRecent);
  if (kind == kTrend) data_.emplace<TrendSeries>();
  // The two bounds themselves get no bars of their own, but the next condition includes them, so
  // they too follow a trend source.
  if (kind > kFirstBars && kind < kLastBars) data_.emplace<KLineSeries>(CycleOf(series));
  if (kind >= kFirstBars && kind <= kLastBars) {
    source_ = FindOrCreate(stock, {kTrend}, true);
    // Being listed as a dependant is what keeps the source in use, as it may have no window at
    // all.
    At(source_).dependants_.push_back(id);
  }
  // Comes last, since loading bars ends in BuildKLines, which needs the source.
  Load(request_id_);
}

void CDataAgent::Release(AgentId id, Handle window) {
  CDataAgent& agent = At(id);
  EraseFirst(agent.subscribers_, window);
  agent.FreeIfUnused();
}

void CDataAgent::FreeIfUnused() {
  if (InUse()) return;
  // The source is let go while source_ and id_ still hold; the reset below clears both and makes
  // the place free for FindOrCreate. A source that loses its last user here is freed as well.
  if (source_ != AgentId::kNone) {
    EraseFirst(At(source_).dependants_, id_);
    At(source_).FreeIfUnused();
  }
  *this = {};
}

CDataAgent& CDataAgent::At(AgentId id) {
  // An id outside the table, such as that of a missing source, leads to this idle agent, on which
  // Reload and Release have no effect.
  static CDataAgent none;
  const auto place = static_cast<size_t>(id);
  return place < Agents().size() ? Agents()[place] : none;
}

void CDataAgent::ApplyQuoteUpdate(STKPTR stock, QuoteChanges changes) {
  for (CDataAgent& agent : Agents()) {
    if (agent.stock_.SameInstrument(stock)) agent.NotifyLiveUpdate(changes);
  }
}

void CDataAgent::EndBatchAll() {
  for (const CDataAgent& agent : Agents()) {
    agent.EndBatch();
    for (const AgentId dependant : agent.dependants_) At(dependant).EndBatch();
  }
}

void CDataAgent::OnHistoryArrived(const HistoryArrived& arrived) {
  for (CDataAgent& agent : Agents()) {
    if (agent.stock_.SameInstrument(arrived.stock) && agent.IsServedBy(arrived.series)) {
      agent.OnHistoryReply(arrived);
    }
  }
}

void CDataAgent::ReloadMarket(uint8_t market_index, uint8_t stock_type) {
  for (CDataAgent& agent : Agents()) {
    // kNoMarket and kNoStockType each lift their condition, so both together reload every agent in
    // use.
    if ((market_index == kNoMarket || agent.stock_.market == market_index) &&
        (stock_type == kNoStockType || agent.stock_.type == stock_type)) {
      agent.Reload();
    }
  }
}

void CDataAgent::ReloadInstrument(STKPTR stock) {
  for (CDataAgent& agent : Agents()) {
    if (agent.stock_.SameInstrument(stock)) agent.Reload();
  }
}

// Has one entry for each agent in use, so an instrument with several series appears several times.
std::vector<STKPTR> CDataAgent::InstrumentsInUse() {
  std::vector<STKPTR> stocks;
  for (const CDataAgent& agent : Agents()) {
    if (agent.InUse()) stocks.push_back(agent.stock_);
  }
  return stocks;
}

AgentPeriod CDataAgent::series() const {
  const auto* ticks = std::get_if<TickSeries>(&data_);
  // For ticks the live count of the series takes the place of the number asked for, and
  // FindOrCreate compares with this value.
  return ticks ? AgentPeriod{series_.kind, ticks->live_count()} : series_;
}

template <>
std::span<const TickRecord> CDataAgent::GetBuffer() const {
  return RecordsOf<TickSeries>(data_);
}

template <>
std::span<const TrendRecord> CDataAgent::GetBuffer() const {
  return RecordsOf<TrendSeries>(data_);
}

template <>
std::span<const KLineBar> CDataAgent::GetBuffer() const {
  return RecordsOf<KLineSeries>(data_);
}

std::span<const TrendRecord> CDataAgent::KnownMinutes() const {
  const auto* minutes = std::get_if<TrendSeries>(&data_);
  return minutes ? minutes->known_records() : std::span<const TrendRecord>();
}

SettledBars CDataAgent::settled_bars() const {
  const auto* bars = std::get_if<KLineSeries>(&data_);
  return bars ? bars->settled() : SettledBars();
}

double CDataAgent::GetAveragePrice(double scale) const {
  const auto stock = LoadedStock::Of(stock_);
  RunningAverage sums;
  if (const auto* ticks = std::get_if<TickSeries>(&data_)) sums = ticks->sums();
  if (const auto* trend = std::get_if<TrendSeries>(&data_)) sums = trend->sums();
  // An agent of bars has no sums of its own and gives the price of an empty average. A scale of
  // zero gives 0 instead of a division by it.
  return stock && scale != 0 ? sums.Price(stock->name) / scale : 0;
}

void CDataAgent::Reload() {
  if (!InUse()) return;
  // The source goes first, so that today's bars are built from its fresh minutes. Its own notice
  // already rebuilds them once; Load does so again on top of the reloaded history.
  At(source_).Reload();
  Load(request_id_);
  TellAll({.code = history_code::kReloaded});
}

void CDataAgent::RequestHistory() const {
  const auto* bars = std::get_if<KLineSeries>(&data_);
  const auto stock = LoadedStock::Of(stock_);
  HistoryRequester* server = RequesterFor(request_id_);
  // Only bars can be extended backwards, and only while the series has room; otherwise the call
  // does nothing.
  if (bars && stock && server && bars->HasRoomForOlder(stock->market)) {
    server->RequestKLineHistory(stock_, bars->cycle(), BarsWanted::kOlder, request_id_);
  }
}

// An instrument that a new name table has taken away keeps what it had.
void CDataAgent::Load(RequestId asker, BarsWanted wanted) {
  const auto stock = LoadedStock::Of(stock_);
  if (!stock) return;
  if (auto* ticks = std::get_if<TickSeries>(&data_)) ticks->ReloadTicks(*stock, asker);
  if (auto* trend = std::get_if<TrendSeries>(&data_)) {
    // Only a reply is read without asking anew.
    asker == RequestId::kNone ? trend->TakeReply(*stock) : trend->ReloadTrend(*stock, asker);
  }
  if (auto* bars = std::get_if<KLineSeries>(&data_)) bars->LoadKLineHistory(*stock, wanted, asker);
  // Follows the history, because today's bars are added to what was loaded. For ticks and trends
  // it does nothing.
  BuildKLines();
}

void CDataAgent::BuildKLines() {
  const auto stock = LoadedStock::Of(stock_);
  auto* bars = std::get_if<KLineSeries>(&data_);
  // The source is dereferenced without a test: Start gives every agent that holds bars a trend
  // agent as its source.
  if (stock && bars) bars->BuildToday(*stock, *At(source_).trend());
}

bool CDataAgent::IsServedBy(AgentPeriod file) const {
  // One file of days serves all kinds from kDays upwards, which are made from it. A file of
  // minutes serves each cycle that is kept in the same type of file.
  if (file.kind == kDays) return series_.kind >= kDays;
  if (file.kind != series_.kind) return false;
  return file.kind != kMinutes || FileTypeOf(CycleOf(file)) == FileTypeOf(CycleOf(series_));
}

void CDataAgent::OnHistoryReply(const HistoryArrived& arrived) {
  if (arrived.code == history_code::kMoreBarsWaiting) {
    // Passes the agent's own request id, unlike the reload below, so that loading can ask for the
    // bars still to come. The early return leaves the file not yet marked complete.
    Load(request_id_, BarsWanted::kNewer);
    return TellAll({.code = history_code::kNewData});
  }
  auto* bars = std::get_if<KLineSeries>(&data_);
  if (bars && arrived.complete) bars->SetFileComplete();
  // Asking again would only bring the same answer, for ever if that was empty.
  if (arrived.code == history_code::kReloaded) Load(RequestId::kNone);
  // Windows and dependants hear of every code, including those that changed no data here.
  TellAll({.code = arrived.code});
}

// Agents of bars follow their source instead.
void CDataAgent::NotifyLiveUpdate(QuoteChanges changes) {
  auto* ticks = std::get_if<TickSeries>(&data_);
  auto* trend = std::get_if<TrendSeries>(&data_);
  const auto stock = LoadedStock::Of(stock_);
  if (!stock || (!ticks && !trend)) return;
  HistoryChanged change{.live = true, .price_changed = changes.testFlag(QuoteChange::kLast)};
  // Outside trading hours a quote adds neither tick nor minute. Dependants then get it by
  // TakeClosingQuote and not by TellAll, so they notify their windows only if a bar has changed.
  if (!stock->market.IsOpenNow() && !InClosingMinute(stock->market)) {
    // A chart still has its quote to repaint.
    if (trend) TellSubscribers(change);
    for (const AgentId dependant : dependants_) At(dependant).TakeClosingQuote(change);
    return;
  }
  if (ticks) ticks->AppendLiveTick(*stock, changes, request_id_);
  // A true result raises the notice to kReloaded, at which dependants rebuild their bars.
  if (trend && trend->UpdateLiveTrend(*stock, changes, request_id_)) {
    change.code = history_code::kReloaded;
  }
  TellAll(change);
}

// After the close, the quote that the day's bar is made of may arrive later than the history.
void CDataAgent::TakeClosingQuote(const HistoryChanged& change) {
  if (series_.kind < kDays) return;
  const auto last_bar = [this] {
    return GetBuffer<KLineBar>().empty() ? KLineBar() : GetBuffer<KLineBar>().back();
  };
  // A copy, because BuildKLines changes the series. An empty series counts as a default bar, so a
  // first bar is noticed too.
  const KLineBar before = last_bar();
  BuildKLines();
  if (!std::ranges::equal(ByteView::Of(before), ByteView::Of(last_bar()))) TellSubscribers(change);
}

void CDataAgent::OnSourceChanged(const HistoryChanged& change) {
  // The bars are rebuilt before the windows are told, so that these read the new ones. Other codes
  // are passed on without a rebuild.
  if (change.code == history_code::kNewData || change.code == history_code::kReloaded)
    BuildKLines();
  TellSubscribers(change);
}

void CDataAgent::TellSubscribers(HistoryChanged change) const {
  // A dependant passes on its source's change under its own id, which is the one its windows got
  // from Acquire.
  change.agent = id_;
  for (const Handle window : subscribers_) Post(window, change);
}

void CDataAgent::TellAll(const HistoryChanged& change) {
  TellSubscribers(change);
  // Goes to dependants only after the agent's own data is up to date, as they read it while
  // handling the call.
  for (const AgentId dependant : dependants_) At(dependant).OnSourceChanged(change);
}

void CDataAgent::EndBatch() const {
  for (const Handle window : subscribers_) Post(window, Msg::kHistoryBatchEnd);
}

}  // namespace vexa
