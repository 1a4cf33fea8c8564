// The whole terminal, logged in to trade, with a chart of rebar in its active pane. The broker
// fills nothing until a test lets it.
#pragma once

#include <gmock/gmock.h>

#include <QApplication>
#include <QDialog>

#include "chart/chart_view.h"
#include "chart/trade/trade_lines.h"
#include "net/info/request_queue.h"
#include "platform/os/format.h"
#include "support/platform/waiting.h"
#include "support/printers.h"
#include "support/shell/trade_user.h"
#include "support/sim/stored_quotes.h"
#include "support/tradesession/trade_rig.h"
#include "support/ui/user.h"
#include "views/panes/view_switching.h"

namespace vexa {

class ChartTradingJourney : public testing::Test {
 protected:
  static constexpr GbkView kRebar = "rb2605";
  static constexpr GbkView kNoContract = "none";

  void Start(ViewType type) {
    ASSERT_TRUE(terminal_.Start());
    ASSERT_TRUE(Open(type, sim_stock::kRebar));
    ASSERT_TRUE(LogInToTrade(terminal_));
    SetMatching(false);
    DrainEvents();
  }

  TDrawView& chart() { return dynamic_cast<TDrawView&>(terminal_.active_view()); }
  QWidget& surface() { return chart().surface(); }
  const TradeMarks& marks() { return chart().trade_lines().marks(); }
  TradeAccount& account() { return AccountOf(terminal_); }

  // Minute bars stay within the day's price limits.
  [[nodiscard]] bool Open(ViewType type, const SimStock& stock) {
    VIEW_ATTR_15 attr = DefaultViewAttr(type);
    attr.stock = StoredStock(stock);
    if (type == ViewType::kKLine) attr.period = static_cast<uint8_t>(ChartCycle::kMinute1);
    terminal_.page().ReplaceView(terminal_.active_view(), attr);
    const bool loaded = WaitUntil([&] {
      DrainEvents();
      constexpr FrameType kReplies[] = {FrameType::kKLine, FrameType::kTrend};
      return std::ranges::none_of(kReplies, FindPendingRequest) &&
             StoreHasQuote(terminal_.simulator(), stock) && chart().GetPricePane();
    });
    terminal_.PassSeconds(1);
    DrainEvents();
    surface().repaint();
    return loaded;
  }

  template <typename Job>
  auto AtBroker(Job job) {
    return terminal_.simulator().WithBroker(job);
  }
  void SetMatching(bool on) {
    AtBroker([on](SimBroker& broker) { broker.desk().SetMatching(on); });
  }

  // The whole price that lies this share of the way down the price pane.
  double PriceDown(double share) {
    const PricePane pane = chart().GetPricePane().value();
    return std::round(pane.price_at(pane.area.top + qRound(share * pane.area.Height())));
  }
  QPoint PointAt(double price) {
    const PricePane pane = chart().GetPricePane().value();
    return {pane.area.Center().x(), pane.y_of(price)};
  }

  // Returns its number, once the chart has it.
  int Rest(double price, TradeDirection direction = TradeDirection::kBuy, int volume = 2) {
    const int number = AtBroker([](SimBroker& broker) { return broker.next_order_number(); });
    EXPECT_TRUE(account().orders().SendOrder({.instrument_id = kRebar,
                                              .direction = direction,
                                              .price = OrderPrice::Limit(price),
                                              .volume = volume}));
    EXPECT_TRUE(WaitUntil([&] { return HasLineOf(number); }));
    return number;
  }
  bool HasLineOf(int number) {
    return std::ranges::count(marks().orders, number, &OrderLineMark::number) > 0;
  }

  // The orders and cancels since the last call.
  QStringList TakeSent() {
    // Once this one is there, so is all that was sent before it.
    SessionOf(terminal_).gateway().TradeSendOrder(
        {.instrument_id = kNoContract, .price = 1, .volume = 1});
    EXPECT_TRUE(WaitUntil([&] {
      const std::vector<OrderRequest> orders = AtBroker(InsertsAt);
      return !orders.empty() && orders.back().instrument_id.view() == kNoContract;
    }));
    DrainEvents();
    return AtBroker([](SimBroker& broker) {
      QStringList sent;
      for (const gateway::Operation& request : std::exchange(broker.requests(), {})) {
        if (std::holds_alternative<gateway::CancelOrder>(request)) sent << "cancel";
        const auto* insert = std::get_if<gateway::InsertOrder>(&request);
        if (insert && insert->order.instrument_id.view() != kNoContract)
          sent << Describe(insert->order);
      }
      return sent;
    });
  }
  static QString Describe(const OrderRequest& order) {
    return Format("%s %s %s %d at %g", order.instrument_id,
                  order.direction == TradeDirection::kBuy ? "buy" : "sell",
                  IsClosing(order.offset) ? "close" : "open", order.volume, order.price);
  }

  // Runs `action`, and gives each of its boxes that answer; `meanwhile` happens under the first.
  // Returns their texts. As on a desktop, a box takes the keyboard away.
  QStringList Answering(Answer answer, const std::function<void()>& action,
                        std::function<void()> meanwhile = {}) {
    QStringList texts;
    PromptPresenter usual = SetPromptPresenter([&](const Prompt& prompt) {
      texts << prompt.text;
      const QPointer<QWidget> focus = QApplication::focusWidget();
      if (focus) focus->clearFocus();
      if (meanwhile) std::exchange(meanwhile, {})();
      if (focus) focus->setFocus();
      return answer;
    });
    action();
    SetPromptPresenter(std::move(usual));
    DrainEvents();
    return texts;
  }

  // Under a box, which keeps the view from being deleted.
  void CloseChart() {
    QDialog box(&terminal_.frame());
    box.open();
    chart().PostToPage(Msg::kShowQuoteTable);
    DrainEvents();
  }
  void ShowInChart(const SimStock& stock) {
    chart().Notify({.code = NoticeCode::kShowStock, .stock = StoredStock(stock)});
  }

  Terminal terminal_;
};

}  // namespace vexa
