// Earlier days and other instruments in the intraday chart.
#include <QCalendarWidget>

#include "dialogs/blocks/block_tree.h"
#include "dialogs/blocks/stock_list_box.h"
#include "journey/trend_journey.h"
#include "net/info/info_client.h"
#include "net/link/clients.h"
#include "net/wire/history_requests.h"
#include "shell/commands/command_executor.h"
#include "shell/pages/page_commands.h"
#include "sim/info/reply.h"
#include "support/gui/modal_script.h"
#include "support/shell/menu_user.h"
#include "views/pages/page_list.h"

namespace vexa {
namespace {

using namespace std::chrono_literals;
using sim_stock::kCopper;
using sim_stock::kGold;
using sim_stock::kIndexFuture;
using testing::ElementsAre;

SimOptions StartingOn(SimDate date) { return {.start = BeijingTime(date, 10h)}; }

// Wednesday 25 February, the second day after the Spring Festival.
class TrendRecallJourney : public TrendJourney {
 protected:
  TrendRecallJourney() : TrendJourney(StartingOn(2026y / std::chrono::February / 25)) {}

  // Items that open a dialog need a handler to fill it in and close it; the others leave it empty.
  void Recall(const QString& item, std::function<void(QDialog&)> dialog = {}) {
    ChooseFromMainMenu(terminal_.frame(), {"特色功能", "历史回忆", item}, std::move(dialog));
    DrainEvents();
  }

  // Counts the days that have data, which can be fewer than were asked for. The pending check
  // keeps a count reached halfway from passing.
  [[nodiscard]] bool WaitForDays(size_t count) {
    return WaitUntil(
        [&] { return plot().runs.size() == count && !FindPendingRequest(FrameType::kDayTrend); });
  }

