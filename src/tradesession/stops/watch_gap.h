// Tells when armed stops and conditions are not watched, because the broker has ended the session,
// the link to him or to the quotes is lost, or the machine has slept. It counts only while their
// contracts trade, by the computer's clock. Breaks that follow each other closely are one to the
// user.
#pragma once

#include "platform/os/clock.h"
#include "tradesession/context/trade_observer.h"
#include "tradesession/contracts/traded_time.h"

namespace vexa {

struct WatchedContract {
  Gbk code;
  TradedTimes times;
};

class WatchGap {
 public:
  explicit WatchGap(const TradeEvents& events) : events_(events) {}

  // Call it every second, with what has fired since.
  void Check(std::span<const WatchedContract> wanted, bool is_watched, const QStringList& fired);
  // The user himself has ended the watch.
  void Forget() { gap_.reset(); }

 private:
  struct Gap {
    UtcTime since;
    // The last of its breaks, whose length counts while a contract trades.
    UtcTime last_break;
    std::chrono::milliseconds last_length{0};
    bool is_last_told = false;
    // Nothing while that lasts.
    std::optional<UtcTime> until = {};
    int breaks = 1;
    // By contract, while that traded.
    std::map<Gbk, std::chrono::milliseconds> missed = {};
    // Of which contracts he has been told.
    QStringList told = {};
    // What was reached meanwhile, and has fired only with the first quotes after it.
    QStringList late = {};
  };

  // Whether that is news to the user.
  bool Extend(std::span<const WatchedContract> wanted, UtcTime from, UtcTime now);
  void Tell(std::span<const WatchedContract> wanted);

  const TradeEvents& events_;
  std::optional<UtcTime> last_check_;
  std::optional<Gap> gap_;
};

}  // namespace vexa
