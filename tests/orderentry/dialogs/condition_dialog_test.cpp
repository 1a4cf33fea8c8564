/*
 * Drives TSetConditionOrderDlg with clicks, keys and the wheel and checks its controls, the
 * message boxes and the orders that reach the account. Start logs in with the compact or the full
 * view and a price of 3200 for rb2605, so settings are preset before it. OpenNew then shows a sell
 * order of 3 lots with the trigger field ready for typing. Enter or XPButton1 saves into
 * account().conditions() or brings up a box, which a test collects with TakeBoxes.
 */
#include <gmock/gmock.h>

#include <QApplication>

#include "marketdata/market/live_quotes.h"
#include "orderentry/dialogs/condition_order_dialog.h"
#include "orderentry/inputs/price_kind_list.h"
#include "support/orderentry/panel_rig.h"
#include "support/platform/waiting.h"
#include "support/ui/controls.h"
#include "support/ui/user.h"
#include "ui/controls/lists/xp_list_box.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

class ConditionDialogTest : public testing::Test, protected PanelRig {
 protected:
  void Start(bool full_view) {
    PresetTradeSetting("UI", "SetCO", full_view ? GbkView("1") : GbkView("0"));
    ASSERT_TRUE(LogIn());
    Market("rb2605", 3200);
  }
  // The price is given as text, either a kind such as 对手价 or a number such as 3195.000000. The
  // emplace below destroys the dialog of an earlier call first.
  void OpenNew(const QString& price = "对手价") {
    dialog_.emplace(&frame(), session())
        .SetupNewOrder({GbkView("rb2605"), TradeDirection::kSell, {}, price, 3, HedgeFlag::kHedge});
    ShowActive(*dialog_);
  }
  QWidget& Control(const char* name) { return Find<QWidget>(*dialog_, name); }
  QString Text(const char* name) { return ControlText(*dialog_, name); }
  void ClickRadio(const char* name) { Click(Control(name), QPoint(6, Control(name).height() / 2)); }
  // Four pixels from the top or the bottom edge picks the upper or the lower arrow.
  void ClickArrow(const char* name, SpinDirection way) {
    Click(Control(name), QPoint(8, way == SpinDirection::kUp ? 4 : Control(name).height() - 4));
  }
  std::span<const ConditionOrder> orders() { return account().conditions().all(); }

  // As a member it is destroyed before the PanelRig base, so the session and the frame it was
  // given outlive it.
  std::optional<TSetConditionOrderDlg> dialog_;
};

TEST_F(ConditionDialogTest, ANewOrderFromTheCompactViewLastsTheDayAndHasNoTimeOut) {
  for (const bool full_view : {false, true}) {
    PresetTradeSetting("Script", "COExpiredDefault", "0");
    Start(full_view);
    OpenNew();
    EXPECT_EQ(dialog_->height(), full_view ? 473 : 359);
    EXPECT_EQ(Text("Label2"), "rb2605，价格 对手价，数量 3");
    TypeText("3210");
    PressKey(Qt::Key_Return);
    ASSERT_FALSE(dialog_->isVisible());
    // The compact view ends the order with the trading day and sets time_out to -1, while the full
    // view takes the preset 0 and a time_out of 5.
    EXPECT_EQ(orders().back().valid_until, full_view ? 0 : account().trading_day());
    EXPECT_EQ(orders().back().time_out, full_view ? 5 : -1);
    EXPECT_EQ(orders().back().hedge, HedgeFlag::kHedge);
    EXPECT_EQ(orders().back().direction, TradeDirection::kSell);
  }
}

TEST_F(ConditionDialogTest, ItsTriggerIsCheckedAgainstTheFirstQuoteIfThatComesSoon) {
  Start(false);
  size_t stored = 0;
  for (const double last : {3150, 3250, 0}) {
    SCOPED_TRACE(last);
    EndLiveQuote(StockOf("rb2605"));
    OpenNew();
    TypeText("3210");
    // Nothing is stored while the first quote is awaited, and the second Enter must not lead to a
    // second order.
    for (int press = 0; press < 2; ++press) PressKey(Qt::Key_Return);
    EXPECT_THAT(orders(), SizeIs(stored));
    if (last > 0) Book("rb2605", last, last, last + 1);
    // The trigger 3210 must be above the last price, so 3150 lets it through and 3250 refuses it.
    // The 0 stands for no quote at all, and the order is then stored after the wait. The stored
    // count thus goes 1, 1, 2.
    const bool is_refused = last > 3210;
    stored += !is_refused;
    QStringList boxes;
    EXPECT_TRUE(WaitUntil([&] {
      boxes += TakeBoxes();
      return !boxes.isEmpty() || !dialog_->isVisible();
    }));
    EXPECT_EQ(boxes, is_refused ? QStringList("条件价格必须大于最新价。  ") : QStringList());
    EXPECT_THAT(orders(), SizeIs(stored));
    Book("rb2605", 3200, 3200, 3201);
  }
}

