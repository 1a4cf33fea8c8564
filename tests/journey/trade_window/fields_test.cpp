// What is typed stands in the field that the user means, whole, or is refused.
#include "journey/trade_window/trade_window_journey.h"
#include "orderentry/dialogs/condition_order_dialog.h"
#include "support/orderentry/panel_user.h"
#include "support/tradewindow/list_user.h"
#include "support/tradewindow/settings_user.h"
#include "ui/controls/lists/xp_tree_view.h"

namespace vexa {
namespace {

using testing::IsEmpty;
using testing::SizeIs;

class FieldsJourney : public TradeWindowJourney {
 protected:
  // The classic entry names its contract box differently, hence the parameter. The trade at the
  // end gives the contract a price, which orders and conditions need.
  void StartWithRebar(const char* contract_box = "XPComboBox1") {
    StartTrading();
    ClickOn(contract_box);
    TypeText("rb2605");
    rebar_ = AtBroker([](SimBroker& broker) { return broker.Contract("rb2605").MarkPrice(); });
    ASSERT_TRUE(TradeAndWait(terminal_, "rb2605", rebar_));
  }
  // By the Tab key alone, from wherever the keyboard is.
  [[nodiscard]] testing::AssertionResult TabTo(const QString& name) {
    QStringList passed;
    // The limit ends the search when Tab goes round without meeting the name. Tab is pressed
    // before the first look, so a control that already has the keyboard is found only after a full
    // round.
    for (constexpr int kMostControls = 60; passed.size() < kMostControls;) {
      PressKey(Qt::Key_Tab);
      if (FocusName() == name) return testing::AssertionSuccess();
      passed << FocusName();
    }
    return testing::AssertionFailure() << "the Tab key leads to " << passed.join(' ').toStdString();
  }

