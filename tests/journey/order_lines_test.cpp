/*
 * Drives order and position lines on the price charts with clicks and keys, and checks the result
 * in the marks, in the pixels and in what reaches a simulated broker. The setup opens a chart,
 * rests one buy order and discards what was sent for it, so a test starts with an empty record.
 * One click picks a line up, a second drops it, and a question has to be confirmed before anything
 * goes out. A move is a cancel followed by a new order, so it ends with another order number. The
 * first group of tests runs on both kinds of chart, the second on bars alone.
 */
#include <QContextMenuEvent>

#include "chart/kline/kline_chart.h"
#include "core/settings/theme.h"
#include "drawing/control/drawn_lines.h"
#include "drawing/control/line_tools.h"
#include "drawing/trade/trade_line_dialog.h"
#include "journey/chart_trading_journey.h"
#include "support/gui/modal_script.h"
#include "support/ui/controls.h"
#include "tradesession/context/trade_numbers.h"
#include "ui/dialogs/color_dialog.h"
#include "views/view_settings.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

class OrderLineJourney : public ChartTradingJourney, public testing::WithParamInterface<ViewType> {
 protected:
  void SetUp() override {
    // An ASSERT inside a helper leaves only that helper. The macro makes its failure end the setup
    // too.
    ASSERT_NO_FATAL_FAILURE(Start(GetParam()));
    // The argument is the share of the way down the price axis, so 0.7 gives the lower price and
    // 0.3 the higher one.
    low_ = PriceDown(0.7);
    high_ = PriceDown(0.3);
    number_ = Rest(low_);
    TakeSent();
  }

  // Empty while no order is held. It is asked for afresh each time, because a drop, Esc or an
  // event from the broker may change it.
  const std::optional<OrderDrag>& drag() { return chart().trade_lines().drag(); }
  // A full click, not a press: afterwards the order follows the mouse with no button down, until
  // the next click drops it.
  void PickUp(double price) {
    Click(surface(), PointAt(price));
    ASSERT_TRUE(drag());
  }
  // Returns the texts that were asked. The optional step runs while the question is open, which is
  // how the tests let the world change between asking and answering.
  QStringList DropAt(QPoint point, Answer answer, std::function<void()> meanwhile = {}) {
    return Answering(answer, [&] { Click(surface(), point); }, std::move(meanwhile));
  }
  // Compares one pixel, so it also notices a line hidden beneath something else. The default
  // colour is read from the theme on each call.
  bool ShowsLineAt(double price, Color color = ThemeColors[ThemeColor::kOrderLine]) {
    return ColorAt(surface(), PointAt(price).x(), PointAt(price).y()) == color;
  }
  // Expects the setup's order of 2 lots; a test with another volume has to check for itself.
  void ExpectMovedTo(double price) {
    // The cancel and the new order have to travel to the broker and back first. Checked at once,
    // the old line could still be there or the new one missing.
    ASSERT_TRUE(WaitUntil(
        [&] { return std::ranges::count(marks().orders, price, &OrderLineMark::price) > 0; }));
    EXPECT_THAT(TakeSent(), ElementsAre("cancel", Format("rb2605 buy open 2 at %g", price)));
    EXPECT_FALSE(drag());
    EXPECT_FALSE(HasLineOf(number_));
    EXPECT_TRUE(ShowsLineAt(price));
  }

  double low_ = 0;
  double high_ = 0;
  int number_ = 0;
};

TEST_P(OrderLineJourney, ADraggedOrderMovesOnceItIsConfirmed) {
  EXPECT_TRUE(ShowsLineAt(low_));
  // The held line is followed without drawing the chart anew, so the count has to be the same
  // after the move.
  const int renders = chart().render_count();
  PickUp(low_);
  MoveMouse(surface(), PointAt(high_));
  EXPECT_TRUE(ShowsLineAt(high_));
  EXPECT_FALSE(ShowsLineAt(low_));
  EXPECT_EQ(chart().render_count(), renders);

  const QString question =
      Format("将委托单（买开2手）的挂单价由%.4f改为%.4f，将撤销原委托重新挂单。\r\n\r\n请确认？",
             low_, high_);
  EXPECT_THAT(DropAt(PointAt(high_), Answer::kCancel), ElementsAre(question));
  // The refused drop left the order in the hand. A trade now changes the chart's data, and that
  // must not let go of the order either.
  ASSERT_TRUE(TradeAndWait(terminal_, kRebar, PriceDown(0.5)));
  ASSERT_TRUE(drag());
  EXPECT_THAT(TakeSent(), IsEmpty());

  // Moves the mouse back to the old price while the question is open. What was asked is what must
  // be sent, so the order still goes to high_.
  const auto fidget = [&] { MoveMouse(surface(), PointAt(low_)); };
  EXPECT_THAT(DropAt(PointAt(high_), Answer::kOk, fidget), ElementsAre(question));
  ExpectMovedTo(high_);
}

