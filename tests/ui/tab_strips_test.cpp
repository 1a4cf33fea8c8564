/*
 * Tests two tab strips that scroll when their tabs do not fit. Clicks go to pixel positions, and
 * the visible rectangles or the item under a point then show how far the strip has scrolled.
 * Selection is followed through signals, which can also veto a change, take over a press or do the
 * drawing. Positions depend on tabs being 48 pixels wide with the captions used here.
 */
#include <gmock/gmock.h>

#include <QTest>

#include "platform/gui/paint/canvas.h"
#include "platform/gui/paint/image.h"
#include "support/gui/input.h"
#include "ui/controls/tabs/page_tab.h"
#include "ui/controls/tabs/tab_set.h"

namespace vexa {
namespace {

using testing::ElementsAre;

void Click(QWidget& widget, int x) { QTest::mouseClick(&widget, Qt::LeftButton, {}, {x, 10}); }

// Five tabs of 48 pixels, of which three fit beside the scroll buttons.
class TabSet : public testing::Test {
 protected:
  TabSet() {
    tabs_.SetTabs({"上海", "大连", "郑州", "中金", "abcd"});
    tabs_.SetTabIndex(1);
    tabs_.resize(200, 20);
    ShowAndActivate(tabs_);
  }

  TVexaTabSet tabs_;
};

TEST_F(TabSet, ScrollsAsFarAsNeededAndComesBackWhenWidened) {
  EXPECT_EQ(tabs_.GetItemRect(2), Rect(96, 0, 144, 20));
  EXPECT_TRUE(tabs_.GetItemRect(3).IsEmpty());
  EXPECT_EQ(tabs_.ItemAtPosI({171, 5}), TVexaTabSet::kNoItem);
  // The right scroll button. Scrolling stops at tab 2, because the last three tabs then fit.
  Click(tabs_, 186);
  QTest::mouseDClick(&tabs_, Qt::LeftButton, {}, {186, 10});
  Click(tabs_, 186);
  EXPECT_EQ(tabs_.ItemAtPosI({0, 5}), 2);
  // Four tabs take 192 pixels and now fit beside the buttons, so the strip moves back by one to
  // fill the space.
  tabs_.resize(225, 20);
  EXPECT_EQ(tabs_.ItemAtPosI({0, 5}), 1);
  // The buttons keep to the right edge, so the left one has moved with the resize.
  Click(tabs_, 197);
  EXPECT_EQ(tabs_.ItemAtPosI({0, 5}), 0);
  // All five tabs need exactly 240 pixels, so the last one reaches the edge and no room goes to
  // buttons.
  tabs_.resize(240, 20);
  EXPECT_EQ(tabs_.ItemAtPosI({239, 5}), 4);
}

TEST_F(TabSet, TheSelectedTabComesIntoSight) {
  for (const int index : {4, 3, 0}) {
    tabs_.SetTabIndex(index);
    EXPECT_FALSE(tabs_.GetItemRect(index).IsEmpty()) << index;
  }
  tabs_.SetTabIndex(2);
  // Narrowing must not push the selected tab out of sight either.
  tabs_.resize(130, 20);
  EXPECT_FALSE(tabs_.GetItemRect(2).IsEmpty());
}

TEST_F(TabSet, SelectsUnlessVetoedOrTheOwnerTakesThePress) {
  QObject::connect(&tabs_, &TVexaTabSet::OnChange,
                   [](int to, bool& allowed) { allowed = to != 0; });
  Click(tabs_, 10);
  EXPECT_EQ(tabs_.TabIndex(), 1);
  Click(tabs_, 100);
  EXPECT_EQ(tabs_.TabIndex(), 2);

  std::pair<int, int> pressed;
  QObject::connect(&tabs_, &TVexaTabSet::OnLButtonDown,
                   [&](int index, int offset) { pressed = {index, offset}; });
  Click(tabs_, 90);
  // The offset counts from the tab's right edge: tab 1 ends at 96, and 96 - 90 = 6. With a handler
  // connected the press no longer selects.
  EXPECT_EQ(pressed, std::pair(1, 6));
  EXPECT_EQ(tabs_.TabIndex(), 2);
}

TEST_F(TabSet, HandsEachItemAndItsStateToTheOwner) {
  QStringList drawn;
  // Each paint starts with the background, so the list holds the last paint only. The scroll
  // buttons come through the same signal as the tabs.
  QObject::connect(&tabs_, &TVexaTabSet::OnDrawBackGround, [&] { drawn.clear(); });
  QObject::connect(&tabs_, &TVexaTabSet::OnDrawItem,
                   [&](Canvas&, const Rect&, const QString& caption, bool selected, bool hot) {
                     drawn.append(caption + (selected ? "*" : "") + (hot ? "!" : ""));
                   });
  HoverMouse(tabs_, {190, 5});
  tabs_.grab();
  EXPECT_EQ(drawn.join(u' '), "上海 大连* 郑州 < >!");
}

// Each title takes 48 pixels; two fit, and the third is cut.
class PageTab : public testing::Test {
 protected:
  PageTab() {
    strip_.SetTitles(QStringList(200, "新闻"));
    strip_.resize(160, 24);
    QObject::connect(&strip_, &TVXPageTab::OnTitleChange, [this](int i) { changes_.push_back(i); });
    ShowAndActivate(strip_);
  }

