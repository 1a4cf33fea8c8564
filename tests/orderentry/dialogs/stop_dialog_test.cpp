/*
 * Types, clicks and pastes in TSetStopOrderDlg and checks the rows shown, the message boxes and
 * the stops stored with the position. SetUp buys 5 lots of rb2605 at 3200 and gives 2 of them a
 * stop at 3150, so the dialog opens with a row of 2 lots and a free row of 3, and the stop price
 * of row 0 ready for typing. A row reads volume|stop|trailing|take profit|validity, where 永久 is
 * permanent and 当日 is for the day. Edits reach stored() when the dialog is saved.
 */
#include <gmock/gmock.h>

#include <QApplication>
#include <QClipboard>

#include "support/orderentry/panel_rig.h"
#include "support/orderentry/stop_user.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;
using enum StopColumn;

class StopDialogTest : public testing::Test, protected PanelRig {
 protected:
  void SetUp() override {
    ASSERT_TRUE(LogIn());
    Market("rb2605", 3200);
    Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 5);
    SetStops("rb2605", PositionDirection::kLong, {{.volume = 2, .stop_price = 3150}});
    Open();
  }
  void Open() { ShowActive(dialog_.emplace(&frame(), session(), Position("rb2605")->key())); }
  void Sell(int volume) {
    Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, volume);
    DrainEvents();
  }
  QStringList Rows() { return ShownStopRows(*dialog_); }
  // A reference into the live position: it needs lots to be held, and a state to compare with
  // later has to be copied.
  const std::vector<StopOrder>& stored() { return Position("rb2605")->stops.entries; }

  std::optional<TSetStopOrderDlg> dialog_;
};

TEST_F(StopDialogTest, ARefusedPriceComesBackForCorrectionAndIsNeverSavedAsNone) {
  EXPECT_EQ(ControlText(*dialog_, "Label1"), "为 rb2605 （买入,投机）设置止损止盈。");
  const std::pair<const char*, std::function<void()>> ways[] = {
      {"Enter", [] { PressKey(Qt::Key_Return); }},
      {"Tab", [] { PressKey(Qt::Key_Tab); }},
      {"another cell", [this] { ClickStopCell(*dialog_, 1, kTakeProfit); }},
      {"a button", [this] { ClickControl(*dialog_, "XPButton4"); }},
  };
  // 3200 isn't below the last price of 3200, so each way out must bring one box and put the editor
  // back on row 0. Its text must be selected too, as the next round types straight over it.
  for (const auto& [way, leave] : ways) {
    TypeText("3200");
    leave();
    DrainEvents();
    EXPECT_THAT(TakeBoxes(), ElementsAre("止损价必须低于该合约的最新价，请重新设置。  ")) << way;
    ASSERT_TRUE(dialog_->isVisible()) << way;
    EXPECT_EQ(ControlText(*dialog_, "XPPriceEdit1"), "3200") << way;
    EXPECT_EQ(StopListOf(*dialog_).SelectedRow(), 0) << way;
  }
  TypeText("3160");
  PressKey(Qt::Key_Return);
  EXPECT_FALSE(dialog_->isVisible());
  ASSERT_THAT(stored(), SizeIs(1));
  EXPECT_EQ(stored()[0].stop_price, 3160);

  Open();
  // Giving up the dialog must not complain about a price that won't be saved.
  TypeText("3200");
  ClickControl(*dialog_, "XPButton2");
  DrainEvents();
  EXPECT_THAT(TakeBoxes(), IsEmpty());
  EXPECT_FALSE(dialog_->isVisible());
}

