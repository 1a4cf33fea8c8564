#include <QLineEdit>

#include "chart/panel/info_panel.h"
#include "chart/panel/order_panel_box.h"
#include "chart/panel/quote_block.h"
#include "chart/panel/tick_list.h"
#include "core/settings/theme.h"
#include "journey/chart_trading_journey.h"
#include "orderentry/kinds/embedded_order_panel.h"
#include "orderentry/order_panel_mgr.h"
#include "platform/gui/paint/image.h"
#include "shell/trading/frame_order_panels.h"
#include "support/orderentry/panel_user.h"
#include "support/shell/menu_user.h"
#include "support/shell/ranking_waits.h"
#include "support/shell/trader.h"
#include "support/ui/controls.h"
#include "tradewindow/lists/trade_lists.h"
#include "ui/window/keyboard.h"
#include "views/picture_printing.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

class EmbeddedPanelJourney : public ChartTradingJourney {
 protected:
  void StartTrading() {
    ASSERT_NO_FATAL_FAILURE(Start(ViewType::kTrend));
    TradeDockOf(terminal_).SetShown(false);
    bid_ = PriceDown(0.5);
    ASSERT_TRUE(TradeAndWait(terminal_, kRebar, bid_));
    DrainEvents();
  }
  // Three lots short and five long.
  void StartWithBothSides() {
    AtBroker([](SimBroker& broker) {
      broker.Hold(kTraderAccount,
                  {kRebar, PositionDirection::kShort, HedgeFlag::kSpeculation, 3, 3000});
      broker.Hold(kTraderAccount, {.code = kRebar, .volume = 5, .open_price = 3000});
    });
    StartTrading();
  }

  QWidget& box() { return chart().panel().order_panel_box(); }
  QLineEdit& Field(const char* name) { return Find<QLineEdit>(box(), name); }
  QAbstractButton& Button(const char* name) { return Find<QAbstractButton>(box(), name); }
  QStringList Confirming(const char* button, std::function<void()> meanwhile = {}) {
    return Answering(Answer::kOk, [&] { Click(Button(button)); }, std::move(meanwhile));
  }
  void ClickOn(const char* name) {
    Click(Shown(terminal_, name));
    DrainEvents();
  }
  int EmbeddedPanelCount() {
    return std::ranges::count_if(terminal_.frame().order_panels().manager().panels(),
                                 [](const auto& panel) { return panel->IsEmbedded(); });
  }
  static QString Sent(const char* what, double price) {
    return Format("rb2605 %s at %g", what, price);
  }

  double bid_ = 0;
};

TEST_F(EmbeddedPanelJourney, WhatWasTypedStaysWhenTheChartTurnsToAnotherKind) {
  StartTrading();
  TypeOver(box(), "XPEditVol", "3");
  TypeOver(box(), "XPEditPrice", "3165");
  Click(chart());
  PressKey(Qt::Key_F5);
  ASSERT_TRUE(WaitUntil([&] { return chart().type() == ViewType::kKLine && box().isVisible(); }));
  EXPECT_EQ(Field("XPEditVol").text(), "3");
  EXPECT_EQ(Field("XPEditPrice").text(), "3165");
  ShowInChart(sim_stock::kCopper);
  EXPECT_EQ(Field("XPEditVol").text(), "1");
}

TEST_F(EmbeddedPanelJourney, ItShowsOnlyWhileItCanTradeAndTheTradeWindowIsHidden) {
  StartTrading();
  const auto shows_after = [&](const std::function<void()>& change) {
    change();
    DrainEvents();
    return box().isVisible();
  };
  ASSERT_TRUE(box().isVisible());
  EXPECT_EQ(box().y(), chart().panel().quote_block().height());
  EXPECT_EQ(chart().panel().tick_list().y(), box().y() + box().height());

  EXPECT_FALSE(shows_after([&] { TradeDockOf(terminal_).SetShown(true); }));
  EXPECT_EQ(chart().panel().tick_list().y(), chart().panel().quote_block().height());
  EXPECT_TRUE(shows_after([&] { TradeDockOf(terminal_).SetShown(false); }));
  EXPECT_FALSE(shows_after([&] { ShowInChart(sim_stock::kShanghaiIndex); }));
  EXPECT_TRUE(shows_after([&] { ShowInChart(sim_stock::kCopper); }));
  for (const bool on : {false, true}) {
    EXPECT_EQ(on, shows_after([&] {
                ASSERT_TRUE(account().ChangeSetting(&TradeSettings::show_embedded_order_panel, on));
              }));
  }
  EXPECT_FALSE(shows_after([&] { SessionOf(terminal_).Close(); }));
  EXPECT_TRUE(shows_after([&] {
    ASSERT_TRUE(LogInToTrade(terminal_));
    TradeDockOf(terminal_).SetShown(false);
  }));
}

