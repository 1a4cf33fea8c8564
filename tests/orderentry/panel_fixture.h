// A logged-in account, with 螺纹 bid at 3200 and asked at 3201.
#pragma once

#include <QTest>

#include "support/orderentry/panel_rig.h"
#include "support/platform/waiting.h"
#include "support/ui/controls.h"
#include "support/ui/user.h"
#include "ui/window/tool_tip.h"

namespace vexa {

inline constexpr char kRebar[] = "rb2605";
inline constexpr char kMeal[] = "m2605";
inline constexpr char kMealCall[] = "m2605-C-3000";

inline constexpr TradeDirection kBuy = TradeDirection::kBuy;
inline constexpr TradeDirection kSell = TradeDirection::kSell;

inline QString NoteIn(const QWidget& window) {
  const auto* note = window.findChild<EToolTip*>("PressNote");
  return note ? note->lines().join(" ") : QString();
}

class PanelFixture : public testing::Test, protected PanelRig {
 protected:
  using PanelRig::PanelRig;

  void SetUp() override {
    ASSERT_TRUE(LogIn());
    Market(kRebar, 3200);
  }

  // Of 螺纹, and not among the orders that the test takes.
  void Open(TradeDirection direction, int volume) {
    ASSERT_NE(Order(kRebar, direction, OffsetFlag::kOpen, volume), 0);
    TakeOrders();
  }
  int Rest(TradeDirection direction, int volume, double price,
           OffsetFlag offset = OffsetFlag::kOpen) {
    const int number = Order(kRebar, direction, offset, volume, price);
    TakeOrders();
    return number;
  }
  // As a double click on that long position of 螺纹 does.
  void PrepareClose(int lots, HedgeFlag hedge = HedgeFlag::kSpeculation) {
    manager().QuickOrder({GbkView(kRebar), OffsetFlag::kClose, kSell, hedge, 0, 0, lots});
  }
  // On both clocks.
  void Wait(std::chrono::milliseconds time) {
    clock().Advance(time);
    QTest::lastMouseTimestamp += time.count();
  }
  // What was done before is long ago for the next press.
  void EndSeries() { Wait(std::chrono::seconds(10)); }
  bool HasNote() { return frame().findChild<QWidget*>("PressNote") != nullptr; }
  // As another terminal does.
  void CloseElsewhere(int lots, HedgeFlag hedge = HedgeFlag::kSpeculation) {
    const BrokerContract& contract = broker().Contract(kRebar);
    broker().desk().Place(broker().Account(kTraderAccount),
                          {.exchange_id = contract.terms.exchange_id,
                           .instrument_id = contract.terms.instrument_id,
                           .direction = kSell,
                           .offset = OffsetFlag::kClose,
                           .hedge = hedge,
                           .price_type = OrderPriceType::kAnyPrice,
                           .volume = lots});
    TakeOrders();
  }
  // Once, under the next box.
  void UnderNextBox(std::function<void()> event) {
    OnBox([event = std::move(event)](const Prompt& prompt) mutable {
      if (event) std::exchange(event, nullptr)();
      return AgreeTo(prompt);
    });
  }
};

}  // namespace vexa
