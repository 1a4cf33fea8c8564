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
  QStringList Rows() { return ShownStopRows(*dialog_); }
  const std::vector<StopOrder>& stored() { return Position("rb2605")->stops.entries; }

  std::optional<TSetStopOrderDlg> dialog_;
};

TEST_F(StopDialogTest, EnterTakesOverTheOpenEditorAndARejectedPriceKeepsTheDialogOpen) {
  EXPECT_EQ(ControlText(*dialog_, "Label1"), "为 rb2605 （买入,投机）设置止损止盈。");
  TypeText("3200");
  PressKey(Qt::Key_Return);
  DrainEvents();
  EXPECT_THAT(TakeBoxes(), ElementsAre("止损价必须低于该合约的最新价，请重新设置。  "));
  ASSERT_TRUE(dialog_->isVisible());
  EXPECT_THAT(Rows(), ElementsAre("2||||永久", "3||||当日"));

  ClickStopCell(*dialog_, 1, kValidity);
  PressKey(Qt::Key_Up);
  TypeInStopCell(*dialog_, 1, kTakeProfit, "3300");
  StopListOf(*dialog_).SelectRow(0);
  PressKey(Qt::Key_Return);
  EXPECT_FALSE(dialog_->isVisible());
  ASSERT_THAT(stored(), SizeIs(1));
  EXPECT_EQ(std::tuple(stored()[0].volume, stored()[0].take_profit_price, stored()[0].expiry_day),
            std::tuple(3, 3300, 0));
}

TEST_F(StopDialogTest, APasteThatIsNoNumberDoesNotTakeTheStopAway) {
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

TEST_F(StopDialogTest, AnEmptyPriceStepsOntoTheLastOne) {
  ClickStopCell(*dialog_, 1, kTakeProfit);
  for (const char* price : {"3200", "3201"}) {
    TurnWheel(*StopListOf(*dialog_).viewport(), 120);
    EXPECT_EQ(ControlText(*dialog_, "XPPriceEdit3"), price);
  }
}

TEST_F(StopDialogTest, TheVolumeEditorFollowsThePosition) {
  TypeInStopCell(*dialog_, 0, kVolume, "9");
  Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 2);
  EXPECT_EQ(ControlText(*dialog_, "XPEdit1"), "7");
  Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, 4);
  EXPECT_FALSE(Find<QWidget>(*dialog_, "XPEdit1").isVisible());
  EXPECT_THAT(Rows(), ElementsAre("2|3150|||永久", "1||||当日"));
}

TEST_F(StopDialogTest, EveryEndButSavingLeavesTheStopsAsTheyWereAndWatched) {
  const std::function<void()> ends[] = {
      [] { PressKey(Qt::Key_Escape); },
      [this] { account().refresh().Start(); },
      [this] { session().Lock(), std::ignore = session().Unlock(Gbk(kTraderPassword)); },
  };
  const std::vector<StopOrder> before = stored();
  for (const auto& end : ends) {
    Open();
    ClickControl(*dialog_, "XPButton1");
    EXPECT_THAT(Rows(), ElementsAre("5||||当日"));
    end();
    PassSeconds(5);
    EXPECT_FALSE(dialog_->isVisible());
    EXPECT_EQ(stored(), before);
    EXPECT_FALSE(account().stops().IsBeingEdited(Position("rb2605")->key()));
  }
  Open();
  session().Close();
  EXPECT_FALSE(dialog_->isVisible());
}

}  // namespace
}  // namespace vexa
