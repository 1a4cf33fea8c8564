// How he trades beside a chart and on the ladder, while an order of his fills piece by piece.
#include <QAbstractButton>
#include <QTest>

#include "chart/chart_view.h"
#include "chart/trade/trade_lines.h"
#include "journey/faults/hasty_trader.h"
#include "orderentry/inputs/contract_box.h"
#include "orderentry/inputs/volume_input.h"
#include "orderentry/order_panel_mgr.h"
#include "platform/os/format.h"
#include "shell/trading/frame_order_panels.h"
#include "sim/broker/broker.h"
#include "support/orderentry/panel_user.h"
#include "support/platform/waiting.h"
#include "support/shell/trade_user.h"
#include "support/sim/stored_quotes.h"
#include "support/ui/controls.h"
#include "support/ui/user.h"
#include "ui/window/keyboard.h"
#include "views/panes/view_switching.h"

namespace vexa {
namespace {

constexpr int kRestingLots = 5;
constexpr int kTicksAway = 4;
constexpr int kDragPixels = 20;

}  // namespace

// He gets all that he has there off his hands. The trade window hides the chart's panel.
void HastyTrader::PlanSweep() {
  const Traded traded = dice_.Pick(kTraded);
  const bool cancels = dice_.OneIn(2);
  Plan(Format("to the chart of %s", traded.code), [=, this] {
    if (QApplication::activeModalWidget()) return;
    ShowChartOf(traded);
    Settle();  // He sees whether the order entry has turned to closing.
    TradeDockOf(terminal_).SetShown(false);
    EXPECT_TRUE(WaitUntil([&] { return SweepButton(cancels) != nullptr; })) << Story();
    PassTime(kTimeToSeeMs);
  });
  PlanApproach(cancels ? "cancel all" : "close all", [=, this] {
    QAbstractButton* button = SweepButton(cancels);
    if (!button || QApplication::activeModalWidget()) return;
    const int number = cancels ? RestBuyOf(traded) : 0;
    ShownOrder order{.button = button, .contract = traded.code, .deed = ShownOrder::Deed::kSweeps};
    PressMouse(*button);
    cancels ? FillOneLotOf(number) : FillPieceOf(order);
    CountLotsOf(order);
    order.SettleBounds();
    order.MayDoLess();  // Each side has a question.
    if (!cancels) shown_.push_back(order);
    ReleaseMouse(*button);
    if (cancels) ExpectCancelled(number);
  });
  Plan("back to the trade window", [this] { TradeDockOf(terminal_).SetShown(true); });
}

// The views would follow a contract that is still being typed.
void HastyTrader::ShowChartOf(const Traded& traded) {
  if (HoldsKeyboard(*Entry().findChild<ContractBox*>())) PressKey(Qt::Key_Tab);
  Settle();
  VIEW_ATTR_15 attr = DefaultViewAttr(ViewType::kTrend);
  attr.stock = StoredStock(traded.stock);
  terminal_.page().ReplaceView(terminal_.active_view(), attr);
  EXPECT_TRUE(WaitUntil([&] {
    DrainEvents();
    return dynamic_cast<TDrawView&>(terminal_.active_view()).GetPricePane() &&
           StoreHasQuote(terminal_.simulator(), traded.stock);
  })) << Story();
}

// The order fills on while he is asked whether he means it.
void HastyTrader::PlanDrag() {
  const Traded traded = dice_.Pick(kTraded);
  PlanApproach(Format("drag an order of %s", traded.code), [=, this] {
    if (QApplication::activeModalWidget()) return;
    ShowChartOf(traded);
    auto& chart = dynamic_cast<TDrawView&>(terminal_.active_view());
    const int number = RestBuyOf(traded);
    Settle();
    const PricePane pane = chart.GetPricePane().value();
    const QPoint from(pane.area.Center().x(), pane.y_of(PriceOf(number)));
    const QPoint to = from + QPoint(0, kDragPixels);
    if (from.y() <= pane.area.top || to.y() >= pane.area.bottom) return;
    EXPECT_TRUE(WaitUntil([&] {
      DrainEvents();
      return std::ranges::count(chart.trade_lines().marks().orders, number,
                                &OrderLineMark::number) > 0;
    })) << Story();
    Click(chart.surface(), from);
    const std::optional<OrderDrag>& drag = chart.trade_lines().drag();
    // Another order lies there too.
    if (drag && drag->order().number != number) return PressKey(Qt::Key_Escape);
    under_next_box_ = [=, this] { FillOneLotOf(number); };
    shown_.push_back({.contract = traded.code,
                      .side = TradeDirection::kBuy,
                      .lots = kRestingLots - 1,
                      .opens = {0, kRestingLots - 1}});
    agreed_ = false;
    Click(chart.surface(), to);
    if (agreed_) return ExpectCancelled(number);
    ComeToFront();
    PressKey(Qt::Key_Escape);  // He still holds it.
  });
}

QAbstractButton* HastyTrader::SweepButton(bool cancels) {
  const char* name = cancels ? "XPButtonAllCancel" : "XPButtonAllClose";
  for (auto* button : terminal_.frame().findChildren<QAbstractButton*>(name)) {
    if (button->isVisible() && button->window() == &terminal_.frame()) return button;
  }
  return nullptr;
}

void HastyTrader::PlanLadder() {
  const Traded traded = dice_.Pick(kTraded);
  const bool cancels = dice_.OneIn(2);
  const bool buys = dice_.OneIn(2);
  PlanApproach(
      Format("%s on the ladder of %s",
             cancels ? "cancel"
             : buys  ? "buy"
                     : "sell",
             traded.code),
      [=, this] {
        if (QApplication::activeModalWidget()) return;
        const QPointer<TOrderPanel> panel =
            terminal_.frame().order_panels().manager().CreateFloatingPanel(PanelKind::kMouse,
                                                                           Gbk(traded.code));
        ShowActive(*panel);
        Settle();
        const int number = RestBuyOf(traded);
        Settle();
        const double price = PriceOf(number);
        LadderGrid& grid = LadderOf(*panel);
        const LadderColumn column = cancels ? kLadderBuyOrders : buys ? kLadderBids : kLadderAsks;
        const QPoint spot = LadderSpot(grid, column, price);
        clock_->Advance(std::chrono::seconds(1));
        ShownOrder order{.button = &grid,
                         .entry = panel.data(),
                         .contract = traded.code,
                         .side = buys ? TradeDirection::kBuy : TradeDirection::kSell,
                         .deed = ShownOrder::Deed::kLadder,
                         .lots = panel->findChild<VolumeInput*>()->edit().text().toInt(),
                         .price = price,
                         .arrives = true};
        CountLotsOf(order);
        order.opens_shown = order.Opens();
        MoveMouse(grid, spot);
        ClickQuickly(grid, {}, spot);
        FillOneLotOf(number);
        MeetLots(order);
        if (!cancels) shown_.push_back(order);
        ClickQuickly(grid, {}, spot);
        if (cancels) ExpectCancelled(number);
        ReadNote();  // It goes with the panel.
        if (panel) panel->close();
        // He has turned away from lots that have gone before.
        if (traded_ != traded.code && !IsHeld(traded_)) traded_.clear();
      });
}

// A few ticks below the market.
int HastyTrader::RestBuyOf(const Traded& traded) {
  return terminal_.simulator().WithBroker([&](SimBroker& broker) {
    const BrokerContract& contract = broker.Contract(traded.code);
    const double price = contract.MarkPrice() - kTicksAway * contract.terms.price_tick;
    return broker.desk()
        .Place(broker.Account(kTraderAccount), {.exchange_id = contract.terms.exchange_id,
                                                .instrument_id = contract.terms.instrument_id,
                                                .direction = TradeDirection::kBuy,
                                                .offset = OffsetFlag::kOpen,
                                                .price_type = OrderPriceType::kLimit,
                                                .price = price,
                                                .volume = kRestingLots})
        .number;
  });
}

double HastyTrader::PriceOf(int number) {
  return terminal_.simulator().WithBroker([&](SimBroker& broker) {
    return broker.Account(kTraderAccount).orders.at(number).record.limit_price;
  });
}

void HastyTrader::FillOneLotOf(int number) {
  terminal_.simulator().WithBroker([&](SimBroker& broker) { broker.desk().Fill(number, 1); });
  Settle();
}

void HastyTrader::ExpectCancelled(int number) {
  const bool is_cancelled = WaitUntil(
      [&] {
        DrainEvents();
        return terminal_.simulator().WithBroker([&](SimBroker& broker) {
          return !broker.Account(kTraderAccount).working.contains(number);
        });
      },
      std::chrono::seconds(5));
  EXPECT_TRUE(is_cancelled) << "swallowed a cancel\n" << Story();
}

}  // namespace vexa