TEST_P(OrderLineJourney, TheWheelMovesItByTicks) {
  PickUp(low_);
  // While an order is held, the right button opens the wheel instead of a menu.
  Click(surface(), PointAt(low_), Qt::RightButton);
  ASSERT_TRUE(drag() && drag()->wheel());
  // The marks lie kDragMarkSpacing apart, one for a tick, with higher prices above the centre. Two
  // marks up with a tick of 1 therefore means low_ + 2.
  const QPoint two_up = drag()->wheel()->centre - QPoint(0, 2 * kDragMarkSpacing);
  // The same point is used twice, so the second drop also shows that a cancelled question leaves
  // the wheel where it was.
  EXPECT_THAT(DropAt(two_up, Answer::kCancel), SizeIs(1));
  EXPECT_THAT(DropAt(two_up, Answer::kOk), SizeIs(1));
  ExpectMovedTo(low_ + 2);
}

TEST_P(OrderLineJourney, TheWheelLiesOverTheTitleOfThePaneBelow) {
  constexpr int kTitleHeight = 20;
  PickUp(low_);
  const int edge = chart().GetPricePane()->area.bottom;
  // Opened close enough above the pane's lower edge for the wheel to reach over it.
  Click(surface(), QPoint(PointAt(low_).x(), edge - kTitleHeight), Qt::RightButton);
  ASSERT_TRUE(drag() && drag()->wheel());
  const int middle = drag()->wheel()->centre.x();
  // Each row of the title strip is looked at in the wheel's middle column, where its own colour
  // has to cover the title.
  for (int y = edge; y < edge + kTitleHeight; ++y) {
    EXPECT_EQ(ColorAt(surface(), middle, y), ThemeColors[ThemeColor::kSeparator]) << y - edge;
  }
}

TEST_P(OrderLineJourney, EveryRowOffersTheTickThatIsDrawnNearest) {
  const auto walk_rows = [&] {
    surface().repaint();
    const PricePane pane = chart().GetPricePane().value();
    // Half a tick in pixels, for a tick of 1. With a pane of 400 pixels and a span of 100 a tick
    // takes 4, so the line may be 2 pixels off, and the check below grants one more for rounding.
    const double half_tick = pane.area.Height() / pane.range.Span() / 2;
    // A drag of its own that is not the chart's, so walking it over the pane holds no order and
    // sends none.
    OrderDrag walker(marks().orders.front(), marks().tick, {});
    for (int y = pane.area.top; y < pane.area.bottom; ++y) {
      walker.MoveTo({1, y}, pane);
      ASSERT_TRUE(IsPriceOnTick(walker.order().price, 1)) << y;
      ASSERT_LE(std::abs(pane.y_of(walker.order().price) - y), half_tick + 1) << y;
    }
    EXPECT_TRUE(ShowsLineAt(low_));
  };
  walk_rows();
  auto* bars = qobject_cast<TTechForm*>(&chart());
  // The remaining steps need the bar chart's model. The intraday run is complete here.
  if (!bars) return;
  bars->model().reversed = true;
  bars->RedrawChart();
  walk_rows();
  // On the reversed axis the lower price lies higher up and so has the smaller y.
  EXPECT_LT(PointAt(low_).y(), PointAt(high_).y());

  bars->model().SetArbitrage(StoredStock(sim_stock::kCopper), ArbitrageField::kClose,
                             ArbitrageMode::kSpread);
  // A spread between two contracts is not a price at which an order could rest, so there is no
  // pane to drag in.
  EXPECT_FALSE(bars->GetPricePane());
}

