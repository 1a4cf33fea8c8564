/*
 * Exercises the window's own menu bar, which also serves as its title bar, and the skins that
 * supply its pictures, colours and sizes. The bar is clicked at pixel positions, and menu handlers
 * write to a log whose order shows what ran when. Opened menus are handled by a script that must
 * be set up before the press that opens them. The skin has to be selected before the bar is built.
 * The last tests load skins from a temporary home directory without any bar.
 */
#include "ui/window/menu_bar.h"

#include <gmock/gmock.h>

#include <QTest>

#include "platform/gui/paint/image.h"
#include "support/gui/input.h"
#include "support/gui/modal_script.h"
#include "support/platform/temp_home.h"
#include "support/platform/waiting.h"
#include "support/ui/user.h"
#include "ui/skin/skin.h"
#include "ui/skin/tool_image.h"

namespace vexa {
namespace {

constexpr SkinChoice kShippedSkins[] = {
    {UiLayout::kToolBarLeft, 0}, {UiLayout::kToolBarTop, 0}, {UiLayout::kToolBarTop, 1}};

class MenuBar : public testing::Test {
 protected:
  MenuBar() {
    SelectSkin(ConfiguredSkin());
    menu_.Add("系统", [this] { log_ << "opening"; }).Add("退出", [this] { log_ << "quit"; });
    // The hidden entry takes no place on the bar, so index 1 is the entry added after it.
    menu_.Add("板块").SetVisible(false);
    menu_.Add("网站", [this] { log_ << "web"; });
    bar_ = new EMenuBar(menu_, &frame_);
    // Without a system frame the window's position equals that of its contents, which the position
    // checks rely on.
    frame_.setWindowFlag(Qt::FramelessWindowHint);
    frame_.setGeometry(50, 50, 700, 300);
    bar_->resize(700, bar_->height());
    ShowAndActivate(frame_);
  }

  void Click(int x, int y) {
    QTest::mouseClick(bar_, Qt::LeftButton, {}, {x, y});
    DrainEvents();
  }
  void ClickItem(int index) { Click(bar_->ItemRect(index).Center().x(), 10); }
  // Where the right-hand picture starts while the bar is 700 pixels wide.
  int RightPictureLeft() const { return 700 - ImageSize(CurrentSkin().pictures.right_top).width(); }

