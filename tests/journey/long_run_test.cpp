// The terminal runs for days, and in the end shows what one shows that has only just been started.
#include "drawing/control/drawn_lines.h"
#include "drawing/store/line_file.h"
#include "journey/kline_journey.h"
#include "marketdata/block/block_group.h"
#include "marketdata/market/shown_facts.h"
#include "platform/os/format.h"
#include "quote/table/quote_table.h"
#include "shell/alarms/frame_alarms.h"
#include "sim/broker/broker.h"
#include "support/gui/polite_desktop.h"
#include "support/shell/trader.h"

namespace vexa {
namespace {

using namespace std::chrono_literals;
using namespace sim_stock;

// Lets a terminal run through simulated days, takes pictures of its views, restarts it and demands
// the same pictures again. ShowViews lays out the page in the same way before and after, so
// pictures are matched by their index alone. PassDay moves the simulator's time and removes a
// contract each day, which shifts the records in the name table beneath the alarm, the drawn line
// and the stop. BetweenDays makes the same comparison around the change of the trading day.
constexpr GbkView kRebarCode = "rb2605";

class LongRun : public KLineJourney {
 protected:
  explicit LongRun(const SimOptions& options = {}) : KLineJourney(options) {}

  // Only the image is compared; the view's type and code serve as the label when a comparison
  // fails.
  struct Picture {
    std::string view;
    QImage image;
  };

  // Saved to disk because ShowViews looks the block up by name again after the restart.
  void MakeBlock() {
    BLOCK& block = *Blocks().AddUserBlock("金属"_gbk);
    for (const SimStock& stock : {kGold, kCopper, kIndexFuture, kPingAnBank}) {
      block.Append(StoredStock(stock));
    }
    ASSERT_TRUE(Blocks().SaveUserBlocks());
  }

  void ShowInNewPane(Side side, ViewType type, const SimStock& stock, ChartCycle period) {
    // The view that the split adds is the last of the page's views. It is made active first and
    // then replaced by the one wanted.
    terminal_.page().Split(terminal_.active_view(), side);
    terminal_.page().views().back()->Activate();
    VIEW_ATTR_15 attr = DefaultViewAttr(type);
    attr.stock = StoredStock(stock);
    attr.period = static_cast<uint8_t>(period);
    terminal_.page().ReplaceView(terminal_.active_view(), attr);
    DrainEvents();
  }

  // The order matters beyond the looks: CheckAlarmAndLevel takes the view at index 1 to be
  // copper's day chart.
  void ShowViews() {
    auto& table = dynamic_cast<TReport&>(terminal_.active_view());
    ASSERT_TRUE(table.ShowBlock(Blocks().FindBlockByName("金属"_gbk)->id));
    ShowInNewPane(Side::kRight, ViewType::kKLine, kCopper, ChartCycle::kDay);
    ShowInNewPane(Side::kBottom, ViewType::kKLine, kIndexFuture, ChartCycle::kMinute5);
    // The split applies to the active view, so the table is activated again to get the trend
    // charts beneath it and not beneath the K-lines.
    table.Activate();
    ShowInNewPane(Side::kBottom, ViewType::kTrend, kCopper, ChartCycle::kDay);
    ShowInNewPane(Side::kRight, ViewType::kTrend, kPingAnBank, ChartCycle::kDay);
    // Ends with the table active in both runs, since the pictures would show a different active
    // view.
    table.Activate();
    DrainEvents();
  }

  TAlarm& alarms() { return terminal_.frame().alarms().desk().engine(); }

  // Any price sets it off.
  void WatchGold() {
    AlarmData alarm = AlarmData::On(StoredStock(kGold));
    alarm.limits[kUpperPrice] = 1;
    ASSERT_TRUE(alarms().AddAlarm(alarm));
  }

  // Across the day chart of copper, at its last price.
  void DrawALevel() {
    const uint32_t today = Yyyymmdd(BeijingDate(TestStartTime()));
    // The quote holds the price in the market's own units, and the name record turns it into the
    // one that the chart draws.
    const double price =
        GetNameRecord(StoredStock(kCopper))->ToPrice(simulator_.Quote(kCopper).last);
    const TLine level{
        .kind = DrawingKind::kHorizontal,
        .anchors = {{DateTimeFields::FromYmdHms(today).ToPacked(), static_cast<float>(price)}}};
    // The new list replaces whatever was stored for this stock and period, so exactly one line can
    // be expected later.
    ASSERT_TRUE(
        EditStoredLines(LineOwner::Of(StoredStock(kCopper), static_cast<int>(ChartCycle::kDay)),
                        [&](std::vector<TLine>& lines) { lines = {level}; }));
  }

