// What the order buttons do, press after press, as a trader would tell it.
#include "panel_fixture.h"
#include "support/orderentry/input_clock.h"
#include "tradesession/orders/list_actions.h"

namespace vexa {
namespace {

using std::chrono::milliseconds;

struct Tale {
  const char* name;
  PanelKind kind;
  // Steps with their numbers, as PressRules::Take knows them.
  const char* told;
  // What the panel's buttons have sent.
  const char* sent;
};

const Tale kTales[] = {
    // A press closes what there is.
    {"TheFormGoesOnClosing", PanelKind::kClassic,
     "long 6, sells, closes, volume 2, press, wait 4000, press", "平仓 2, 平仓 2"},
    {"TheLastPartOnThePanelForLongs", PanelKind::kLong, "long 3, volume 2, sell, wait 5000, sell",
     "平仓 2, 平仓 1"},
    {"TheThirdKeyOpensNothing", PanelKind::kTriple, "long 2, volume 5, close", "平仓 2"},
    {"WhatIsLeftOfAVolumeThatWasTypedBefore", PanelKind::kVexa,
     "by hand, volume 5, long 5, closes, others 3, wait 9000, sell", "平仓 2"},
    {"ATypedVolumeOutlastsAClickOnClosing", PanelKind::kVexa,
     "long 10, by hand, volume 3, closes, sell", "平仓 3"},
    {"AllOfTheOtherSideOnceTheMarkedOneHasGone", PanelKind::kVexa,
     "long 6, short 8, by hand, closes, points at the longs, shows 6, sell, wait 2000, buy",
     "平仓 6, 平仓 8"},
    {"BothSidesAtClosing", PanelKind::kVexa,
     "long 2, short 2, by hand, closes, sell, wait 2000, buy", "平仓 2, 平仓 2"},
    {"BothSidesByTheThirdKey", PanelKind::kTriple,
     "long 3, short 3, row 3, close, wait 2000, close", "平仓 3, 平仓 3"},
    {"InParts", PanelKind::kVexa,
     "long 5, volume 2, sell, wait 1500, sell, wait 1500, sell, wait 1500, sell, is told",
     "平仓 2, 平仓 2, 平仓 1"},
    {"TheLastPartHoweverLate", PanelKind::kVexa,
     "long 3, volume 2, sell, wait 60000, sell, wait 60000, sell", "平仓 2, 平仓 1, 开仓 2"},
    // One that would open where it has just closed says so first.
    {"AgainToGoShort", PanelKind::kVexa, "long 1, sell, wait 3500, sell", "平仓 1, 开仓 1"},
    {"EachTimeAnew", PanelKind::kVexa,
     "long 1, sell, wait 600, sell, is told, wait 1500, buy, wait 500, sell, wait 600, sell, is "
     "told",
     "平仓 1, 开仓 1, 平仓 1"},
    {"AgainTooSoon", PanelKind::kVexa,
     "long 1, sell, wait 2500, sell, is told, wait 900, sell, is told, wait 1000, sell",
     "平仓 1, 开仓 1"},
    {"AfterAStopHasClosedSome", PanelKind::kVexa, "long 5, volume 5, others 3, wait 900, sell",
     "平仓 2"},
    {"AfterAQuickClose", PanelKind::kVexa,
     "long 1, quick close, wait 900, sell, is told, wait 1000, sell", "开仓 1"},
    {"AfterALimitOrderHasTurnedThem", PanelKind::kVexa,
     "long 1, rest 1, ask 1, wait 9000, fill both, wait 400, sell, is told", ""},
    {"AfterACloseByAnotherPanel", PanelKind::kVexa,
     "long 1, panel sells, wait 900, sell, is told, wait 1000, sell", "平仓 1, 开仓 1"},
    {"AfterAQuickReverseThatHasRestedAtTheLimit", PanelKind::kVexa,
     "long 1, no bids, quick reverse, wait 9000, fill 1, wait 900, sell, is told", "开仓 1"},
    {"AddsToWhatAQuickReverseHasTurned", PanelKind::kVexa, "long 1, quick reverse, wait 900, sell",
     "开仓 1"},
    {"GoesShortAtOnceAfterAQuickClose", PanelKind::kTriple, "long 1, quick close, wait 900, sell",
     "开仓 1"},
    {"LocksNothingThatOthersHaveClosed", PanelKind::kTriple,
     "long 2, others 2, wait 400, sell, wait 400, sell, wait 400, sell, is told", ""},
    {"HoweverLotsComeOnceItHasSaidSo", PanelKind::kTriple,
     "long 2, others 2, wait 400, sell, is told, new 1, wait 400, sell, is told, wait 1000, sell",
     "开仓 1"},
    {"OnceForLotsThatOthersHaveClosed", PanelKind::kVexa,
     "long 1, others 1, wait 400, sell, is told, wait 1000, sell, wait 300, sell",
     "开仓 1, 开仓 1"},
    {"AfterAStopWhileTheUserWasInAnotherProgram", PanelKind::kVexa,
     "long 1, leaves, others 1, wait 60000, returns, wait 1000, sell, is told, wait 1000, sell",
     "开仓 1"},
    {"AfterAStopWhileTradingWasLocked", PanelKind::kVexa,
     "long 1, locks, others 1, wait 60000, unlocks, wait 1000, sell, is told, wait 1000, sell",
     "开仓 1"},
    {"GoesShortAtOnceAfterAStopThatTheUserHasSeen", PanelKind::kVexa,
     "long 1, others 1, wait 2000, leaves, locks, wait 60000, returns, wait 60000, unlocks, wait "
     "1000, sell",
     "开仓 1"},
    {"GoesShortAtOnceThreeSecondsAfterTheReturn", PanelKind::kVexa,
     "long 1, leaves, others 1, wait 60000, returns, wait 3000, sell", "开仓 1"},
    {"AfterALookAtAnotherContract", PanelKind::kVexa,
     "long 1, sell, wait 400, look away, wait 1500, sell, is told", "平仓 1"},
    {"OnceALateFillHasClosedThem", PanelKind::kVexa,
     "long 1, slow, sell, wait 4000, answers, wait 500, sell, is told", "平仓 1"},
    {"AfterALimitOrderHasClosedThemUnderTheHand", PanelKind::kVexa,
     "long 1, rest 1, wait 9000, fill 1, wait 400, sell, is told, wait 1000, sell", "开仓 1"},
    {"TheSlowBroker", PanelKind::kVexa,
     "long 1, slow, sell, wait 400, sell, wait 4000, sell, is told", "平仓 1"},
    {"InTurnWhenFlat", PanelKind::kVexa,
     "slow, buy, wait 250, sell, answers, wait 250, buy, wait 250, sell, wait 250, buy",
     "开仓 1, 开仓 1, 平仓 1, 平仓 1, 开仓 1"},
    // 自动 opens nothing while orders hold the lots.
    {"WithARestingClose", PanelKind::kVexa, "long 1, rest 1, wait 4000, sell, is told", ""},
    {"AllFrozen", PanelKind::kVexa,
     "long 10, rest 10, volume 12, sell, wait 1500, sell, wait 1500, sell, is told", ""},
    {"OnceTheRestingCloseHasFilled", PanelKind::kVexa,
     "long 2, rest 2, sell, wait 1500, sell, fill 2, wait 1500, sell, is told, wait 1500, sell",
     "开仓 1"},
    {"SaysWhatARestingCloseKeepsFromTheNext", PanelKind::kTriple,
     "long 3, rest 2, volume 3, close, says 另有 2 手", "平仓 1"},
    {"SaysWhatARestingCloseKeepsFromTheButtonThatAlsoOpens", PanelKind::kVexa,
     "long 2, rest 1, volume 2, sell, says 另有 1 手", "平仓 1"},
    // It opens the rest only if it closes all lots that the volume may have been typed for.
    {"TypedBeforeARestingCloseHasFilled", PanelKind::kVexa,
     "long 3, volume 3, rest 1, fill 1, wait 5000, sell, is told", "平仓 2"},
    {"TypedBeforeHalfOfTheCloseHasFilled", PanelKind::kVexa,
     "long 30, volume 30, rest 30, fill 6, wait 5000, sell, is told, cancel, wait 5000, sell",
     "平仓 24"},
    {"NothingBehindACloseThatNobodyHasTyped", PanelKind::kVexa,
     "default 5, long 2, sell, wait 500, sell, is told, wait 1000, sell", "平仓 2, 开仓 5"},
    {"WhileItsOpeningOrderFills", PanelKind::kVexa,
     "volume 5, bid 5, fill 1, wait 5000, sell, is told", "平仓 1"},
    {"TurnsBesideAnOldBid", PanelKind::kVexa, "bid 1, long 5, volume 10, sell", "平仓 5, 开仓 5"},
    {"TurnsAgainAndAgain", PanelKind::kVexa,
     "long 5, volume 10, sell, wait 500, buy, wait 500, sell, wait 500, buy",
     "平仓 5, 开仓 5, 平仓 5, 开仓 5, 平仓 5, 开仓 5, 平仓 5, 开仓 5"},
    {"AddsToWhatItHasTurned", PanelKind::kVexa,
     "short 1, volume 2, buy, wait 900, buy, is told, wait 1000, buy", "平仓 1, 开仓 1, 开仓 2"},
    {"AddsASecondAfterItHasTurned", PanelKind::kVexa,
     "short 1, volume 2, buy, wait 1000, volume 1, buy", "平仓 1, 开仓 1, 开仓 1"},
    // One that would open against lots that are held says so first.
    {"AgainstLotsThatCameLater", PanelKind::kVexa,
     "by hand, long 2, sell, is told, wait 900, sell, is told, wait 1000, sell, wait 300, sell",
     "开仓 1, 开仓 1"},
    {"AnewAfterAWhile", PanelKind::kClassic,
     "long 2, sells, press, is told, wait 60000, press, is told", ""},
    {"AgainstLotsThatCameSinceItSaidSo", PanelKind::kVexa,
     "by hand, long 2, sell, is told, others 2, long 2, sell, is told", ""},
    {"OfLotsThatHaveComeAndGoneSinceItSaidSo", PanelKind::kVexa,
     "long 1, sell, wait 400, sell, is told, long 1, others 1, wait 1000, sell, is told", "平仓 1"},
    {"UntilThePositionIsPointedAt", PanelKind::kVexa,
     "by hand, long 2, sell, is told, wait 1000, sell, points at it, sell, is told", "开仓 1"},
    {"HoweverOthersArePointedAt", PanelKind::kVexa,
     "by hand, short 2, buy, is told, wait 1000, buy, points at the longs, buy", "开仓 1, 开仓 1"},
    {"AnewAfterALookAtAnotherContract", PanelKind::kVexa,
     "by hand, long 2, sell, is told, look away, wait 1000, sell, is told", ""},
    {"WhoPressesInTurnOnALockedPosition", PanelKind::kTriple,
     "long 1, short 1, buy, is told, wait 1000, sell, is told, wait 1000, buy", "开仓 1"},
    {"TheFormOnceItHasOpened", PanelKind::kClassic,
     "sells, press, wait 5000, buys, press, is told, wait 1000, press", "开仓 1, 开仓 1"},
    {"BesideATakeProfit", PanelKind::kClassic, "long 2, rest 2, sells, press, is told", ""},
    {"WhoPressesOnUntilHisTakeProfitFills", PanelKind::kVexa,
     "long 2, rest 2, sell, is told, wait 5000, fill 2, wait 500, sell, is told", ""},
    {"WhoHasChosenToOpen", PanelKind::kVexa, "long 2, rest 2, by hand, sell, others 0, sell",
     "开仓 1, 开仓 1"},
    {"LocksAtOnceButOnce", PanelKind::kTriple,
     "long 2, sell, wait 2000, sell, is told, wait 1000, sell, wait 300, sell",
     "开仓 1, 开仓 1, 开仓 1"},
    {"LocksOnceWhileThatHasYetToFill", PanelKind::kTriple,
     "long 2, slow, sell, wait 2000, sell, is told", "开仓 1"},
    {"LocksOnceBeforeThatIsReported", PanelKind::kTriple,
     "long 2, unreported, sell, wait 1500, sell, is told, answers, wait 1000, sell",
     "开仓 1, 开仓 1"},
    {"LocksAgainAtOnceWhatWasCancelled", PanelKind::kTriple,
     "long 2, price 3300, sell, wait 2000, cancel, price 3250, sell", "开仓 1, 开仓 1"},
    {"LocksAtOnceWhatItHasJustOpened", PanelKind::kTriple, "buy, wait 100, sell", "开仓 1, 开仓 1"},
    {"LocksAtOnceWhatHasComeSince", PanelKind::kTriple,
     "buy, wait 2000, hand 1, new 2, wait 2000, buy", "开仓 1, 开仓 1"},
    {"LocksOnceWhatItHasOpenedAgainst", PanelKind::kTriple,
     "short 2, long 1, buy, is told, wait 1000, buy, hand 2, wait 4000, buy, wait 600, buy, is "
     "told",
     "开仓 1, 开仓 1"},
    {"ClosesNoLegOfWhatItHasLocked", PanelKind::kTriple,
     "long 2, row 2, volume 1, close, wait 2000, sell, wait 2000, close", "平仓 1, 开仓 1"},
    {"ClosesNoLegOfWhatOthersHaveLocked", PanelKind::kTriple,
     "long 2, row 2, new 2, wait 2000, close", ""},
    {"ClosesTheLegThatIsChosen", PanelKind::kTriple, "long 2, new 2, row 2, wait 2000, close",
     "平仓 2"},
    {"ClosesNoLegOnceTheOtherIsPointedAt", PanelKind::kTriple,
     "long 2, short 3, cover 3, points at the longs, wait 2000, close", ""},
    {"NamesTheOtherLegOnceAStopHasClosedTheChosenOne", PanelKind::kTriple,
     "long 2, short 3, row 2, others 2, wait 700, close, says 持有空仓3手，稍停再按将平仓, "
     "wait 1000, close",
     "平仓 3"},
    {"NamesTheOtherLegOnceATakeProfitHasClosedTheChosenOne", PanelKind::kTriple,
     "long 2, short 3, row 2, rest 2, wait 9000, fill 2, wait 700, close, is told, wait 1000, "
     "close",
     "平仓 3"},
    {"NamesTheOtherLegOnceAStopHasClosedTheOneThatIsMarked", PanelKind::kTriple,
     "long 2, short 3, points at the longs, others 2, wait 40000, close, says "
     "持有空仓3手，稍停再按将平仓, wait 1000, close",
     "平仓 1"},
    {"ClosesTheOtherLegOnceTheUserHasClosedTheOneThatIsMarked", PanelKind::kTriple,
     "long 2, short 3, points at the longs, hand 2, wait 1000, close", "平仓 1"},
    {"ClosesTheOtherLegAtOnceIfThatIsMarked", PanelKind::kTriple,
     "long 3, short 2, cover 2, close, wait 400, points at the longs, wait 400, close",
     "平仓 2, 平仓 3"},
    {"ClosesTheOtherLegAtOnceIfThatIsFilledIn", PanelKind::kTriple,
     "long 2, short 3, row 2, close, wait 400, cover 3, wait 400, close", "平仓 2, 平仓 3"},
    {"ClosesWhatHasComeAfterAStop", PanelKind::kTriple,
     "long 2, points at the longs, others 2, wait 5000, new 1, wait 3000, close", "平仓 1"},
    {"ClosesTheOtherLegAfterAQuickClose", PanelKind::kTriple,
     "long 2, short 3, row 2, quick close, wait 1000, close", "平仓 3"},
    {"ClosesWhatItHasOpenedAfterAStop", PanelKind::kTriple,
     "long 2, row 2, others 2, wait 5000, sell, wait 3000, close", "开仓 1, 平仓 1"},
    {"LocksWhileAStopCloses", PanelKind::kTriple,
     "long 2, sell, others 2, wait 400, sell, is told, wait 900, sell, is told", "开仓 1"},
    {"LocksAndClosesTheOtherSideHimself", PanelKind::kTriple,
     "long 1, sell, wait 2000, hand 1, wait 400, sell", "开仓 1, 开仓 1"},
    // A panel at 平仓 stays there while its contract is held.
    {"TheWrongSide", PanelKind::kClassic,
     "short 2, closes, sells, press, wait 4000, press, wait 4000, press, is told", ""},
    {"TurnedLongAgo", PanelKind::kClassic,
     "long 2, sells, closes, press, wait 60000, press, is told, wait 1100, press",
     "平仓 2, 开仓 1"},
    {"FromContractToContract", PanelKind::kVexa,
     "long 3, by hand, closes, volume 1, sell, look away, wait 2000, sell", "平仓 1, 平仓 2"},

    {"NotBackToTheRowOfBefore", PanelKind::kVexa,
     "by hand, short 50, cover 50, look away, wait 2000, buy, is told, wait 1000, buy", "开仓 1"},
    {"NotInAnotherContractThanThatOfTheRow", PanelKind::kClassic,
     "long 2, row 2, other 1, buys, wait 2000, press", "开仓 1"},
    {"NotInAnotherContractOnceTheRowHasGone", PanelKind::kClassic,
     "long 2, row 2, press, other 1, buys, wait 2000, press", "平仓 2, 开仓 1"},
    {"BackFromAnotherThatItHasClosed", PanelKind::kVexa,
     "long 1, by hand, closes, other 1, sell, back, wait 4000, sell", "平仓 1, 平仓 1"},
    {"BackFromAnotherThatItHasOpened", PanelKind::kVexa,
     "long 2, by hand, closes, other 0, wait 2000, buy, back, wait 2000, sell", "开仓 1, 平仓 2"},
    {"WhatIsTurnedElsewhere", PanelKind::kVexa,
     "long 2, by hand, closes, others 2, new 2, wait 2000, buy", "平仓 2"},
    {"WhatIsTurnedOfARow", PanelKind::kClassic,
     "long 2, row 2, others 2, new 2, buys, wait 2000, press", "平仓 2"},
    {"NotWhenMoreOfTheSameIsBought", PanelKind::kClassic,
     "long 2, bid 1, sells, closes, press, fill 1, wait 5000, press, is told", "平仓 2"},
    {"NotUnderTheFinger", PanelKind::kVexa,
     "long 2, by hand, closes, others 2, wait 400, new 1, buy, is told, wait 400, buy", "平仓 1"},
    {"HasTurnedUnderTheFinger", PanelKind::kVexa,
     "by hand, long 2, row 2, others 2, sell, is told, wait 1100, sell, is told", ""},
    {"BackToWhatItHasClosed", PanelKind::kVexa,
     "long 3, by hand, closes, sell, look away, wait 9000, sell, is told", "平仓 3"},
    // Where a question follows, it returns to 开仓 unless the user wants it to stay.
    {"AddsOnceItHasClosed", PanelKind::kVexa,
     "with questions, long 5, by hand, volume 2, closes, sell, wait 1000, buy, reads 买入 开仓",
     "平仓 2, 开仓 2"},
    {"SaysThatTheNextOneOpens", PanelKind::kClassic,
     "with questions, long 5, volume 2, sells, closes, press, reads rb2605, wait 900, press, is "
     "told, wait 1000, press, reads 持有多仓3手，此委托不是平仓",
     "平仓 2, 开仓 2"},
    {"SaysThatAStopHasClosedWhatItWasFor", PanelKind::kVexa,
     "with questions, long 1, others 1, wait 700, sell, reads 持仓已平，此委托不是平仓", "开仓 1"},
    {"StaysIfTheUserWantsIt", PanelKind::kVexa,
     "with questions, stays, long 5, by hand, volume 2, closes, sell, wait 2000, sell",
     "平仓 2, 平仓 2"},
    {"ClosesWhatOthersHaveLeft", PanelKind::kClassic,
     "with questions, long 3, volume 3, sells, closes, others 1, wait 2000, press", "平仓 2"},
    // The fields keep what was typed, and only that.
    {"TheLotsOfARowAreNotOpened", PanelKind::kVexa, "long 5, row 5, sell, wait 4000, buy",
     "平仓 5, 开仓 1"},
    {"WhatARowHasFilledInIsNotOpened", PanelKind::kVexa,
     "long 10, row 10, rest 10, sell, is told, wait 2000, buy, shows 1", "开仓 1"},
    {"NorBehindACloseOfTheOtherSide", PanelKind::kVexa,
     "short 2, long 5, row 5, rest 5, sell, is told, wait 2000, buy", "平仓 2"},
    {"NorByTheThreeKeys", PanelKind::kTriple,
     "long 4, row 4, rest 4, close, is told, shows 4, wait 2000, buy, shows 1", "开仓 1"},
    {"ButLockedAreAllOfThem", PanelKind::kTriple,
     "long 117, row 117, rest 117, close, is told, wait 2000, sell, shows 117", "开仓 117"},
    {"TypedForLotsThatOthersClose", PanelKind::kVexa,
     "long 20, row 20, volume 1, others 20, volume 2, wait 5000, sell, is told", ""},
};

class PressRules : public PanelFixture, public testing::WithParamInterface<Tale> {
 protected:
  void Take(TOrderPanel& panel, const QString& step) {
    const QString word = step.section(' ', 0, 0);
    const int number = step.section(' ', 1).toInt();
    const auto press = [&](const char* name) {
      Click(Find<QWidget>(panel, name));
      QTest::lastMouseTimestamp -= QTest::mouseDoubleClickInterval;
      Settle();
    };
    const bool has_three = panel.GetKind() == PanelKind::kTriple;
    const std::map<QString, std::function<void()>> kSteps{
        {"long", [&] { Open(kBuy, number); }},
        {"short", [&] { Open(kSell, number); }},
        {"new", [&] { Open(kSell, number); }},
        {"row", [&] { PrepareClose(number); }},
        {"cover",
         [&] {
           manager().QuickOrder({.code = GbkView(kRebar),
                                 .offset = OffsetFlag::kClose,
                                 .direction = kBuy,
                                 .volume = number});
         }},
        {"points", [&] { manager().PointAt({GbkView(kRebar), PositionDirection::kLong}, true); }},
        {"others", [&] { CloseElsewhere(number); }},
        {"rest", [&] { resting_ = Rest(kSell, number, 3300, OffsetFlag::kClose); }},
        {"bid", [&] { resting_ = Rest(kBuy, number, 3100); }},
        {"ask", [&] { asked_ = Rest(kSell, number, 3300); }},
        {"fill",
         [&] {
           broker().desk().Fill(resting_, std::max(number, 1));
           if (number == 0) broker().desk().Fill(asked_, 1);
         }},
        {"cancel", [&] { account().orders().CancelAllOrders(); }},
        {"hand",
         [&] {
           Order(kRebar, kSell, OffsetFlag::kClose, number);
           TakeOrders();
         }},
        {"quick",
         [&] {
           const bool covers = step.endsWith("cover");
           const PositionKey held{GbkView(kRebar),
                                  covers ? PositionDirection::kShort : PositionDirection::kLong};
           const QuickAction action =
               step.endsWith("reverse") ? QuickAction::kReverse : QuickAction::kClose;
           const QuickTasks tasks =
               TasksForPositions(account().book(), {&held, 1}, action, session().settings());
           account().tasks().StartByHand(tasks.scripts);
           Settle();
           resting_ = book().orders().back().order_number;
           TakeOrders();
         }},
        {"no",
         [&] {
           broker().desk().SetMatching(false);
           Book(kRebar, 3200, 0, 3200);
         }},
        {"panel", [&] { Click(Find<QWidget>(Float(PanelKind::kVexa, kRebar), "XPButton6")); }},
        {"default",
         [&] {
           const ProductDefaults lots{.default_open_volume = number};
           EXPECT_TRUE(account().contracts().SetProductDefaults({{"rb", lots}}));
         }},
        {"slow", [&] { broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kAnswerLate}); }},
        {"unreported",
         [&] { broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kReportLate}); }},
        {"answers", [&] { broker().links().ReleaseAnswers(); }},
        {"look", [&] { Choose(kMeal), Choose(kRebar); }},
        {"other",
         [&] {
           Market(kMeal, 3000);
           if (number > 0) Order(kMeal, kBuy, OffsetFlag::kOpen, number);
           Choose(kMeal);
           EndSeries();
           TakeOrders();
         }},
        {"leaves", [] { Q_EMIT qApp->applicationStateChanged(Qt::ApplicationInactive); }},
        {"returns", [] { Q_EMIT qApp->applicationStateChanged(Qt::ApplicationActive); }},
        {"locks", [&] { session().Lock(); }},
        {"unlocks", [&] { EXPECT_TRUE(session().Unlock(kTraderPassword)); }},
        {"back", [&] { Choose(kRebar); }},
        {"wait", [&] { Wait(milliseconds(number)); }},
        {"volume", [&] { TypeOver(panel, "XPEditVol", QString::number(number)); }},
        {"price", [&] { TypeOver(panel, "XPEditPrice", QString::number(number)); }},
        {"by", [&] { Press(panel, "XPCheckBox3"); }},
        {"closes", [&] { Press(panel, "XPRadioButton4"); }},
        {"sells", [&] { Press(panel, "XPRadioButton2"); }},
        {"buys", [&] { Press(panel, "XPRadioButton1"); }},
        {"with", [&] { Set(&TradeSettings::express_order, false); }},
        {"stays", [&] { Set(&TradeSettings::reset_to_open, false); }},
        {"press", [&] { press("XPButton2"); }},
        {"buy", [&] { press(has_three ? "XPButtonBuy" : "XPButton2"); }},
        {"sell", [&] { press(has_three ? "XPButtonSell" : "XPButton6"); }},
        {"close", [&] { press("XPButtonClose"); }},
        {"is", [&] { EXPECT_TRUE(HasNote()); }},
        {"reads", [&] { EXPECT_TRUE(TakeBoxes().join(" ").contains(step.section(' ', 1))); }},
        {"says", [&] { EXPECT_TRUE(NoteIn(frame()).startsWith(step.section(' ', 1))); }},
        {"shows", [&] { EXPECT_EQ(ControlText(panel, "XPEditVol").toInt(), number); }},
    };
    kSteps.at(word)();
    Settle();
  }

  int resting_ = 0;
  int asked_ = 0;
};

TEST_P(PressRules, AreThese) {
  const InputClock input_clock;
  Set(&TradeSettings::express_order, true);
  TOrderPanel& panel = Dock(GetParam().kind, kRebar);
  QStringList sent;
  for (const QString& step : QString(GetParam().told).split(", ")) {
    SCOPED_TRACE(step.toStdString());
    const bool is_set_up = step.startsWith("long") || step.startsWith("short");
    Take(panel, step);
    if (is_set_up) EndSeries();
    for (const QString& order : TakeOrders()) sent.append(order.section(' ', 2, 3));
  }
  EXPECT_EQ(sent.join(", "), GetParam().sent);
}

INSTANTIATE_TEST_SUITE_P(, PressRules, testing::ValuesIn(kTales),
                         [](const auto& info) { return info.param.name; });

}  // namespace
}  // namespace vexa