  // The days of February on whose evenings they began.
  std::vector<int> AskedEvenings() {
    // Keeps order and repeats, so a test sees when a day was asked for twice. The simulator's list
    // outlives a restart of the terminal.
    std::vector<int> days;
    for (const auto& [type, body] : simulator_.Requests(Port::kInfo)) {
      if (type != FrameType::kDayTrend) continue;
      days.push_back(PackedDateTime(ByteView(body).Read<DayTrendRequest>()->day).day());
    }
    return days;
  }
};

TEST_F(TrendRecallJourney, FiveDaysOverAHolidayAreAskedForOnceAndTodayStaysLive) {
  ASSERT_TRUE(Open(kGold));
  Recall("最近5日");
  ASSERT_TRUE(WaitForDays(5));
  EXPECT_EQ(plot().caption, "2026-02-11 ~ 2026-02-25");
  // The days are 24, 13, 12 and 11 February, each requested by the evening before it. Today, the
  // 25th, is not requested this way.
  EXPECT_THAT(AskedEvenings(), ElementsAre(23, 12, 11, 10));
  EXPECT_EQ(plot().reference, DayOf(kGold, 4).prev_settlement);
  // The runs go from old to new: four days back is runs[0], two days back is runs[2].
  for (int back = 2; back < 5; ++back) ExpectMinutes(plot().runs[4 - back], DayOf(kGold, back));
  simulator_.PushPrice(kGold, LastPoint().price + 10);
  ASSERT_TRUE(WaitForLine(kGold));

  // Monday the 9th began on Friday evening.
  for (int presses = 0; presses < 2; ++presses) Press(Qt::Key_Down);
  ASSERT_TRUE(WaitForDays(7));
  // Two more days cost two more requests, for the 10th and the 9th; the five already there are not
  // asked for again.
  EXPECT_THAT(AskedEvenings(), ElementsAre(23, 12, 11, 10, 9, 6));
  Press(Qt::Key_Up);
  EXPECT_EQ(plot().runs.size(), 6U);

  // The number of recalled days doesn't survive the restart but their minutes do: five days are
  // there at once and the requests stay at six.
  ASSERT_TRUE(terminal_.Restart());
  ASSERT_TRUE(Open(kGold));
  EXPECT_EQ(plot().caption, "分时图");
  Recall("最近5日");
  EXPECT_EQ(plot().runs.size(), 5U);
  EXPECT_EQ(AskedEvenings().size(), 6U);

  Press(Qt::Key_PageDown);
  ASSERT_TRUE(WaitUntil([&] { return plot().stock != StoredStock(kGold); }));
  EXPECT_TRUE(WaitForDays(5));
  Press(Qt::Key_Escape);
  EXPECT_EQ(plot().caption, "分时图");
}

TEST_F(TrendRecallJourney, NeitherAMissingDayNorADroppedLinkStallsIt) {
  ASSERT_TRUE(Open(kIndexFuture));
  // Turns the first day's answer into a "no data" reply. The type is tested before the exchange,
  // so other frames don't use up the single refusal, and later days pass unchanged.
  simulator_.Tamper(Port::kInfo, [denied = false](OutgoingFrame& frame) mutable {
    if (frame.head.type != FrameType::kDayTrend || std::exchange(denied, true)) return;
    frame.head = {.type = FrameType::kServerText};
    frame.body = NoData().head;
  });
  Recall("最近3日");
  // Two runs for three days, as the refused one stays out. An index future has no night session,
  // so a day is asked for by its own date.
  ASSERT_TRUE(WaitForDays(2));
  EXPECT_THAT(AskedEvenings(), ElementsAre(24, 13));

  simulator_.Spoil(Port::kInfo, FrameType::kDayTrend, Mishap::kClose);
  Recall("最近5日");
  ASSERT_TRUE(WaitUntil([&] {
    // Moves the terminal's time on within the wait, so that the dropped link is set up again.
    terminal_.PassSeconds(1);
    return AskedEvenings().size() == 6 && plot().runs.size() == 5;
  }));
  // The refused 24th is asked for again, that request loses its link and is repeated, then the
  // 12th and 11th follow. The 13th is already there and is left alone.
  EXPECT_THAT(AskedEvenings(), ElementsAre(24, 13, 24, 24, 12, 11)) << "the missing one again";

  terminal_.frame().commands().ExecuteCommand(Command::kRefreshData);
  EXPECT_FALSE(plot().At(1));
  // Slot 1 belongs to the oldest day, the last one to be asked for. Once it is filled, the other
  // three requests have gone out as well.
  ASSERT_TRUE(WaitUntil([&] { return plot().At(1); }));
  EXPECT_THAT(AskedEvenings(), ElementsAre(24, 13, 24, 24, 12, 11, 24, 13, 12, 11));
}

TEST_F(TrendRecallJourney, ASingleDayIsNamedByItsTradingDateAndSteppedThroughUpToToday) {
  ASSERT_TRUE(Open(kGold));
  chart().SetTickMode(true);
  Recall("选择日期", [](QDialog& dialog) {
    dialog.findChild<QCalendarWidget*>()->setSelectedDate({2026, 2, 8});
    dialog.accept();
  });
  EXPECT_EQ(plot().caption, "2026-02-06") << "the Friday before that Sunday";
  ASSERT_TRUE(WaitForDays(1));
  Press(Qt::Key_Up, Qt::ShiftModifier);
  EXPECT_EQ(plot().caption, "2026-02-09");
  ASSERT_TRUE(WaitForDays(1));
  // Counting trading days back from the 25th: 24, 13, 12, 11, 10, 9, so the 9th is six back.
  ExpectMinutes(plot().runs[0], DayOf(kGold, 6));

  // As the K-line chart asks for it.
  Press(Qt::Key_Return);
  ShowTrendOfDay(terminal_.active_view(), {2026, 2, 24});
  DrainEvents();
  EXPECT_EQ(plot().caption, "2026-02-24");
  ASSERT_TRUE(WaitForDays(1));
  // The first press leads from the 24th to today, and the second must not go beyond it.
  for (int presses = 0; presses < 2; ++presses) Press(Qt::Key_Up, Qt::ShiftModifier);
  EXPECT_EQ(plot().caption, "分时图");
  EXPECT_TRUE(WaitForLine(kGold));
  EXPECT_THAT(AskedEvenings(), ElementsAre(5, 6, 23));
}

// However the user leaves a single recalled day, the chart must return to the three days chosen
// before it, not keep the day.
TEST_F(TrendRecallJourney, APastDayIsOverOnceTheUserLooksAtSomethingElse) {
  const auto open_page = [&](const Gbk& name) {
    terminal_.frame().pages().OpenPageAt(FindPageByName(name).value());
    DrainEvents();
  };
  const auto look_at_k_lines = [] { Press(Qt::Key_F5), Press(Qt::Key_F5); };
  // Ends on the page it started from, because the check afterwards reads chart(), the active view.
  const auto look_at_page = [&] { open_page("国内期货"), open_page("看盘联动"); };
  const std::tuple<const char*, Gbk, std::function<void()>> ways[] = {
      {"K-lines", "国内期货", look_at_k_lines},
      {"K-lines and back", "国内期货", [] { Press(Qt::Key_F5), Press(Qt::Key_Escape); }},
      {"the next contract", "国内期货", [] { Press(Qt::Key_PageDown); }},
      {"the K-lines beside it", "看盘联动", look_at_k_lines},
      {"the same contract", "看盘联动",
       [&] { ShowFoundStock(terminal_.page(), StoredStock(kGold)); }},
      {"another page", "看盘联动", look_at_page},
  };
  for (const auto& [name, page, leave] : ways) {
    SCOPED_TRACE(name);
    open_page(page);
    ASSERT_TRUE(Open(kGold));
    // The range is set before the single day, so there is something other than the default to come
    // back to.
    chart().Recall({.days = 3});
    chart().RecallDay({2026, 2, 24});
    ASSERT_EQ(plot().caption, "2026-02-24");
    leave();
    EXPECT_EQ(chart().days().range(), RecallRange({.days = 3}));
  }
}

TEST_F(TrendRecallJourney, AfterALookAtAPastDayTheMinutesAreAsTheyWereBefore) {
  ASSERT_TRUE(Open(kGold));
  Recall("最近3日");
  Press(Qt::Key_F5);
  // The second case is today itself, which is shown under the usual caption but must give way to
  // the three days just the same.
  for (const auto& [day, caption] :
       {std::pair(PackedDateTime{2026, 2, 24}, "2026-02-24"), {{2026, 2, 25}, "分时图"}}) {
    ShowTrendOfDay(terminal_.active_view(), day);
    DrainEvents();
    ASSERT_EQ(plot().caption, caption);
    // One press goes to the K-lines and the next comes back. The extra press at the end of the
    // round leaves the K-lines active for the next ShowTrendOfDay.
    for (int turns = 0; turns < 2; ++turns) Press(Qt::Key_F5);
    EXPECT_EQ(plot().caption, "2026-02-13 ~ 2026-02-25");
    Press(Qt::Key_F5);
  }
}

TEST_F(TrendRecallJourney, EscEndsALookAtAnIndexBeforeTheUsualNumberOfDays) {
  ASSERT_TRUE(Open(kGold));
  Recall("最近3日");
  ShowFoundStock(terminal_.page(), StoredStock(sim_stock::kShanghaiIndex));
  DrainEvents();
  EXPECT_EQ(plot().caption, "2026-02-13 ~ 2026-02-25");
  // The first Escape returns to gold with its three days intact; the second one ends those.
  Press(Qt::Key_Escape);
  EXPECT_EQ(chart().attr().stock, StoredStock(kGold));
  EXPECT_EQ(plot().caption, "2026-02-13 ~ 2026-02-25");
  Press(Qt::Key_Escape);
  EXPECT_EQ(plot().caption, "分时图");
}

TEST_F(TrendRecallJourney, TheMainMenuTurnsAQuoteTableToTheChart) {
  // No chart has been opened before. WaitForDays casts the active view to the chart and would
  // throw if the table were still there.
  Recall("最近2日");
  EXPECT_TRUE(WaitForDays(2));
}

// The server begins the next day at 20:30 or 8:30, and no longer serves the last one as today. That
// is a Monday's, which began on Friday.
class TrendBetweenDays : public TrendJourney {
 protected:
  static constexpr SimDate kEvening = 2026y / std::chrono::March / 9;

