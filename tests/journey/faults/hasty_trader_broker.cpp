// How he presses on while the broker takes his time, or cannot be reached.
#include <thread>

#include <QTest>

#include "journey/faults/hasty_trader.h"
#include "sim/broker/broker.h"
#include "support/platform/waiting.h"
#include "support/shell/trader.h"
#include "support/tradesession/trade_rig.h"

namespace vexa {
namespace {

constexpr std::chrono::milliseconds kSlowAnswer{5000};

}  // namespace

// The screen stands still until the answer comes, and he goes on with what it shows.
void HastyTrader::PlanSlowAnswer() {
  story_.append("the broker takes his time");
  broker_is_slow_ = true;
  PlanOrderKeys();
  dice_.OneIn(2) ? PlanClicks() : PlanQuickClicks();
}

// At once, or with the next order, which may have reached the broker all the same.
void HastyTrader::PlanBrokenLink() {
  constexpr std::optional<BrokerMishap> kBreaks[] = {std::nullopt, BrokerMishap::kDropBefore,
                                                     BrokerMishap::kDropAfter};
  Plan("the link breaks", [this, mishap = dice_.Pick(kBreaks)] {
    terminal_.simulator().WithBroker([&](SimBroker& broker) {
      broker.links().SetStalled(true);  // No new link comes up either.
      mishap ? broker.faults().Add<gateway::InsertOrder>({.mishap = *mishap})
             : broker.links().Drop();
    });
    EXPECT_TRUE(mishap || WaitUntil([this] { return !SessionOf(terminal_).link_up(); }));
  });
  PlanOrderKeys();
  Plan("the link is back", [this] {
    terminal_.simulator().WithBroker([](SimBroker& broker) {
      broker.faults().Clear();
      broker.links().Mend();
    });
    EXPECT_TRUE(WaitUntil([this] { return SessionOf(terminal_).link_up(); }));
  });
}

// Of a close, the lots are free again.
void HastyTrader::PlanLateRefusal() {
  Plan("the exchange refuses the next order", [this] {
    terminal_.simulator().WithBroker([](SimBroker& broker) {
      broker.faults().Add<gateway::InsertOrder>({.mishap = BrokerMishap::kRefuseAfterNumber});
    });
  });
  dice_.OneIn(2) ? PlanClicks() : PlanQuickClicks();
  Plan("it takes orders", [this] {
    terminal_.simulator().WithBroker([](SimBroker& broker) { broker.faults().Clear(); });
  });
}

void HastyTrader::CloseAllButOneBefore(ShownOrder& order) {
  bool has_his = false;
  terminal_.simulator().WithBroker([&](SimBroker& broker) {
    BrokerAccount& account = broker.Account(kTraderAccount);
    bool keeps_one = false;
    for (const PostedPositionRecord& held : account.Positions()) {
      const TradeDirection closing = ClosingDirection(held.direction);
      const bool is_his = held.instrument_id.ToQString() == order.contract &&
                          closing == order.side.value_or(closing);
      if (!is_his && !std::exchange(keeps_one, true)) continue;
      const BrokerContract& contract = broker.Contract(held.instrument_id.view());
      const int32_t lots = account.ClosableLots({&contract, held.direction, held.hedge});
      if (lots == 0) continue;
      const auto* known = AccountOf(terminal_).book().FindPosition(
          {held.instrument_id, held.direction, held.hedge});
      has_his |= is_his && known && known->ClosableVolume() > 0;
      broker.desk().Place(account, {.exchange_id = contract.terms.exchange_id,
                                    .instrument_id = held.instrument_id,
                                    .direction = closing,
                                    .offset = OffsetFlag::kClose,
                                    .hedge = held.hedge,
                                    .price_type = OrderPriceType::kAnyPrice,
                                    .volume = lots});
    }
  });
  order.may_end_early |= has_his;
  order.must_act &= !has_his;
  // 平仓 is off once there is nothing to close.
  if (has_his && order.goes_by_lots && first_of_series_) first_of_series_->must_act = false;
  Settle();
  CountLotsOf(order);
}

void HastyTrader::FillPieceOf(const ShownOrder& order) {
  terminal_.simulator().WithBroker([&](SimBroker& broker) {
    const BrokerContract* contract = broker.contracts().Find(Gbk(order.contract));
    if (!contract || broker.links().stalled()) return;
    const PlacedOrder buying = broker.desk().Place(broker.Account(kTraderAccount),
                                                   {.exchange_id = contract->terms.exchange_id,
                                                    .instrument_id = contract->terms.instrument_id,
                                                    .direction = TradeDirection::kBuy,
                                                    .offset = OffsetFlag::kOpen,
                                                    .price_type = OrderPriceType::kAnyPrice,
                                                    .volume = 1});
    broker.desk().Fill(buying.number);
  });
  Settle();
}

// As the terminal knows them, which may be out of touch.
void HastyTrader::CountLotsOf(ShownOrder& order) {
  order.held = order.closable = 0;
  for (const TradeDirection closing : {TradeDirection::kBuy, TradeDirection::kSell}) {
    if (closing != order.side.value_or(closing)) continue;
    const PositionKey position{Gbk(order.contract).view(), SideClosedBy(closing)};
    const auto* held = AccountOf(terminal_).book().FindPosition(position);
    if (!held) continue;
    order.held += held->volume;
    order.closable += held->ClosableVolume();
  }
}

std::optional<TradeDirection> HastyTrader::OnlySideToClose(const QString& contract) {
  std::optional<TradeDirection> only;
  for (const TradeDirection closing : {TradeDirection::kBuy, TradeDirection::kSell}) {
    ShownOrder order{.contract = contract, .side = closing};
    CountLotsOf(order);
    if (order.closable == 0) continue;
    if (only) return std::nullopt;
    only = closing;
  }
  return only;
}

void HastyTrader::LimitToStillScreen(ShownOrder& order) {
  if (still_screen_.empty()) return;
  ShownOrder seen = order;
  seen.held = seen.closable = 0;
  for (const InvestorPosition_Lite& held : still_positions_) {
    if (held.key() != PositionKey{Gbk(order.contract).view(), SideClosedBy(*order.side)}) continue;
    seen.held = held.volume;
    seen.closable = held.ClosableVolume();
  }
  order.may_open = seen.LotsOpened();
}

// While the broker is slow, what the screen shows now is all that he sees until the burst is over.
void HastyTrader::Press(const std::function<void()>& input) {
  if (!broker_is_slow_ || !still_screen_.empty()) return input();
  std::map<const QAbstractButton*, ShownOrder> screen;
  for (const QAbstractButton* button : OrderButtons()) {
    screen[button] = ReadShownOrder(*button);
    CountLotsOf(screen[button]);
    screen[button].price.reset();
  }
  const auto& positions = AccountOf(terminal_).book().positions();
  still_positions_.assign(positions.begin(), positions.end());
  terminal_.simulator().WithBroker([](SimBroker& broker) {
    broker.faults().Add<gateway::InsertOrder>({.mishap = BrokerMishap::kAnswerLate});
  });
  const size_t orders = InsertsAtBroker(terminal_).size();
  bool answered = false;
  std::jthread answer([&](const std::stop_token& stop) {
    while (!stop.stop_requested()) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      terminal_.simulator().WithBroker([&](SimBroker& broker) {
        if (InsertsAt(broker).size() == orders) return;
        if (!std::exchange(answered, true)) clock_->Advance(kSlowAnswer);
        broker.links().ReleaseAnswers();
      });
    }
  });
  input();
  answer.request_stop();
  answer.join();
  terminal_.simulator().WithBroker([](SimBroker& broker) { broker.faults().Clear(); });
  if (answered) still_screen_ = screen;
}

void HastyTrader::EndWait() {
  if (!std::exchange(broker_is_slow_, false)) return;
  still_screen_.clear();
  QTest::lastMouseTimestamp += kSlowAnswer.count();
}

}  // namespace vexa
