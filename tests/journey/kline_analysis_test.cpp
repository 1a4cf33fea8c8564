// What a user does with a K-line chart: formulas, overlays, zones, the bar list and saved pages.
#include <QAbstractButton>
#include <QLabel>

#include "chart/kline/bar_list.h"
#include "core/process_values.h"
#include "journey/kline_journey.h"
#include "shell/menus/frame_menus.h"
#include "support/gui/modal_script.h"
#include "support/shell/menu_user.h"
#include "support/ui/controls.h"
#include "ui/layout/make.h"
#include "views/pages/page_store.h"

namespace vexa {
namespace {

using sim_stock::kCopper;
using sim_stock::kIndexFuture;
using sim_stock::kRebar;
using testing::Contains;
using testing::ElementsAre;

// Drives the K-line chart as a user would, then reads the outcome from the chart's model. The
// helpers turn gestures into calls: a right click answered by a scripted menu and dialog, a click
// on a formula's title, a drag across bars, and a page saved and loaded again around a restart.
// chart(), model() and bars() look up the active pane at each call, so what they refer to changes
// when a test splits, leaves or reloads the page. A test has to bring up a chart and wait for its
// data before it compares.
class KLineAnalysis : public KLineJourney {
 protected:
  // The script is in place before the right click, because it has to answer the menu and the
  // dialog which that click sets off. At the end the frame gets the keyboard back, as a caller may
  // go on with plain TypeText instead of Press, which sees to the focus itself.
  void Choose(const QStringList& path, std::function<void(QDialog&)> dialog = {}) {
    ModalScript script;
    script.OnMenu(path);
    if (dialog) script.OnDialog(std::move(dialog));
    Click(chart().surface(), QPoint(100, 30), Qt::RightButton);
    DrainEvents();
    ShowActive(terminal_.frame());
  }

  // Paints first, so that title_rect is read for the title as it stands now.
  void SelectFormulaOf(int pane) {
    chart().grab();
    Click(chart().surface(), model().panes().Head(pane).title_rect.Center());
  }

  // Both ends are positions in the series and may run from right to left. The drag starts one
  // pixel inside the main plot and ends 40 pixels lower.
  void DragZone(int first, int last) {
    const int y = model().layout().InnerPlot(0).top + 1;
    PressMouse(chart().surface(), QPoint(model().XOf(first), y));
    MoveMouse(chart().surface(), QPoint(model().XOf(last), y + 40));
    ReleaseMouse(chart().surface(), QPoint(model().XOf(last), y + 40));
  }

  // The handler holds its own copy of the code, since it runs when the dialog opens, after this
  // call has returned. It activates the dialog before typing, so that the keys go there.
  static std::function<void(QDialog&)> Picking(const QString& code) {
    return [code](QDialog& dialog) {
      ShowActive(dialog);
      TypeText(code);
      PressKey(Qt::Key_Return);
    };
  }