  TrendBetweenDays()
      : TrendJourney(
            {.start = BeijingTime(kEvening, 15h + 30min), .new_days = NewDays::kAnnounced}) {}

  // The time must lie ahead of the simulator's clock, so callers go through their times in
  // ascending order.
  void GoOnTo(SimTime time) {
    simulator_.AdvanceClock(time - simulator_.Now(), Prices::kMove);
    DrainEvents();
  }

  void ExpectLastDay(const SimStock& stock) {
    // The simulator's market has already moved on to the next day, so the day on screen is one
    // back.
    const SimDay day = DayOf(stock, 1);
    ASSERT_TRUE(WaitUntil([&] { return plot().stock == StoredStock(stock) && !plot().empty(); }));
    EXPECT_EQ(plot().reference, day.prev_settlement);
    ExpectMinutes(plot().runs.back(), day);
  }
};

TEST_F(TrendBetweenDays, TheLastDayIsShownUntilTheNextOneOpens) {
  // Hours past 24 run into the next date: 33h + 28min is 09:28 on the 10th. Adding the minutes
  // gives 21:05 for copper and 09:33 for the index future, both just after the opening.
  const std::tuple<SimStock, SimTime, std::chrono::minutes> cases[] = {
      {kCopper, BeijingTime(kEvening, 20h + 40min), 25min},
      {kIndexFuture, BeijingTime(kEvening, 33h + 28min), 5min}};
  for (const auto& [stock, before_open, until_open] : cases) {
    SCOPED_TRACE(testing::PrintToString(stock));
    ASSERT_TRUE(Open(stock));
    GoOnTo(before_open);
    ExpectLastDay(stock);
    chart().Recall({.days = 3});
    EXPECT_TRUE(WaitUntil([&] { return plot().runs.size() == 3; }));

    // The last day must also come back in a terminal that starts between the days, without what
    // the first run had in memory.
    ASSERT_TRUE(terminal_.Restart());
    ShowFoundStock(terminal_.page(), StoredStock(stock));
    ExpectLastDay(stock);
    GoOnTo(before_open + until_open);
    EXPECT_TRUE(WaitForLine(stock));
  }
}

TEST_F(TrendBetweenDays, MinutesThatWereStoredBeforeGiveTheNextDayNoPrices) {
  for (const SimStock& stock : {kCopper, kIndexFuture}) ASSERT_TRUE(Open(stock));
  for (const auto& [stock, before_open] : {std::pair(kCopper, BeijingTime(kEvening, 20h + 40min)),
                                           {kIndexFuture, BeijingTime(kEvening, 33h + 20min)}}) {
    SCOPED_TRACE(testing::PrintToString(stock));
    ASSERT_TRUE(terminal_.Restart([&](QDialog& window) {
      // The clock moves on after the restart but before the login, so the terminal meets a new day
      // with minutes stored on the old one.
      simulator_.AdvanceClock(before_open - simulator_.Now(), Prices::kStandStill);
      Terminal::LogIn(window);
    }));
    ShowFoundStock(terminal_.page(), StoredStock(stock));
    ExpectLastDay(stock);
    // The quote is asked for once more if the wait fails, for the message that says what differs.
    EXPECT_TRUE(WaitUntil([&] { return bool(StoreHasQuote(simulator_, stock)); }))
        << StoreHasQuote(simulator_, stock).message();
  }
}

// On a Monday, whose night session was on Friday.
class TrendOverlayJourney : public TrendJourney {
 protected:
  TrendOverlayJourney() : TrendJourney(StartingOn(2026y / std::chrono::March / 9)) {}

