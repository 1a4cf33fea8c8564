/*
 * Connects the charts of a page with the trading session. WithTrading yields a factory whose trend
 * and K-line charts get this object attached, through which they can ask for marks, change orders
 * and make an embedded panel. In the other direction, fills and changed order lines are passed on
 * to the views. Reading marks uses the session's account, while modifying an order needs the
 * account for orders, which may be absent.
 */
#include "shell/charts/frame_chart_trading.h"

#include <QCursor>

#include "chart/panel/info_panel.h"
#include "chart/panel/quote_block.h"
#include "core/process_values.h"
#include "orderentry/kinds/embedded_order_panel.h"
#include "orderentry/order_panel_mgr.h"
#include "shell/frame/frame_page.h"
#include "tradesession/sheets/chart_marks.h"
#include "tradewindow/lists/list_context.h"
#include "views/view_factory.h"

namespace vexa {
namespace {

// Climbs the parents to the view that contains the widget and gives the address of its pane, or
// null outside any view. Callers compare the addresses to tell whether two widgets share a pane.
const PaneState* PaneAround(const QWidget* widget) {
  while (widget && !qobject_cast<const TMultiViewChild*>(widget)) widget = widget->parentWidget();
  return widget ? &static_cast<const TMultiViewChild*>(widget)->pane() : nullptr;
}

// Owns the order panel inside a chart and passes the chart's calls on to it. The manager is only
// referred to and must outlive this object.
class EmbeddedPanelOfChart : public ChartOrderPanel {
 public:
  EmbeddedPanelOfChart(OrderPanelMgr& manager, QWidget& box, Handle view)
      : manager_(manager), panel_(std::make_unique<TEmbeddedOrderPanel>(manager, box, view)) {
    // The defaults come first, so that inputs taken over from an earlier panel below are not
    // overwritten by them.
    panel_->ResetToDefaults();
    panel_->SetShown(true);
    // The chart may take the place of another, whose panel the user has filled in.
    for (const QPointer<TOrderPanel>& other : manager.panels()) {
      const auto* before = qobject_cast<const TEmbeddedOrderPanel*>(other.data());
      // The manager's list may include the new panel itself, which must not copy from itself. A
      // panel that is already gone fails the cast and is skipped.
      if (before && before != panel_.get() && PaneAround(before) == PaneAround(&box)) {
        panel_->TakeInputsOf(*before);
      }
    }
  }

  QWidget& widget() const override { return *panel_; }
  bool IsWanted() const override { return panel_->IsWanted(); }
  void Follow(STKPTR stock) override { panel_->FollowChart(stock); }
  void FillPrice(STKPTR stock, double price) override {
    panel_->QuickFill({.code = manager_.FindContractCode(stock), .price = price});
  }
  bool TakesEnter() override { return panel_->TakesEnter(); }