TEST_F(ConditionDialogTest, ARefusedPriceOpensTheFullViewOnItsField) {
  Start(false);
  // Zero is refused as an order price. The refusal has to lead to the price field, which is why
  // the button then reads 简化, the way back to the compact view.
  OpenNew("0.000000");
  TypeText("3210");
  PressKey(Qt::Key_Return);
  EXPECT_THAT(TakeBoxes(), ElementsAre("请填入正确的下单价格。  "));
  EXPECT_EQ(Text("XPButton3"), "简化");
  EXPECT_TRUE(Control("XPPriceEdit1").hasFocus());
  PressKey(Qt::Key_Tab);
  EXPECT_EQ(Text("XPPriceEdit1"), "对手价");
}

TEST_F(ConditionDialogTest, TheKindOfOrderDecidesWhatIsOffered) {
  Start(true);
  OpenNew();
  // The tuple holds the number of price kinds in the list, then whether XPCheckBox8 and
  // XPPriceEdit3 are shown. The click on the price field comes first to bring the list up.
  const auto offered = [this] {
    Click(Control("XPPriceEdit1"));
    return std::tuple(Find<TXPListBox>(*dialog_, "XPListBox1").count(),
                      Control("XPCheckBox8").isVisible(), Control("XPPriceEdit3").isVisible());
  };
  EXPECT_EQ(offered(), std::tuple(5, true, true));
  ClickRadio("XPRadioButton5");
  EXPECT_EQ(offered(), std::tuple(5, true, false));
  ClickRadio("XPRadioButton3");
  ClickRadio("XPRadioButton7");
  EXPECT_EQ(offered(), std::tuple(1, false, false));
  EXPECT_FALSE(Control("XPPriceEdit2").isEnabled());

  Click(Control("XPEdit3"));
  Click(Control("XPButtonVolumePicker7"));
  EXPECT_EQ(Text("Label2"), "rb2605，价格 市价，数量 15");

  Click(Control("XPPriceEdit1"));
  auto& kinds = Find<TXPListBox>(*dialog_, "XPListBox1");
  Click(*kinds.viewport(), kinds.visualItemRect(kinds.item(0)).center());
  // The digits replace the kind just picked, so the one field takes either a kind or a number.
  TypeText("3210");
  EXPECT_EQ(Text("Label2"), "rb2605，价格 3210，数量 15");
}

TEST_F(ConditionDialogTest, WhatIsNoNumberShowsAndIsRefused) {
  Start(true);
  // A fraction in the volume or a comma in a price stays as typed and is refused. 3,300 must not
  // pass as 3 or as 3300, nor 1.5 lots as 1.
  for (const auto& [field, typed] : {std::pair("XPPriceEdit2", "al2704"),
                                     {"XPEdit3", "al2704"},
                                     {"XPEdit3", "1.5"},
                                     {"XPPriceEdit3", "3,300"}}) {
    OpenNew();
    TypeText("3210");
    TypeOver(*dialog_, field, typed);
    EXPECT_EQ(Text(field), typed);
    Click(Control("XPButton1"));
    EXPECT_THAT(TakeBoxes(), ElementsAre(kBrokenNumberText)) << typed;
    EXPECT_TRUE(Control(field).hasFocus());
  }
  // The 3,300 of the last round is still in XPPriceEdit3, so leaving the full view is refused as
  // well.
  Click(Control("XPButton3"));
  EXPECT_THAT(TakeBoxes(), ElementsAre(kBrokenNumberText)) << "the compact view would hide it";
  EXPECT_THAT(orders(), IsEmpty());
}

TEST_F(ConditionDialogTest, ALocalOrderGetsItsKindOfPriceBack) {
  Start(true);
  OpenNew("挂单价");
  // Entering XPPriceEdit6 makes the price 市价. Going back to the trigger restores the kind chosen
  // before, 挂单价, and not the default 对手价.
  Click(Control("XPPriceEdit6"));
  EXPECT_EQ(Text("XPPriceEdit1"), "市价");
  Click(Control("XPPriceEdit2"));
  EXPECT_EQ(Text("XPPriceEdit1"), "挂单价");
}