  void Overlay(const SimStock& stock) {
    ModalScript script;
    script.OnDialog([&](QDialog& picker) {
      // Choosing the contract's node puts its stocks into the list, so the row can be looked up
      // only after that.
      dynamic_cast<BlockTree&>(*picker.findChild<QTreeWidget*>())
          .SelectContractNode(StoredStock(stock));
      auto& list = dynamic_cast<StockListBox&>(*picker.findChild<QListWidget*>());
      const std::vector<STKPTR> stocks = list.Stocks();
      list.setCurrentRow(std::ranges::find(stocks, StoredStock(stock)) - stocks.begin());
      picker.accept();
    });
    terminal_.frame().commands().ExecuteCommand(Command::kOverlay);
    ShowActive(terminal_.frame());
    DrainEvents();
  }

  // Until the only overlay ends at the simulator's last price, in the chart's last slot.
  [[nodiscard]] bool WaitForOverlay(const SimStock& stock) {
    return WaitUntil([&] {
      if (plot().overlays.size() != 1 || plot().empty()) return false;
      if (FindPendingRequest(FrameType::kTrend)) return false;
      const auto& [shown, reference, run] = plot().overlays[0];
      const SimQuote quote = simulator_.Quote(stock);
      // The overlay must reach the main line's last slot as well as the right price, or it could
      // pass while it still lags behind.
      return shown == StoredStock(stock) && reference == quote.Reference() &&
             run.Holds(plot().LastSlot()) && run.points.back().price == quote.last;
    });
  }
};

TEST_F(TrendOverlayJourney, AnIndexLiesOverItsFutureAsThePercentageOfItsOwnReference) {
  const SimStock index = {market_code::kShse, "000300"};
  ASSERT_TRUE(Open(kIndexFuture));
  chart().SetTickMode(true);
  Overlay(index);
  ASSERT_TRUE(WaitForOverlay(index));
  ASSERT_TRUE(terminal_.WaitForStream(index));

  const int32_t reference = simulator_.Quote(index).Reference();
  // A twentieth is 5 percent: a reference of 400000 gives 420000, shown as +5.00%. The same
  // percentage then marks the top of the future's scale, which has widened to take in the index.
  simulator_.PushPrice(index, reference + reference / 20);
  ASSERT_TRUE(WaitForOverlay(index));
  EXPECT_EQ(chart().input().Readout().legend().back().text, "沪深300 +5.00%");
  EXPECT_EQ(chart().scene().PercentText(chart().scene().scale().top), "+5.00%");

  Press(Qt::Key_Left);
  Press(Qt::Key_Escape);
  EXPECT_EQ(plot().overlays.size(), 1U) << "the cross-hair goes first";
  Press(Qt::Key_Escape);
  EXPECT_THAT(plot().overlays, testing::IsEmpty());
}

TEST_F(TrendOverlayJourney, TheAxisTakesInTheOtherSessionsUnlessThatMakesMoreThanADay) {
  ASSERT_TRUE(Open(kCopper));
  // This contract's sessions would stretch the axis beyond a day, so the overlay is refused with a
  // prompt.
  Overlay({market_code::kComex, "GC04"});
  EXPECT_THAT(terminal_.prompts().TakeTexts(),
              ElementsAre("叠加品种后时间轴大于1天，无法完成叠加。"));

  Overlay(kGold);
  ASSERT_TRUE(WaitForOverlay(kGold));
  for (int looks = 0; looks < 2; ++looks) Press(Qt::Key_F5);
  ASSERT_TRUE(WaitForOverlay(kGold)) << "also after a look at the K-lines";
  ExpectMinutes(plot().overlays[0].run, DayOf(kGold));
  // Copper rests from 01:00.
  EXPECT_EQ(plot().time_text(330), "02:30");
  EXPECT_EQ(plot().At(330)->price, plot().At(240)->price);
  EXPECT_EQ(plot().At(330)->volume, 0);
  // Copper's first 240 minutes are its night session, so minutes.at(240) is the first of the
  // morning and comes right after gold's last night slot.
  EXPECT_EQ(plot().At(331)->price, DayOf(kCopper).minutes.at(240).close);

  const STKPTR before = StoredStock(kGold);
  simulator_.AddInstrument(kCopper, "010199", "沪铜新约"_gbk);
  NormalClient->RequestCodeUpdate(before.market);
  // The new name table gives gold another pointer, and both the chart and its overlay have to
  // follow.
  ASSERT_TRUE(WaitUntil([&] { return StoredStock(kGold) != before; }));
  ASSERT_TRUE(WaitForLine(kCopper));
  ASSERT_TRUE(WaitForOverlay(kGold));

  // It lies over the next contract, too, whichever chart the user has turned the page in.
  Press(Qt::Key_PageDown);
  EXPECT_TRUE(WaitForOverlay(kGold));
  // Goes to the K-lines, turns to the next contract there and comes back; the overlay must still
  // be there on the new contract.
  for (const Qt::Key key : {Qt::Key_F5, Qt::Key_PageDown, Qt::Key_F5}) Press(key);
  EXPECT_TRUE(WaitForOverlay(kGold));
}

}  // namespace
}  // namespace vexa