TEST_F(EmbeddedPanelJourney, NothingMovesWhenAFloatingTradeWindowComesOrGoes) {
  StartTrading();
  ClickOn("XPButtonCmdFloat");
  const QWidget& floating = Shown(terminal_, "FloatFrame");
  const auto places = [&] {
    QStringList all;
    for (const QWidget* widget : terminal_.frame().findChildren<QWidget*>()) {
      if (!widget->isVisible() || widget == &floating || floating.isAncestorOf(widget)) continue;
      const QPoint place = widget->mapTo(&terminal_.frame(), QPoint());
      all << Format("%s %d,%d %dx%d", widget->objectName(), place.x(), place.y(), widget->width(),
                    widget->height());
    }
    return all;
  };
  const QStringList beside_window = places();
  EXPECT_TRUE(box().isVisible());
  for (const bool shown : {false, true}) {
    ClickOn("ToolButton17");
    ASSERT_EQ(floating.isVisible(), shown);
    EXPECT_EQ(places(), beside_window) << shown;
  }
}

TEST_F(EmbeddedPanelJourney, APrintedChartHasAWhitePlaceForIt) {
  StartTrading();
  const QRect place(box().mapTo(&chart(), QPoint()), box().size());
  for (const char* look : {"浅色", "深色"}) {
    ChooseFromMainMenu(terminal_.frame(), {"系统", "显示风格", look});
    const QImage paper =
        PictureOfChart(chart(), MakeImage(chart().size(), Color::kWhite), false).InBlackAndWhite();
    paper.save(ArtifactPath("printed_chart.png"));
    QImage white(place.size(), QImage::Format_RGB32);
    white.fill(Qt::white);
    EXPECT_TRUE(paper.convertToFormat(white.format()).copy(place) == white) << look;
  }
}

TEST_F(EmbeddedPanelJourney, ABuyAtTheAskLeavesALineWithItsProfitUntilAllIsCancelledAndClosed) {
  StartTrading();
  SetMatching(true);
  QuoteBlock& block = chart().panel().quote_block();
  Field("XPEditVol").setText("7");
  DoubleClick(block, block.shown().zones[quote_zone::kAsk1].rect.Center());
  EXPECT_EQ(Field("XPEditPrice").text().toDouble(), bid_ + 1);
  EXPECT_THAT(
      Confirming("XPButtonBuy"),
      ElementsAre(Format("rb2605 买入 开仓 1手 价格: %.4f\r\n\r\n投机, 确认吗？", bid_ + 1)));
  ASSERT_TRUE(WaitUntil([&] { return marks().positions.size() == 1; }));
  EXPECT_EQ(marks().positions[0].multiple, 10);
  EXPECT_EQ(ColorAt(surface(), PointAt(bid_ + 1).x(), PointAt(bid_ + 1).y()),
            ThemeColors[ThemeColor::kPositionLine]);

  // The sign of a loss is green, and that of a profit red.
  const auto label_shows_profit = [&] {
    const QRect label(chart().GetChartRect().left, PointAt(bid_ + 1).y() - 15, 100, 14);
    const QImage picture = surface().grab(label).toImage();
    int redness = 0;
    for (int x = 70; x < picture.width(); ++x) {
      for (int y = 0; y < picture.height(); ++y) {
        redness += qRed(picture.pixel(x, y)) > 2 * qGreen(picture.pixel(x, y));
      }
    }
    return redness > 0;
  };
  EXPECT_FALSE(label_shows_profit());
  ASSERT_TRUE(TradeAndWait(terminal_, kRebar, bid_ + 3));
  EXPECT_TRUE(label_shows_profit());

  Rest(bid_ - 5);
  TakeSent();
  EXPECT_EQ(Button("XPButtonAllCancel").text(), "全撤(2)  ");
  EXPECT_EQ(Button("XPButtonAllClose").text(), "全平(1)  ");
  Click(Button("XPButtonReInit"));
  EXPECT_EQ(Field("XPEditPrice").text(), "对手价");
  EXPECT_THAT(Confirming("XPButtonAllCancel"), IsEmpty());
  EXPECT_THAT(Confirming("XPButtonAllClose"), SizeIs(1));
  ASSERT_TRUE(WaitUntil([&] { return marks().empty(); }));
  EXPECT_THAT(TakeSent(), ElementsAre("cancel", Sent("sell close 1", bid_ + 3)));
}

