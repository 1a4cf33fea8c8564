#include "core/process_values.h"
#include "journey/trade_window/trade_window_journey.h"
#include "support/gui/input.h"
#include "tradewindow/frame/stored_layout.h"
#include "tradewindow/pages/list_area.h"

namespace vexa {
namespace {

using TradePlacementJourney = TradeWindowJourney;

TEST_F(TradePlacementJourney, OpensAtStartWithoutTheKeyboardAndIsRememberedClosed) {
  ASSERT_TRUE(WriteProfileString("..\\cfg\\Setting.ini", "Parameter", "Directbysell", "1"));
  Start();
  ASSERT_TRUE(dock().shown());
  EXPECT_TRUE(ViewsHaveKeyboard());
  const int beside_window = terminal_.page().height();

  PressKey(Qt::Key_F12);
  DrainEvents();
  EXPECT_FALSE(dock().isVisible());
  EXPECT_GT(terminal_.page().height(), beside_window);
  PressKey(Qt::Key_F12);
  EXPECT_EQ(FocusName(), "XPComboBox1");
  PressKey(Qt::Key_F12);
  EXPECT_TRUE(ViewsHaveKeyboard());
  Restart();
  EXPECT_FALSE(dock().shown());
}

TEST_F(TradePlacementJourney, FloatsMovesHidesAndComesBackToTheSamePlaceAfterARestart) {
  StartTrading();
  ClickOn("XPButtonCmdFloat");
  QWidget& floating = Shown(terminal_, "FloatFrame");
  const QRect first = floating.geometry();
  DragMouse(floating, {60, 12}, {20, -38});
  DragMouse(floating, floating.rect().bottomRight(),
            floating.rect().bottomRight() + QPoint(30, 20));
  const QRect place = first.translated(-40, -50).adjusted(0, 0, 30, 20);
  EXPECT_EQ(floating.geometry(), place);
  ChooseTradePage(terminal_, TradePage::kHelp);
  EXPECT_EQ(page(), TradePage::kHelp);

  Click(terminal_.page(), QPoint(100, 60));
  EXPECT_FALSE(dock().shown()) << "a click beside it hides it";
  for (const bool shown : {true, false}) {
    MoveMouse(Shown(terminal_, "ToolButton17"));
    ClickOn("ToolButton17");
    EXPECT_EQ(dock().shown(), shown);
  }
  Restart();
  ASSERT_TRUE(dock().shown());
  EXPECT_FALSE(dock().floating());
  ASSERT_TRUE(LogInThroughWindow(terminal_));
  EXPECT_EQ(Shown(terminal_, "FloatFrame").geometry(), place);

  DragMouse(Shown(terminal_, "FloatFrame"), {60, 12}, {70, 12});
  terminal_.prompts().WillAnswer(Answer::kYes);
  ClickOn("XPButtonCmdClose");
  EXPECT_EQ(AccountSetting("UI", "FloatPos").view().ToInt(), place.x() + 10);
  EXPECT_EQ(AccountSetting("Script", "FloatUI"), Gbk("1"));
  EXPECT_EQ(GetProfileString(SharedConsignFile(), "UI", "FloatPos"), Gbk());
}

TEST_F(TradePlacementJourney, AFloatingWindowComesBackIntoSightWhenTheFrameHasShrunk) {
  StartTrading();
  terminal_.frame().resize(1500, 1000);
  ClickOn("XPButtonCmdFloat");
  QWidget& floating = Shown(terminal_, "FloatFrame");
  for (const bool hidden : {false, true}) {
    terminal_.frame().resize(1500, 1000);
    DragMouse(floating, {60, 12}, {1000, 700});
    if (hidden) PressKey(Qt::Key_F12);
    terminal_.frame().resize(1100, 780);
    DrainEvents();
    if (hidden) PressKey(Qt::Key_F12);
    ASSERT_TRUE(floating.isVisible());
    EXPECT_TRUE(terminal_.frame().rect().contains(floating.geometry())) << hidden;
  }
}

TEST_F(TradePlacementJourney, KeepsItsDraggedHeightAndLeavesRoomForTheViews) {
  Start();
  terminal_.frame().resize(1100, 1000);
  ASSERT_TRUE(LogInThroughWindow(terminal_));
  const int least = dock().height();
  DragMouse(Shown(terminal_, "Splitter2"), {50, 1}, {50, 61});
  EXPECT_EQ(dock().height(), least);
  DragMouse(Shown(terminal_, "Splitter2"), {50, 1}, {50, -39});
  DrainEvents();
  const int edge = terminal_.page().height() - 5;
  DragMouse(terminal_.page(), {50, edge}, {50, edge - 20});
  DrainEvents();
  EXPECT_EQ(dock().height(), least + 60);
  DragMouse(Shown(terminal_, "Splitter3"), {50, 1}, {50, -200});
  EXPECT_EQ(AccountSetting("UI", "PPercent"), Gbk("293023"));
  ClickOn("XPButton48");
  ClickOn("XPButtonCmdMinimize");
  EXPECT_EQ(StoredDockedHeight(SharedConsignFile(), 0), least + 60 - 3);
  EXPECT_EQ(AccountSetting("UI", "HideTradePanel"), Gbk("1"));

  ModalScript script;
  script.OnMenu({"隐藏账户信息栏"});
  terminal_.prompts().WillAnswer(Answer::kYes);
  Click(Shown(terminal_, "PanelTradeStatus"), {}, Qt::RightButton);
  DrainEvents();
  EXPECT_FALSE(dock().isVisible());

  ShowActive(terminal_.frame());
  PressKey(Qt::Key_F12);
  terminal_.frame().resize(1100, 300);
  DrainEvents();
  EXPECT_FALSE(dock().shown());
  PressKey(Qt::Key_F12);
  DrainEvents();
  EXPECT_TRUE(dock().shown());
  EXPECT_GE(terminal_.page().height(), 70) << "the frame grows";
}

TEST(TradePlacement, AWildPlaceGivesOneInTheMiddleOfTheFrame) {
  const TempHome home;
  const QRect middle(100, 197, 800, 306);
  const std::pair<Gbk, QRect> cases[] = {
      {"10,20,300,200", {10, 20, 300, 200}},
      {"10,-50,30000,200", {10, 0, 1000, 200}},
      {"", middle},
      {"10,20,160,200", middle},
      {"970,20,300,200", middle},
      {"10,650,300,200", middle},
      {"-271,20,300,200", middle},
      {"2147483647,0,2147483647,200", middle},
  };
  for (const auto& [stored, expected] : cases) {
    ASSERT_TRUE(WriteProfileString("Consign.ini", "UI", "FloatPos", stored));
    EXPECT_EQ(StoredFloatPlace("Consign.ini", {1000, 700}, 255), expected) << stored.bytes();
  }
}

TEST(TradePlacement, TheTwoListsShareThePageByTheSettings) {
  const struct {
    TradeSettings settings;
    int width;
    QSize first;
    QSize second;
  } cases[] = {
      {{.p_percent = 300'000}, 1000, {1000, 60}, {1000, 137}},
      {{.left = true}, 1000, {532, 200}, {466, 200}},
      {{.left = true}, 700, {460, 200}, {238, 200}},
      {{.left = true, .lay_out_1 = 1, .lay_out_2 = 0}, 700, {238, 200}, {460, 200}},
      {{.left = true}, 470, {306, 200}, {162, 200}},
      {{.left = true}, 300, {150, 200}, {148, 200}},
  };
  for (const auto& [settings, width, first, second] : cases) {
    const ListSplit split = SplitListArea({width, 200}, settings);
    EXPECT_EQ(split.first.size(), first) << width;
    EXPECT_EQ(split.second.size(), second) << width;
  }
}

}  // namespace
}  // namespace vexa