TEST_F(ConditionDialogTest, TheArrowKeysPickTheKindOfPriceButLeaveANumber) {
  Start(true);
  OpenNew("3195.000000");
  Click(Control("XPPriceEdit1"));
  for (const Qt::Key key : {Qt::Key_Up, Qt::Key_Down}) PressKey(key);
  EXPECT_EQ(Text("XPPriceEdit1"), "3195");
  PressKey(Qt::Key_Delete);
  // With the number deleted, the first Down takes the top row, and Up on that row stays there
  // instead of wrapping round.
  for (const auto& [key, kind] : {std::pair(Qt::Key_Down, "对手价"),
                                  {Qt::Key_Down, "对手价超一"},
                                  {Qt::Key_Up, "对手价"},
                                  {Qt::Key_Up, "对手价"}}) {
    PressKey(key);
    EXPECT_EQ(Text("XPPriceEdit1"), kind);
  }
  // Nine steps are more than the five kinds in the list, so this also shows that the last row
  // holds.
  for (int row = 0; row < 9; ++row) PressKey(Qt::Key_Down);
  EXPECT_EQ(Text("Label2"), "rb2605，价格 市价，数量 3");
}

TEST_F(ConditionDialogTest, AnotherContractKeepsNoPriceOfTheLast) {
  Start(true);
  Book("IF2603", 3600, 3599.8, 3600.4);
  OpenNew("3195.000000");
  EXPECT_EQ(Text("XPPriceEdit1"), "3195");
  const char* const kPrices[] = {"XPPriceEdit2", "XPPriceEdit3", "XPPriceEdit4", "XPPriceEdit5"};
  for (const char* price : kPrices) TypeOver(*dialog_, price, "3210");
  // The same contract in capitals counts as no change and keeps 3195. IF2603 below clears the
  // prices, as figures near 3200 mean nothing for a contract at 3600.
  TypeOver(*dialog_, "XPComboBox4", "RB2605");
  EXPECT_EQ(Text("XPPriceEdit1"), "3195");
  TypeOver(*dialog_, "XPComboBox4", "IF2603");
  EXPECT_EQ(Text("XPPriceEdit1"), "对手价");
  for (const char* price : kPrices) EXPECT_EQ(Text(price), "") << price;
}

TEST_F(ConditionDialogTest, TabLeadsFromTheContractThroughAllThatIsTyped) {
  Start(true);
  OpenNew();
  Control("XPComboBox4").setFocus();
  // Each text is typed straight after Tab, so the field reached must have its old content
  // selected: 3211 replaces 对手价 instead of being added to it.
  for (const char* text : {"rb2605", "3210", "3211", "7", "3200", "5", "3230"}) {
    TypeText(text);
    PressKey(Qt::Key_Tab);
  }
  QStringList shown;
  for (const char* name : {"XPComboBox4", "XPPriceEdit2", "XPPriceEdit1", "XPEdit3", "XPPriceEdit3",
                           "XPPriceEdit4", "XPPriceEdit5"}) {
    shown.append(Text(name));
  }
  EXPECT_EQ(shown.join(' '), "rb2605 3210 3211 7 3200 5 3230");
}

TEST_F(ConditionDialogTest, AClickSelectsThePartOfTheTimeThatItHitsAlsoWhileThatIsGrey) {
  Start(false);
  OpenNew();
  QLineEdit& time = *Control("DateTimePicker1").findChild<QLineEdit*>();
  const QString now = time.text();
  // The first four characters, such as 14:5, end inside the minutes, so a click two pixels further
  // lands on their last digit.
  Click(time, QPoint(time.fontMetrics().horizontalAdvance(now.left(4)) + 2, time.height() / 2));
  // Of 07 and 08 the one not shown is typed, so ignored keys can't pass for a change.
  TypeText(now.mid(3, 2) == "07" ? "08" : "07");
  EXPECT_EQ(time.text().left(2), now.left(2));
  EXPECT_EQ(time.text().mid(3, 2), now.mid(3, 2) == "07" ? "08" : "07");
}

