// One instrument's trading day: its quote, and the trades that move it.
#pragma once

#include <array>
#include <map>
#include <vector>

#include "sim/market/listings/listing.h"
#include "sim/market/price_curve.h"
#include "sim/market/random.h"

namespace vexa {

// Prices are in units of the instrument's divisor.
struct SimQuote {
  static constexpr int kMaxDepth = 10;
  using Book = std::array<RtLevel, kMaxDepth>;

  // What a change is measured against.
  int32_t Reference() const { return prev_settlement != 0 ? prev_settlement : prev_close; }

  int32_t prev_close = 0;
  int32_t prev_settlement = 0;
  uint32_t prev_open_interest = 0;
  int32_t limit_up = 0;
  int32_t limit_down = 0;
  // The volume of a typical day.
  double volume_ratio_base = 0;

  int32_t open = 0;
  int32_t high = 0;
  int32_t low = 0;
  int32_t last = 0;
  int32_t average = 0;
  // Set at the close.
  int32_t settlement = 0;
  double volume = 0;
  double amount = 0;
  double last_volume = 0;
  uint32_t open_interest = 0;
  Book bids;
  Book asks;
};

struct SimTrade {
  SimTime time;
  double volume = 0;
  int32_t price = 0;
  // After the trade.
  uint32_t open_interest = 0;
  // A buyer took the ask; otherwise a seller hit the bid.
  bool bought = false;
};

struct SimPlayedDay {
  // As the day left it.
  SimQuote quote;
  std::vector<SimTrade> trades;
};

class SimInstrument {
 public:
  SimInstrument(SimListing listing, const SimExchange& exchange, uint64_t seed);

  const SimListing& listing() const { return listing_; }
  const SimExchange& exchange() const { return exchange_; }
  const SimGroup& group() const { return exchange_.groups[group_index_]; }
  uint8_t group_index() const { return group_index_; }
  uint32_t divisor() const { return divisor_; }
  // In units of the divisor, as is the curve.
  int32_t tick() const { return tick_; }
  const PriceCurve& curve() const { return curve_; }
  // As it was before any TradeAt moved it: what the days before the first are made up from.
  const PriceCurve& past_curve() const { return past_curve_; }
  // The nearest price that it can trade at.
  int32_t OnTick(double price) const;
  double AmountOf(double volume, double price) const {
    return volume * listing_.trade_unit * price / divisor_;
  }
  // Whether a day ends with a settlement price, as a future's does.
  bool Settles() const { return UsesSettlementRef(group().kind); }

  // Empty until its market has woken it.
  const SimQuote& quote() const { return quote_; }
  bool IsAwake() const { return quote_.prev_close != 0; }
  // The price at the end of the minute that lies so many back, up to kMinutesKept.
  int32_t PriceMinutesAgo(int minutes) const { return minute_closes_[minutes - 1]; }
  static constexpr int kMinutesKept = 5;
  // Those of its listing and, for an option, the greeks at its last trade.
  std::map<RtTag, double> TaggedValues() const;

  const std::vector<SimTrade>& trades() const { return trades_; }
  // The days before today through which it has been awake.
  const std::map<SimDate, SimPlayedDay>& played_days() const { return played_days_; }

  void Rename(Gbk name) { listing_.name = std::move(name); }
  void Mirror(Gbk code) { listing_.mirrors = std::move(code); }
  // Carries over the day before; the first time, makes one up that ended at `previous_close`.
  void BeginDay(SimTime previous_close);
  // One trade near the curve, with a new book around it.
  void Trade(SimTime time);
  // The same while nobody is looking, so that no book is needed.
  void TradeUnseen(SimTime time);
  // A trade at exactly this price, from which the later ones go on. 0 lots means any number.
  void TradeAt(SimTime time, int32_t price, uint32_t lots);
  // In place of the book, until the next trade.
  void SetBook(const SimQuote::Book& bids, const SimQuote::Book& asks);
  // What the day would be settled at if it ended now.
  int32_t ClosingPrice() const;
  void Settle();
  // Settles the day, and keeps it.
  void EndDay(SimDate day);

 private:
  int32_t WithinLimits(int32_t price) const;
  uint32_t DrawLots(SimTime time);
  void Record(SimTime time, int32_t price, uint32_t lots, bool bought);
  void MoveOpenInterest(uint32_t lots);
  void FillBook(SimQuote::Book& book, int32_t best, int32_t step);

  SimListing listing_;
  const SimExchange& exchange_;
  uint8_t group_index_;
  uint32_t divisor_;
  int32_t tick_;
  PriceCurve curve_;
  PriceCurve past_curve_ = curve_;
  SimRandom random_;

  SimQuote quote_;
  std::vector<SimTrade> trades_;
  std::map<SimDate, SimPlayedDay> played_days_;
  double lots_per_second_ = 0;
  SimTime last_trade_;
  std::array<int32_t, kMinutesKept> minute_closes_{};
};

}  // namespace vexa
