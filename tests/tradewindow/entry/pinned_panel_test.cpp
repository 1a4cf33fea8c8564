// Which position the quick buttons are for, beside an order panel that keeps its contract.
#include <QScrollBar>

#include "tradewindow/entry/entry_desk.h"

namespace vexa {
namespace {

using Desk = EntryDesk;

struct Tale {
  const char* name;
  void (*tell)(Desk& desk);
  const char* closed;
};

template <auto leave, auto come_back>
void LookMeanwhile(Desk& desk) {
  desk.Pin();
  leave(desk);
  desk.Look(kRebar);
  come_back(desk);
}

const Tale kTales[] = {
    {"AnotherContractIsLookedAt", [](Desk& d) { d.Pin(), d.Look(kRebar); }, kCopper},
    {"FromAnotherPage",
     LookMeanwhile<[](Desk& d) { d.window().ShowPage(TradePage::kQuery); },
                   [](Desk& d) { d.window().ShowPage(TradePage::kTrade); }>,
     kCopper},
    {"WhileTheWindowIsHidden",
     LookMeanwhile<[](Desk& d) { d.window().hide(); }, [](Desk& d) { d.window().show(); }>,
     kCopper},
    {"WhileTheEntryIsFolded",
     LookMeanwhile<[](Desk& d) { d.window().FoldOrderArea(true); },
                   [](Desk& d) { d.window().FoldOrderArea(false); }>,
     kCopper},
    {"WhileTheAccountIsLocked",
     LookMeanwhile<[](Desk& d) { d.session().Lock(); },
                   [](Desk& d) { EXPECT_TRUE(d.session().Unlock(kTraderPassword)); }>,
     kCopper},
    {"ItIsPinnedWhileItIsEmpty", [](Desk& d) { d.Look(""), d.Pin(), d.Look(kRebar); }, kRebar},
    {"APriceOfAnotherContractTurnsIt",
     [](Desk& d) { d.Pin(), d.area().SetOrderPriceFromChart(d.StockOf(kRebar), 3190); }, kRebar},
    {"AFilledOrderTurnsIt",
     [](Desk& d) {
       d.Set(&TradeSettings::click_order_to_close, true);
       d.Buy(kRebar);
       d.Pin();
       d.ShowPage(TradePage::kOrders);
       d.DoubleClickSeenRow(d.orders(), 0);
       d.Settle();
       d.ShowPage(TradePage::kTrade);
     },
     kRebar},
    {"ItFloatsBesideAFoldedEntry", [](Desk& d) { d.PopOut(), d.Pin(), d.Look(kRebar); }, kCopper},
    {"AFloatingOneFollowsTheTable",
     [](Desk& d) {
       d.Set(&TradeSettings::auto_hide_order_panel_when_call_up, false);
       d.Pin(), d.PopOut(), d.Look(kRebar);
     },
     kRebar},
    {"TheDockedOneIsUsedAgain",
     [](Desk& d) {
       d.Set(&TradeSettings::auto_hide_order_panel_when_call_up, false);
       TOrderPanel& docked = d.panel();
       d.Pin(), d.PopOut(), d.Look(kRebar);
       d.ClickInFront(docked, QPoint(1, 1));
     },
     kCopper},
    {"AButtonOfTheDockedOneIsPressedAgain",
     [](Desk& d) {
       d.Set(&TradeSettings::auto_hide_order_panel_when_call_up, false);
       QWidget& volume = Find<QWidget>(d.panel(), "XPEditVol");
       d.Pin(), Click(volume), d.PopOut(), d.Look(kRebar);
       d.ClickInFront(volume, volume.rect().center());
     },
     kCopper},
    {"TheClassicEntryTakesItsPlace",
     [](Desk& d) { d.Pin(), d.Look(kRebar), d.Set(&TradeSettings::keyboard_order, true); }, kRebar},
    {"ARowIsChosen", [](Desk& d) { d.Pin(), d.ClickRow(kRebar); }, kRebar},
    {"ARowIsChosenBeforeAnotherPageIsRead",
     [](Desk& d) {
       d.Pin(), d.ClickRow(kRebar);
       d.ShowPage(TradePage::kQuery), d.ShowPage(TradePage::kTrade);
     },
     kRebar},
    {"ARowIsChosenWhileTheEntryIsFolded",
     [](Desk& d) {
       d.Pin(), d.window().FoldOrderArea(true);
       d.ClickRow(kRebar);
       d.window().FoldOrderArea(false);
     },
     kRebar},
    {"ItsContractIsClickedAfterARowBesideTheFoldedEntry",
     [](Desk& d) {
       d.Pin(), d.window().FoldOrderArea(true);
       d.ClickRow(kRebar), d.Look(kCopper);
     },
     kCopper},
    {"AnOrderIsChosenWhileTheEntryIsFolded",
     [](Desk& d) {
       d.Buy(kRebar);
       d.Pin(), d.window().FoldOrderArea(true);
       d.ShowPage(TradePage::kOrders), ClickCell(d.orders(), 0), d.ShowPage(TradePage::kTrade);
       d.window().FoldOrderArea(false);
     },
     kCopper},
    {"ARowIsTakenOutOfTheChoice",
     [](Desk& d) {
       d.Pin();
       const int copper = d.RowOf(kCopper);
       ClickRows(d.positions(), {d.RowOf(kRebar), copper, copper});
     },
     kRebar},
    {"ItsContractIsClickedAfterARow", [](Desk& d) { d.Pin(), d.ClickRow(kRebar), d.Look(kCopper); },
     kCopper},
    {"ItsContractIsTypedAfterARow",
     [](Desk& d) {
       d.Pin(), d.ClickRow(kRebar);
       TypeOver(d.panel(), "XPComboBox1", kCopper);
       PressKey(Qt::Key_Tab);
     },
     kCopper},
    {"ItIsOrderedFromAfterARow", [](Desk& d) { d.Pin(), d.ClickRow(kRebar), d.Buy(kCopper); },
     kCopper},
    {"AChosenRowIsTurned",
     [](Desk& d) {
       d.Pin(), d.ClickRow(kRebar);
       EXPECT_EQ(d.PressQuickly("XPButton23"), "rb2605, rb2605");
     },
     kRebar},
    {"AChosenRowIsClosed",
     [](Desk& d) {
       d.Pin(), d.ClickRow(kRebar);
       EXPECT_EQ(d.PressQuickClose(), kRebar);
     },
     ""},
    {"AnOrderOfItFillsAfterARow",
     [](Desk& d) {
       d.Look("m2605"), d.Pin(), d.ClickRow(kRebar);
       d.broker().Hold(kTraderAccount, {.code = "m2605", .volume = 1, .open_price = 3000});
       d.account().refresh().StartByHand();
     },
     kRebar},
    {"TheChosenRowHasGone",
     [](Desk& d) {
       d.Look("m2605"), d.Pin(), d.ClickRow(kRebar);
       EXPECT_EQ(d.PressQuickClose(), kRebar);
     },
     ""},
    {"TheOnlyRowIsChosen",
     [](Desk& d) {
       d.Look("m2605"), d.Pin(), d.ClickRow(kRebar);
       EXPECT_EQ(d.PressQuickClose(), kRebar);
       d.ClickRow(kCopper);
     },
     kCopper},
    {"AChosenRowIsOutOfSight",
     [](Desk& d) {
       for (const char* code : {"IF2603", "m2605", "TA605", "si2605"}) d.Buy(code);
       d.Pin();
       d.positions().setFixedHeight(50);
       DrainEvents();
       d.ClickRow(kRebar);
       d.positions().verticalScrollBar()->setValue(d.RowOf(kRebar) == 0 ? 4 : 0);
     },
     ""},
    {"AChosenRowIsClosedAndTheContractOfThePanelTraded",
     [](Desk& d) {
       d.Pin(), d.ClickRow(kRebar);
       EXPECT_EQ(d.PressQuickClose(), kRebar);
       d.Buy(kCopper);
     },
     kCopper},
    {"TheClassicEntryOrdersBesideALadder",
     [](Desk& d) {
       d.Set(&TradeSettings::keyboard_order, true);
       TOrderPanel& ladder = d.OpenLadder(kRebar);
       d.ClickInFront(Find<QWidget>(d.area(), "XPButton32"), QPoint(5, 5));
       ladder.close();
     },
     kCopper},
    {"AContractWithoutAQuoteIsTyped",
     [](Desk& d) {
       const auto all = d.account().contracts().all();
       const auto quoteless = std::ranges::find(
           all, false, [](const CContractInfo& one) { return one.stock.IsValid(); });
       ASSERT_NE(quoteless, all.end());
       TypeOver(d.panel(), "XPComboBox1", quoteless->instrument_id.ToQString());
       PressKey(Qt::Key_Tab);
     },
     ""},
};

class PinnedPanel : public testing::TestWithParam<Tale> {};

TEST_P(PinnedPanel, SaysWhatTheQuickButtonsAreFor) {
  Desk desk;
  GetParam().tell(desk);
  EXPECT_EQ(desk.PressQuickClose(), GetParam().closed);
}

INSTANTIATE_TEST_SUITE_P(, PinnedPanel, testing::ValuesIn(kTales),
                         [](const auto& info) { return info.param.name; });

}  // namespace
}  // namespace vexa
