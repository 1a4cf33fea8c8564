// Takes what the real-time link reports, and fans it out to the views and the frame's listeners.
// They hear of every quote at once. The anti-blocking switch makes repaints wait for one another.
#pragma once

#include <QTimer>

namespace vexa {

struct FrameHooks;
class FramePage;
class Mailbox;
class MarketReloader;
struct MarketStatusChanged;
struct QuoteNotice;
class SubscriptionPlanner;

class QuoteDispatcher {
 public:
  QuoteDispatcher(FrameHooks& hooks, Mailbox& mailbox, FramePage& page,
                  SubscriptionPlanner& subscriptions, MarketReloader& reloader);

 private:
  void HandleQuoteUpdate(const QuoteNotice& notice, bool static_record);
  void OnBatchEnd();
  void ShowChanges();
  void OnMarketClock();
  void OnMarketStatus(const MarketStatusChanged& change);

  FrameHooks& hooks_;
  FramePage& page_;
  SubscriptionPlanner& subscriptions_;
  MarketReloader& reloader_;
  // In Beijing when a market's time last moved, as yyyymmdd; 0 before the first.
  uint32_t beijing_date_ = 0;
  // After a repaint, until the next may come.
  QTimer pause_;
  bool changes_wait_ = false;
};

}  // namespace vexa
