// One market as it runs: its clock, its name table and the day's trading.
#pragma once

#include <deque>
#include <unordered_map>

#include "marketdata/market/market_data.h"
#include "sim/market/instrument.h"

namespace vexa {

class SimMarket;

// What happens to them while time passes.
enum class Prices { kStandStill, kMove };

// When a server begins a trading day: with its first session, or at 20:30 or 8:30 before that.
// Until then, one that announces its days has no bars of the last.
enum class NewDays { kAtTheOpen, kAnnounced };

// Hears what a server has to pass on.
class SimMarketListener {
 public:
  enum class Change { kQuote, kQuoteAndStatics };

  virtual ~SimMarketListener() = default;
  virtual void OnQuote(const SimMarket& market, SimInstrument& instrument, Change change) = 0;
  // The clock has moved, before any trade at the new time.
  virtual void OnClock(const SimMarket& market, bool status_changed) = 0;
};

// When an instrument trades next, whoever watches: several times in each minute of its sessions,
// which gives the minute's bar a shape.
SimTime NextTradeAfter(SimTime time);

// An instrument sleeps, and costs nothing, until somebody looks at it. It then makes up for the
// day so far, and goes on from there.
class SimMarket {
 public:
  SimMarket(const SimExchange& exchange, uint64_t seed, SimTime now, NewDays new_days);

  void AddListener(SimMarketListener& listener) { listeners_.push_back(&listener); }

  const SimExchange& exchange() const { return exchange_; }
  const SimCalendar& calendar() const { return calendar_; }
  SimClock clock() const { return clock_; }
  // The trading day that the quotes belong to.
  SimDate day() const { return day_; }
  // The last with bars. The running day has them as far as it has come, unless days are announced.
  SimDate LastDayWithBars() const;
  // The last whose minutes are served as a past day's.
  SimDate LastPastDay() const;
  bool IsRunning() const { return running_; }
  // As the servers tell it.
  MarketStatus Status() const;
  bool IsTrading(const SimGroup& group) const;
  // Whether any instrument that is awake does.
  bool IsAnyTrading() const;
  // To the first session of the trading day that is on, or whose auction is; negative once past.
  std::chrono::seconds UntilOpening(const SimGroup& group) const;

  // The name table, in its order.
  const std::vector<SimInstrument*>& instruments() const { return instruments_; }
  // Differs whenever the name table does.
  uint64_t NameTableStamp() const;
  SimInstrument* Find(GbkView code) const;
  // Appends unless a position is given.
  void Add(SimListing listing, size_t position = SIZE_MAX);
  void Remove(GbkView code);

  // The instrument that holds this one's quote, awake: itself, unless it is a virtual contract.
  SimInstrument& Live(SimInstrument& instrument);
  // Trades now, if it is in session.
  void Trade(SimInstrument& instrument);
  void TradeAt(SimInstrument& instrument, int32_t price, uint32_t lots);
  void SetBook(SimInstrument& instrument, const SimQuote::Book& bids, const SimQuote::Book& asks);

  void MoveTo(SimTime now, Prices prices);

 private:
  void BeginDay(SimInstrument& instrument);
  // Those of the day that fall into (after, until].
  std::vector<SimTime> TradesBetween(const SimGroup& group, std::chrono::seconds after,
                                     std::chrono::seconds until) const;
  void MakeUpDaySoFar(SimInstrument& instrument) const;
  void Play(SimInstrument& instrument, SimDate old_day, std::chrono::seconds old_time,
            Prices prices);
  void ReadClock(SimTime now);
  // How far the trading day has come.
  std::chrono::seconds TimeOfDay() const;
  void Announce(SimInstrument& instrument, bool statics_changed);

  const SimExchange& exchange_;
  SimCalendar calendar_;
  uint64_t seed_;
  NewDays new_days_;
  std::vector<SimMarketListener*> listeners_;

  SimTime started_;
  SimTime now_;
  SimClock clock_;
  SimDate day_;
  bool awaits_opening_ = false;
  bool running_ = false;

  // A removed instrument lives on, as links may still point to it.
  std::deque<SimInstrument> ever_listed_;
  std::vector<SimInstrument*> instruments_;
  std::unordered_map<std::string_view, SimInstrument*> by_code_;
  std::vector<SimInstrument*> awake_;
};

}  // namespace vexa
