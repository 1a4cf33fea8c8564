// The main frame as a window: its place, its border, closing it, and what a restart brings back.
#include <QDialog>
#include <QScreen>

#include "core/settings/configure_mgr.h"
#include "core/settings/frame_options.h"
#include "core/settings/theme.h"
#include "journey/watch_view.h"
#include "shell/frame/frame_border.h"
#include "shell/link/login_flow.h"
#include "support/gui/modal_script.h"
#include "support/ui/user.h"
#include "ui/skin/skin.h"
#include "ui/window/menu_bar.h"
#include "views/pages/page_store.h"
#include "views/panes/view_switching.h"

namespace vexa {
namespace {

using testing::ElementsAre;

constexpr QRect kPlace(40, 30, 700, 500);

void SetParameter(GbkView key, GbkView value) {
  ASSERT_TRUE(ConfigureMgr::GetInstance().SetString(ConfigFile::kSetting, "Parameter", key, value));
}

void SaveAs(TMultiViewMain& page, const QString& name) {
  ModalScript script;
  script.OnDialog([&](QDialog& dialog) {
    ShowActive(dialog);
    Click(*dialog.findChild<QWidget*>("Edit1"));
    TypeText(name);
    PressKey(Qt::Key_Return);
  });
  SavePageAs(page);
}

TEST(FrameJourney, ThePlaceAndTheSettingsSurviveARestart) {
  Terminal terminal;
  ASSERT_TRUE(terminal.Start());
  EXPECT_TRUE(terminal.frame().isMaximized());
  EXPECT_TRUE(terminal.frame().menu_bar().title().contains("模拟行情"));
  terminal.frame().showNormal();
  terminal.frame().setGeometry(kPlace);
  FrameOptions::Current().tick_chart_first = false;
  SelectTheme(1);

  ASSERT_TRUE(terminal.Restart());

  EXPECT_FALSE(terminal.frame().isMaximized());
  EXPECT_EQ(terminal.frame().geometry(), kPlace);
  EXPECT_FALSE(FrameOptions::Current().tick_chart_first);
  EXPECT_TRUE(FrameOptions::Current().trend_chart_first);
  EXPECT_EQ(CurrentTheme(), 1);
}

TEST(FrameJourney, ACancelledLoginSavesNothing) {
  Terminal terminal;
  SetParameter("WndPos", "0,40,30,700,500");
  const Path settings = ConfigureMgr::GetInstance().UserFilePath(ConfigFile::kSetting);
  const Gbk before = ReadText(settings);

  ASSERT_FALSE(terminal.Start(&QDialog::reject));
  EXPECT_TRUE(terminal.frame().close());

  EXPECT_EQ(terminal.frame().page(), nullptr);
  EXPECT_THAT(terminal.prompts().TakeTexts(), ElementsAre());
  EXPECT_EQ(ReadText(settings), before);
}

TEST(FrameJourney, TheBorderResizesANormalWindowDownToItsSmallestSize) {
  Terminal terminal;
  SetParameter("WndPos", "0,40,30,700,500");
  ASSERT_TRUE(terminal.Start());
  TMFrame& frame = terminal.frame();
  EXPECT_EQ(ColorAt(frame, 0, 100), CurrentSkin().colors.window_border_outer);
  EXPECT_EQ(ColorAt(frame, 2, 100), CurrentSkin().colors.window_border_inner);

  const auto drag = [&](QPoint from, QPoint to) {
    PressMouse(frame, from);
    MoveMouse(frame, to);
    ReleaseMouse(frame, to);
  };
  drag({699, 200}, {649, 250});
  EXPECT_EQ(frame.geometry(), QRect(40, 30, 650, 500));
  drag({649, 499}, {10, 10});
  EXPECT_EQ(frame.geometry(), QRect(kPlace.topLeft(), kSmallestFrame));
}

TEST(FrameJourney, ClosingAsksFirst) {
  const QString leave = "退出金融投资分析系统？  ";
  const QString save = "对默认页面所作的修改不会被保存，是否另存当前页面？  ";
  Terminal terminal;
  ASSERT_TRUE(terminal.Start());
  const auto closes_on = [&](Answer answer) {
    terminal.prompts().WillAnswer(answer);
    return terminal.frame().close();
  };

  EXPECT_FALSE(closes_on(Answer::kNo));
  NewPage(terminal.page());
  EXPECT_FALSE(closes_on(Answer::kCancel));
  EXPECT_FALSE(closes_on(Answer::kYes));
  EXPECT_THAT(terminal.prompts().TakeTexts(),
              ElementsAre(leave, save, save, "请先指定空白窗口的内容。  "));

  ChangeContent(terminal.active_view(), Msg::kShowQuoteTable);
  ModalScript script;
  script.OnDialogPress("取消");
  EXPECT_FALSE(closes_on(Answer::kYes)) << "the page was to be saved, and is not";
  EXPECT_EQ(GetDataClientMask(), kBothClientBits);

  EXPECT_TRUE(closes_on(Answer::kNo));
  EXPECT_EQ(GetDataClientMask(), 0);
}

TEST(FrameJourney, APageOfTheUsersOwnIsFoundAgainAsItWasLeft) {
  Terminal terminal;
  terminal.view_kinds().Register<WatchView>(WatchView::kType);
  ASSERT_TRUE(terminal.Start());
  const auto run = [&](Msg command) {
    terminal.active_view().PostToPage(command);
    DrainEvents();
  };
  const auto panes = [&] {
    std::set<std::tuple<int, int, ViewType>> found;
    for (const auto* view : terminal.page().views())
      found.insert({view->x(), view->y(), view->type()});
    return found;
  };
  TMultiViewMain& page = terminal.page();
  const QRect top = WatchView::Show(terminal, sim_stock::kCopper).geometry();
  run(Msg::kSplitVertically);
  page.ReplaceView(*page.views().back(), WatchView::Of(sim_stock::kGold));
  DrainEvents();
  const QPoint edge(terminal.active_view().geometry().right() + 3, top.center().y());
  PressMouse(page, edge);
  MoveMouse(page, edge - QPoint(100, 0));
  ReleaseMouse(page, edge - QPoint(100, 0));
  EXPECT_LT(terminal.active_view().width(), top.width() / 2 - 50);
  for (const Msg command :
       {Msg::kZoomPane, Msg::kShowKLineChart, Msg::kGoBack, Msg::kRestorePane}) {
    run(command);
  }
  SaveAs(page, "我的页面");
  const Path file = page.path();
  const Bytes first_save = ReadBytes(file);
  SavePage(page);
  EXPECT_EQ(ReadBytes(file), first_save);

  // Saved by the close alone.
  run(Msg::kSplitHorizontally);
  page.ReplaceView(*page.views().back(), WatchView::Of(sim_stock::kSugar));
  DrainEvents();
  const auto left = panes();
  ASSERT_TRUE(terminal.Restart());

  EXPECT_EQ(terminal.page().path(), file);
  EXPECT_EQ(panes(), left);
  EXPECT_TRUE(WaitUntil([&] {
    const std::set<SimStock> shown = {sim_stock::kCopper, sim_stock::kGold, sim_stock::kSugar};
    return std::ranges::includes(terminal.simulator().Subscriptions(), shown);
  }));
}

TEST(FrameJourney, AServerMayAskForARestartButNotRefuseTheUserToGoOn) {
  Terminal terminal;
  ASSERT_TRUE(terminal.Start());
  const auto is_asked = [&] { return !terminal.prompts().shown().empty(); };
  terminal.simulator().DemandRestart();
  ASSERT_TRUE(WaitUntil(is_asked));
  terminal.simulator().DemandRestart();
  DrainEvents();
  EXPECT_TRUE(terminal.frame().isVisible());
  EXPECT_EQ(terminal.prompts().TakeTexts().size(), 1);

  ASSERT_TRUE(terminal.Restart());
  FrameOptions::Current().trend_chart_first = false;
  terminal.prompts().WillAnswer(Answer::kOk);
  terminal.simulator().DemandRestart();

  ASSERT_TRUE(WaitUntil([&] { return !terminal.frame().isVisible(); }));
  EXPECT_TRUE(terminal.frame().RestartRequested());
  EXPECT_THAT(terminal.prompts().TakeTexts(),
              ElementsAre("因系统重要数据升级，客户端必须立刻重启，点击确定完成重启。"));
  ASSERT_TRUE(terminal.Restart());
  EXPECT_FALSE(FrameOptions::Current().trend_chart_first);
}

}  // namespace
}  // namespace vexa