TEST_F(EmbeddedPanelJourney, WhatExceedsThePositionIsOpened) {
  StartWithBothSides();
  TypeOver(box(), "XPEditVol", "4");
  const size_t before = InsertsAtBroker(terminal_).size();
  Confirming("XPButtonBuy");
  // The opening waits for the answer to the close.
  ASSERT_TRUE(WaitUntil([&] { return InsertsAtBroker(terminal_).size() == before + 2; }));
  EXPECT_THAT(TakeSent(), ElementsAre(Sent("buy close 3", bid_ + 1), Sent("buy open 1", bid_ + 1)));
}

TEST_F(EmbeddedPanelJourney, LotsThatWereToBeClosedAndHaveGoneAreNotOpened) {
  StartWithBothSides();
  DoubleClick(Find<QWidget>(box(), "LabelSellClose"));
  EXPECT_EQ(Field("XPEditVol").text(), "5");
  ASSERT_TRUE(
      account().orders().SendOrder({GbkView(kRebar), TradeDirection::kSell, OffsetFlag::kClose,
                                    HedgeFlag::kSpeculation, OrderPrice::Limit(bid_), 5}));
  constexpr int kTimeToSeeIt = 350;
  QTest::qWait(kTimeToSeeIt);
  TakeSent();
  EXPECT_THAT(Confirming("XPButtonSell"), IsEmpty());
  EXPECT_TRUE(terminal_.frame().findChild<QWidget*>("PressNote"));
  EXPECT_THAT(TakeSent(), IsEmpty());
}

TEST_F(EmbeddedPanelJourney, AnEnterTooManyIsForTheChartOnlyOnceTheUserGoesOnWithThat) {
  StartTrading();
  FakeClock clock(UtcNow(), TickCount());
  const std::tuple<const char*, std::function<void()>, ViewType> cases[] = {
      {"at once", [] {}, ViewType::kTrend},
      {"after another", [] { PressKey(Qt::Key_Return); }, ViewType::kTrend},
      {"after a click in the chart", [&] { Click(surface()); }, ViewType::kKLine},
      {"after a step of its cross-hair", [] { PressKey(Qt::Key_Left); }, ViewType::kKLine},
      {"after one from the button",
       [&] {
         Button("XPButtonBuy").setFocus(Qt::TabFocusReason);
         PressKey(Qt::Key_Left);
       },
       ViewType::kKLine},
      {"after a pause", [&] { clock.Advance(std::chrono::seconds(1)); }, ViewType::kKLine},
  };
  for (const auto& [when, go_on, leads_to] : cases) {
    SCOPED_TRACE(when);
    ASSERT_TRUE(Open(ViewType::kTrend, sim_stock::kRebar));
    clock.Advance(TimeToSee::kLength);
    EXPECT_THAT(Confirming("XPButtonBuy"), SizeIs(1));
    go_on();
    PressKey(Qt::Key_Return);
    DrainEvents();
    EXPECT_EQ(chart().type(), leads_to);
    EXPECT_EQ(terminal_.frame().findChild<QWidget*>("PressNote") != nullptr,
              leads_to == ViewType::kTrend);
    EXPECT_THAT(TakeSent(), SizeIs(1));
  }
}