TEST_P(OrderLineJourney, ADragThatIsGivenUpSendsNothing) {
  // The change of instrument comes last, because it leaves the chart on copper, where low_ has no
  // line to pick up.
  const std::pair<const char*, std::function<void()>> ways[] = {
      {"Esc", [] { PressKey(Qt::Key_Escape); }},
      {"in place", [&] { Click(surface(), PointAt(low_)); }},
      {"focus", [&] { chart().clearFocus(); }},
      {"instrument", [&] { ShowInChart(sim_stock::kCopper); }}};
  for (const auto& [name, give_up] : ways) {
    SCOPED_TRACE(name);
    PickUp(low_);
    MoveMouse(surface(), PointAt(high_));
    give_up();
    DrainEvents();
    // Esc has to be used up by the held order and must not close the chart as well.
    ASSERT_EQ(terminal_.active_view().type(), GetParam());
    EXPECT_FALSE(drag());
  }
  EXPECT_THAT(terminal_.prompts().shown(), IsEmpty());
  EXPECT_THAT(TakeSent(), IsEmpty());
}

TEST_P(OrderLineJourney, NothingIsSentWhenTheQuestionHasLostItsPoint) {
  TradeSession& session = SessionOf(terminal_);
  // Waits until the terminal has heard of the end. Otherwise the question could be answered while
  // the order still looked alive.
  const auto await_end = [&] { ASSERT_TRUE(WaitUntil([&] { return !HasLineOf(number_); })); };
  // These run while the question is open, and it is then answered with OK all the same. Closing
  // comes last, as it takes the chart away.
  const std::pair<const char*, std::function<void()>> events[] = {
      {"locked", [&] { session.Lock(); }},
      {"filled",
       [&] {
         AtBroker([&](SimBroker& broker) { broker.desk().Fill(number_); });
         await_end();
       }},
      {"cancelled",
       [&] {
         AtBroker([&](SimBroker& broker) { broker.desk().Cancel(number_); });
         await_end();
       }},
      {"closed", [&] { CloseChart(); }}};
  for (const auto& [name, event] : events) {
    SCOPED_TRACE(name);
    // A fill or a cancel used up the order of that round, whereas locking left it. Only in the
    // first case is a new one needed.
    if (!HasLineOf(number_)) number_ = Rest(low_);
    TakeSent();
    PickUp(low_);
    EXPECT_THAT(DropAt(PointAt(high_), Answer::kOk, event), SizeIs(1));
    // Has to happen before the next round, as a locked session lets no line be picked up.
    if (session.locked()) {
      ASSERT_TRUE(session.Unlock(kTraderPassword));
    }
    EXPECT_THAT(TakeSent(), IsEmpty());
  }
}

TEST_P(OrderLineJourney, LockedItSendsNothingAndLoggedOutItIsGone) {
  SessionOf(terminal_).Lock();
  DrainEvents();  // The trade window opens.
  Click(surface(), PointAt(low_));
  EXPECT_FALSE(drag());
  ASSERT_TRUE(SessionOf(terminal_).Unlock(kTraderPassword));
  EXPECT_THAT(TakeSent(), IsEmpty());

  SessionOf(terminal_).Close();
  DrainEvents();
  EXPECT_FALSE(drag());
  EXPECT_FALSE(ShowsLineAt(low_));
}

INSTANTIATE_TEST_SUITE_P(BothCharts, OrderLineJourney,
                         testing::Values(ViewType::kTrend, ViewType::kKLine), [](const auto& info) {
                           return info.param == ViewType::kTrend ? "Intraday" : "KLine";
                         });

// What does not depend on the kind of chart.
class OrderLineRules : public OrderLineJourney {
 protected:
  // Takes the replaced list of positions as the sign that the refresh has come through.
  void AwaitRefresh() {
    struct Watch : TradeObserver {
      // Notices for other lists also arrive here. The |= keeps a true that was reached before
      // them.
      void OnListReplaced(TradeList list) override { done |= list == TradeList::kPositions; }
      bool done = false;
    } watch;
    // Added before the start so that no notice is missed, and removed before the function returns
    // because the observer lives on its stack.
    SessionOf(terminal_).AddObserver(watch);
    account().refresh().Start();
    EXPECT_TRUE(WaitUntil([&] { return watch.done; }));
    SessionOf(terminal_).RemoveObserver(watch);
    DrainEvents();
  }
};

