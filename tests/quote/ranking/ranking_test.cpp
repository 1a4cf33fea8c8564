/*
 * Checks rankings from the reply's bytes to the keys pressed in their view. RankedRecord makes the
 * records of a reply and BlockOf the block they belong to; RankBlock turns both into rows with a
 * value, a price and a color. Tests that build records or blocks create a TestStore first, because
 * both look their instruments up through it. The fixture at the end shows a real ranking view on a
 * page and drives it with keys, clicks and timer notices.
 */
#include <gmock/gmock.h>

#include "core/no_value.h"
#include "core/settings/theme.h"
#include "quote/ranking/ranking_view.h"
#include "quote/sorting/idle_quotes.h"
#include "quote/sorting/row_sorts.h"
#include "support/platform/waiting.h"
#include "support/quote/board_page.h"
#include "support/ui/user.h"

namespace vexa {
namespace {

using testing::ElementsAre;

template <typename... Figures>
Bytes RankedRecord(GbkView code, Figures... figures) {
  Bytes reply;
  AppendRanked(reply, TestStore::Stock(code), figures...);
  return reply;
}

// The block is looked up again by the id that SetBlock returns, so the reference is to the stored
// block and not to the local list of items.
BLOCK& BlockOf(std::initializer_list<GbkView> codes) {
  std::vector<STKPTR> items;
  for (const GbkView code : codes) items.push_back(TestStore::Stock(code));
  return *Blocks().FindBlockById(Blocks().SetBlock({.identity = "ranked", .items = items}));
}

// Runs each case in both directions, because the value that comes last depends on the direction:
// an empty expectation stands for MissingSortValue of that direction.
TEST(Ranking, EachCriterionHasItsValueAndItsStandIn) {
  using enum ColumnId;
  TestStore store;
  const BLOCK& block = BlockOf({"010101"});
  const auto record = [](auto... figures) { return RankedRecord("010101", figures...); };
  // Amplitude is (1100 - 900) / 1000 = 20 % and order ratio (1 - 3) / (1 + 3) = -50 %. Some gaps
  // get a neutral figure that still ranks among the others, such as 0 for an amount that is no
  // number or 1 for a volume ratio over 0.01; others count as missing.
  const struct {
    ColumnId column;
    Bytes reply;
    // Nothing for the value that comes last.
    std::optional<double> value;
  } cases[] = {
      {kAmount, record(123456.7), 123456.7},
      {kAmount, record(std::nan("")), 0},
      {kAmount, {}, 0},
      {kChangePercent, record(900, 1000), -10},
      {kChangePercent, record(900, kNoValue), {}},
      {kChangePercent, record(kNoValue, 1000), {}},
      {kAmplitude, record(1100, 900, 1000), 20},
      {kAmplitude, record(1100, 900, kNoValue), {}},
      {kVolumeRatio, record(5.0, 0.01), 1},
      {kOrderRatio, record(1.0, 3.0), -50},
      {kOrderRatio, record(0.0, 0.0), 0},
      {kFastChange, record(1010, 1000), 1},
      {kFastChange, record(1010, kNoValue), 0},
      {kActivity, record(7.5), 7.5},
      {kInterestRatio, record(150, 200), 0.75},
      {kInterestRatio, record(150, 0), {}},
  };
  for (const auto& [column, reply, value] : cases) {
    for (const bool descending : {true, false}) {
      // An instrument without any record still has its row, so at(0) must find one even for the
      // empty reply.
      EXPECT_EQ(RankBlock(block, {u"", column, descending}, reply, 1).at(0).value,
                value.value_or(MissingSortValue(descending)))
          << static_cast<int>(column);
    }
  }
}

// The reply lists its records in another order than the block and has none for 010101, so rows can
// only come out right if each record is matched by its instrument.
TEST(Ranking, RecordsGoToTheirInstrumentsWhoseIdleQuotesTheyFill) {
  TestStore store;
  const BLOCK& block = BlockOf({"010101", "010102", "030101", "030105"});
  // A price of 80 is already there, yet the row must show 90, the figure in the record.
  store.Quote("030101").last = 80;
  Bytes reply = RankedRecord("030105", 110, 100);
  Append(reply, RankedRecord("030101", 90, 100));
  Append(reply, RankedRecord("010102", 220, 200));
  FillIdleQuotes(reply, ColumnId::kChangePercent);
  const auto ranked = [&](bool descending) {
    std::vector<std::tuple<STKPTR, double, ThemeColor>> rows;
    for (const ISCI& row :
         RankBlock(block, {u"", ColumnId::kChangePercent, descending}, reply, 9)) {
      rows.emplace_back(row.stock, row.price, row.color);
    }
    return rows;
  };
  const std::tuple first(store.Stock("010102"), 220.0, ThemeColor::kRising);
  const std::tuple its_equal(store.Stock("030105"), 110.0, ThemeColor::kRising);
  const std::tuple fallen(store.Stock("030101"), 90.0, ThemeColor::kFalling);
  const std::tuple left_out(store.Stock("010101"), 0.0, ThemeColor::kVolume);
  // The changes are +10 % for 010102 and 030105 and -10 % for 030101. The equal pair keeps the
  // order of the block in both directions instead of being reversed, and the instrument without a
  // record is last both times.
  EXPECT_THAT(ranked(true), ElementsAre(first, its_equal, fallen, left_out));
  EXPECT_THAT(ranked(false), ElementsAre(fallen, first, its_equal, left_out));
}

TEST(Ranking, ValuesAreWrittenAsTheirPaneHasIt) {
  using enum RankingFormat;
  // Amounts change their unit with their size: 9999.99 stays as it is, 123456.7 / 10,000 becomes
  // 12.35万 and -2.5e8 / 1e8 becomes -2.50亿. Zero is a figure like any other, while 1e15 of either
  // sign is written as dashes.
  const std::tuple<double, RankingFormat, QString> cases[] = {
      {0, kTwoPlaces, "0.00"},      {0, kThreePlaces, "0.000"},     {-1e15, kTwoPlaces, "---"},
      {1e15, kThreePlaces, "---"},  {123456.7, kAmount, "12.35万"}, {9999.99, kAmount, "9999.99"},
      {-2.5e8, kAmount, "-2.50亿"},
  };
  for (const auto& [value, format, text] : cases) {
    EXPECT_EQ(RankedValueText(value, format).view().toString(), text);
  }
}

class RankingView : public testing::Test {
 protected:
  // PressKey names no widget, so the window has to be active for the keys to reach the view.
  RankingView() { ShowActive(page_.window()); }

