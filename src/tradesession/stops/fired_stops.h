// The stops that have fired, until an order has come of them. Where none does, their lots get them
// back and are watched as before, after a pause, and the user is told once why.
#pragma once

#include <set>

#include "tradesession/orders/order_script.h"
#include "tradesession/orders/retry_pause.h"
#include "tradesession/stops/stop_store.h"

namespace vexa {

class FiredStops {
 public:
  FiredStops(const TradeContext& context, const TradeBook& book, StopStore& stops)
      : context_(context), book_(book), stops_(stops) {}

  // These are for the monitor.

  // Allocates nothing.
  void OnQuote(const PositionKey& position);
  bool IsPausing(const PositionKey& position, const StopOrder& entry);
  // Some of its lots are to have an order. True when one has been refused before.
  bool OnFired(const PositionKey& position, const StopOrder& entry);
  // It has not fired, though it is reached.
  void TellOfWaiting(const PositionKey& position, const StopOrder& entry, int lots,
                     const QString& why);
  // Positions with stops that were quoted while they paused. Call it every second.
  std::set<PositionKey> TakeRested();

  // And these for those who see the order of a stop's task through.

  // One has come of it or may have, or the user has given it up.
  void Settle(const OrderScript& task);
  // None has come of the task's lots. Without a reason the user is not told.
  void GiveBack(const OrderScript& task, const QString& why, bool pauses);

 private:
  // An entry is known by its position and its terms.
  struct Entry {
    PositionKey position;
    StopOrder terms;
    RetryPause pause = {};
    // Nobody knows yet whether there is an order.
    bool is_under_way = false;
    bool quoted_since = false;
    std::set<QString> told = {};
  };

  // Null for one that has never fired or been told of.
  Entry* Find(const PositionKey& position, const StopOrder& terms);
  Entry& EntryOf(const PositionKey& position, const StopOrder& terms);
  bool IsListed(const PositionKey& position, const StopOrder& terms) const;
  void Tell(Entry& entry, int lots, const QString& why);

  const TradeContext& context_;
  const TradeBook& book_;
  StopStore& stops_;
  std::vector<Entry> entries_;
  // Stops often fail together, and are then told of together.
  QStringList untold_;
};

}  // namespace vexa