  TempHome home_{TempHome::Content::kShipped};
  QStringList log_;
  // Declared before the frame, so that the frame and the bar it owns are destroyed while the menu
  // still exists.
  TMainMenu menu_;
  QWidget frame_;
  EMenuBar* bar_;
};

// The first click opens the menu and chooses nothing, the second chooses the item, and the third
// runs a caption without a menu. Each opening logs the caption's handler first.
TEST_F(MenuBar, CaptionsRunTheirHandlerAndThenTheChosenItem) {
  ModalScript script;
  script.InspectMenu([&](QMenu& popup) {
    EXPECT_EQ(popup.x(), frame_.x() + bar_->ItemRect(0).left);
    EXPECT_EQ(PixelAt(bar_->grab().toImage(), bar_->ItemRect(0).TopLeft() + QPoint(4, 4)),
              CurrentSkin().colors.hot_background);
  });
  ClickItem(0);
  script.OnMenu({"退出"});
  ClickItem(0);
  ClickItem(1);
  EXPECT_EQ(log_, QStringList({"opening", "opening", "quit", "web"}));
}

TEST_F(MenuBar, APressOnAnotherCaptionLeavesAnOpenMenuForThat) {
  const QPoint web = bar_->ItemRect(1).Center();
  for (const bool is_tap : {false, true}) {
    ModalScript script;
    script.InspectMenu([&](QMenu& popup) {
      // The open popup receives the mouse, so the caption's position is translated into the
      // popup's coordinates.
      const QPoint spot = popup.mapFromGlobal(bar_->mapToGlobal(web));
      PressMouse(popup, spot);
      // The press alone must already switch captions; a release that follows must not trigger the
      // caption again.
      if (is_tap) ReleaseMouse(popup, spot);
    });
    ClickItem(0);
  }
  EXPECT_EQ(log_, QStringList({"opening", "web", "opening", "web"}));
}

// Both paths end on the first item. The one that goes 16 pixels down chooses it on release. The
// one that goes 7 pixels counts as a slip of the hand and leaves the menu open.
TEST_F(MenuBar, OnePressOpensAMenuAndChoosesWhereItIsDraggedButNotWhereItSlips) {
  const Rect title = bar_->ItemRect(0);
  const QPoint start(title.left + 4, title.bottom - 1);
  for (const QPoint way : {QPoint(5, 16), QPoint(5, 7)}) {
    const bool is_drag = way.y() > 10;
    ModalScript script;
    script.InspectMenu([&](QMenu& popup) {
      const QPoint end = popup.mapFromGlobal(bar_->mapToGlobal(start + way));
      ASSERT_EQ(popup.actionAt(end), popup.actions()[0]);
      // Approaches in single pixels from the right, so the popup sees movement before the release.
      for (int step = 10; step >= 0; --step) MoveMouse(popup, end + QPoint(step, 0));
      ReleaseMouse(popup, end);
      EXPECT_EQ(popup.isVisible(), !is_drag);
    });
    PressMouse(*bar_, start);
  }
  EXPECT_EQ(log_, QStringList({"opening", "quit", "opening"}));
}

TEST_F(MenuBar, ItemsThatDoNotFitComeBackWhenItWidens) {
  const Rect second = bar_->ItemRect(1);
  EXPECT_EQ(second.left, bar_->ItemRect(0).right);
  // The width is that of the right picture plus the second item's right edge. The item would touch
  // the picture exactly and is left out; one pixel more brings it back.
  bar_->resize(700 - RightPictureLeft() + second.right, bar_->height());
  EXPECT_EQ(bar_->ItemAt(second.Center()), EMenuBar::kNoItem);
  bar_->resize(bar_->width() + 1, bar_->height());
  EXPECT_EQ(bar_->ItemAt(second.Center()), 1);
}

TEST_F(MenuBar, MovesMaximizesAndClosesItsWindow) {
  DragMouse(*bar_, {300, 10}, {320, 40});
  EXPECT_EQ(frame_.pos(), QPoint(70, 80));
  QTest::mouseDClick(bar_, Qt::LeftButton, {}, {300, 10});
  ASSERT_TRUE(WaitUntil([&] { return frame_.isMaximized(); }));
  const QPoint maximized = frame_.pos();
  DragMouse(*bar_, {300, 10}, {320, 40});
  // A maximized window must not follow the drag.
  EXPECT_EQ(frame_.pos(), maximized);
  Click(650, 15);
  EXPECT_FALSE(frame_.isMaximized());
  // One pixel below the close button, which still reacts at y 15 in the press that follows.
  Click(690, 16);
  EXPECT_TRUE(frame_.isVisible());
  QTest::mousePress(bar_, Qt::LeftButton, {}, {690, 15});
  DrainEvents();
  EXPECT_TRUE(frame_.isVisible()) << "a question would open while the button is down";
  QTest::mouseRelease(bar_, Qt::LeftButton, {}, {690, 15});
  DrainEvents();
  EXPECT_FALSE(frame_.isVisible());
}

TEST_F(MenuBar, SkinButtonsPostToTheFrame) {
  using enum CaptionButtonPressed::Button;
  Mailbox frame;
  SetFrameHandle(frame.handle());
  std::vector<CaptionButtonPressed::Button> pressed;
  frame.On<CaptionButtonPressed>([&](const auto& message) { pressed.push_back(message.button); });
  // The positions pair up around the buttons' edges: 6 to 78 hits the first button and 83 to 155
  // the second, while 5, 79, 82 and 156 miss. Click drains the events, so posted messages have
  // arrived before the check.
  for (const int x : {5, 6, 78, 79, 82, 83, 155, 156}) Click(RightPictureLeft() + x, 20);
  EXPECT_THAT(pressed,
              testing::ElementsAre(kTradeWindow, kTradeWindow, kOnlineService, kOnlineService));
}

TEST(Skin, ShippedOnesAreComplete) {
  const TempHome home(TempHome::Content::kShipped);
  for (const SkinChoice choice : kShippedSkins) {
    SelectSkin(choice);
    const Skin& skin = CurrentSkin();
    EXPECT_EQ(skin.choice, choice);
    EXPECT_EQ(skin.tool_images.Count(), static_cast<int>(ToolImage::kMinute240) + 1);
    EXPECT_EQ(skin.tool_images.Image(0).pixelColor(0, 0).alpha(), 0);
    EXPECT_EQ(ImageSize(skin.pictures.left_bottom).height(), skin.sizes.status_bar_height);
    // The two pictures take turns in the same place, so they must be equally large.
    EXPECT_EQ(ImageSize(skin.pictures.restore), ImageSize(skin.pictures.maximize));
  }
}

// Only the first skin exists here, so asking for number 7 falls back to it. Colours are stored
// with red in the lowest byte, which makes 255 pure red. Entries that the file leaves out keep
// their defaults.
TEST(Skin, FallsBackToTheFirstAndToDefaults) {
  const TempHome home;
  WriteText(R"(skin\0\0\skin.ini)", "[Color]\r\nHighLightText=255\r\n[UI]\r\nPageBarWidth=30\r\n");
  SelectSkin({UiLayout::kToolBarTop, 7});
  EXPECT_EQ(CurrentSkin().choice, SkinChoice{});
  EXPECT_EQ(CurrentSkin().colors.highlight_text, Color::kRed);
  EXPECT_EQ(CurrentSkin().colors.hot_background, Rgb(215, 253, 198));
  EXPECT_EQ(CurrentSkin().sizes.page_bar_width, 30);
}

// Each picture is 2 pixels wide and the gradient fills the gap, reaching the end colour on its
// last pixel. With a gap of 4, pixel 1 is 255 * 1 / 3 = 85. A gap of 1 leaves no steps to divide
// by and takes the left colour.
TEST(Skin, JoinsItsEndPicturesWithAGradient) {
  QWidget bar;
  const auto middle = [&](int gap, int x) {
    bar.resize(4 + gap, 1);
    return PixelAt(
        JoinPictures(bar, MakeImage({2, 1}, Color::kBlack), MakeImage({2, 1}, Color::kRed)),
        {2 + x, 0});
  };
  EXPECT_EQ(middle(4, 1), Rgb(85, 0, 0));
  EXPECT_EQ(middle(4, 3), Color::kRed);
  EXPECT_EQ(middle(1, 0), Color::kBlack);
}

}  // namespace
}  // namespace vexa