  static ViewFactory OnlyRankings() {
    ViewFactory kinds;
    kinds.Register<TInteSort>(ViewType::kRanking);
    return kinds;
  }

  // The cast holds because OnlyRankings registers TInteSort for this view type.
  TInteSort& Show(BlockId block) {
    VIEW_ATTR_15 attr = DefaultViewAttr(ViewType::kRanking);
    attr.blocks = {block};
    return static_cast<TInteSort&>(page_.Show(attr));
  }

  // Declared before the page, so that the instruments exist before the page is built and until it
  // is gone.
  TestStore store_{TestStore::Content::kShipped};
  TestPage page_{OnlyRankings()};
};

TEST_F(RankingView, TheSelectionWrapsFromPaneToPane) {
  TInteSort& view = Show(BlockOf({"010101"}).id);
  const int last = view.look().rows_per_pane - 1;
  // The panes are numbered row by row, three to a row. Left from pane 0 wraps to 2, Up from its
  // first row goes to the last row of pane 8 in the same column, Right wraps from 8 to 6, and Down
  // from the last row there returns to the top of pane 0.
  const std::pair<Qt::Key, TInteSort::Selection> steps[] = {
      {Qt::Key_Left, {2, 0}}, {Qt::Key_Up, {8, last}}, {Qt::Key_Right, {6, last}},
      {Qt::Key_Down, {0, 0}}, {Qt::Key_Down, {0, 1}},  {Qt::Key_Right, {1, 1}},
  };
  for (const auto& [key, selection] : steps) {
    PressKey(key);
    EXPECT_TRUE(view.selection() == selection) << selection.pane;
  }
  const Rect pane = view.look().PaneRect(4);
  Click(view, QPoint(pane.left + 9, pane.top + 2));
  EXPECT_TRUE(view.selection() == (TInteSort::Selection{4, 0}));
  Click(view, QPoint(pane.left + 9, pane.bottom - 1));
  EXPECT_TRUE(view.selection() == (TInteSort::Selection{4, last}));
}

TEST_F(RankingView, WithoutBlockLinkOrRoomItTakesEveryKeyAndClick) {
  // The id 999 belongs to no block made here, and the smallest size leaves no room for panes.
  // Return and a double click must then open nothing, so the view has to be the active one at the
  // end of each round.
  for (const BlockId block : {BlockOf({"010101"}).id, BlockId{999}}) {
    for (const QSize size : {QSize(900, 600), QSize(60, 40), QSize(4, 4)}) {
      page_.window().resize(size);
      TInteSort& view = Show(block);
      for (const Qt::Key key :
           {Qt::Key_Up, Qt::Key_Down, Qt::Key_Left, Qt::Key_Right, Qt::Key_Return}) {
        PressKey(key);
      }
      DoubleClick(view, QPoint(1, view.height() - 1));
      page_.NotifyViews({.code = NoticeCode::kTimer, .pulse = TimerPulse::kSort});
      view.grab();
      DrainEvents();
      EXPECT_EQ(&page_.active(), &view);
    }
  }
}

}  // namespace
}  // namespace vexa