TEST_F(StopDialogTest, TabLeadsThroughWhatIsTypedAndThenToTheButtons) {
  // Tab goes from the take profit of row 0 to the volume of row 1. The 1 typed there splits its 3
  // lots into 1 and 2, which makes the third row.
  for (const char* typed : {"3140", "10", "3300", "1", "3130", "", "3350"}) {
    typed[0] ? TypeText(typed) : PressKey(Qt::Key_Delete);
    PressKey(Qt::Key_Tab);
  }
  EXPECT_THAT(Rows(), ElementsAre("2|3140|10|3300|永久", "1|3130||3350|当日", "2||||当日"));
  PressKey(Qt::Key_Backtab, Qt::ShiftModifier);
  TypeText("3340");
  // From the take profit of row 1, four tabs pass through the cells of row 2 and the fifth reaches
  // the buttons.
  for (int cell = 0; cell < 5; ++cell) PressKey(Qt::Key_Tab);
  EXPECT_THAT(Rows(), ElementsAre("2|3140|10|3300|永久", "1|3130||3340|当日", "2||||当日"));
  EXPECT_TRUE(Find<QWidget>(*dialog_, "XPRadioButton1").hasFocus());
}

TEST_F(StopDialogTest, AUnitIsNotChosenOverARefusedPrice) {
  for (int attempt = 0; attempt < 2; ++attempt) {
    TypeText("3200");
    ClickControl(*dialog_, "XPRadioButton2");
    DrainEvents();
    EXPECT_THAT(TakeBoxes(), SizeIs(1));
    EXPECT_TRUE(Find<QAbstractButton>(*dialog_, "XPRadioButton1").isChecked());
  }
  TypeText("3160");
  ClickControl(*dialog_, "XPRadioButton2");
  // The unit splits the 3 free lots into rows of one and leaves the row with a stop whole.
  EXPECT_THAT(Rows(), ElementsAre("2|3160|||永久", "1||||当日", "1||||当日", "1||||当日"));
}

TEST_F(StopDialogTest, ARefreshLeavesWhatIsTypedAndAPositionThatHasGoneIsToldOf) {
  TypeText("31");
  account().refresh().Start();
  Settle();
  DrainEvents();
  TypeText("60");
  PressKey(Qt::Key_Return);
  EXPECT_EQ(stored()[0].stop_price, 3160);

  Open();
  TypeText("31");
  // With the position gone the editor takes no more input: the 60 is dropped, and Enter doesn't
  // close the dialog.
  Sell(5);
  EXPECT_THAT(TakeBoxes(), ElementsAre("该持仓已全部平仓，不再需要止损止盈设置。  "));
  TypeText("60");
  PressKey(Qt::Key_Return);
  EXPECT_TRUE(dialog_->isVisible()) << "the rest of the price is typed here";
  EXPECT_EQ(ControlText(*dialog_, "XPPriceEdit1"), "31");
  PressKey(Qt::Key_Escape);
  EXPECT_FALSE(dialog_->isVisible());
  EXPECT_THAT(TakeBoxes(), IsEmpty());
}

TEST_F(StopDialogTest, AStopIsTypedToItsEndWhileLotsAreClosed) {
  ClickControl(*dialog_, "XPRadioButton2");
  ClickStopCell(*dialog_, 3, kValidity);
  PressKey(Qt::Key_Up);
  ClickStopCell(*dialog_, 3, kStopLoss);
  TypeText("31");
  // One lot less takes away a free row, and the row being edited moves from 3 to 1. The 60 must
  // follow it there and make 3160.
  Sell(1);
  TypeText("60");
  PressKey(Qt::Key_Tab);
  EXPECT_THAT(Rows(), ElementsAre("2|3150|||永久", "1|3160|||永久", "1||||当日"));

  ClickStopCell(*dialog_, 2, kStopLoss);
  TypeText("31");
  // This time the edited row itself goes, as the 3 lots left are taken up by the stops of 2 and 1.
  // The box has to say that the typed price is lost.
  Sell(1);
  TypeText("40");
  PressKey(Qt::Key_Return);
  DrainEvents();
  EXPECT_THAT(TakeBoxes(), ElementsAre("这一行已不存在，刚才输入的内容没有保存。  "));
  ASSERT_TRUE(dialog_->isVisible());
  EXPECT_THAT(Rows(), ElementsAre("2|3150|||永久", "1|3160|||永久"));
}

