// How he presses on while the broker takes his time, or cannot be reached.
#include <QScopedValueRollback>
#include <QTest>

#include "journey/faults/hasty_trader.h"
#include "sim/broker/broker.h"
#include "support/platform/waiting.h"
#include "support/shell/trader.h"
#include "support/tradesession/trade_rig.h"

namespace vexa {
namespace {

constexpr int kLongestWaitMs = 12'000;
// The terminal pauses before it tries again after a link that has not lasted.
constexpr int kUntilNextTryMs = 1000;

}  // namespace

// He goes on with what the screen shows.
void HastyTrader::PlanSlowAnswer() {
  const bool answers = !dice_.OneIn(3);
  broker_is_slow_ = true;
  Plan("the broker takes his time", [=, this] {
    terminal_.simulator().WithBroker([&](SimBroker& broker) {
      broker.faults().Add<gateway::InsertOrder>(
          {.mishap = answers ? BrokerMishap::kAnswerLate : BrokerMishap::kIgnore});
    });
  });
  PlanOrderKeys();
  dice_.OneIn(2) ? PlanClicks() : PlanQuickClicks();
  Plan(answers ? "he answers" : "he never answers", [=, this] { EndWait(answers); });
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
    PassTime(kUntilNextTryMs);
    EXPECT_TRUE(WaitUntil([this] { return SessionOf(terminal_).link_up(); }));
  });
}

// Of a close, the lots are free again.
void HastyTrader::PlanLateRefusal() {
  Plan("the exchange refuses the next order", [this] {
    exchange_refuses_ = true;
    terminal_.simulator().WithBroker([](SimBroker& broker) {
      broker.faults().Add<gateway::InsertOrder>({.mishap = BrokerMishap::kRefuseAfterNumber});
    });
  });
  dice_.OneIn(2) ? PlanClicks() : PlanQuickClicks();
  Plan("it takes orders", [this] {
    exchange_refuses_ = false;
    terminal_.simulator().WithBroker([](SimBroker& broker) { broker.faults().Clear(); });
  });
}

void HastyTrader::CloseAllButOneBefore(ShownOrder& order) {
  const QScopedValueRollback others(others_close_, true);
  misses_closes_ |= !SessionOf(terminal_).link_up();
  terminal_.simulator().WithBroker([&](SimBroker& broker) {
    BrokerAccount& account = broker.Account(kTraderAccount);
    bool keeps_one = false;
    for (const PostedPositionRecord& held : account.Positions()) {
      const TradeDirection closing = ClosingDirection(held.direction);
      const bool is_shown = held.instrument_id.ToQString() == order.contract;
      const bool is_his = is_shown && closing == order.side.value_or(closing);
      if (!is_his && !std::exchange(keeps_one, true)) continue;
      const BrokerContract& contract = broker.Contract(held.instrument_id.view());
      const int32_t lots = account.ClosableLots({&contract, held.direction, held.hedge});
      if (lots == 0) continue;
      broker.desk().Place(account, {.exchange_id = contract.terms.exchange_id,
                                    .instrument_id = held.instrument_id,
                                    .direction = closing,
                                    .offset = OffsetFlag::kClose,
                                    .hedge = held.hedge,
                                    .price_type = OrderPriceType::kAnyPrice,
                                    .volume = lots});
    }
  });
  Settle();
}

