/*
 * Pins which bars a chart's viewport shows and how a layout divides its height among panes.
 * Viewport cases set width, zoom and bar count, then scroll or zoom and read back the first bar
 * and the count. Pane cases start from one arranged layout, and the steps of a longer test build
 * on the calls before them.
 */
#include <gmock/gmock.h>

#include "chart/kline/model/kline_layout.h"
#include "chart/kline/model/kline_viewport.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::ElementsAreArray;

KLineViewport ViewportOf(int positions, int width, int zoom = 16) {
  KLineViewport viewport(zoom);
  viewport.SetWidth(width);
  viewport.SetPositionCount(positions);
  return viewport;
}

TEST(KLineViewport, LeavesRoomAfterTheNewestBar) {
  const struct {
    // A view at the newest bar keeps room free: zoom 16 shows 93 bars there, so 1000 - 93 = 907
    // comes first, while a scrolled view of the same width shows 100.
    int positions, width, zoom, first, shown;
  } cases[] = {
      {1000, 600, 16, 907, 93},   {50, 600, 16, 0, 50},    {2000, 600, 0, 884, 1116},
      {2000, 600, -7, 884, 1116}, {100, 600, 999, 81, 19}, {0, 600, 16, 0, 0},
      {10, -61, 16, 10, 0},
  };
  for (const auto& [positions, width, zoom, first, shown] : cases) {
    const KLineViewport viewport = ViewportOf(positions, width, zoom);
    EXPECT_EQ(viewport.FirstVisibleBar(), first) << positions << " at zoom " << zoom;
    EXPECT_EQ(viewport.VisibleBarCount(), shown) << positions << " at zoom " << zoom;
  }
}

TEST(KLineViewport, KeepsAScrolledPositionUntilItMeetsTheNewestOrIsGone) {
  KLineViewport viewport = ViewportOf(1000, 600);
  viewport.ScrollTo(500);
  viewport.SetPositionCount(1500);
  EXPECT_EQ(viewport.FirstVisibleBar(), 500);
  EXPECT_EQ(viewport.VisibleBarCount(), 100);
  // Moves just far enough: bars 501 to 600 fill the 100 places.
  viewport.Reveal(600);
  EXPECT_EQ(viewport.FirstVisibleBar(), 501);
  viewport.ScrollTo(1407);
  EXPECT_TRUE(viewport.following());

  viewport.ScrollTo(1350);
  // Widening pulls the first bar back, but the scrolled 1350 is remembered and returns with the
  // old width.
  viewport.SetWidth(1800);
  EXPECT_EQ(viewport.FirstVisibleBar(), 1500 - viewport.FittingCount());
  viewport.SetWidth(600);
  EXPECT_EQ(viewport.FirstVisibleBar(), 1350);

  viewport.ScrollTo(500);
  // Only bars 0 to 499 remain, so position 500 is gone and the view follows the newest again.
  viewport.SetPositionCount(500);
  EXPECT_TRUE(viewport.following());
}

TEST(KLineViewport, ZoomsToTheWidestBarsThatFitAZone) {
  KLineViewport viewport = ViewportOf(5000, 400);
  viewport.ZoomTo(100, 20);
  EXPECT_EQ(viewport.zoom_level(), 24);
  EXPECT_EQ(viewport.FirstVisibleBar(), 100);
  viewport.ZoomTo(0, 4000);
  EXPECT_EQ(viewport.zoom_level(), 0);
}

class KLinePanes : public testing::Test {
 protected:
  KLinePanes() { layout_.Arrange({0, 0, 800, 1034}, AxisSide::kLeft); }

  std::vector<int> Heights() const {
    std::vector<int> heights;
    for (int i = 0; i < layout_.pane_count(); ++i) heights.push_back(layout_.Pane(i).Height());
    return heights;
  }

  KLineLayout layout_;
};

TEST_F(KLinePanes, TakeStoredSharesOnlyIfTheyArePossible) {
  // The last pane takes what the others leave, so 0.5 and 0.3 of 1000 pixels give it 200 whatever
  // the third share says.
  const struct {
    std::vector<float> stored;
    std::vector<int> heights;
  } cases[] = {
      {{}, {600, 160, 240}},
      {{0, 0.5F}, {600, 160, 240}},
      {{0.5F, 0.3F, 0.9F}, {500, 300, 200}},
      {{0.7F, 0.3F}, {700, 300, 0}},
      {{0.9F, 0.9F}, {600, 160, 240}},
  };
  for (const auto& [stored, heights] : cases) {
    layout_.SetPanes(3, stored);
    EXPECT_THAT(Heights(), ElementsAreArray(heights)) << testing::PrintToString(stored);
  }
}

TEST_F(KLinePanes, AreEnlargedDraggedAndRemoved) {
  layout_.SetPanes(4);
  layout_.ToggleEnlarged(layout_.Pane(2).Center().y());
  EXPECT_THAT(Heights(), ElementsAre(520, 0, 480, 0));
  EXPECT_DOUBLE_EQ(layout_.GetPaneRatio(1), 0.16);
  layout_.ToggleEnlarged(0);

  EXPECT_EQ(layout_.DividerAt({400, layout_.Pane(1).bottom - 1}), 2);
  EXPECT_EQ(layout_.DividerAt({10, layout_.Pane(1).bottom - 1}), std::nullopt);
  // The drag stops with 32 pixels left to pane 2: 160 + 160 = 288 + 32.
  layout_.MoveDivider(2, 5000);
  layout_.Arrange(layout_.chart(), AxisSide::kRight);
  EXPECT_THAT(Heights(), ElementsAre(520, 288, 32, 160));

  // Pane 0 takes the freed height: 520 + 288 = 808.
  layout_.RemovePane(1);
  EXPECT_THAT(Heights(), ElementsAre(808, 32, 160));
}

}  // namespace
}  // namespace vexa
