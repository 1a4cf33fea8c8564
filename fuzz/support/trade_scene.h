// The account that the trading targets start from, and what must hold whatever it is given.
#pragma once

#include <QCoreApplication>

#include "platform/os/files/folder.h"
#include "support/tradesession/hand_session.h"
#include "support/tradesession/trade_rig.h"
#include "tradegw/account_folder.h"

namespace vexa {

// LogIn lists and holds the first two and Quote prices them. The others are for targets to name in
// replies, as codes that the login did not bring.
inline constexpr GbkView kSceneCodes[] = {"rb2605", "m2605-C-3000", "RB2605", "wr2605"};

class TradeScene {
 public:
  // The statics are built once per process, while the folder is emptied for each scene. A target
  // must therefore write its files after this and before LogIn.
  TradeScene() {
    static int argument_count = 0;
    static const QCoreApplication application(argument_count, nullptr);
    static const OptionStore store(TradeMarkets());
    RemoveTree(AccountFolder("8801"));
  }

  // Posted events are delivered first, so that orders which they cause are checked too. An order
  // at any price may carry 0 or less, but not NaN or infinity.
  ~TradeScene() {
    QCoreApplication::sendPostedEvents();
    for (const OrderRequest& order : hand_.inserts) {
      const bool priced = order.price_type == OrderPriceType::kAnyPrice || order.price > 0;
      if (!priced || !std::isfinite(order.price) || order.volume < 1) qFatal("A senseless order.");
    }
  }

  TradeSession& session() { return hand_.session(); }

  void LogIn() {
    std::vector<BrokerInstrument> instruments;
    std::vector<PostedPositionRecord> positions;
    for (const GbkView code : std::span(kSceneCodes).first(2)) {
      instruments.push_back({.instrument_id = code, .volume_multiple = 10, .price_tick = 0.5});
      positions.push_back({.instrument_id = code, .volume = 5, .open_cost = 160'000});
    }
    hand_.LogIn(instruments, positions);
  }

  void Quote(double last) {
    for (const GbkView code : std::span(kSceneCodes).first(2)) {
      StoreQuote(TradeRig::StockOf(code), last, last, last + 1);
      session().MonitorStopsAndConditions(TradeRig::StockOf(code));
    }
  }

  void PassSeconds(int count) {
    clock_.Advance(std::chrono::seconds(count));
    session().RunTradeTimerTasks();
  }

 private:
  // Declared before hand_, so it is built before the session and destroyed after it.
  FakeClock clock_{FromCalendar({2026, 3, 11, 9, 35}, kChinaZone)};
  HandSession hand_;
};

}  // namespace vexa