TEST_P(OrderLineRules, TheRightOrderMovesThoughARefreshSortsThemUnderTheQuestion) {
  // It has the lower number, but is heard of later.
  const int unheard = AtBroker([&, price = PriceDown(0.9)](SimBroker& broker) {
    const OrderRequest order{broker.Contract(kRebar).terms.exchange_id,
                             kRebar,
                             TradeDirection::kSell,
                             OffsetFlag::kOpen,
                             HedgeFlag::kSpeculation,
                             OrderPriceType::kLimit,
                             price,
                             5};
    // Without the setup's order, the two that matter here are the only lines left.
    broker.desk().Cancel(number_);
    // Accept gives out a number without telling the terminal. Submit below does that, after the
    // order with the higher number has become known.
    return broker.desk().Accept(broker.Account(kTraderAccount), order, {}).number;
  });
  number_ = Rest(low_);
  AtBroker([&](SimBroker& broker) {
    broker.desk().Submit(unheard);
    // Drops what was needed for the setting up, so that only the move itself is compared later.
    broker.requests().clear();
  });
  ASSERT_TRUE(WaitUntil([&] { return HasLineOf(unheard); }));
  // The book appends in order of arrival, so the lower number is at the back. The refresh sorts by
  // number and the two change places; a position remembered from the pick-up would then mean the
  // wrong order.
  ASSERT_EQ(account().book().orders().back().order_number, unheard);

  PickUp(low_);
  DropAt(PointAt(high_), Answer::kOk, [&] {
    AwaitRefresh();
    EXPECT_EQ(account().book().orders().back().order_number, number_);
  });
  ExpectMovedTo(high_);
  EXPECT_TRUE(HasLineOf(unheard));
}

TEST_P(OrderLineRules, APartlyFilledOrderStaysInTheHandAndItsRestIsMoved) {
  // held is the long position after this fill, counted over the whole test.
  const auto fill_one = [&](int held) {
    AtBroker([&](SimBroker& broker) { broker.desk().Fill(number_, 1); });
    ASSERT_TRUE(WaitForPosition(terminal_, kRebar, PositionDirection::kLong, held));
    DrainEvents();
  };
  AtBroker([&](SimBroker& broker) { broker.desk().Cancel(number_); });
  // Of 3 lots, one is filled in the hand and the question names 2. Another is filled while it is
  // open, so 1 is sent.
  number_ = Rest(low_, TradeDirection::kBuy, 3);
  TakeSent();
  PickUp(low_);
  fill_one(1);
  ASSERT_TRUE(drag());
  // Ten characters reach just past the volume's closing bracket. The prices after it are left out.
  EXPECT_THAT(DropAt(PointAt(high_), Answer::kOk, [&] { fill_one(2); }),
              ElementsAre(testing::ResultOf([](const QString& text) { return text.left(10); },
                                            QString("将委托单（买开2手）"))));
  ASSERT_TRUE(WaitUntil([&] { return !marks().orders.empty() && !HasLineOf(number_); }));
  EXPECT_THAT(TakeSent(), ElementsAre("cancel", Format("rb2605 buy open 1 at %g", high_)));
}

TEST_P(OrderLineRules, AHeldOrderOutlastsAPauseAndTheKeyboardStaysOnTheChart) {
  ASSERT_TRUE(account().ChangeSetting(&TradeSettings::keyboard_order, true));
  TradeDockOf(terminal_).SetShown(true);
  DrainEvents();
  FakeClock clock(UtcNow(), TickCount());
  // Moves the clock on by 10 seconds and then lets a second's timers run, so that anything waiting
  // for idle time gets its chance.
  const auto pause = [&] {
    clock.Advance(std::chrono::seconds(10));
    terminal_.PassSeconds(1);
  };
  PickUp(low_);
  pause();
  EXPECT_TRUE(drag());
  PressKey(Qt::Key_Escape);
  pause();
  EXPECT_TRUE(chart().hasFocus()) << "a digit there orders nothing";
}

TEST_P(OrderLineRules, EscLetsGoOfTheOrderBeforeTheOverlays) {
  auto& bars = dynamic_cast<TTechForm&>(chart());
  bars.model().AddOverlay(StoredStock(sim_stock::kCopper), true);
  bars.RedrawChart();
  surface().repaint();
  PickUp(low_);
  // Both the held order and the overlay would answer to Esc. The order comes first, and one key
  // press takes back one thing only.
  PressKey(Qt::Key_Escape);
  EXPECT_FALSE(drag());
  EXPECT_THAT(bars.model().data().overlays(), SizeIs(1));
}