 private:
  OrderPanelMgr& manager_;
  std::unique_ptr<TEmbeddedOrderPanel> panel_;
};

// Closing today's position has an offset of its own; other closing flags become kClose, and the
// rest kOpen.
OrderLineMark::Offset LineOffsetOf(OffsetFlag offset) {
  if (offset == OffsetFlag::kCloseToday) return OrderLineMark::Offset::kCloseToday;
  return IsClosing(offset) ? OrderLineMark::Offset::kClose : OrderLineMark::Offset::kOpen;
}

}  // namespace

FrameChartTrading::FrameChartTrading(Mailbox& mailbox, FramePage& page, OrderPanelMgr& panels,
                                     TradeListRequests& lists)
    : page_(page), panels_(panels), session_(panels.session()) {
  session_.AddObserver(*this);
  mailbox.On(Msg::kOrderLinesChanged, [this] {
    // Views of other kinds are passed over, as only a chart has order lines to reload.
    page_.ForEachView([](TMultiViewChild& view) {
      if (auto* chart = qobject_cast<TDrawView*>(&view)) chart->ReloadOrderLines();
    });
  });
  list_watch_ = QObject::connect(&lists, &TradeListRequests::PrepareClosingOrder,
                                 [this](const ClosingOrder& order) { PointAtClosingPrice(order); });
}

FrameChartTrading::~FrameChartTrading() {
  // The connection's lambda holds a bare pointer to this object and has no receiver to end it, so
  // it must be cut by hand.
  QObject::disconnect(list_watch_);
  session_.RemoveObserver(*this);
}

ViewFactory FrameChartTrading::WithTrading(const ViewFactory& kinds) {
  // Holds its own copy of the given factory. The copy still has the plain creators, so the call
  // does not come back to this function, and it stays valid after the caller's factory is gone.
  // This object must outlive the use of the result.
  const auto make = [this, kinds](const ViewSetup& setup) {
    TMultiViewChild* view = kinds.Create(setup);
    if (auto* chart = qobject_cast<TDrawView*>(view)) chart->AttachTrading(*this);
    return view;
  };
  ViewFactory trading = kinds;
  for (const ViewType type : {ViewType::kTrend, ViewType::kKLine}) {
    // Only kinds that the given factory knows are replaced, so the result offers no view that the
    // original could not create.
    if (kinds.Knows(type)) trading.Register(type, make);
  }
  return trading;
}

TradeMarks FrameChartTrading::MarksOf(STKPTR stock) const {
  const CContractInfo* contract = panels_.FindContractInfo(stock);
  // An instrument without a contract has no price tick, and so gets no marks at all.
  if (!contract) return {};
  const ChartOrderMarks held = CollectChartOrderMarks(session_.account(), stock);
  TradeMarks marks{.tick = contract->price_tick};
  for (const PL_ORDER& order : held.orders) {
    // An order whose change is under way is left out until that is settled.
    if (order.being_modified) continue;
    // The last value is what remains open: an order for 5 with 2 traded gives 3.
    marks.orders.push_back({order.order_number, order.direction == TradeDirection::kBuy,
                            LineOffsetOf(order.offset), order.volume, order.price,
                            order.volume - order.traded_volume});
  }
  for (const PositionMark& position : held.positions) {
    // A position with nothing left in it gets no mark.
    if (position.volume < 1) continue;
    marks.positions.push_back({position.direction == TradeDirection::kBuy, position.volume,
                               position.open_price, position.volume_multiple});
  }
  return marks;
}

bool FrameChartTrading::TakesOrders() const { return session_.AccountForOrders() != nullptr; }

bool FrameChartTrading::CheckNewPrice(int order_number, double price) {
  // A working order is found only through an account, so the account used below cannot be null.
  if (!FindWorkingOrder(order_number)) return false;
  // Only checks the change and shows the error, if there is one; sending it is left to
  // ModifyOrder.
  const OrderError error = session_.account()->orders().CheckChange(order_number, price);
  ShowOrderError(error);
  return error == OrderError::kNone;
}

void FrameChartTrading::ModifyOrder(int order_number, double price) {
  TradeAccount* account = session_.AccountForOrders();
  // Looked up again, since the order may have stopped working after its new price was checked.
  if (!account || !FindWorkingOrder(order_number)) return;
  ShowOrderError(account->orders().ModifyOrder(order_number, price));
}

std::unique_ptr<ChartOrderPanel> FrameChartTrading::MakeEmbeddedPanel(QWidget& box, Handle view) {
  return std::make_unique<EmbeddedPanelOfChart>(panels_, box, view);
}

void FrameChartTrading::OnFillAdded(const Trade_Lite& fill) {
  // Every view of the page is told, whatever its kind or instrument, and gets only the order's
  // number.
  page_.ForEachView(
      [&fill](TMultiViewChild& view) { Send(view.handle(), ChartOrderFilled{fill.order_number}); });
}

// Where one click takes a price, a double click there then closes the position.
void FrameChartTrading::PointAtClosingPrice(const ClosingOrder& order) const {
  const auto* chart = qobject_cast<TDrawView*>(page_.active_view());
  // Moves the pointer only for a closing order that has no number yet, and only if a single click
  // takes prices.
  if (!chart || order.order_number || GrapPriceMode() != PriceGrab::kSingleClick) return;
  const CContractInfo* shown = panels_.FindContractInfo(chart->attr().stock);
  // The active chart must show the very contract to be closed, or the pointer would land on the
  // price of another.
  if (!shown || !SameContract(shown->instrument_id, order.position.instrument_id)) return;

  const QuoteBlock& block = chart->panel().quote_block();
  const bool buys = order.direction() == TradeDirection::kBuy;
  // A buying order goes to the first ask and a selling one to the first bid, so closing a long
  // position points at the bid.
  const Rect zone = block.shown().zones[buys ? quote_zone::kAsk1 : quote_zone::kBid1].rect;
  // A hidden block or an empty zone has no place to point at, so the pointer stays where it is.
  if (block.isVisible() && !zone.IsEmpty()) QCursor::setPos(block.mapToGlobal(zone.Center()));
}

// Null without an account, for an unknown number, and for an order that is no longer working, so
// callers need just one test.
const CVexaOrderField* FrameChartTrading::FindWorkingOrder(int number) const {
  const TradeAccount* account = session_.account();
  const CVexaOrderField* order = account ? account->book().FindOrder(number) : nullptr;
  return order && IsOrderWorking(*order) ? order : nullptr;
}

}  // namespace vexa
