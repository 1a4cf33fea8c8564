/*
 * Drives tool tips, popup menus and an owner-drawn panel with simulated input and checks sizes,
 * visibility and which handlers ran. Popup returns only when its menu has closed, so the tests
 * that show one queue their steps in a ModalScript first and read the outcome afterwards. The
 * panel test answers the panel's questions through reference arguments of its signals and then
 * compares the window's geometry.
 */
#include <gmock/gmock.h>

#include <QTest>

#include "platform/gui/paint/image.h"
#include "support/gui/input.h"
#include "support/gui/modal_script.h"
#include "support/platform/waiting.h"
#include "support/ui/user.h"
#include "ui/controls/panels.h"
#include "ui/window/menu_item.h"
#include "ui/window/tool_tip.h"

namespace vexa {
namespace {

// A line is 12 pixels high, a digit or space 6 wide and a Chinese character 12, with 5 added both
// ways: 最新 123 gives 2 * 12 + 4 * 6 + 5 = 53. A closing line break adds no line, empty text gets
// no margin, and only 511 of the 600 characters count.
TEST(ToolTip, MeasuresLines) {
  const std::pair<QString, QSize> cases[] = {
      {"", {0, 0}},
      {"最新 123", {53, 17}},
      {"1\r\n\r\n22", {17, 41}},
      {"1\r\n", {11, 17}},
      {QString(600, u'价'), {511 * 12 + 5, 17}},
  };
  for (const auto& [text, size] : cases) EXPECT_EQ(EToolTip::MeasureText(text), size);
}

TEST(ToolTip, FollowsItsParentAndGetsOutOfTheWay) {
  QWidget window;
  auto* chart = new QWidget(&window);
  auto* tip = new EToolTip(&window);
  ShowAndActivate(window);
  EXPECT_FALSE(tip->isVisible());

  tip->ShowAt({5, 6}, "1", chart);
  EXPECT_EQ(tip->parentWidget(), chart);
  EXPECT_EQ(tip->geometry(), QRect(5, 6, 11, 17));
  EXPECT_EQ(PixelAt(tip->grab().toImage(), {1, 1}), Rgb(255, 255, 231));
  EXPECT_TRUE(tip->isVisible());
  HoverMouse(*tip, {2, 2});
  EXPECT_FALSE(tip->isVisible());
  // Hovering has hidden the tip, so it is shown again; otherwise the last check would pass without
  // the empty text doing anything.
  tip->ShowAt({}, "1");
  tip->ShowAt({}, "");
  EXPECT_FALSE(tip->isVisible());
}

TEST(Menu, ShowsVisibleItemsAndRunsTheChosenOne) {
  QWidget owner;
  TPopupMenu menu(&owner);
  QStringList log;
  menu.Add("后退        ESC");
  menu.Add("隐藏").SetVisible(false);
  menu.AddSeparator();
  TMenuItem& themes = menu.Add("风格  (&S)", [&] { log << "about to show"; });
  themes.Add("黑", [&] { log << "black"; });
  themes.Add("白", [&] { log << "white"; });
  menu.Add("加入自选      CTRL+Z").Add("我的板块");

  ModalScript script;
  script.InspectMenu([](QMenu& popup) {
    // The hidden item is left out, and the long run of spaces before a shortcut becomes a tab,
    // while the two spaces in the third caption stay.
    EXPECT_EQ(CaptionsOf(popup), QStringList({"后退\tESC", "-", "风格  (&S)", "加入自选\tCTRL+Z"}));
  });
  EXPECT_FALSE(menu.Popup({}));
  script.OnMenu({"风格", "白"});
  EXPECT_TRUE(menu.Popup({}));
  EXPECT_EQ(log, QStringList({"about to show", "about to show", "white"}));
}

TEST(Menu, AnItemReplacedWhileShownRunsNothing) {
  TPopupMenu menu(nullptr);
  menu.Add("撤单", [] { ADD_FAILURE(); });
  ModalScript script;
  // The popup still shows the old entry after the item behind it is gone; picking it must run
  // neither the old handler nor the new one.
  script.InspectMenu([&](QMenu& popup) {
    menu.Clear();
    menu.Add("下单", [] { ADD_FAILURE(); });
    ChooseMenuItem(popup, {"撤单"});
  });
  EXPECT_FALSE(menu.Popup({}));
}

TEST(Menu, RadioItemsExcludeTheirOwnGroupOnly) {
  TMenuItem menu;
  const TMenuItem& first = menu.Add("a").SetRadioItem(1).SetChecked(true);
  const TMenuItem& other_group = menu.Add("b").SetRadioItem(2).SetChecked(true);
  const TMenuItem& plain = menu.Add("c").SetChecked(true);
  // This item is checked before it joins group 1, so joining must also clear the first item.
  menu.Add("d").SetChecked(true).SetRadioItem(1);
  EXPECT_FALSE(first.Checked());
  EXPECT_TRUE(other_group.Checked());
  EXPECT_TRUE(plain.Checked());
}

TEST(Menu, NeitherASlipNorAnImpatientSecondRightClickPicks) {
  QWidget list;
  TPopupMenu menu(&list);
  int picks = 0;
  menu.Add("快捷锁仓", [&] { ++picks; });
  menu.Add("更多").Add("快捷平仓", [&] { ++picks; });
  menu.AttachTo(list);
  list.resize(300, 200);
  ShowActive(list);
  ModalScript script;
  for (const int row : {0, 1}) {
    script.InspectMenu([&](QMenu& popup) {
      QMenu* shown = &popup;
      // Reads shown by reference, so after the switch below it works on the submenu.
      const auto slip_to = [&](int item) {
        const QPoint middle = shown->actionGeometry(shown->actions()[item]).center();
        for (int step = 10; step >= 0; --step) MoveMouse(*shown, middle - QPoint(step, 0));
      };
      slip_to(row);
      if (row == 1) {
        shown = popup.actions()[1]->menu();
        ASSERT_TRUE(WaitUntil([&] { return shown->isVisible(); }));
        slip_to(0);
      }
      const QPoint item = shown->actionGeometry(shown->actions()[0]).center();
      ReleaseMouse(*shown, item, Qt::RightButton);
      EXPECT_TRUE(popup.isVisible());
      Click(*shown, item, Qt::RightButton);
      EXPECT_TRUE(popup.isVisible());
      Click(*shown, item);
      EXPECT_FALSE(popup.isVisible());
    });
    PressMouse(list, {}, Qt::RightButton);
    EXPECT_EQ(picks, row + 1);
  }
}

TEST(OwnerDrawPanel, HitZonesMoveAndSizeTheWindow) {
  TOwnerDrawPanel panel;
  panel.setWindowFlag(Qt::FramelessWindowHint);
  panel.setGeometry(100, 100, 200, 150);
  HitZone zone = HitZone::kClient;
  int presses = 0;
  QObject::connect(&panel, &TOwnerDrawPanel::OnNcHittest, [&](int, int, HitZone& z) { z = zone; });
  QObject::connect(&panel, &TOwnerDrawPanel::OnGetMinMaxInfo,
                   [](QSize& size) { size = {180, 50}; });
  QObject::connect(&panel, &TOwnerDrawPanel::OnLButtonDown, [&] { ++presses; });
  ShowAndActivate(panel);
  const std::pair<HitZone, QRect> steps[] = {
      {HitZone::kClient, {100, 100, 200, 150}},
      {HitZone::kCaption, {130, 110, 200, 150}},
      {HitZone::kTopLeft, {150, 120, 180, 140}},
      {HitZone::kBottom, {150, 120, 180, 150}},
  };
  // Each drag moves by (30, 10) from the geometry the last one left. With kTopLeft the right edge
  // stays at 330, so the minimum width of 180 stops the left edge at 150 instead of 160.
  for (const auto& [hit, geometry] : steps) {
    zone = hit;
    DragMouse(panel, {5, 5}, {35, 15});
    EXPECT_EQ(panel.geometry(), geometry);
  }
  EXPECT_EQ(presses, 1);
  // The zone is still kBottom from the last step, which decides the cursor.
  HoverMouse(panel, {5, 5});
  EXPECT_EQ(panel.cursor().shape(), Qt::SizeVerCursor);
}

}  // namespace
}  // namespace vexa