void HastyTrader::FillElsewhere(const QString& code, int lots) {
  terminal_.simulator().WithBroker([&](SimBroker& broker) {
    const BrokerContract* contract = broker.contracts().Find(Gbk(code));
    if (!contract || broker.links().stalled()) return;
    const PlacedOrder buying = broker.desk().Place(broker.Account(kTraderAccount),
                                                   {.exchange_id = contract->terms.exchange_id,
                                                    .instrument_id = contract->terms.instrument_id,
                                                    .direction = TradeDirection::kBuy,
                                                    .offset = OffsetFlag::kOpen,
                                                    .price_type = OrderPriceType::kAnyPrice,
                                                    .volume = lots});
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

std::set<PositionKey> HastyTrader::PositionsHeld(const QString& contract) {
  std::set<PositionKey> positions;
  for (const TradeDirection closing : {TradeDirection::kBuy, TradeDirection::kSell}) {
    ShownOrder order{.contract = contract, .side = closing};
    CountLotsOf(order);
    if (order.held > 0) positions.insert(order.position());
  }
  return positions;
}

// His volume may have been typed for them.
int HastyTrader::MostLotsOf(const ShownOrder& order) {
  int coming = order.held;
  for (const CVexaOrderField& other : AccountOf(terminal_).book().orders()) {
    const bool brings_some = IsOrderWorking(other) && !IsClosing(other.offset) &&
                             PositionKey::AffectedBy(other) == order.position();
    if (brings_some && other.traded_volume > 0) coming += PendingVolume(other);
  }
  return std::max(coming, most_held_[order.position()]);
}

void HastyTrader::MeetLots(ShownOrder& order) {
  using enum PressMemory::Opening;
  CountLotsOf(order);
  // The question says what it opens by now.
  order.is_asked = asks_;
  if (asks_) order.opens_shown = order.lots;
  order.SettleBounds();
  // With lots on its own side, it adds to those.
  if (order.locks) {
    ShownOrder own{.contract = order.contract, .side = ClosingDirection(SideOpenedBy(*order.side))};
    CountLotsOf(own);
    order.locks = own.held == 0;
    order.is_under_way = IsUnderWay(order);
  }
  const bool closes = order.closes.most > 0;
  const bool is_frozen = order.deed == ShownOrder::Deed::kAuto && order.closable < order.held;
  // The classic entry names what it does.
  const bool is_named = by_keyboard_ && order.deed == ShownOrder::Deed::kOpens;
  PressMemory::Opening opening = is_named ? kAtOnce : memory_.OpeningBy(order);
  if (closes) opening = order.closes.most < MostLotsOf(order) ? kNotYet : kAtOnce;
  if (is_frozen || opening == kNotYet) order.opens = {};
  const int filled_in = order.locks ? std::max(order.held, 1) : 1;
  if (!has_typed_lots_) order.opens.least = std::min(order.opens.least, filled_in);
  const bool may_be_told = !asks_ && set_to_close_.contains(order.contract);
  if (opening == kPerhaps || may_be_told) order.opens.least = 0;
  const bool has_new_volume = TickCount() - volume_changed_at_ < kTimeToSeeMs;
  if (!order.arrives || HasJustChanged() || has_new_volume || exchange_refuses_) order.MayDoLess();
}

bool HastyTrader::IsUnderWay(const ShownOrder& order) {
  const TradeAccount& account = AccountOf(terminal_);
  return account.orders().AwaitsAnswer(Gbk(order.contract)) ||
         std::ranges::any_of(account.book().orders(), [&](const CVexaOrderField& other) {
           return IsOrderWorking(other) && !IsClosing(other.offset) &&
                  other.instrument_id.ToQString() == order.contract &&
                  other.direction == order.side;
         });
}

std::optional<TradeDirection> HastyTrader::OnlySideToClose(const QString& contract) {
  std::optional<TradeDirection> only;
  for (const TradeDirection closing : {TradeDirection::kBuy, TradeDirection::kSell}) {
    ShownOrder order{.contract = contract, .side = closing};
    CountLotsOf(order);
    if (order.held == 0) continue;
    if (only) return std::nullopt;
    only = closing;
  }
  return only;
}

void HastyTrader::EndWait(bool is_answered) {
  const int wait = is_answered ? dice_.Below(kLongestWaitMs) : kLongestWaitMs;
  PassTime(wait);
  terminal_.PassSeconds(1);
  terminal_.simulator().WithBroker([](SimBroker& broker) {
    broker.faults().Clear();
    broker.links().ReleaseAnswers();
  });
  broker_is_slow_ = false;
}

}  // namespace vexa