  double rebar_ = 0;
};

TEST_F(FieldsJourney, ACodeThatIsTypedBehindAClickOnTheListOfPagesIsForTheOrder) {
  StartTrading();
  auto& pages = Shown<TXPTreeView>(terminal_, "XPTreeView1");
  Click(*pages.viewport(), pages.visualItemRect(pages.topLevelItem(1)).center());
  // Lets the effects of the click settle, so that the typing meets the focus as a user would find
  // it.
  DrainEvents();
  TypeText("rb2605");
  EXPECT_EQ(FocusName(), "XPComboBox1");
  EXPECT_EQ(Shown<TXPComboBox>(terminal_, "XPComboBox1").currentText(), "rb2605");
}

TEST_F(FieldsJourney, TabGoesRoundInTheTradeWindow) {
  StartTrading();
  ClickOn("XPComboBox1");
  // The first list is asked for twice: coming back to it shows that the order of controls is a
  // ring.
  for (const char* list : {"XPListView3", "XPListView1", "XPListView3"}) EXPECT_TRUE(TabTo(list));
}

TEST_F(FieldsJourney, ACodeThatIsTypedOverAnOrdersFiguresOrALotsFieldChangesNoNumber) {
  // Without matching, the order stays in the list whatever its price, and its cells can be clicked
  // throughout.
  AtBroker([](SimBroker& broker) { broker.desk().SetMatching(false); });
  StartWithRebar();
  ASSERT_TRUE(AccountOf(terminal_).orders().SendOrder(
      {.instrument_id = GbkView("rb2605"), .price = OrderPrice::Limit(3100), .volume = 5}));
  auto& orders = Shown<TradeListView>(terminal_, "XPListView1");
  ASSERT_TRUE(WaitUntil([&] { return orders.rows().rowCount() > 0; }));
  LookAtLists();
  // The clicks lead to a price cell, a lots cell, the row itself and the lots field. The letters
  // of a code must go from each of them to the contract box.
  const std::function<void()> clicks[] = {
      [&] { ClickCell(orders, 0, "委托价格"); },
      [&] { ClickCell(orders, 0, "委手"); },
      [&] { ClickCell(orders, 0); },
      [&] { Click(Shown(terminal_, "XPEditVol")); },
  };
  for (const auto& click : clicks) {
    click();
    TypeText("al2605");
    EXPECT_EQ(FocusName(), "XPComboBox1");
    EXPECT_EQ(Shown<QComboBox>(terminal_, "XPComboBox1").currentText(), "al2605");
    EXPECT_EQ(Shown<QLineEdit>(terminal_, "XPEditVol").text(), "1");
  }
  EXPECT_THAT(terminal_.prompts().TakeTexts(), IsEmpty());
  // The one insert is the order sent above, so no click or typing changed or sent anything.
  EXPECT_THAT(InsertsAtBroker(terminal_), SizeIs(1));
}

TEST_F(FieldsJourney, WhatIsNoPriceOrNoNumberOfLotsIsShownAndRefused) {
  StartWithRebar();
  // The second entry joins the first, giving "0.3.3". The field keeps it whole, and the refusal
  // comes only with the order.
  for (const char* typed : {"0.3", ".3"}) {
    ClickOn("XPEditPrice");
    TypeText(typed);
  }
  EXPECT_EQ(Shown<QLineEdit>(terminal_, "XPEditPrice").text(), "0.3.3");
  ClickOn("XPButton2");
  EXPECT_THAT(terminal_.prompts().TakeTexts(), SizeIs(1));

  ClickOn("XPEditPrice");
  // With a proper price in place, the 1.5 lots are the only reason left for the second refusal.
  TypeText(QString::number(rebar_));
  ClickOn("XPEditVol");
  TypeText("1.5");
  EXPECT_EQ(Shown<QLineEdit>(terminal_, "XPEditVol").text(), "1.5");
  ClickOn("XPButton2");
  EXPECT_THAT(terminal_.prompts().TakeTexts(), SizeIs(1));
  EXPECT_THAT(InsertsAtBroker(terminal_), IsEmpty());
}

TEST_F(FieldsJourney, AnOrderIsPlacedClosedAndConditionedByKeyboardAlone) {
  StartWithRebar();
  for (const char* button : {"XPButton2", "XPButton6"}) {
    ASSERT_TRUE(TabTo(button));
    terminal_.prompts().WillAnswer(Answer::kOk);
    PressKey(Qt::Key_Return);
    // The first button opens one lot and the second closes it, so the position goes to 1 and back
    // to 0.
    const int held = button == QString("XPButton2") ? 1 : 0;
    ASSERT_TRUE(WaitForPosition(terminal_, "rb2605", PositionDirection::kLong, held));
  }
  ModalScript script;
  script.OnDialog<TSetConditionOrderDlg>([&](auto& dialog) {
    ShowActive(dialog);
    TypeText(QString::number(rebar_ + 5));
    for (const char* choice : {"XPRadioButton1", "XPRadioButton3"}) {
      EXPECT_TRUE(TabTo(choice));
      // Right moves from the chosen radio button to its neighbour, which turns the order into a
      // sell and then into a close.
      PressKey(Qt::Key_Right);
    }
    EXPECT_TRUE(TabTo("XPButton2"));
    // The Tab key has to reach both buttons, and Return then works the one it reached last.
    EXPECT_TRUE(TabTo("XPButton1"));
    PressKey(Qt::Key_Return);
  });
  ASSERT_TRUE(TabTo("XPButton5"));
  PressKey(Qt::Key_Return);
  ASSERT_TRUE(WaitUntil([&] { return script.finished(); }));
  ASSERT_THAT(AccountOf(terminal_).conditions().all(), SizeIs(1));
  const ConditionOrder& order = AccountOf(terminal_).conditions().all().front();
  EXPECT_EQ(order.direction, TradeDirection::kSell);
  EXPECT_EQ(order.offset, OffsetFlag::kClose);
}

TEST_F(FieldsJourney, AClickOnAGreyFieldTakesItsBoxAndTheKeyboard) {
  StartWithRebar();
  ModalScript script;
  script.OnDialog<TSetConditionOrderDlg>([&](auto& dialog) {
    ShowActive(dialog);
    // The time field is grey until its radio button is chosen. The click near its left edge must
    // choose that button and leave the keyboard at the hours.
    Click(Find<QWidget>(dialog, "DateTimePicker1"), QPoint(6, 8));
    // No colons are typed: the digits run on from hours to minutes to seconds.
    TypeText("235958");
    EXPECT_EQ(ControlText(dialog, "DateTimePicker1"), "23:59:58");
    EXPECT_EQ(ControlText(dialog, "XPPriceEdit2"), "");
    EXPECT_TRUE(Find<QAbstractButton>(dialog, "XPRadioButton8").isChecked());
    PressKey(Qt::Key_Escape);
  });
  ClickOn("XPButton5");
  ASSERT_TRUE(WaitUntil([&] { return script.finished(); }));
}

TEST_F(FieldsJourney, TheClassicEntrysGreyPriceTurnsFromTheMarketToALimit) {
  // Set before the start, so that the window comes up with the classic entry.
  PresetTradeSetting("Script", "SimpleUI", "0");
  StartWithRebar("ComboBox1");
  auto& type = Shown<QComboBox>(terminal_, "ComboBox5");
  type.setCurrentIndex(1);
  // Setting the index in code does not emit activated, which Qt keeps for a choice by the user, so
  // it is sent by hand.
  Q_EMIT type.activated(1);
  // Puts the keyboard in the lots field, where 3100 would land if the click on the disabled price
  // did not move it. The lots must still read 1 afterwards.
  Shown(terminal_, "XPEdit1").setFocus();
  ASSERT_FALSE(Shown(terminal_, "XPEdit2").isEnabled());
  ClickOn("XPEdit2");
  TypeText("3100");
  EXPECT_EQ(Shown<QLineEdit>(terminal_, "XPEdit1").text(), "1");
  EXPECT_EQ(Shown<QLineEdit>(terminal_, "XPEdit2").text(), "3100");
  EXPECT_EQ(type.currentText(), "1.限价");
}

TEST_F(FieldsJourney, WhatIsTypedAfterAClickOnAProductOrOnThePasswordsPageIsKept) {
  StartTrading();
  ModalScript script;
  script.OnDialog<TOptionDlg>([&](TOptionDlg& dialog) {
    ShowActive(dialog);
    QWidget& page = OpenSettingsTab(dialog, "默认开仓手数");
    ClickListRow(page, "XPListBox1", "rb");
    // Typed with no click on the field, since choosing the product has to bring the keyboard
    // there.
    TypeText("17");
    EXPECT_EQ(ControlText(page, "XPEdit16"), "17");
    ClickControl(dialog, "XPButton1");
  });
  ChooseTradePage(terminal_, TradePage::kSettings);
  ASSERT_TRUE(WaitUntil([&] { return script.finished(); }));
  EXPECT_EQ(AccountOf(terminal_).contracts().FindTradableContract("rb2605")->default_open_volume,
            17);

  ShowActive(terminal_.frame());
  ChooseTradePage(terminal_, TradePage::kPassword);
  // Choosing the page must be enough to put the keyboard in its password field.
  TypeText("old");
  EXPECT_EQ(Shown<QLineEdit>(terminal_, "XPEdit8").text(), "old");
}

}  // namespace
}  // namespace vexa