TEST_P(OrderLineRules, ALineIsHiddenUntilItsCancelIsRefused) {
  AtBroker([](SimBroker& broker) {
    // The fault has the cancel refused. The stalled link holds the answer back, so the time
    // between request and refusal can be looked at.
    broker.faults().Add<gateway::CancelOrder>({});
    broker.links().SetStalled(true);
  });
  PickUp(low_);
  DropAt(PointAt(high_), Answer::kOk);
  EXPECT_THAT(marks().orders, IsEmpty());
  AtBroker([](SimBroker& broker) { broker.links().SetStalled(false); });
  ASSERT_TRUE(WaitUntil([&] { return HasLineOf(number_); }));
  // The new order waits for the cancel to succeed. After the refusal there must be no second
  // request, or both orders would rest.
  EXPECT_THAT(TakeSent(), ElementsAre("cancel"));
  EXPECT_TRUE(ShowsLineAt(low_));
}

TEST_P(OrderLineRules, APriceNotAboveZeroIsRefusedBeforeTheQuestion) {
  // An axis that it shares with something cheap reaches below 0.
  auto& bars = dynamic_cast<TTechForm&>(chart());
  bars.model().AddOverlay(StoredStock(sim_stock::kPingAnBank), false);
  Post(FrameHandle(), Msg::kRefreshSubscriptions);
  // The overlay's data arrives in its own time, so the chart is redrawn on each try until the foot
  // of the axis is below 0.
  ASSERT_TRUE(WaitUntil([&] {
    bars.RedrawChart();
    surface().repaint();
    return PriceDown(1) < 0;
  }));
  PickUp(low_);
  EXPECT_THAT(DropAt({300, surface().height() - 30}, Answer::kOk),
              ElementsAre("下单价格低于当日跌停价"));
  // A price that is refused leaves the order in the hand for another try, as no question was
  // asked.
  EXPECT_TRUE(drag());
  EXPECT_THAT(TakeSent(), IsEmpty());
}

TEST_P(OrderLineRules, ADropLeavesTheDrawnLineUnderItAlone) {
  LineTools::Current().box_shown = true;
  LineTools::Current().SetTool(ToolFor(DrawingKind::kHorizontal));
  Click(surface(), PointAt(high_));
  LineTools::Current().box_shown = false;
  ASSERT_THAT(chart().drawn_lines().lines(), SizeIs(1));

  PickUp(low_);
  // Press and release are apart because the press is what would start editing the drawn line. The
  // question comes with the release, so only that is wrapped.
  PressMouse(surface(), PointAt(high_));
  EXPECT_FALSE(chart().drawn_lines().editing());
  Answering(Answer::kOk, [&] { ReleaseMouse(surface(), PointAt(high_)); });
  ExpectMovedTo(high_);
}

TEST_P(OrderLineRules, ChoosingADrawingToolPutsAHeldOrderBack) {
  PickUp(low_);
  LineTools::Current().SetTool(ToolFor(DrawingKind::kHorizontal));
  EXPECT_FALSE(drag());
  // The tools are reached through Current() and are not the fixture's own, so the chosen tool is
  // given back.
  LineTools::Current().ReleaseToolButton();
}

TEST_P(OrderLineRules, APositionLineHasAMenuOfItsOwnAndIsNotPickedUp) {
  AtBroker([&](SimBroker& broker) { broker.desk().Fill(number_); });
  // The fill takes the order line away and brings the position line. Both changes must have
  // arrived before the click, or it would meet the order.
  ASSERT_TRUE(WaitUntil([&] { return marks().orders.empty() && !marks().positions.empty(); }));
  const QPoint on_line = PointAt(marks().positions[0].price);
  Click(surface(), on_line);
  EXPECT_FALSE(drag());

  ModalScript script;
  script.OnMenu({"属性"});
  script.OnDialog<TComLinePropertyDlg>([](TComLinePropertyDlg& dialog) {
    EXPECT_EQ(dialog.windowTitle(), "持仓线属性");
    Find<TXPComboBox>(dialog, "ComboBox_Style").setCurrentIndex(2);
    Press(dialog, "OK");
  });
  Click(surface(), on_line, Qt::RightButton);
  DrainEvents();
  // Only the style was chosen in the dialog; width and colour are saved with it as they stood.
  // Short positions have a record of their own and keep style 0.
  EXPECT_EQ(LoadTradeLineStyle(TradeLineKind::kLongPosition),
            (TradeLineStyle{2, 2, ThemeColors[ThemeColor::kPositionLine]}));
  EXPECT_EQ(LoadTradeLineStyle(TradeLineKind::kShortPosition).style, 0);
}

