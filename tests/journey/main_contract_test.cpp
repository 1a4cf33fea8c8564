// A product's main contract changes while the terminal runs.
#include "journey/kline_journey.h"
#include "support/marketdata/history_aids.h"

namespace vexa {
namespace {

using namespace std::chrono;
using sim_stock::kCopper;
using sim_stock::kCopperMain;
using testing::ElementsAreArray;

// Moves copper's main contract to another contract while the terminal is running, offline or
// closed, and demands that the main contract then shows the new one's data. The comparison opens a
// history of each and sets their latest bars side by side. MainContract looks at the last minutes
// only, while AfterTheClose first loads bars of the old contract and then checks the trend and
// several periods.
const SimStock kNextCopper = {market_code::kShfe, "010105"};

// Its intraday chart, and below that its bars by the minute.
class MainContract : public KLineJourney {
 protected:
  void SetUp() override {
    KLineJourney::SetUp();
    ShowFoundStock(terminal_.page(), StoredStock(kCopperMain));
    ASSERT_TRUE(OpenBelow(kCopperMain, ChartCycle::kMinute1));
  }

  // All that is shown of it is the next contract's, also of the minutes before the terminal knew.
  void ExpectNextContract(size_t minutes_since) {
    const HistoryWindow next(StoredStock(kNextCopper), {AgentKind::kMinutes, 1});
    const auto last = [=](std::span<const KLineBar> bars) {
      // The span must have at least as many bars as are taken from it, so a short history is
      // compared whole.
      return Shown(bars.last(std::min(bars.size(), minutes_since)));
    };
    EXPECT_TRUE(WaitUntil([&] {
      terminal_.PassSeconds(1);
      return WaitForBars(kCopperMain) && last(next.bars()) == last(bars());
    }));
    EXPECT_THAT(last(bars()), ElementsAreArray(last(next.bars())));

    // Only the new contract gets a price here, so the main one's bars can follow it only if its
    // quotes now come from there.
    simulator_.PushPrice(kNextCopper, simulator_.Quote(kNextCopper).last + 10);
    EXPECT_TRUE(WaitForBars(kCopperMain)) << StoreHasQuote(simulator_, kCopperMain).message();
    // The old contract must have been given up, not merely joined by the new one.
    EXPECT_FALSE(simulator_.Subscriptions().contains(kCopper));
  }
};

TEST_F(MainContract, ANewOneIsShownFromTheNightSessionOn) {
  simulator_.AdvanceClock(5h + 30min, Prices::kMove);
  ASSERT_TRUE(WaitForBars(kCopperMain));
  // The change comes between the two advances, and the terminal is online throughout, so it has to
  // take up the new contract without a reconnect.
  simulator_.ChangeMainContract(kCopperMain, kNextCopper);
  simulator_.AdvanceClock(6h + 5min, Prices::kMove);
  ExpectNextContract(10);
}

TEST_F(MainContract, ANewOneIsShownAfterAReconnect) {
  simulator_.Stop();
  ASSERT_TRUE(terminal_.WaitForLink(LinkState::kOffline));
  // Changed while the link is down, so the terminal cannot hear of it and has to find out on its
  // return. The ten minutes that follow are missed as well and must be fetched.
  simulator_.ChangeMainContract(kCopperMain, kNextCopper);
  simulator_.AdvanceClock(10min, Prices::kMove);
  simulator_.Return();
  ASSERT_TRUE(terminal_.WaitForLink(LinkState::kNormal));
  ExpectNextContract(10);
}

// The server's files have the morning's bars, of the contract that was the main one then.
class AfterTheClose : public MainContract {
 protected:
  void SetUp() override {
    MainContract::SetUp();
    simulator_.AdvanceClock(6h, Prices::kMove);
    // Loads a second period, so that bars of the old contract are held for five minutes as well as
    // for one.
    chart().SwitchPeriod(ChartCycle::kMinute5);
    ASSERT_TRUE(WaitForBars(kCopperMain));
  }

  void ExpectTheNextContractsDay() {
    const HistoryWindow main(StoredStock(kCopperMain), {AgentKind::kTrend});
    const HistoryWindow next(StoredStock(kNextCopper), {AgentKind::kTrend});
    EXPECT_TRUE(WaitUntil([&] {
      DrainEvents();
      // Two empty trends would be equal, so the new contract's trend must have arrived before the
      // comparison counts.
      return !next.trend().empty() && std::ranges::equal(main.trend(), next.trend(), {},
                                                         &TrendRecord::price, &TrendRecord::price);
    }));
    ExpectTheNextContractsBars(kMinutesSinceMorning);
    simulator_.AdvanceClock(5h + 40min, Prices::kMove);
    ExpectTheNextContractsBars(kMinutesOfDay);
  }

  void ExpectTheNextContractsBars(size_t minutes) {
    for (const AgentPeriod period :
         {AgentPeriod{AgentKind::kMinutes, 1}, AgentPeriod{AgentKind::kMinutes, 5},
          AgentPeriod{AgentKind::kDays, 1}}) {
      const HistoryWindow main(StoredStock(kCopperMain), period);
      const HistoryWindow next(StoredStock(kNextCopper), period);
      // Only as many bars are compared as one reply can hold. 465 minutes give 200 bars of one
      // minute, cut from 465, and 93 of five minutes; of days only the current one counts.
      const size_t count =
          period.kind == AgentKind::kDays ? 1 : std::min(minutes / period.period, kBarsOfOneReply);
      const auto has_the_same = [&] {
        DrainEvents();
        terminal_.PassSeconds(1);
        // Checking the sizes first keeps the spans within bounds and stops two histories that are
        // still empty from passing as equal.
        return std::min(main.bars().size(), next.bars().size()) >= count &&
               Shown(main.bars().last(count)) == Shown(next.bars().last(count));
      };
      EXPECT_TRUE(WaitUntil(has_the_same)) << static_cast<int>(period.kind) << ' ' << period.period;
    }
  }

  static constexpr size_t kMinutesSinceMorning = 180;
  static constexpr size_t kMinutesOfDay = 465;
  static constexpr size_t kBarsOfOneReply = 200;
};

TEST_F(AfterTheClose, ANewOneHasItsWholeDayOnceTheLinkIsBack) {
  simulator_.Stop();
  ASSERT_TRUE(terminal_.WaitForLink(LinkState::kOffline));
  // No time passes between the stop and the return, so the bars already loaded must be replaced
  // and not just continued.
  simulator_.ChangeMainContract(kCopperMain, kNextCopper);
  simulator_.Return();
  ASSERT_TRUE(terminal_.WaitForLink(LinkState::kNormal));
  ExpectTheNextContractsDay();
}

TEST_F(AfterTheClose, ANewOneHasItsWholeDayAtTheNextStart) {
  // Quitting first means that the change happens with no terminal running, and the next start must
  // not go on showing the old contract's stored bars.
  terminal_.Quit();
  simulator_.ChangeMainContract(kCopperMain, kNextCopper);
  ASSERT_TRUE(terminal_.Start());
  ExpectTheNextContractsDay();
}

}  // namespace
}  // namespace vexa