  // Each has its instrument still, though the name table has moved it.
  void CheckAlarmAndLevel() {
    ASSERT_EQ(alarms().alarms().size(), 1u);
    EXPECT_EQ(alarms().alarms()[0].stock, StoredStock(kGold));
    // Gold's alarm must have gone off, which shows that it still follows gold's quotes and not
    // those of a neighbouring record.
    EXPECT_TRUE(WaitUntil([this] { return !alarms().alarms()[0].IsArmed(); }));
    EXPECT_EQ(dynamic_cast<TDrawView&>(*terminal_.page().views()[1]).drawn_lines().lines().size(),
              1u);
  }

  // Far below the market, so that nothing touches it off by itself.
  double HoldRebarWithAStop() {
    // The broker holds the position before the login, so the login brings it to the terminal and
    // the stop has something to guard. With a mark price of 3001 the stop is 1501, as round goes
    // up from 1500.5.
    const double stop = simulator_.WithBroker([](SimBroker& broker) {
      broker.Hold(kTraderAccount, {.code = kRebarCode, .volume = 1, .open_price = 3000});
      return std::round(broker.Contract(kRebarCode).MarkPrice() / 2);
    });
    EXPECT_TRUE(LogInToTrade(terminal_));
    SetPositionStops(AccountOf(terminal_), {kRebarCode}, {{.volume = 1, .stop_price = stop}});
    return stop;
  }

  // Trades for a few minutes then, and not before.
  void TradeAt(SimDate date, std::chrono::minutes time) {
    // The jump skips the hours between with prices standing still. Only the three minutes after it
    // bring moving prices.
    simulator_.With([=](Simulator& simulator) {
      simulator.world().JumpTo(BeijingTime(date, time), Prices::kStandStill);
    });
    simulator_.AdvanceClock(3min, Prices::kMove);
    DrainEvents();
  }

  // From one morning to the next, over a weekend too.
  void PassDay(SimDate date, std::chrono::days length) {
    // Each time trades for three minutes, so 14:58 runs to 15:01 and 23:59 goes over midnight. The
    // last two times belong to the next trading day, which is three days on over a weekend.
    constexpr std::chrono::minutes kTimes[] = {14h + 58min, 21h, 23h + 59min};
    for (const auto time : kTimes) TradeAt(date, time);
    // The codes run 010207, 010208 and so on, one a day. Removing a record near the front moves
    // every record behind it.
    simulator_.RemoveInstrument({market_code::kShfe, FormatGbk("0102%02d", next_to_expire_++)});
    for (const auto time : {8h + 58min, 9h + 29min}) TradeAt(date + length, time);
    FetchNewNames();
  }

  // As the running terminal does it by itself.
  void FetchNewNames() {
    // Compares the codes in order, so a table with the right contracts in the wrong places does
    // not pass.
    const auto current = [this] {
      return simulator_.With([](Simulator& simulator) {
        const SimMarket& market = *simulator.world().FindMarket(market_code::kShfe);
        const auto& held = FindMarketByCode(market_code::kShfe)->instruments();
        return std::ranges::equal(
            market.instruments(), held, {},
            [](const SimInstrument* listed) { return Gbk(listed->listing().code); },
            [](const IDS& record) { return Gbk(record.code.view()); });
      });
    };
    // The table must be out of date first, or the wait below would prove nothing.
    EXPECT_FALSE(current());
    // Six minutes of ticks give the terminal time to notice the change and fetch the names without
    // being told to.
    terminal_.PassSeconds(360);
    EXPECT_TRUE(WaitUntil(current));
  }

