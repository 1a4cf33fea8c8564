// Keeps the terminal right when the ground moves under it: a market starts a new day, its name
// table or a file of the server's is replaced, or the links come back. It also takes the
// information link's replies.
#pragma once

#include <array>
#include <cstdint>

namespace vexa {

struct FrameHooks;
class FramePage;
class Mailbox;
struct ServedTables;
class SubscriptionPlanner;

// An index past the loaded markets does nothing.
class MarketReloader {
 public:
  MarketReloader(FrameHooks& hooks, Mailbox& mailbox, FramePage& page,
                 SubscriptionPlanner& subscriptions);

  void ResetMarket(uint8_t market_index);
  // Has the market adopt them, and everyone find their instruments again. Tables that say nothing
  // new disturb nobody.
  void OnMarketInfoChanged(uint8_t market_index, const ServedTables& tables);
  void ResumeAfterReconnect();

 private:
  void RouteReplies(Mailbox& mailbox);
  void CountDownCodeUpdates();
  void ScheduleCodeUpdates();
  void LoadAfresh();
  void FollowMainContracts();
  void TakeNewCalendars();

  FrameHooks& hooks_;
  FramePage& page_;
  SubscriptionPlanner& subscriptions_;
  // Seconds until a market's names are asked for, by its index; 0 when that is not planned.
  std::array<int, UINT8_MAX + 1> code_update_countdowns_{};
  bool market_list_wanted_ = false;
  // The configuration files, once for all markets that open together.
  bool files_wanted_ = false;
  bool calendars_changed_ = false;
  bool restart_advised_ = false;
};

// So that the server's snapshot fills them again.
void ResetAllQuotes();

}  // namespace vexa