TEST_F(EmbeddedPanelJourney, AKeyInItsFieldsLeavesChartAndContractAlone) {
  StartTrading();
  const STKPTR rebar = chart().attr().stock;
  const auto contract = [&] {
    return box().findChild<TEmbeddedOrderPanel*>()->GetContract()->stock;
  };
  for (const char* field : {"XPEditVol", "XPEditPrice"}) {
    for (const Qt::Key key : {Qt::Key_PageDown, Qt::Key_PageUp, Qt::Key_Up, Qt::Key_Escape}) {
      SCOPED_TRACE(testing::Message()
                   << field << " " << QKeySequence(key).toString().toStdString());
      Click(Field(field));
      PressKey(key);
      DrainEvents();
      ASSERT_EQ(chart().type(), ViewType::kTrend);
      EXPECT_TRUE(chart().attr().stock.SameInstrument(rebar));
      EXPECT_TRUE(contract().SameInstrument(rebar));
      EXPECT_TRUE(Field(field).hasFocus());
    }
  }

  Click(Button("XPButtonAllCancel"));
  PressKey(Qt::Key_PageDown);
  EXPECT_FALSE(chart().loaded_stock().SameInstrument(rebar));
  EXPECT_TRUE(contract().SameInstrument(chart().loaded_stock()));
}

TEST_F(EmbeddedPanelJourney, ACodeThatIsTypedOverItsFiguresIsNoNumber) {
  StartTrading();
  ASSERT_TRUE(account().ChangeSetting(&TradeSettings::express_order, true));
  for (const auto& [field, usual] : {std::pair("XPEditVol", "1"), {"XPEditPrice", "对手价"}}) {
    Click(Field(field));
    TypeText("al2704");
    EXPECT_EQ(Field(field).text(), "al2704");
    Click(Button("XPButtonBuy"));
    EXPECT_THAT(terminal_.prompts().TakeTexts(), SizeIs(1));
    Field(field).setText(usual);
  }
  EXPECT_THAT(TakeSent(), IsEmpty());
}

TEST_F(EmbeddedPanelJourney, ANewNameTableLeavesTheTypedOrderAlone) {
  StartTrading();
  Field("XPEditPrice").setText(QString::number(bid_ - 7));
  Field("XPEditVol").setText("4");
  const STKPTR before = chart().attr().stock;
  terminal_.simulator().AddInstrument(sim_stock::kCopper, "010199", "沪铜新约");
  FetchNewNames(terminal_.frame(), market_code::kShfe);
  DrainEvents();
  ASSERT_NE(chart().attr().stock, before);
  Confirming("XPButtonBuy");
  EXPECT_THAT(TakeSent(), ElementsAre(Sent("buy open 4", bid_ - 7)));
}

TEST_F(EmbeddedPanelJourney, CloseAllOpensNothingWhenAStopWasFaster) {
  AtBroker([](SimBroker& broker) {
    broker.Hold(kTraderAccount, {.code = kRebar, .volume = 5, .open_price = 3000});
  });
  StartTrading();
  SetMatching(true);
  SetPositionStops(account(), {kRebar, PositionDirection::kLong},
                   {{.volume = 5, .stop_price = bid_ - 2}});
  const auto stop_out = [&] {
    ASSERT_TRUE(TradeAndWait(terminal_, kRebar, bid_ - 3));
    ASSERT_TRUE(WaitForPosition(terminal_, kRebar, PositionDirection::kLong, 0));
    EXPECT_THAT(TakeSent(), SizeIs(1));
  };
  EXPECT_THAT(Confirming("XPButtonAllClose", stop_out), SizeIs(2)) << "and he is told why";
  EXPECT_THAT(TakeSent(), IsEmpty());
  EXPECT_THAT(account().book().positions(), IsEmpty());
  EXPECT_EQ(Field("XPEditVol").text(), "1");
}