  std::vector<Picture> Pictures() {
    EXPECT_TRUE(WaitForReplies());
    const auto take = [this] {
      terminal_.PassSeconds(1);
      DrainEvents();
      std::vector<Picture> pictures;
      for (TMultiViewChild* view : terminal_.page().views()) {
        pictures.push_back({std::to_string(static_cast<int>(view->type())) + " " +
                                DisplayCode(view->attr().stock).ToQString().toStdString(),
                            view->grab().toImage()});
      }
      return pictures;
    };
    std::vector<Picture> pictures = take();
    // Takes pictures until two rounds in a row are equal, so that a view caught halfway through
    // its drawing is not returned. The exchange keeps the former round while storing the new one.
    EXPECT_TRUE(WaitUntil([&] {
      const auto before = std::exchange(pictures, take());
      return std::ranges::equal(before, pictures, {}, &Picture::image, &Picture::image);
    }));
    return pictures;
  }

  // Once nothing flashes any more that has just changed.
  std::vector<Picture> PicturesAtRest() {
    // The flashing runs on a real timer, so real time has to pass: as many ticks as a change stays
    // fresh, and two to spare.
    for (int tick = 0; tick < ReportRows::kFreshTicks + 2; ++tick) {
      QTest::qWait(ReportRows::kTickMilliseconds);
    }
    return Pictures();
  }

  void ExpectPictures(const std::vector<Picture>& expected) {
    for (size_t i = 0; i < expected.size(); ++i) {
      // What has just changed still flashes.
      EXPECT_TRUE(WaitUntil([&] { return Pictures().at(i).image == expected[i].image; }))
          << expected[i].view;
    }
  }

  // The alarm's window leaves the keyboard in the table, which shows that it has it.
  const PoliteDesktop desktop_;
  // Of aluminium's contracts, which stand before those that are shown.
  int next_to_expire_ = 7;
};

TEST_F(LongRun, AfterFiveDaysEveryViewShowsWhatANewlyStartedOneShows) {
  MakeBlock();
  WatchGold();
  DrawALevel();
  ShowViews();
  const double stop = HoldRebarWithAStop();
  SimDate date = BeijingDate(TestStartTime());
  // Five trading days over seven calendar days; the 3 is the weekend.
  for (const int length : {1, 1, 3, 1, 1}) {
    PassDay(date, std::chrono::days(length));
    date += std::chrono::days(length);
  }
  ASSERT_TRUE(LogInToTrade(terminal_)) << "the broker ends each day's sessions";
  // A trade at the stop price must still set off the stop that was placed on the first day, and so
  // close the position.
  ASSERT_TRUE(TradeAndWait(terminal_, kRebarCode, stop));
  EXPECT_TRUE(WaitForPosition(terminal_, kRebarCode, PositionDirection::kLong, 0));
  const std::vector<Picture> after_days = PicturesAtRest();
  CheckAlarmAndLevel();

  ASSERT_TRUE(terminal_.Restart());
  ShowViews();
  // The earlier pictures were taken while logged in to trade, so the new ones have to be as well.
  ASSERT_TRUE(LogInToTrade(terminal_));
  CheckAlarmAndLevel();
  ExpectPictures(after_days);
}

// The servers begin the next day at 20:30 or 8:30, before it opens.
class BetweenDays : public LongRun {
 protected:
  // Starts at 15:30, after the day's trading, so that the next day's announcement falls into the
  // run.
  BetweenDays()
      : LongRun({.start = BeijingTime(BeijingDate(TestStartTime()), 15h + 30min),
                 .new_days = NewDays::kAnnounced}) {}
};

TEST_F(BetweenDays, EveryViewShowsWhatANewlyStartedOneShows) {
  const SimDate date = BeijingDate(TestStartTime());
  MakeBlock();
  ShowViews();
  // Both times count from the first midnight: 33:28 is 9:28 the next morning. The second round
  // continues with the terminal that the first one restarted, which thus goes through the night
  // itself.
  for (const std::chrono::minutes time : {20h + 40min, 33h + 28min}) {
    // Prices stand still, so the pictures can differ only by what the terminal made of the new
    // day.
    simulator_.AdvanceClock(BeijingTime(date, time) - simulator_.Now(), Prices::kStandStill);
    const std::vector<Picture> running = PicturesAtRest();
    ASSERT_TRUE(terminal_.Restart());
    ShowViews();
    ExpectPictures(running);
  }
}

}  // namespace
}  // namespace vexa