TEST_F(StopDialogTest, EnterTakesOverTheOpenEditor) {
  ClickStopCell(*dialog_, 1, kValidity);
  PressKey(Qt::Key_Up);
  TypeInStopCell(*dialog_, 1, kTakeProfit, "3300");
  // The selection moves while the editor is still open on row 1, so Enter must store 3300 by the
  // editor's row and not by the selected one.
  StopListOf(*dialog_).SelectRow(0);
  PressKey(Qt::Key_Return);
  EXPECT_FALSE(dialog_->isVisible());
  ASSERT_THAT(stored(), SizeIs(2));
  EXPECT_EQ(std::tuple(stored()[1].volume, stored()[1].take_profit_price, stored()[1].expiry_day),
            std::tuple(3, 3300, 0));
}

TEST_F(StopDialogTest, AClickIsForTheRowThatItMeetsThoughTheTypedVolumeMovesThat) {
  // The click on row 3 takes over the typed volume, which shifts the rows under it. A 2 in row 1
  // uses up another free lot and moves the 3100 row up to 2. A 0 in row 0 drops that stop and adds
  // its 2 lots as rows at the end. In both cases 3300 must join 3100.
  const std::tuple<int, const char*, QStringList> cases[] = {
      {1, "2", {"2|3150|||永久", "2||||当日", "1|3100||3300|当日"}},
      {0, "0", {"1||||当日", "1||||当日", "1|3100||3300|当日", "1||||当日", "1||||当日"}},
  };
  for (const auto& [edited, volume, rows] : cases) {
    Open();
    ClickControl(*dialog_, "XPRadioButton2");
    TypeInStopCell(*dialog_, 3, kStopLoss, "3100");
    TypeInStopCell(*dialog_, edited, kVolume, volume);
    ClickStopCell(*dialog_, 3, kTakeProfit);
    TypeText("3300");
    PressKey(Qt::Key_Tab);
    EXPECT_EQ(Rows(), rows);
  }
}

TEST_F(StopDialogTest, SavingAsksForTheStopPriceOfATrailingDistance) {
  TypeInStopCell(*dialog_, 1, kTrailing, "20");
  // This edit moves the selection to row 0, so the check below shows that saving goes back to row
  // 1, where the stop price is wanted.
  TypeInStopCell(*dialog_, 0, kTakeProfit, "3300");
  PressKey(Qt::Key_Return);
  EXPECT_EQ(StopListOf(*dialog_).SelectedRow(), 1);
  EXPECT_THAT(TakeBoxes(), ElementsAre("浮动止损必须与止损同时指定，单独使用时浮动止损无效。  "));
  ASSERT_TRUE(dialog_->isVisible());
  TypeText("3160");
  PressKey(Qt::Key_Return);
  ASSERT_THAT(stored(), SizeIs(2));
  EXPECT_TRUE(std::ranges::all_of(stored(), std::mem_fn(&StopOrder::HasStopLoss)));
  EXPECT_EQ(stored()[0].float_step, 20);
}

TEST_F(StopDialogTest, AStopForADayThatIsOverIsAskedAboutFirst) {
  // Hour 39 is 15:00 on the next day, when trading for this session is over.
  GetMarket(kTradeShfe)->SetServerTime({2026, 3, 10, 39, 0, 0});
  OnBox([](const Prompt&) { return Answer::kCancel; });
  TypeInStopCell(*dialog_, 1, kTakeProfit, "3300");
  PressKey(Qt::Key_Return);
  EXPECT_THAT(TakeBoxes(), ElementsAre("该合约在本交易日内不再交易，当日有效的止损止盈不会触发。  "
                                       "\r\n如需修改有效期，请点击“取消”。  "));
  ASSERT_TRUE(dialog_->isVisible());
  EXPECT_THAT(stored(), SizeIs(1));
  // After the cancelled save the arrow key acts on the validity of row 1: Up makes it 永久, and
  // saving then asks nothing.
  PressKey(Qt::Key_Up);
  PressKey(Qt::Key_Return);
  EXPECT_THAT(TakeBoxes(), IsEmpty());
  ASSERT_THAT(stored(), SizeIs(2));
  EXPECT_EQ(stored()[1].expiry_day, 0);
}