TEST_F(ConditionDialogTest, ArrowsAndTheWheelStepFromTheBookWhileThereIsAContract) {
  PresetTradeSetting("ShortCut", "sc1", "q,IF2603");
  Start(true);
  Book("IF2603", 3600, 3599.8, 3600.4);
  OpenNew();
  // zz is no contract, so there is no book to step from and the field stays empty. Q then finds
  // IF2603 through the preset shortcut, though that is written as a small q.
  TypeOver(*dialog_, "XPComboBox4", "zz");
  EXPECT_EQ(Text("Label2"), "指定的合约不可交易");
  ClickArrow("XPUpDownP2", SpinDirection::kUp);
  EXPECT_EQ(Text("XPPriceEdit2"), "");

  TypeOver(*dialog_, "XPComboBox4", "Q");
  // An empty field starts from the book, up at the ask 3600.4 and down at the bid 3599.8, and a
  // filled one moves by the tick of 0.2. XPPriceEdit4 takes no price from the book and starts at
  // 0.2.
  ClickArrow("XPUpDownP2", SpinDirection::kUp);
  EXPECT_EQ(Text("XPPriceEdit2"), "3600.4");
  TurnWheel(Control("Label2"), -120);
  EXPECT_EQ(Text("XPPriceEdit2"), "3600.2");
  ClickArrow("XPUpDownP3", SpinDirection::kDown);
  EXPECT_EQ(Text("XPPriceEdit3"), "3599.8");
  ClickArrow("XPUpDownP4", SpinDirection::kUp);
  EXPECT_EQ(Text("XPPriceEdit4"), "0.2");
}

TEST_F(ConditionDialogTest, LoadAndOkKeepsAnOrdersTermsAndItsPause) {
  using enum TaskPriceKind;
  Start(false);
  ConditionOrder timed{.kind = ConditionKind::kAtTime, .price_mode = kAnyOrLimitUp, .time_out = -1};
  const CalendarTime now = ChinaNow();
  timed.SetTriggerTime(CTime32::FromDateTime(now.year, now.month, now.day, 14, 55, 7));
  const ConditionOrder cases[] = {
      {.direction = TradeDirection::kSell,
       .offset = OffsetFlag::kClose,
       .hedge = HedgeFlag::kHedge,
       .price_source = PriceSource::kBid,
       .confirmations = 4,
       .kind = ConditionKind::kFalling,
       .price_mode = kOpposite,
       .reorder = 1,
       .price_adjustment = 2,
       .time_out = 9,
       .trigger_price = 3150},
      {.confirmations = 1,
       .price_mode = kFixed,
       .time_out = -1,
       .valid_until = account().trading_day(),
       .trigger_price = 3250.5,
       .order_price = 3251,
       .stop_loss = 3100.3,
       .take_profit = 3300,
       .trailing_distance = 10},
      {.offset = OffsetFlag::kCloseToday,
       .kind = ConditionKind::kPreset,
       .price_mode = kLast,
       .time_out = -1},
      {.kind = ConditionKind::kPreset, .price_mode = kQueue, .time_out = 3},
      timed,
  };
  for (ConditionOrder order : cases) {
    order.instrument_id = GbkView("rb2605");
    order.volume = 12;
    const ConditionKey key = *account().conditions().Add(order);
    ASSERT_TRUE(account().conditions().SetPaused({&key, 1}, true));
    // Read back from the account, so that the pause is part of the comparison.
    order = orders().back();
    dialog_.emplace(&frame(), session()).LoadOrder(order);
    ShowActive(*dialog_);
    EXPECT_FALSE(Control("XPRadioButton7").isEnabled());
    Click(Control("XPButton1"));
    ASSERT_FALSE(dialog_->isVisible()) << TakeBoxes().join("").toStdString();

    // Saving stamps the order anew. The new stamp is copied over, and the encoded files then
    // compare the remaining stored terms in one go.
    EXPECT_NE(orders().back().created, order.created);
    order.created = orders().back().created;
    EXPECT_EQ(EncodeConditionFile(orders().last(1)), EncodeConditionFile({&order, 1}))
        << ConditionLogFields(orders().back(), 0).ToQString().toStdString();
  }
}

TEST_F(ConditionDialogTest, ALockOrTheSessionsEndClosesItUnsaved) {
  for (const bool locks : {true, false}) {
    Start(true);
    OpenNew();
    TypeText("3210");
    // 3300.5 brings up one box at Enter, and the handler locks or closes the session while that
    // box is open. The dialog must end from inside that call, and the answer kOk must not save the
    // order.
    TypeOver(*dialog_, "XPPriceEdit3", "3300.5");
    OnBox([&](const Prompt&) {
      locks ? session().Lock() : session().Close();
      return Answer::kOk;
    });
    PressKey(Qt::Key_Return);
    EXPECT_THAT(TakeBoxes(), SizeIs(1));
    EXPECT_FALSE(dialog_->isVisible());
    EXPECT_EQ(dialog_->result(), QDialog::Rejected);
  }
  // A new log-in shows that nothing was stored on the way out.
  Start(true);
  EXPECT_THAT(orders(), IsEmpty());
}

}  // namespace
}  // namespace vexa
