// Takes what the real-time link reports, and fans it out to the views and the frame's listeners.
#pragma once

namespace vexa {

struct MarketStatusChanged;
struct QuoteNotice;
class TMFrame;

class QuoteDispatcher {
 public:
  explicit QuoteDispatcher(TMFrame& frame);

 private:
  void HandleQuoteUpdate(const QuoteNotice& notice, bool static_record);
  void OnPacketEnd();
  void OnMarketClock(int utc_minute_of_day);
  void OnMarketStatus(const MarketStatusChanged& change);
  void OnRestartDemanded();

  TMFrame& frame_;
  int last_market_clock_ = 0;
  bool restarting_ = false;
};

}  // namespace vexa