TEST_P(OrderLineRules, UntilTheFirstTradeAPositionIsValuedAtThePreviousSettlement) {
  AtBroker([&](SimBroker& broker) { broker.desk().Fill(number_); });
  ASSERT_TRUE(WaitUntil([&] { return marks().orders.empty() && !marks().positions.empty(); }));
  QuoteRecord& quote = *GetQuoteRecord(StoredStock(sim_stock::kRebar));
  // Writes straight into the stored quote and grabs the chart, so two pictures differ only by what
  // these two numbers change.
  const auto picture = [&](int32_t last, int32_t settlement) {
    quote.last = last;
    quote.prev_settlement = settlement;
    return surface().grab().toImage();
  };
  const int32_t price = quote.last;
  const QImage valued = picture(price, 0);
  EXPECT_EQ(picture(0, price), valued);
  // With neither price there is nothing to value by. That the picture differs proves that the
  // equality above was no accident.
  EXPECT_NE(picture(0, 0), valued);
}

TEST_P(OrderLineRules, AStyleOutlivesARestartAndAPropertyHidesTheLines) {
  {
    ModalScript script;
    script.OnMenu({"属性"});
    script.OnDialog<TComLinePropertyDlg>([](TComLinePropertyDlg& dialog) {
      EXPECT_EQ(dialog.windowTitle(), "委托线属性");
      // No width has been saved yet, which is 0 and appears as no choice. Index 4, chosen next, is
      // saved as width 5.
      EXPECT_EQ(Find<TXPComboBox>(dialog, "ComboBox_Width").currentIndex(), -1);
      Find<TXPComboBox>(dialog, "ComboBox_Width").setCurrentIndex(4);
      Click(Find<QWidget>(dialog, "Panel_Color"));
      Press(dialog, "OK");
    });
    // This dialog opens from the click on the colour panel, inside the first one, so its answer
    // has to be in place beforehand.
    script.OnDialog<TColorDialog>([](TColorDialog& dialog) {
      dialog.SetColor(Color::kYellow);
      dialog.accept();
    });
    QContextMenuEvent right_click(QContextMenuEvent::Mouse, PointAt(low_),
                                  surface().mapToGlobal(PointAt(low_)));
    QApplication::sendEvent(&surface(), &right_click);
    DrainEvents();
  }
  EXPECT_TRUE(ShowsLineAt(low_, Color::kYellow));

  ASSERT_TRUE(terminal_.Restart());
  ASSERT_TRUE(Open(GetParam(), sim_stock::kRebar));
  ASSERT_TRUE(LogInToTrade(terminal_));
  DrainEvents();
  // The order rests at the broker and returns with the login. Its colour has to come from the
  // saved style.
  EXPECT_TRUE(ShowsLineAt(low_, Color::kYellow));
  EXPECT_EQ(LoadTradeLineStyle(TradeLineKind::kBuyOrder), (TradeLineStyle{0, 5, Color::kYellow}));
  EXPECT_EQ(LoadTradeLineStyle(TradeLineKind::kSellOrder).width, 0);

  // The flag is added to the properties already set, so the others stay. The chart takes it over
  // only with the reload below.
  ASSERT_TRUE(
      view_setting::kProperties.Set(view_setting::kProperties.Get() | kNoTradeLinesProperty));
  chart().ReloadViewOptions();
  Click(surface(), PointAt(low_));
  EXPECT_FALSE(drag());
  EXPECT_FALSE(ShowsLineAt(low_, Color::kYellow));
}

INSTANTIATE_TEST_SUITE_P(OnBars, OrderLineRules, testing::Values(ViewType::kKLine),
                         [](const auto&) { return "KLine"; });

}  // namespace
}  // namespace vexa