  // Saves the page, and opens it again after a restart.
  [[nodiscard]] bool ComeBack() {
    // The path is set first, as SavePage is given the page alone. Success means that the active
    // chart has bars again and none of its requests is pending.
    const Path file = UserFolder() + "kline.vpg";
    terminal_.page().set_path(file);
    SavePage(terminal_.page());
    if (!terminal_.Restart()) return false;
    LoadPage(terminal_.page(), file);
    return WaitUntil([&] { return !bars().empty(); }) && WaitForReplies();
  }
};

TEST_F(KLineAnalysis, AFormulaIsChosenByMenuByTypingAndByStepping) {
  // No chart is open yet: the choice itself has to bring one up, with RSI in the last pane, where
  // MACD usually stands.
  ChooseFromMainMenu(terminal_.frame(), {"特色功能", "选择指标", "摆动", "RSI"});
  ASSERT_TRUE(WaitUntil([&] { return FormulasOf(chart()) == "K+MA VOL RSI"; }));
  ASSERT_TRUE(WaitForReplies());

  // The click on the axis of pane 1 makes it the target for DMA. TWR, typed afterwards, still goes
  // to the main pane, where it replaces K and leaves MA.
  Click(chart().surface(), model().layout().Axis(1).Center());
  Choose({"技术分析", "趋向", "DMA"});
  TypeText("twr");
  Press(Qt::Key_Return);
  EXPECT_EQ(FormulasOf(chart()), "TWR+MA DMA RSI");

  std::vector<std::string> steps;
  // Pane 1 is noted after each key: DMA after the star, RSI after the slash, MACD after Home and
  // RSI after End.
  for (const Qt::Key key : {Qt::Key_Asterisk, Qt::Key_Slash, Qt::Key_Home, Qt::Key_End}) {
    Press(key,
          key == Qt::Key_Asterisk || key == Qt::Key_Slash ? Qt::KeypadModifier : Qt::NoModifier);
    steps.push_back(model().panes().NameOf(1).ToQString().toStdString());
  }
  EXPECT_THAT(steps, ElementsAre("DMA", "RSI", "MACD", "RSI"));

  Press(Qt::Key_Left);
  ASSERT_TRUE(chart().chart_cursor().cross_hair);
  for (const Qt::Key key : {Qt::Key_Home, Qt::Key_End}) Press(key);
  EXPECT_EQ(model().panes().NameOf(1), FormulaName("RSI")) << "the cross-hair has these keys";
  Press(Qt::Key_Escape);

  // AMOUNT is chosen while only the main pane shows, and yet lands in pane 1. Going to six panes
  // fills up the rest with MACD, AMOUNT, RSI and DMA, so AMOUNT stands there twice.
  Choose({"视图组合", "一图"});
  Choose({"技术分析", "量能", "AMOUNT"});
  Choose({"视图组合", "六图"});
  EXPECT_EQ(FormulasOf(chart()), "TWR+MA AMOUNT MACD AMOUNT RSI DMA");
}

TEST_F(KLineAnalysis, AShippedPageFollowsTheUsualFormulasAndASavedOneKeepsItsOwn) {
  // Takes the main formulas, the sub-chart formulas as a comma list, and the period by its
  // caption.
  const auto set_usual = [&](const char* main, const char* subs, const char* period) {
    ModalScript script;
    script.OnDialog([&](QDialog& dialog) {
      Find<TXPEdit>(dialog, "XPEdit1").setText(main);
      Find<TXPEdit>(dialog, "XPEdit2").setText(subs);
      Find<TXPComboBox>(dialog, "XPComboBox1").setCurrentText(period);
      // Qualified, because inside the fixture the member Press, which takes a key, hides the
      // function that presses a button of a dialog.
      vexa::Press(dialog, "XPButton1");
    });
    terminal_.frame().menus().Item(MenuId::kOptions).Click();
    ShowActive(terminal_.frame());
  };
  // One Escape may close only something within the chart, so it is pressed until the table is
  // back.
  const auto leave_chart = [&] {
    while (terminal_.active_view().type() != ViewType::kReport) Press(Qt::Key_Escape);
  };
  // Open() passes the day period itself, so only the formulas are under test here. One main and
  // one sub formula give two panes, without the MA of the default.
  set_usual("BAR", "RSI", "日线");
  ASSERT_TRUE(Open(kCopper));
  EXPECT_EQ(FormulasOf(chart()), "BAR RSI");
  leave_chart();
  set_usual("K,MA", "VOL,RSI,DMA", "周线");
  ASSERT_TRUE(Open(kCopper));
  EXPECT_EQ(FormulasOf(chart()), "K+MA VOL RSI DMA");
  // The names alone would not show that the fourth pane has been given room.
  EXPECT_GT(model().layout().Pane(3).Height(), 0);

  // Replaces DMA in the last pane. From here on the chart has formulas of the user's own, and the
  // next change of the usual ones must not touch them.
  chart().SetPaneIndicator("MACD");
  leave_chart();
  set_usual("TWR", "VOL", "周线");
  ASSERT_TRUE(Open(kCopper));
  EXPECT_EQ(FormulasOf(chart()), "K+MA VOL RSI MACD") << "the user's choice";

  // The page's last view is activated because chart() casts the active view and would throw on one
  // that is no K-line chart.
  const auto open_linked_chart = [&](const Path& file) {
    LoadPage(terminal_.page(), file);
    DrainEvents();
    terminal_.page().views().back()->Activate();
  };
  const auto shown = [&] { return std::pair(FormulasOf(chart()), model().data().cycle().cycle); };
  constexpr int kLinkedPage = 5;
  // What the last set_usual asked for: TWR, VOL and weeks. The shipped page has to show these and
  // not the K+MA VOL RSI MACD of the chart just left.
  const std::pair usual(std::string("TWR VOL"), ChartCycle::kWeek);
  open_linked_chart(SystemPagePath(kLinkedPage));
  EXPECT_EQ(shown(), usual);
  const Path own_page = UserFolder() + "linked.vpg";
  terminal_.page().set_path(own_page);
  SavePage(terminal_.page());
  // The usual formulas change after the save, so a page that merely followed them would now show K
  // and MACD by day.
  set_usual("K", "MACD", "日线");
  ASSERT_TRUE(terminal_.Restart());
  open_linked_chart(own_page);
  EXPECT_EQ(shown(), usual) << "as it was saved";
}

TEST_F(KLineAnalysis, AParameterHoldsForItsPeriodAndAnEditForAllAndBothLast) {
  ASSERT_TRUE(Open(kCopper, ChartCycle::kWeek));
  // The reference is taken now, since OpenBelow makes the new pane the active one. In the end
  // there are a weekly chart and two daily ones, the last of them active.
  TTechForm& weeks = chart();
  ASSERT_TRUE(OpenBelow(kCopper));
  TTechForm& days = chart();
  ASSERT_TRUE(OpenBelow(kCopper));
  // With both averages alike, MACD is flat.
  const auto is_flat = [](const TMultiViewChild& view) {
    // Pane 2 holds MACD by default. An empty series does not count as flat, which also keeps the
    // index from becoming -1.
    const CVxIndex2& macd = dynamic_cast<const TTechForm&>(view).model().panes().Head(2);
    return macd.PointCount() > 0 && macd.lines()[0].GetValue(0, macd.PointCount() - 1) == 0;
  };
  const auto set_first_field = [](QDialog& dialog) {
    // The first field is the short average. At 26 it equals the usual long one, so the two cancel
    // out to exactly 0.
    dialog.findChild<SpinEdit*>()->SetValue(26);
    dialog.accept();
  };

  // Nothing is selected yet, so the command only puts up a prompt.
  Choose({"技术分析", "指标参数"});
  EXPECT_THAT(terminal_.prompts().TakeTexts(), ElementsAre("请先选中要修改参数的指标。  "));
  SelectFormulaOf(2);
  // With a formula selected, the right click brings up that formula's own menu, hence the shorter
  // path. The new parameter reaches both daily charts but not the weekly one.
  Choose({"指标参数"}, set_first_field);
  EXPECT_TRUE(is_flat(chart()) && is_flat(days));
  EXPECT_FALSE(is_flat(weeks));

  // The formula itself is edited this time, so the weekly chart follows too.
  Choose({"修改公式"}, set_first_field);
  EXPECT_TRUE(is_flat(weeks));
  ASSERT_TRUE(ComeBack());
  for (const TMultiViewChild* view : terminal_.page().views()) EXPECT_TRUE(is_flat(*view));
}

TEST_F(KLineAnalysis, OverlaysComeFromThePickerAndTheTitleButtonAndGoWithEscape) {
  ASSERT_TRUE(Open(kIndexFuture));
  chart().grab();
  {
    ModalScript script;
    script.OnMenu({"沪深300"});
    Click(chart().surface(), chart().title_line().overlay_button().Center());
  }
  ASSERT_EQ(model().overlays().size(), 1);
  EXPECT_FALSE(model().overlays()[0].relative_axis);

  ChooseFromMainMenu(terminal_.frame(), {"分析", "商品叠加"}, Picking("rb2605"));
  // The stream has to run before the price is pushed. The rebar was added last, so it is
  // overlays().back().
  ASSERT_TRUE(terminal_.WaitForStream(kRebar));
  simulator_.PushPrice(kRebar, 3333, 1);
  ASSERT_TRUE(WaitUntil([&] {
    const auto rebar = model().overlays().back().bars();
    return !rebar.empty() && rebar.back().close == 3333;
  }));
  // One overlay left the axis absolute; with the second the star is on the relative one.
  EXPECT_THAT(ShownCaptions(terminal_.frame(), {"分析", "叠加坐标"}),
              ElementsAre("*相对坐标(&R)", "绝对坐标(&A)"));
  EXPECT_THAT(ShownCaptions(terminal_.frame(), {"分析"}), Contains("!区间统计(&Q)"));

  Choose({"套利分析"}, Picking("rb2605"));
  EXPECT_EQ(FormulasOf(chart()), "套利分析+MA VOL MACD");
  EXPECT_THAT(ShownCaptions(terminal_.frame(), {"分析", "主图坐标"}), ElementsAre("*数值坐标(&V)"));

  // Each Escape takes back one layer: first the cross-hair that Left has brought up, then the
  // arbitrage partner, and at last the chart itself.
  Press(Qt::Key_Left);
  Press(Qt::Key_Escape);
  EXPECT_TRUE(model().data().partner());
  Press(Qt::Key_Escape);
  EXPECT_EQ(FormulasOf(chart()), "K+MA VOL MACD");
  Press(Qt::Key_Escape);
  EXPECT_EQ(terminal_.active_view().type(), ViewType::kReport);
}

TEST_F(KLineAnalysis, EachArbitrageModeFollowsThePricesOfBothLegs) {
  ASSERT_TRUE(Open(kCopper));
  const struct {
    const char* choice;
    bool ratio_alone;
    bool both;
  } modes[] = {{"RadioButton3", false, false},
               {"RadioButton4", true, false},
               {"XPRadioButton1", false, true}};
  for (const auto& mode : modes) {
    SCOPED_TRACE(mode.choice);
    Choose({"套利分析"}, [&](QDialog& dialog) {
      // The mode is clicked before the code is typed, as the Return in Picking ends the dialog.
      Find<QAbstractButton>(dialog, mode.choice).click();
      Picking("rb2605")(dialog);
    });
    ASSERT_TRUE(terminal_.WaitForStream(kRebar) && WaitForReplies());
    const CVxIndex2& formula = model().panes().Head(0);
    EXPECT_EQ(formula.lines()[1].IsHidden(), !mode.both);
    // Each leg moves by itself, since a formula that followed only one of them would pass with a
    // single push. RatioAt gives the ratio in all three modes, whatever is drawn.
    for (const SimStock& leg : {kCopper, kRebar}) {
      simulator_.PushPrice(leg, simulator_.Quote(leg).last + 10, 1);
      const double own = simulator_.Quote(kCopper).last;
      const double other = simulator_.Quote(kRebar).last;
      ASSERT_TRUE(WaitUntil([&] {
        return formula.lines()[0].GetValue(0, formula.PointCount() - 1) ==
               (mode.ratio_alone ? own / other : own - other);
      }));
      EXPECT_EQ(model().arbitrage().RatioAt(formula.PointCount() - 1), own / other);
    }
  }
}

TEST_F(KLineAnalysis, AZoneIsSummedUpOrZoomedInto) {
  ASSERT_TRUE(Open(kCopper, ChartCycle::kMinute5));
  const int first = model().viewport().FirstVisibleBar() + 10;
  // Five bars are too few for a zone to act on: the zoom stays at 16.
  DragZone(first, first + 4);
  EXPECT_EQ(model().viewport().zoom_level(), 16);

  ModalScript script;
  script.OnMenu({"区间统计"});
  script.OnDialog([&](QDialog& dialog) {
    // Both ends count: first to first + 20 makes 21 bars.
    EXPECT_EQ(Find<QLabel>(dialog, "Label14").text(), "共21个");
    // Read before older bars arrive in front, which shifts the positions. The zone has to keep to
    // its bars, so one step up must reach this very close and not whatever stands at first + 21 by
    // then.
    const int32_t close = bars()[first + 21].close;
    const size_t count = bars().size();
    model().data().RequestOlderBars();
    ASSERT_TRUE(WaitUntil([&] { return bars().size() > count; }));
    Find<TXPUpDown>(dialog, "XPUpDown2").Step(SpinDirection::kUp);
    EXPECT_EQ(Find<QLabel>(dialog, "Label14").text(), "共22个");
    EXPECT_EQ(Find<TXPEdit>(dialog, "XPPriceEdit4").text().toInt(), close);
  });
  DragZone(first, first + 20);

  script.OnMenu({"区间放大"});
  const int start = model().viewport().FirstVisibleBar() + 5;
  // Dragged from right to left across 51 bars. The view has to begin at the left end all the same.
  DragZone(start + 50, start);
  EXPECT_EQ(model().viewport().FirstVisibleBar(), start);
  EXPECT_THAT(model().viewport().VisibleBarCount(),
              testing::AllOf(testing::Ge(50), testing::Lt(60)));
}

TEST_F(KLineAnalysis, TheKeysForRightsTakeBackWhatTheyHaveSet) {
  ASSERT_TRUE(Open(sim_stock::kPingAnBank));
  using enum ExRights;
  // The steps build on each other. The same key again switches its adjustment off, whereas Ctrl+B
  // during a forward adjustment goes straight to backward.
  const std::pair<Qt::Key, ExRights> steps[] = {{Qt::Key_V, kForward},
                                                {Qt::Key_V, kNone},
                                                {Qt::Key_V, kForward},
                                                {Qt::Key_B, kBackward},
                                                {Qt::Key_B, kNone}};
  for (const auto& [key, rights] : steps) {
    Press(key, Qt::ControlModifier);
    EXPECT_EQ(model().data().ex_rights(), rights);
  }
}

TEST_F(KLineAnalysis, TheBarListTakesTheKeysUntilEscape) {
  ASSERT_TRUE(Open(kCopper));
  Press(Qt::Key_F1);
  auto& list = dynamic_cast<KLineBarList&>(Find<TDrawGrid>(chart(), "DrawGrid1"));
  ASSERT_TRUE(list.isVisible());
  // Row 0 is the heading, so the last bar stands in row bars().size(), and the list opens on it.
  EXPECT_EQ(list.Row(), bars().size());
  EXPECT_EQ(list.CellAt(0, list.Row()).text, "2026-03-11");
  EXPECT_EQ(list.CellAt(4, list.Row()).text.toInt(), simulator_.Quote(kCopper).last);
  EXPECT_EQ(list.CellAt(6, 0).text, "持仓量");

  // The click goes to row size - 2 and Up moves on to size - 3.
  Click(list, list.CellRect(1, list.Row() - 2).Center());
  Press(Qt::Key_Up);
  EXPECT_EQ(list.Row(), bars().size() - 3);
  const std::string formulas = FormulasOf(chart());
  // Without the list Home would change a formula and PageUp the instrument.
  Press(Qt::Key_Home);
  EXPECT_EQ(FormulasOf(chart()), formulas) << "nothing changes beneath the list";
  Press(Qt::Key_PageUp);
  EXPECT_EQ(model().data().stock(), StoredStock(kCopper));
  Choose({"变换周期", "周线"});
  EXPECT_EQ(list.RowCount(), bars().size() + 1);

  // With the list gone, Up zooms again, from 16 to 17.
  Press(Qt::Key_Escape);
  Press(Qt::Key_Up);
  EXPECT_FALSE(list.isVisible());
  EXPECT_EQ(model().viewport().zoom_level(), 17);
}

TEST_F(KLineAnalysis, ASavedPageComesBackTheSameAfterAPaneWasDeleted) {
  ASSERT_TRUE(Open(kCopper, ChartCycle::kMinute15));
  Choose({"视图组合", "四图"});
  // The top of pane 3 is the divider above it. Moving it makes the panes uneven, so that a page
  // which lost their heights would show.
  const QPoint divider(200, model().layout().Pane(3).top);
  PressMouse(chart().surface(), divider);
  MoveMouse(chart().surface(), divider + QPoint(0, 23));
  ReleaseMouse(chart().surface(), divider + QPoint(0, 23));
  EXPECT_EQ(model().layout().Pane(3).top, divider.y() + 23);

  SelectFormulaOf(1);
  // The answer is laid ready before Delete asks its question.
  terminal_.prompts().WillAnswer(Answer::kYes);
  Press(Qt::Key_Delete);
  model().SetArbitrage(StoredStock(kRebar), ArbitrageField::kLow, ArbitrageMode::kRatio);
  const auto tops = [&] {
    return std::pair(model().layout().Pane(1).top, model().layout().Pane(2).top);
  };
  // Taken after the deletion, as the remaining panes have moved by then.
  const auto saved_tops = tops();

  ASSERT_TRUE(ComeBack());
  EXPECT_EQ(tops(), saved_tops);
  EXPECT_EQ(model().data().cycle().cycle, ChartCycle::kMinute15);
  const KLineOverlay* partner = model().data().partner();
  ASSERT_TRUE(partner);
  EXPECT_EQ(partner->stock, StoredStock(kRebar));
  EXPECT_TRUE(partner->price_field == ArbitrageField::kLow &&
              partner->display_mode == ArbitrageMode::kRatio);
  // The partner's formula stands in for K, so it has to go before the formulas beneath can be
  // compared. VOL stays deleted.
  chart().commands().RemoveOverlays();
  EXPECT_EQ(FormulasOf(chart()), "K+MA MACD AMOUNT");
}

}  // namespace
}  // namespace vexa
