/*
 * Works out what a trade did to open positions from three inputs: the side that initiated it, its
 * size in lots and the change of open interest. InterestChangeAt finds that change, NatureOfTick
 * classifies it and TickNatureName turns the class into the market's wording.
 */
#include "chart/figures/tick_nature.h"

#include <numeric>

namespace vexa {
namespace {

// Both name tables are indexed by the value of TickNature, so their order must follow the
// enumerators.
constexpr QStringView kFuturesNatureNames[kTickNatureCount] = {u"多换", u"空换", u"双开", u"双平",
                                                               u"多开", u"空开", u"空平", u"多平"};
constexpr QStringView kSpotNatureNames[kTickNatureCount] = {u"多换", u"空换", u"双订", u"双转",
                                                            u"多订", u"空订", u"空转", u"多转"};

// For an agent that hides none of its ticks.
bool BeginsWithTheDay(const CDataAgent& agent, const QuoteRecord& quote) {
  const std::span<const TickRecord> ticks = agent.GetBuffer<TickRecord>();
  const size_t from_file = ticks.size() - agent.ticks()->live_count();
  // The server sends fewer recent ticks than were asked for only when there are no more.
  const bool whole_day = agent.series().kind == AgentKind::kTicks;
  if (from_file > 0) return whole_day || from_file < TickSeries::kRecentTickCount;
  const auto add = [](double sum, const TickRecord& tick) { return sum + tick.volume; };
  // With live ticks alone, the day is complete once their volumes add up to the quote's volume.
  return std::accumulate(ticks.begin(), ticks.end(), 0.0, add) >= quote.volume;
}

}  // namespace

// The exact matches must come before the tests of sign. For 10 lots, +10 means both parties
// opened, while +4 from a buyer is kLongOpen and -4 from a buyer is kShortClose. A side other than
// kBuyer is treated as a sale.
TickNature NatureOfTick(TickSide side, double lots, double interest_change) {
  using enum TickNature;
  const bool bought = side == TickSide::kBuyer;
  if (interest_change == 0) return bought ? kLongSwap : kShortSwap;
  if (interest_change == lots) return kBothOpen;
  if (interest_change == -lots) return kBothClose;
  if (interest_change > 0) return bought ? kLongOpen : kShortOpen;
  return bought ? kShortClose : kLongClose;
}

QStringView TickNatureName(TickNature nature, MarketKind market) {
  const auto& names = market == MarketKind::kSpot ? kSpotNatureNames : kFuturesNatureNames;
  return names[static_cast<size_t>(nature)];
}

std::optional<double> InterestChangeAt(const CDataAgent& agent, size_t index,
                                       const QuoteRecord& quote) {
  const std::span<const TickRecord> ticks = agent.GetBuffer<TickRecord>();
  const double interest = ticks[index].open_interest;
  const TickRecord* before = index > 0 ? &ticks[index - 1] : agent.ticks()->TickBeforeRecords();
  if (before) return interest - before->open_interest;
  // The day's first trade has no predecessor, so it is measured against the previous day's open
  // interest.
  if (BeginsWithTheDay(agent, quote)) return interest - quote.prev_open_interest;
  return std::nullopt;
}

}  // namespace vexa