TEST_F(EmbeddedPanelJourney, CloseAllKeepsToItsContractWhateverBecomesOfTheChart) {
  StartWithBothSides();
  const auto both_sides = ElementsAre(Sent("buy close 3", bid_ + 1), Sent("sell close 5", bid_));
  EXPECT_THAT(Confirming("XPButtonAllClose", [&] { ShowInChart(sim_stock::kCopper); }), SizeIs(2));
  EXPECT_THAT(TakeSent(), both_sides);

  ShowInChart(sim_stock::kRebar);
  QTest::qWait(TimeToSee::kLength.count());
  Click(Button("XPButtonAllCancel"));
  ASSERT_TRUE(WaitUntil([&] { return Button("XPButtonAllClose").text() == "全平(8)  "; }));
  TakeSent();
  Confirming("XPButtonAllClose", [&] {
    CloseChart();
    EXPECT_EQ(EmbeddedPanelCount(), 0);
  });
  EXPECT_THAT(TakeSent(), both_sides);
}

TEST_F(EmbeddedPanelJourney, PreparingToCloseAPositionPutsThePointerOnItsPrice) {
  WriteText("..\\cfg\\Trading.ini", "[Option]\nGrapPriceMode=1\n");
  StartWithBothSides();
  QuoteBlock& block = chart().panel().quote_block();
  for (const auto& [side, zone] : {std::pair{PositionDirection::kLong, quote_zone::kBid1},
                                   {PositionDirection::kShort, quote_zone::kAsk1}}) {
    Q_EMIT TradeWindowOf(terminal_).lists().requests().PrepareClosingOrder(
        ClosingOrder::Of(*account().book().FindPosition({kRebar, side})));
    EXPECT_EQ(block.shown().ZoneAt(block.mapFromGlobal(QCursor::pos())), zone);
  }
}

TEST_F(EmbeddedPanelJourney, EachChartsPanelHasItsOwnContractAndKeys) {
  StartTrading();
  QWidget& first = box();
  terminal_.page().Split(chart(), Side::kRight);
  terminal_.page().views().back()->Activate();
  ASSERT_TRUE(Open(ViewType::kKLine, sim_stock::kCopper));
  ASSERT_TRUE(first.isVisible() && box().isVisible());
  ASSERT_TRUE(WaitUntil([&] { return !Find<QLabel>(box(), "LabelSellOpen").text().isEmpty(); }));

  Field("XPEditVol").setFocus();
  PressKey(Qt::Key_Right);
  PressKey(Qt::Key_Return);
  DrainEvents();
  Confirming("XPButtonSell");
  Answering(Answer::kOk, [&] { Click(Find<QWidget>(first, "XPButtonBuy")); });
  const QStringList sent = TakeSent();
  ASSERT_THAT(sent, SizeIs(2));
  EXPECT_TRUE(sent[0].startsWith("cu2604 sell open 2 at")) << sent[0].toStdString();
  EXPECT_EQ(sent[1], Sent("buy open 1", bid_ + 1));
}

TEST_F(EmbeddedPanelJourney, APressThereMakesItsChartTheActiveOne) {
  StartTrading();
  TDrawView& left = chart();
  terminal_.page().Split(left, Side::kRight);
  terminal_.page().views().back()->Activate();
  ASSERT_TRUE(Open(ViewType::kKLine, sim_stock::kCopper));
  TDrawView& right = chart();
  QWidget& panel = box();
  const auto traded = [&] { return terminal_.page().chosen().Traded(); };
  for (const char* place : {"XPButtonBuy", "XPEditVol", "LabelBuyOpen", "XPUpDownPrice"}) {
    SCOPED_TRACE(place);
    Click(left.surface());
    ASSERT_TRUE(left.active() && traded().SameInstrument(left.attr().stock));
    auto& pressed = Find<QWidget>(panel, place);
    Answering(Answer::kOk, [&] { Click(pressed); });
    EXPECT_TRUE(right.active());
    EXPECT_TRUE(HoldsKeyboard(right));
    EXPECT_TRUE(traded().SameInstrument(right.attr().stock));
  }

  // The keyboard stays in the field whose panel is pressed again.
  Click(Find<QWidget>(panel, "XPEditVol"));
  TypeText("12");
  Click(Find<QWidget>(panel, "XPEditVol"));
  TypeText("3");
  EXPECT_EQ(Field("XPEditVol").text(), "123");
}

}  // namespace
}  // namespace vexa