  TVXPageTab strip_;
  std::vector<int> changes_;
};

TEST_F(PageTab, AChosenTitleComesIntoFullView) {
  // Whole tabs start at x 16 and the area ends at 144, so the third tab shows 32 of its 48 pixels.
  EXPECT_EQ(strip_.TabRect(2), Rect(112, 0, 144, 24));
  Click(strip_, 30);
  Click(strip_, 130);
  EXPECT_EQ(strip_.TabRect(2), Rect(64, 0, 112, 24));
  // After scrolling, the end of tab 0 still shows here, left of the first whole tab, and can be
  // clicked.
  Click(strip_, 13);
  EXPECT_EQ(strip_.TabRect(0).Width(), 48);

  strip_.resize(900, 24);
  strip_.AddTitle("多余");
  // The strip keeps 128 titles of the 200, so 127 is the last valid index. Selecting it twice
  // reports one change, and 128 and -1 are ignored.
  for (const int index : {127, 127, 128, -1}) strip_.SetActiveTabItem(index);
  EXPECT_EQ(strip_.TabRect(127).Width(), 48);
  EXPECT_THAT(changes_, ElementsAre(2, 0, 127));
}

TEST_F(PageTab, SpinsAndArrowKeysScrollWithoutSelecting) {
  strip_.SetTitles(QStringList(4, "新闻"));
  Click(strip_, 5);
  EXPECT_EQ(strip_.TabRect(0).left, 16);
  // More clicks than needed: scrolling ends once the last two of the four tabs are in full view.
  for (int i = 0; i < 5; ++i) Click(strip_, 155);
  EXPECT_EQ(strip_.TabRect(2).left, 16);
  QTest::keyClick(&strip_, Qt::Key_Left);
  EXPECT_EQ(strip_.TabRect(1).left, 16);
  EXPECT_THAT(changes_, ElementsAre());
}

TEST_F(PageTab, PaintsTheActiveTabInItsOwnColourOrShaded) {
  const auto color_at = [&](int x, int y) { return PixelAt(strip_.grab().toImage(), {x, y}); };
  EXPECT_EQ(color_at(22, 2), Color::kBlack);
  EXPECT_EQ(color_at(72, 2), Color::kSilver);
  EXPECT_EQ(color_at(64, 22), Color::kDesktop);
  strip_.SetLook({.button_color = Rgb(55, 55, 55), .slope = 0});
  EXPECT_EQ(color_at(13, 12), Rgb(55, 55, 55));
  // Near the top the colour is 60 lighter per channel than at mid-height: 55 + 60 = 115.
  EXPECT_EQ(color_at(13, 3), Rgb(115, 115, 115));
}

}  // namespace
}  // namespace vexa
