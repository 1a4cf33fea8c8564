// What a trader does with the order book, the trades and the other pages beside a chart.
#include "calc/bonds/bonds_data_center.h"
#include "calc/data_center.h"
#include "calc/options/options_data_center.h"
#include "chart/panel/info_page.h"
#include "chart/panel/price_volume_page.h"
#include "chart/panel/related_list.h"
#include "core/keys/commands.h"
#include "journey/panel_journey.h"
#include "marketdata/calendar/display_zone.h"
#include "net/info/info_client.h"
#include "net/link/clients.h"
#include "platform/gui/print_job.h"
#include "platform/os/format.h"
#include "support/ui/controls.h"
#include "ui/controls/edits/date_time_picker.h"
#include "ui/controls/scroll_bar.h"
#include "ui/layout/make.h"
#include "views/picture_printing.h"
#include "views/view_settings.h"

namespace vexa {
namespace {

using namespace sim_stock;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;

TEST_F(PanelJourney, AQuoteChangesTheBookAndAddsARowAndTheSidesSumToTheVolume) {
  ASSERT_TRUE(Show(kCopper));
  // The price goes up, down and up again and ends where it began (30 - 50 + 20 = 0). Each step
  // waits for the newest row to show the new price before the other figures are read.
  for (const int step : {30, -50, 20}) {
    const int32_t price = simulator_.Quote(kCopper).last + step;
    simulator_.PushPrice(kCopper, price, 7);
    ASSERT_TRUE(WaitUntil([&] { return NewestTick().price.toInt() == price; }));
    EXPECT_EQ(NewestTick().volume, "7");
    EXPECT_EQ(Item("最新").toInt(), price);
    EXPECT_EQ(Item("卖一").toInt(), simulator_.Quote(kCopper).asks[0].price);
  }
  // The list follows the newest trade: its last row is selected and has a visible rectangle.
  EXPECT_EQ(ticks().Row(), ticks().RowCount() - 1);
  EXPECT_FALSE(ticks().RowRect(ticks().Row()).IsEmpty());
  EXPECT_TRUE(WaitUntil(
      [&] { return Item("外盘").toInt() + Item("内盘").toInt() == Item("总手").toInt(); }));

  ClickTab(PanelTab::kPriceVolume);
  ASSERT_TRUE(WaitForLine(kCopper));
  // Counted after the line has loaded, so that the request for the first load is not included.
  const size_t asked = simulator_.RequestCount(Port::kInfo, FrameType::kTrend);
  // Two refreshes in a row must share one request, as the count of asked + 1 shows below.
  chart().RunCommand(Command::kRefreshData);
  chart().RunCommand(Command::kRefreshData);
  SideVolumes day;
  // Adds up the sides from the simulator's own trades; these totals are later compared with both
  // the profile and the quote block.
  for (const SimTrade& trade : TradesOf(kCopper))
    (trade.bought ? day.bought : day.sold) += trade.volume;
  ASSERT_TRUE(WaitForLine(kCopper));
  EXPECT_TRUE(
      WaitUntil([&] { return panel().price_volume().Figures().volumes.bought == day.bought; }));
  EXPECT_EQ(panel().price_volume().Figures().Total(), simulator_.Quote(kCopper).volume);
  EXPECT_EQ(simulator_.RequestCount(Port::kInfo, FrameType::kTrend), asked + 1);
  ClickTab(PanelTab::kTicks);
  EXPECT_EQ(Item("外盘").toInt(), day.bought);
  EXPECT_EQ(Item("内盘").toInt(), day.sold);
}

TEST_F(PanelJourney, AFrozenListKeepsItsRowsAndTheWheelAndReachesTheDaysFirstTrade) {
  ASSERT_TRUE(Show(kCopper));
  const std::vector<SimTrade> trades = TradesOf(kCopper);
  DoubleClick(ticks());
  // Row 0 is the heading, so N trades fill N + 1 rows and the day's first trade is at row 1.
  ASSERT_TRUE(WaitUntil([&] { return ticks().RowCount() == std::ssize(trades) + 1; }));
  ASSERT_TRUE(WaitForLine(kCopper));
  const int top = ticks().TopRow();
  simulator_.PushPrice(kCopper, trades.back().price + 10);
  ASSERT_TRUE(WaitUntil([&] { return ticks().RowCount() == std::ssize(trades) + 2; }));
  // The new trade adds a row below, but the frozen list must not scroll to it.
  EXPECT_EQ(ticks().TopRow(), top);

  const int selected = ticks().Row();
  Press(Qt::Key_Up);
  // While the list is frozen the wheel serves it even from over the chart. The key and this notch
  // move up one row each, hence selected - 2.
  TurnWheelOver(chart().surface(), 120);
  EXPECT_EQ(ticks().Row(), selected - 2);
  // More notches than there are rows left above. The list must stop at the first trade, and the
  // surplus must not change the instrument.
  TurnWheelOver(ticks(), 120 * selected);
  DrainEvents();
  EXPECT_EQ(chart().loaded_stock(), StoredStock(kCopper));
  EXPECT_EQ(ticks().TopRow(), 1);
  EXPECT_EQ(ticks().TickAt(1).value().price.toInt(), trades.front().price);

  // The second double click thaws the list and returns it to the newest trade; from then on the
  // wheel changes the instrument.
  DoubleClick(ticks());
  EXPECT_EQ(ticks().Row(), ticks().RowCount() - 1);
  TurnWheelOver(ticks(), -120);
  DrainEvents();
  EXPECT_NE(chart().loaded_stock(), StoredStock(kCopper));
  // The old instrument must be released everywhere, and its stream must end as well.
  EXPECT_THAT(CDataAgent::InstrumentsInUse(), Each(chart().loaded_stock()));
  EXPECT_TRUE(terminal_.WaitForStream(kCopper, false));
}

TEST_F(PanelJourney, TheBigOrderFilterEndsWithItsInstrumentUnlessItIsMadeToLast) {
  ASSERT_TRUE(Show(kCopper));
  const std::vector<SimTrade> trades = TradesOf(kCopper);
  // Three quarters of the largest volume, so the largest trade always passes: with 100 as the
  // largest, the limit is 75.
  const double least = std::ranges::max(trades, {}, &SimTrade::volume).volume * 3 / 4;
  const int lots = static_cast<int>(least);
  // Counts the simulator's trades anew at each call and leaves the heading row out of the list's
  // count.
  const auto is_filtered = [&] {
    return ticks().RowCount() - 1 == std::ranges::count_if(TradesOf(kCopper), [&](auto& trade) {
             return trade.volume >= lots;
           });
  };
  const auto filter = [&](bool lasting) {
    ModalScript script;
    script.OnDialog([&](QDialog& dialog) {
      Find<TXPEdit>(dialog, "Edit1").setText(QString::number(lots));
      Find<TXPCheckBox>(dialog, "XPCheckBox1").setChecked(lasting);
      // The unqualified Press in these tests sends a key; the qualified one clicks a named button.
      vexa::Press(dialog, "Button1");
    });
    // Row 0 is the heading, and a click on its volume cell opens the filter dialog.
    Click(ticks(), ticks().CellRect(TickList::kVolume, 0).Center());
    EXPECT_TRUE(WaitUntil(is_filtered));
  };
  filter(false);
  ASSERT_TRUE(Show(kGold) && Show(kCopper));
  // The filter has gone: 50 trades and the heading.
  EXPECT_TRUE(WaitUntil([&] { return ticks().RowCount() == 51; }));

  // Made to last, the filter must survive even a restart.
  filter(true);
  ASSERT_TRUE(terminal_.Restart());
  ASSERT_TRUE(Show(kCopper));
  EXPECT_TRUE(WaitUntil(is_filtered));
}

TEST_F(PanelJourney, TheProfileFollowsANewRangeAndItsTabOutlivesTheInstrument) {
  ASSERT_TRUE(Show(kGold));
  // F2 brings up the profile, which must still be the visible page after the instrument changes.
  Press(Qt::Key_F2);
  ASSERT_TRUE(Show(kCopper));
  PriceVolumePage& profile = panel().price_volume();
  ASSERT_TRUE(profile.isVisible());

  ModalScript script;
  script.OnDialog([&](QDialog& dialog) {
    // 09:10 to 09:05 is refused with a message and the dialog stays open, so the same script can
    // go on.
    Find<TDateTimePicker>(dialog, "StartTime").setTime({9, 10});
    Find<TDateTimePicker>(dialog, "EndTime").setTime({9, 5});
    vexa::Press(dialog, "OK");
    EXPECT_THAT(terminal_.prompts().TakeTexts(), ElementsAre("起始时间应早于结束时间。  "));
    // 23:00 is accepted before 09:05 because it counts as the evening before.
    Find<TDateTimePicker>(dialog, "StartTime").setTime({23, 0});
    // Stores the range as the default, which the comparison with LoadDefault() checks.
    vexa::Press(dialog, "Default");
    vexa::Press(dialog, "OK");
  });
  Click(profile, RangeLinkRect(profile.width()).Center());

  // From 23:00 to the end of 09:05; the test began at 09:35.
  using namespace std::chrono_literals;
  double volume = 0;
  for (const SimTrade& trade : TradesOf(kCopper)) {
    const auto age = TestStartTime() - trade.time;
    // 23:00 lies 10h35 before 09:35, and 09:06 lies 29 minutes before it. A trade at 09:05:59 is
    // 29:01 old and counts; one at 09:06:00 does not.
    if (age <= 10h + 35min && age > 29min) volume += trade.volume;
  }
  EXPECT_TRUE(WaitUntil([&] { return profile.Figures().Total() == volume; }));
  EXPECT_EQ(PriceVolumeRange::LoadDefault(), profile.range());

  // In the zone that the chart shows.
  constexpr int kTokyo = 2;
  CReferMgr::GetInstance().SelectReference(kTokyo);
  // The chosen zone is one hour ahead, so 23:00 shows as 00:00 and 09:05 as 10:05. Pressing OK
  // must convert them back and leave the stored range as it was.
  script.OnDialog([&](QDialog& dialog) {
    EXPECT_EQ(Find<TDateTimePicker>(dialog, "StartTime").time(), QTime(0, 0));
    EXPECT_EQ(Find<TDateTimePicker>(dialog, "EndTime").time(), QTime(10, 5));
    vexa::Press(dialog, "OK");
  });
  Click(profile, RangeLinkRect(profile.width()).Center());
  EXPECT_EQ(PriceVolumeRange::LoadDefault(), profile.range());
}

TEST_F(PanelJourney, RelatedOptionsAreLiveAndSortAndOpenAtTheSecondDoubleClick) {
  const auto& options = DataCenter::Get<OptionsDataCenter>();
  const SimStock future = FindListed([&](STKPTR stock) { return options.IsUnderlying(stock); });
  ASSERT_TRUE(Show(future));
  ClickTab(PanelTab::kOptions);
  RelatedList& list = panel().related_list();
  // Reads the quote store, not the list's text; a zero last price means that no quote has come
  // yet.
  const auto price_at = [&](size_t i) { return GetQuoteRecord(list.options()[i])->last; };
  ASSERT_TRUE(
      WaitUntil([&] { return price_at(0) != 0 && price_at(list.options().size() - 1) != 0; }));

  // After two double clicks on the heading the prices must run from high to low.
  for (int i = 0; i < 2; ++i) DoubleClick(list, list.CellRect(1, 0).Center());
  for (size_t i = 1; i < list.options().size(); ++i) EXPECT_GE(price_at(i - 1), price_at(i));
  // The order is shared state, so it is put back before the rows are used further.
  RelatedOrder::Current() = {};

  // Taken before the clicks, since the list may change once the option opens. Row 3 shows index 2
  // because row 0 is the heading.
  const STKPTR option = list.options()[2];
  DoubleClick(list, list.CellRect(0, 3).Center());
  DrainEvents();
  EXPECT_EQ(chart().loaded_stock(), StoredStock(future));
  DoubleClick(list, list.CellRect(0, 3).Center());
  ASSERT_TRUE(WaitUntil([&] { return chart().loaded_stock() == option; }));

  ClickTab(PanelTab::kInfo);
  const auto& rows = panel().info_page().rows();
  ASSERT_EQ(rows.size(), 18);
  EXPECT_EQ(rows[3],
            (InfoRow{"标的", GetNameRecord(StoredStock(future))->name.ToQString(), false}));
  // The underlying stays subscribed, and moves the option's figures.
  const InfoRow leverage = rows[10];
  ASSERT_TRUE(WaitUntil([&] { return !simulator_.Subscriptions().empty(); }));
  // Raises only the underlying, by a tenth, so a changed row must come from its quote.
  simulator_.PushPrice(future, simulator_.Quote(future).last * 11 / 10);
  EXPECT_TRUE(WaitUntil([&] { return rows[10] != leverage; }));

  InfoPage& page = panel().info_page();
  // Takes half the page's height off the space above the tabs, so that the last rows no longer fit
  // until the page is scrolled.
  chart().resize(chart().width(), panel().tabs().y() - page.height() / 2);
  EXPECT_EQ(page.ShownRows().front(), rows.front());
  EXPECT_NE(page.ShownRows().back(), rows.back());
  page.findChild<TScrollBar*>()->triggerAction(QScrollBar::SliderToMaximum);
  EXPECT_EQ(page.ShownRows().back(), rows.back());
}

TEST_F(PanelJourney, ABondHasConversionFactorsAndATreasuryFutureHasNone) {
  const auto& bonds = DataCenter::Get<BondsDataCenter>();
  const STKPTR future = BondsDataCenter::FindFutureByMonth("T", "06");
  ASSERT_TRUE(
      Show(FindListed([&](STKPTR bond) { return bonds.GetConversionFactor(bond, future) > 0; })));
  ClickTab(PanelTab::kInfo);
  const auto& rows = panel().info_page().rows();
  EXPECT_GT(rows.at(0).value.toDouble(), 1);
  const double factor = bonds.GetConversionFactor(chart().loaded_stock(), future);
  EXPECT_THAT(rows, testing::Contains(InfoRow{"T06转换因子", Format("%f", factor)}));

  ASSERT_TRUE(Show(FindListed([&](STKPTR stock) { return stock == future; })));
  ASSERT_EQ(rows.size(), 12);
  EXPECT_EQ(rows[5].value, "10年");
  // Copper cannot keep the info tab, so the panel falls back to the trades.
  ASSERT_TRUE(Show(kCopper));
  EXPECT_EQ(panel().tab(), PanelTab::kTicks);
}

TEST_F(PanelJourney, AForeignFutureConvertsButHandsOverItsPlainPrice) {
  std::vector<double> prices;
  QObject::connect(&terminal_.page(), &TMultiViewMain::PriceChosen,
                   [&](STKPTR, double price) { prices.push_back(price); });
  ASSERT_TRUE(Show(kComexGold));
  // The simulator holds this price as an integer in tenths.
  const double ask = simulator_.Quote(kComexGold).asks[0].price / 10.0;
  Click(block(), Zone(quote_zone::kConversion));
  ASSERT_TRUE(WaitForLine(kComexGold));
  // A plain price of 2000.0 would show as 2000 * 0.0321507 * 7.1 = 456.54.
  EXPECT_EQ(Item("卖出"), Format("%.2f", ask * 0.0321507 * 7.1));
  EXPECT_TRUE(WaitUntil([&] { return NewestTick().price == Item("最新"); }));
  EXPECT_EQ(chart().input().Readout().legend().at(0).text, "价格 " + Item("最新"));
  // The page must hand over the unconverted ask, and only once for the two clicks.
  DoubleClick(block(), Zone(quote_zone::kAsk1));
  EXPECT_THAT(prices, ElementsAre(ask));

  ASSERT_TRUE(Show(kCopper));
  EXPECT_EQ(Item("最新"), QString::number(simulator_.Quote(kCopper).last));
  // The choice made on one instrument holds for its whole market. The loop takes references
  // because the address of the table's own record is needed.
  for (const IDS& name : FindMarketByCode(market_code::kComex)->instruments()) {
    PriceDisplay display;
    display.Load(STKPTR::FromNameRecord(&name));
    EXPECT_TRUE(display.conversion()) << name.code.view().bytes();
  }
}

TEST_F(PanelJourney, WithSingleClicksOnlyADoubleClickOnAPricePressesTheOrderButton) {
  // The setting is written while the terminal is down, so that the next start reads it.
  terminal_.Quit();
  WriteText("..\\cfg\\Trading.ini", "[Option]\nGrapPriceMode=1\n");
  ASSERT_TRUE(terminal_.Start());
  ASSERT_TRUE(Show(kCopper));
  QStringList events;
  TMultiViewMain& page = terminal_.page();
  QObject::connect(&page, &TMultiViewMain::PriceChosen, [&](STKPTR stock, double price) {
    events << Format("%s %.0f", GetNameRecord(stock)->code.view(), price);
  });
  QObject::connect(&page, &TMultiViewMain::OrderButtonPressed, [&] { events << "press"; });

  DoubleClick(block(), Zone(quote_zone::kAsk1));
  // The price must come before the press. The exchange also empties the list for the next check.
  EXPECT_THAT(std::exchange(events, {}), ElementsAre("010104 " + Item("卖一"), "press"));
  // Written straight into the store, past the quote stream, so ShowAll() has to refresh the panel.
  // A double click on such a bid, or away from the prices, must give no event.
  GetQuoteRecord(StoredStock(kCopper))->bids[0].price = INT32_MIN;
  panel().ShowAll();
  DoubleClick(block(), Zone(quote_zone::kBid1));
  DoubleClick(block(), QPoint(100, 8));
  EXPECT_THAT(events, IsEmpty());
}

TEST_F(PanelJourney, ThePanelGoesLeftAndGivesWayAndIsPrintedWithTheChart) {
  ASSERT_TRUE(Show(kCopper));
  EXPECT_EQ(panel().x(), chart().surface().width());
  ASSERT_TRUE(view_setting::kProperties.Set(kPanelAtLeftProperty | kTicksUpwardProperty));
  Send(FrameHandle(), Msg::kViewOptionsChanged);
  EXPECT_EQ(chart().surface().x(), panel().width());
  // With the upward order the newest trade is at row 1, right below the heading.
  EXPECT_EQ(ticks().TickAt(1).value().price, Item("最新"));

  const int plain_height = block().height();
  ASSERT_TRUE(view_setting::kPanelZoom.Set(view_setting::kPanelZoom.Get() + 10));
  Send(FrameHandle(), ChartSettingChanged{ChartSetting::kPanelZoom});
  EXPECT_GT(block().height(), plain_height);
  // The list must start where the taller block ends, with no gap or overlap.
  EXPECT_EQ(ticks().y(), block().height());

  // Ctrl+L hides the panel and the chart takes its room; F1 brings it back for the checks that
  // follow.
  Press(Qt::Key_L, Qt::ControlModifier);
  EXPECT_EQ(chart().surface().geometry(), chart().rect());
  Press(Qt::Key_F1);

  const Path file("chart.pdf");
  {
    ModalScript script;
    script.OnPrintDialog(file.Resolve());
    chart().Print();
    // The job must be finished before the file is read.
    PrintJob::AwaitAll();
  }
  const Bytes pdf = ReadBytes(file);
  // The picture is printed on its side, so its height comes from the chart's width.
  EXPECT_THAT(std::string(pdf.begin(), pdf.end()),
              testing::HasSubstr(fmt::sprintf("/Height %d\n", chart().width() * kPictureDensity)));

  const QSize size = chart().size();
  // With only 100 pixels left for the chart the panel hides by itself, but the wish to see it
  // stays, so widening the chart restores it.
  chart().resize(panel().width() + 100, size.height());
  EXPECT_TRUE(panel().isHidden() && chart().panel_wanted());
  chart().resize(size);
  EXPECT_FALSE(panel().isHidden());
}

TEST_F(PanelJourney, ANewNameTableMovesTheOptionsAndMayTakeTheInstrumentFromUnderADialog) {
  const auto& options = DataCenter::Get<OptionsDataCenter>();
  const SimStock future = FindListed([&](STKPTR stock) { return options.IsUnderlying(stock); });
  ASSERT_TRUE(Show(future));
  int rebuilds = 0;
  terminal_.frame().hooks().after_blocks_rebuilt.Add([&](uint8_t) { ++rebuilds; });
  const uint8_t market = StoredStock(future).market;
  const auto fetch_names = [&] {
    NormalClient->RequestCodeUpdate(market);
    // The count is captured when the wait begins, so only a further rebuild ends it.
    EXPECT_TRUE(WaitUntil([&, before = rebuilds] { return rebuilds > before; }));
  };
  const size_t option_count = panel().related_list().options().size();
  // The new name rebuilds the table. The chart must still point to the same future, and its list
  // to real options.
  simulator_.AddInstrument(future, "019999", "新约");
  fetch_names();
  EXPECT_EQ(chart().loaded_stock(), StoredStock(future));
  EXPECT_EQ(panel().related_list().options().size(), option_count);
  for (const STKPTR option : panel().related_list().options())
    EXPECT_TRUE(options.IsOption(option));

  ASSERT_TRUE(Show({future.market_code, "019999"}));
  ClickTab(PanelTab::kPriceVolume);
  ModalScript script;
  script.OnDialog([&](QDialog& dialog) {
    Find<TXPEdit>(dialog, "VolumeLimit").setText("5");
    // The instrument disappears while its dialog is open. OK must then leave the chart empty and
    // drop the typed limit of 5.
    simulator_.RemoveInstrument({future.market_code, "019999"});
    fetch_names();
    vexa::Press(dialog, "OK");
  });
  Click(panel().price_volume(), RangeLinkRect(panel().width()).Center());
  EXPECT_EQ(chart().loaded_stock(), STKPTR());
  EXPECT_EQ(panel().price_volume().range(), PriceVolumeRange());
  // Draws the chart once with no instrument loaded.
  chart().grab();
}

TEST_F(PanelJourney, NoTextOfTheQuoteBlockOverlapsAnotherOrItsEdge) {
  const SimStock bond =
      FindListed([](STKPTR s) { return GetStockType(s)->kind == StockKind::kBond; });
  for (const SimStock& stock :
       {kCopper, kSugar, kIndexFuture, kPingAnBank, kShanghaiIndex, kEuro, kComexGold, bond}) {
    ASSERT_TRUE(Show(stock));
    const auto& texts = block().shown().texts;
    for (const QuoteLayout::Text& text : texts) {
      SCOPED_TRACE(text.text.toStdString());
      EXPECT_TRUE(block().rect().contains(text.rect));
      // A text intersects itself, so a count of one means that it touches no other.
      EXPECT_EQ(std::ranges::count_if(texts, [&](auto& t) { return t.rect.Intersects(text.rect); }),
                1);
    }
  }
}

}  // namespace
}  // namespace vexa