TEST_F(StopDialogTest, APasteThatIsNoNumberDoesNotTakeTheStopAway) {
  // 1e999 is too large for a double. The good paste comes last because it is saved, and a round
  // after it would start from 3160 instead of 3150.
  const std::pair<const char*, double> cases[] = {
      {"3,160", 3150}, {"3160元", 3150}, {"1e999", 3150}, {" 3160\n", 3160}};
  for (const auto& [pasted, stop] : cases) {
    Open();
    QApplication::clipboard()->setText(pasted);
    PressKey(Qt::Key_V, Qt::ControlModifier);
    PressKey(Qt::Key_Return);
    ASSERT_THAT(stored(), SizeIs(1)) << pasted;
    EXPECT_EQ(stored()[0].stop_price, stop) << pasted;
  }
}

TEST_F(StopDialogTest, WhatIsNoNumberStaysToBeMended) {
  for (const auto& [column, field, typed] :
       {std::tuple(kStopLoss, "XPPriceEdit1", "3160.5.5"), {kVolume, "XPEdit1", "1.5"}}) {
    Open();
    TypeInStopCell(*dialog_, 0, column, typed);
    // A refused Tab leaves the editor open with its text, so Enter meets the same input again.
    for (const Qt::Key way_out : {Qt::Key_Tab, Qt::Key_Return}) {
      PressKey(way_out);
      DrainEvents();
      EXPECT_EQ(ControlText(*dialog_, field), typed);
      EXPECT_THAT(TakeBoxes(), SizeIs(1));
    }
  }
}

TEST_F(StopDialogTest, AnEmptyPriceStepsOntoTheLastOne) {
  ClickStopCell(*dialog_, 1, kTakeProfit);
  // The first notch gives the last price itself, and the second adds a tick of 1.
  for (const char* price : {"3200", "3201"}) {
    TurnWheel(*StopListOf(*dialog_).viewport(), 120);
    EXPECT_EQ(ControlText(*dialog_, "XPPriceEdit3"), price);
  }
}

TEST_F(StopDialogTest, TheVolumeEditorFollowsThePosition) {
  TypeInStopCell(*dialog_, 0, kVolume, "9");
  Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 2);
  // The 9 is held to the lots there are: 5 + 2 gives 7, then 7 - 4 gives 3. The row itself still
  // shows 2, as the editor hasn't been taken over yet.
  EXPECT_EQ(ControlText(*dialog_, "XPEdit1"), "7");
  Sell(4);
  EXPECT_EQ(ControlText(*dialog_, "XPEdit1"), "3");
  EXPECT_THAT(Rows(), ElementsAre("2|3150|||永久", "1||||当日"));
}

TEST_F(StopDialogTest, EveryEndButSavingLeavesTheStopsAsTheyWereAndWatched) {
  const std::function<void()> ends[] = {
      [] { PressKey(Qt::Key_Escape); },
      [this] { session().Lock(), std::ignore = session().Unlock(Gbk(kTraderPassword)); },
  };
  // This has to be a copy, since stored() refers to the very list that an unwanted save would
  // change.
  const std::vector<StopOrder> before = stored();
  for (const auto& end : ends) {
    Open();
    // XPButton1 clears the stops into one free row of 5 lots, so a save by mistake would show in
    // stored().
    ClickControl(*dialog_, "XPButton1");
    EXPECT_THAT(Rows(), ElementsAre("5||||当日"));
    end();
    PassSeconds(5);
    EXPECT_FALSE(dialog_->isVisible());
    EXPECT_EQ(stored(), before);
    EXPECT_FALSE(account().stops().IsBeingEdited(Position("rb2605")->key()));
  }
  Open();
  // The closed session comes last, as the checks in the loop read the position through the
  // account.
  session().Close();
  EXPECT_FALSE(dialog_->isVisible());
}

}  // namespace
}  // namespace vexa
