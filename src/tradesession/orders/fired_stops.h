// The stops that have fired, until it is known what has become of their orders.
//
// A fill closes their lots. Those for which there is no order get their stop back, and are watched
// as before after a pause. Where an order is over without having closed them, the stop is over too.
// The user is told of both, and only what he has ended himself ends in silence.
#pragma once

#include <set>

#include "tradesession/orders/order_script.h"
#include "tradesession/orders/retry_pause.h"
#include "tradesession/stops/stop_store.h"

namespace vexa {

class FiredStops {
 public:
  FiredStops(const TradeContext& context, TradeBook& book, StopStore& stops);

  // These are for the monitor.

  // Allocates nothing. `traded` is the contract's volume of the day.
  void OnQuote(const PositionKey& position, double traded);
  // Those of that exchange need not pause any longer.
  void OnExchangeOpened(const std::function<bool(const PositionKey&)>& is_there);
  bool IsPausing(const PositionKey& position, const StopOrder& entry) const;
  // Some of its lots are to have an order.
  void OnFired(const PositionKey& position, const StopOrder& entry);
  // Its price is reached, but its lots cannot have an order yet, so it stays in the list.
  void TellOfWaiting(const PositionKey& position, const StopOrder& entry, int lots,
                     const QString& why);
  // Positions with stops that were quoted while they paused. Call it every second.
  std::set<PositionKey> TakeRested();
  // A reached stop lacks lots that orders hold.
  void AwaitLots(const PositionKey& position) { lacking_lots_.insert(position); }
  // Its price is reached, but orders hold so many of its lots, and may be about to close them.
  void NoteHeldLots(const PositionKey& position, const StopOrder& entry, int lots);
  // The positions of those, once an order has let go of some. Call it every second.
  std::set<PositionKey> TakeFreed();

  // And these for those who see the order of a stop's task through.

  // Whether the last order of that stop was refused. The user knows, and one more try is no news.
  bool IsTriedAgain(const OrderScript& task) const;
  // The exchange has taken its order, or the user has given it up.
  void Settle(const OrderScript& task);
  // There is no order for so many of its lots. Without a reason the user is not told. False if they
  // do not get their stop back: they are closed, have another one, or the user has removed it.
  bool GiveBack(const OrderScript& task, int lots, const QString& why, bool pauses);
  // Its order has not closed so many lots, and is over or cannot be followed any more.
  void TellOfEnd(const OrderScript& task, int lots, const QString& why);
  // The user has cancelled its order along with others, so that these lots have no stop any more.
  void OnSweptAway(const OrderScript& task, int lots);
  // The user is told after a moment of what orders still hold, and of swept lots that he has not
  // closed himself. Call it every second.
  void TellWhatLasts(bool at_once = false);
  // At the end of the session, as what it posts is then lost.
  void TellNow();
  // If the program should die.
  void KeepForNextLogin(const UnfinishedWork& work) { stops_.KeepState(work); }

 private:
  struct Entry {
    // As it fired last, or as the user has set it since.
    StopOrder terms;
    RetryPause pause = {};
    // By the user. Its lots are to have it no more.
    bool is_removed = false;
    bool quoted_since = false;
    // By orders, since then, of which the user is yet to be told.
    int lots_held = 0;
    uint32_t held_at = 0;
    std::set<QString> told = {};
  };

  // By the stop's number.
  using Entries = std::map<uint32_t, Entry>;

  void OnStopsChanged(const InvestorPosition_Lite& position, const StopOrderPointer& changed,
                      bool removes_all);
  const Entry* Find(const PositionKey& position, const StopOrder& terms) const;
  Entry& EntryOf(const PositionKey& position, const StopOrder& terms);
  Entry& EntryOf(const OrderScript& task);
  void TellOnce(const PositionKey& position, Entry& entry, int lots, const QString& why);
  void TellOfSwept();
  void Tell(const char* outcome, const PositionKey& position, const char* event, int lots,
            const QString& fate);

  const TradeContext& context_;
  TradeBook& book_;
  StopStore& stops_;
  // Apart for each position, as every quote goes through those of its own.
  std::map<PositionKey, Entries> entries_;
  LotCounts swept_;
  uint32_t swept_at_ = 0;
  std::set<PositionKey> lacking_lots_;
  // By what has come of them, the lots of each event and its fate. Stops often fail together, and
  // are then told of together.
  std::map<QString, std::map<std::pair<QString, QString>, int>> untold_;
};

}  // namespace vexa
