#include <QApplication>
#include <QKeyEvent>
#include <QTest>
#include <QWindow>

#include "core/settings/configure_mgr.h"
#include "support/platform/waiting.h"
#include "support/ui/controls.h"
#include "support/ui/user.h"
#include "tradewindow/entry/classic_entry.h"
#include "tradewindow/entry/quick_deal_bar.h"
#include "tradewindow/entry/simple_entry.h"
#include "tradewindow/entry/ticket_rig.h"
#include "ui/window/tool_tip.h"
#include "ui/window/user_watch.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

// A face by itself, which is offered each key first as it is in the frame.
template <typename Face>
class ShownFace : public Face {
 public:
  explicit ShownFace(EntryTicket& ticket) : Face(ticket) {
    ShowActive(*this);
    for (QWidget* control : this->template findChildren<QWidget*>()) {
      control->installEventFilter(&keys_);
    }
  }

  void Focus(const char* name) { Find<QWidget>(*this, name).setFocus(Qt::TabFocusReason); }
  // Where the focus is after each press.
  QString Walk(Qt::Key key, int presses) {
    QStringList names;
    while (names.size() < presses) {
      PressKey(key);
      names.append(QApplication::focusWidget()->objectName());
    }
    return names.join(' ');
  }

 private:
  struct KeyRoute : QObject {
    explicit KeyRoute(Face& shown) : face(shown) {}
    bool eventFilter(QObject* watched, QEvent* event) override {
      return event->type() == QEvent::KeyPress && watched == QApplication::focusWidget() &&
             face.TakeKey(*QApplication::focusWidget(), *static_cast<QKeyEvent*>(event));
    }
    Face& face;
  };
  KeyRoute keys_{*this};
};

void RepeatKey(Qt::Key key) {
  QKeyEvent repeat(QEvent::KeyPress, key, Qt::NoModifier, {}, true);
  QApplication::sendEvent(QApplication::focusWidget(), &repeat);
}

class EntryFacesTest : public TicketRig {
 protected:
  // Why the last press was held back, if it was.
  static QStringList NoteIn(const QWidget& face) {
    const auto* note = face.findChild<EToolTip*>("PressNote");
    return note ? note->lines() : QStringList();
  }

  void HoldEnoughToClose() {
    for (const auto side : {PositionDirection::kLong, PositionDirection::kShort}) {
      rig_.broker().Hold(kTraderAccount, {"rb2605", side, HedgeFlag::kSpeculation, 4, 3000});
    }
  }

  // Those of the keys 1 to 6, for two lots at the opposite price.
  const QStringList six_orders_ = {
      "rb2605 买入 开仓 投机 3202 x2", "rb2605 卖出 平仓 投机 3199 x2",
      "rb2605 卖出 平仓 投机 3199 x2", "rb2605 卖出 开仓 投机 3199 x2",
      "rb2605 买入 平仓 投机 3202 x2", "rb2605 买入 平仓 投机 3202 x2"};
};

TEST_F(EntryFacesTest, TheClassicEntrysKeysWalkItsFieldsAndItsPad) {
  LogIn(kClassic);
  ShownFace<ClassicEntry> entry(ticket_);
  entry.Focus("XPEdit6");
  EXPECT_EQ(entry.Walk(Qt::Key_Return, 4), "ComboBox1 XPEdit1 XPEdit2 XPButton39");
  EXPECT_EQ(entry.Walk(Qt::Key_Up, 6), "XPButton2 XPButton34 XPEdit2 XPEdit1 ComboBox1 ComboBox1");
  EXPECT_EQ(entry.Walk(Qt::Key_Equal, 3), "XPButton39 ComboBox1 XPButton39");
  EXPECT_EQ(entry.Walk(Qt::Key_Left, 2), "XPButton38 XPButton38");
  EXPECT_EQ(entry.Walk(Qt::Key_Up, 2), "XPButton32 XPButton33");
  EXPECT_EQ(entry.Walk(Qt::Key_Right, 3), "XPButton34 XPButton37 XPButton37");
  EXPECT_EQ(entry.Walk(Qt::Key_Down, 3), "XPButton35 XPButton39 XPButton39");

  entry.Focus("ComboBox1");
  EXPECT_EQ(entry.Walk(Qt::Key_Tab, 2), "XPEdit1 XPEdit2");
  for (const Qt::Key held : {Qt::Key_Return, Qt::Key_Down, Qt::Key_Equal}) {
    entry.Focus("ComboBox1");
    for (int times = 0; times < 4; ++times) RepeatKey(held);
    EXPECT_EQ(QApplication::focusWidget()->objectName(), "ComboBox1")
        << "the volume that is typed next would be an order";
  }

  ticket_.SetAtMarket(true);
  entry.Focus("XPEdit1");
  EXPECT_EQ(entry.Walk(Qt::Key_Down, 2), "ComboBox5 XPButton39");
  entry.Focus("ComboBox5");
  TypeText("13");
  EXPECT_FALSE(ticket_.at_market());
}

TEST_F(EntryFacesTest, DigitsOrderOnlyOnThePadAndOnceForEachPress) {
  HoldEnoughToClose();
  PresetTradeSetting("DefVol", "rb", "4");
  LogIn(kClassic);
  ShownFace<ClassicEntry> entry(ticket_);
  entry.Focus("ComboBox1");
  TypeText("rb2605");
  PressKey(Qt::Key_Return);
  TypeText("3");
  PressKey(Qt::Key_Left);
  EXPECT_THAT(TakeSent(), IsEmpty());

  PressKey(Qt::Key_Equal);
  TypeText("123");
  rig_.Settle();
  TypeText("45679");
  RepeatKey(Qt::Key_1);
  EXPECT_EQ(TakeSent(), six_orders_);

  entry.Focus("XPButton32");
  PressKey(Qt::Key_Return);
  RepeatKey(Qt::Key_Return);
  EXPECT_THAT(TakeSent(), ElementsAre(six_orders_[0]));

  TypeText("cu2604");
  EXPECT_EQ(ticket_.code_text(), "cu2604");
  EXPECT_THAT(TakeSent(), IsEmpty()) << "the digits of a code are no orders";
}

TEST_F(EntryFacesTest, QuickPressesAllGoWithTheTypedPrice) {
  LogIn(kClassic);
  Set(&TradeSettings::reset_to_now, true);
  ShownFace<ClassicEntry> entry(ticket_);
  entry.Focus("ComboBox1");
  TypeText("rb2605");
  entry.Focus("XPEdit2");
  PressKey(Qt::Key_A, Qt::ControlModifier);
  TypeText("3150");
  PressKey(Qt::Key_Equal);
  TypeText("114");
  EXPECT_THAT(TakeSent(),
              ElementsAre("rb2605 买入 开仓 投机 3150 x1", "rb2605 买入 开仓 投机 3150 x1",
                          "rb2605 卖出 开仓 投机 3150 x1"));
  LeaveAlone();
  TypeText("4");
  EXPECT_THAT(TakeSent(), ElementsAre("rb2605 卖出 开仓 投机 3199 x1"));
}

TEST_F(EntryFacesTest, QuickPressesOfAClosingKeyCloseWhatIsLeftAndThenSaySo) {
  rig_.broker().Hold(kTraderAccount, {.code = "rb2605", .volume = 5, .open_price = 3000});
  LogIn(kClassic);
  ShownFace<ClassicEntry> entry(ticket_);
  entry.Focus("ComboBox1");
  TypeText("rb2605");
  PressKey(Qt::Key_Return);
  TypeText("2=333");
  EXPECT_THAT(NoteIn(entry), ElementsAre("另有 1 手的平仓委托还未成交，没有重复平仓。"));
  TypeText("3");
  EXPECT_THAT(NoteIn(entry), ElementsAre("平仓委托已发出，等待柜台应答"));
  EXPECT_THAT(TakeSent(),
              ElementsAre("rb2605 卖出 平仓 投机 3199 x2", "rb2605 卖出 平仓 投机 3199 x2",
                          "rb2605 卖出 平仓 投机 3199 x1"));
  TypeText("3");
  EXPECT_THAT(NoteIn(entry), ElementsAre("持仓已被平仓挂单冻结，撤单后才能平仓"));
  EXPECT_THAT(TakeSent(), IsEmpty());
}

TEST_F(EntryFacesTest, EnterPressesAClickedButtonOnlyOnceAKeyHasLedThere) {
  LogIn(kClassic);
  ticket_.ChooseCode("rb2605");
  ShownFace<ClassicEntry> entry(ticket_);
  Click(Find<QWidget>(entry, "XPButton32"));
  PressKey(Qt::Key_Return);
  EXPECT_THAT(TakeSent(), SizeIs(1));
  TypeText("1");
  EXPECT_THAT(TakeSent(), SizeIs(1)) << "the pad's own keys work at once";
  Set(&TradeSettings::express_order, false);
  for (const char* name : {"XPEdit1", "XPButton32"}) entry.Focus(name);
  for (int order = 0; order < 2; ++order) {
    prompts_.WillAnswer(Answer::kYes);
    PressKey(Qt::Key_Return);
    EXPECT_THAT(TakeSent(), SizeIs(1));
  }
  Set(&TradeSettings::express_order, true);

  ShownFace<QuickDealBar> bar(ticket_);
  Click(Find<QWidget>(bar, "XPButton42"));
  PressKey(Qt::Key_Return);
  EXPECT_THAT(TakeSent(), SizeIs(1));
  bar.Focus("XPPriceEdit2");
  for (const Qt::Key key : {Qt::Key_Right, Qt::Key_Return}) PressKey(key);
  EXPECT_THAT(TakeSent(), SizeIs(1));
}

TEST_F(EntryFacesTest, ATypedContractIsShownBeforeItsFieldIsLeft) {
  LogIn(kClassic);
  ShownFace<ClassicEntry> entry(ticket_);
  std::vector<STKPTR> shown;
  QObject::connect(&ticket_, &EntryTicket::ContractShown,
                   [&](STKPTR stock) { shown.push_back(stock); });
  entry.Focus("ComboBox1");
  TypeText("m2605");
  EXPECT_THAT(shown, ElementsAre(rig_.StockOf("m2605"))) << "though an option's code may follow";
}

TEST_F(EntryFacesTest, ANumberThatTheUserChoosesIsHisThoughARowHasFilledItIn) {
  rig_.broker().Hold(kTraderAccount, {.code = "rb2605", .volume = 3, .open_price = 3000});
  LogIn(kClassic);
  ShownFace<ClassicEntry> entry(ticket_);
  auto& volume = Find<QWidget>(entry, "XPEdit1");
  const std::function<void()> choices[] = {
      [&] {
        entry.Focus("XPEdit1");
        TypeText("3");
      },
      [&] {
        Click(volume);
        Click(Find<QWidget>(Find<QWidget>(entry, "VolumeSelectLayer"), "XPButton3"));
      }};
  for (const auto& choose : choices) {
    ticket_.PrepareClose({GbkView("rb2605"), PositionDirection::kLong}, false);
    choose();
    Click(Find<QWidget>(entry, "XPButton32"));
    EXPECT_THAT(TakeSent(), ElementsAre("rb2605 买入 开仓 投机 3202 x3"));
  }
}

TEST_F(EntryFacesTest, AnotherContractCanBeClosedOnceTheUserHasHadTheTimeToSeeIt) {
  for (const char* code : {"rb2605", "cu2604"}) {
    rig_.broker().Hold(kTraderAccount, {.code = code, .volume = 3, .open_price = 3000});
  }
  LogIn(kClassic);
  rig_.Quote("cu2604", 70000, 69990, 70010);
  ShownFace<ClassicEntry> entry(ticket_);
  ShownFace<QuickDealBar> bar(ticket_);
  for (const auto& [face, name] :
       {std::pair<QWidget*, const char*>(&entry, "XPButton35"), {&bar, "XPButton47"}}) {
    auto& close = Find<QWidget>(*face, name);
    ticket_.ChooseCode("rb2605");
    rig_.clock().Advance(TimeToSee::kLength);
    Click(close);
    EXPECT_THAT(TakeSent(), ElementsAre("rb2605 卖出 平仓 投机 3199 x1"));
    ticket_.ChooseCode("cu2604");
    Click(close);
    EXPECT_THAT(TakeSent(), IsEmpty());
    rig_.clock().Advance(TimeToSee::kLength);
    Click(close);
    EXPECT_THAT(TakeSent(), ElementsAre("cu2604 卖出 平仓 投机 69990 x1"));
    rig_.clock().Advance(TimeToSee::kLength);
  }
}

TEST_F(EntryFacesTest, ThePadIsLitOnlyWhileItTakesKeys) {
  const UserWatch watch;
  ShownFace<ClassicEntry> entry(ticket_);
  auto& pad = Find<QWidget>(entry, "OwnerDrawPanel1");
  const auto is_lit = [&] { return ColorAt(pad, 1, 1) != Color::kWhite; };
  const auto pass = [&](int milliseconds) {
    rig_.clock().Advance(std::chrono::milliseconds(milliseconds));
  };
  EXPECT_FALSE(is_lit());
  entry.Focus("XPButton39");
  // The first window of a program is a return, too.
  pass(400);
  EXPECT_TRUE(WaitUntil(is_lit));

  QWindow elsewhere;
  elsewhere.show();
  elsewhere.requestActivate();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&elsewhere));
  EXPECT_FALSE(is_lit());
  Q_EMIT qApp->applicationStateChanged(Qt::ApplicationActive);
  ShowActive(entry);
  pass(390);
  EXPECT_FALSE(is_lit());
  pass(10);
  EXPECT_TRUE(WaitUntil(is_lit));
}

TEST_F(EntryFacesTest, AClickThatLeavesTheContractOrdersOnlyWhatShowedBefore) {
  PresetTradeSetting("DefVol", "rb", "4");
  LogIn(kClassic);
  rig_.Quote("cu2604", 70000, 69990, 70010);
  ASSERT_TRUE(rig_.account().SetContractShortcuts({{GbkView("cu"), GbkView("cu2604")}}));
  ShownFace<ClassicEntry> entry(ticket_);
  auto& buy = Find<QWidget>(entry, "XPButton32");
  entry.Focus("ComboBox1");
  TypeText("rb2605");
  Click(buy);
  EXPECT_THAT(TakeSent(), ElementsAre("rb2605 买入 开仓 投机 3202 x4"));

  entry.Focus("ComboBox1");
  PressKey(Qt::Key_A, Qt::ControlModifier);
  TypeText("cu");
  Click(buy);
  EXPECT_EQ(ticket_.code_text(), "cu2604");
  Click(buy);
  EXPECT_THAT(TakeSent(), IsEmpty());
  rig_.clock().Advance(TimeToSee::kLength);
  Click(buy);
  EXPECT_THAT(TakeSent(), ElementsAre("cu2604 买入 开仓 投机 70010 x1"));
}

TEST_F(EntryFacesTest, AnOrderWithoutAContractIsHeldBackWithAWord) {
  LogIn(kClassic);
  ShownFace<ClassicEntry> classic(ticket_);
  ShownFace<SimpleEntry> simple(ticket_);
  ShownFace<QuickDealBar> bar(ticket_);
  for (const auto& [face, button] : {std::pair<QWidget*, const char*>(&classic, "XPButton32"),
                                     {&simple, "XPButton1032"},
                                     {&bar, "XPButton42"}}) {
    Click(Find<QWidget>(*face, button));
    EXPECT_NE(face->findChild<QWidget*>("PressNote"), nullptr) << button;
  }
}

TEST_F(EntryFacesTest, ThePadStillTakesKeysWhereTheBrokerHasTurnedTheQueryOff) {
  ShownFace<ClassicEntry> entry(ticket_);
  ConfigureMgr& settings = ConfigureMgr::GetInstance();
  ASSERT_TRUE(settings.SetString(ConfigFile::kTrading, "Option", "AllowQuaryMaxVol", "0"));
  ASSERT_TRUE(settings.SetString(ConfigFile::kUserSetting, "Trade", "OnlySpeculation", "1"));
  LogIn(kClassic);
  EXPECT_FALSE(Find<QWidget>(entry, "ComboBoxHedge").isVisible());
  EXPECT_FALSE(Find<QWidget>(entry, "XPButton39").isEnabled());
  entry.Focus("ComboBox1");
  TypeText("rb2605");
  PressKey(Qt::Key_Return);
  TypeText("2=1");
  EXPECT_THAT(TakeSent(), ElementsAre(six_orders_[0]));
}

TEST_F(EntryFacesTest, TypingIsNotInterruptedByAShorterCodeOrAZero) {
  LogIn(kClassic);
  rig_.Quote("m2605-C-3000", 1, 1, 1.5);
  ShownFace<ClassicEntry> entry(ticket_);
  entry.Focus("ComboBox1");
  for (const char* typed : {"m2605-C-3000", "2", "0.5"}) {
    TypeText(typed);
    PressKey(Qt::Key_Return);
  }
  TypeText("1");
  EXPECT_THAT(TakeSent(), ElementsAre("m2605-C-3000 买入 开仓 投机 0.5 x2"));

  entry.Focus("XPEdit2");
  TypeText("0=");
  EXPECT_EQ(Find<QLineEdit>(entry, "XPEdit2").text(), "对手价");
  Click(Find<QLabel>(entry, "Label36"));
  EXPECT_EQ(Find<QLineEdit>(entry, "XPEdit2").text(), "1.5");

  entry.Focus("XPEdit2");
  ticket_.SetPriceKind(PriceKind::kLimitUp);
  TypeText("2=1");
  EXPECT_THAT(TakeSent(), ElementsAre("m2605-C-3000 买入 开仓 投机 2 x2"));
}

TEST_F(EntryFacesTest, TheBarsDigitsOnlyChooseAButtonAndItsArrowsStepAndWalk) {
  HoldEnoughToClose();
  LogIn(kSimple);
  ASSERT_TRUE(rig_.account().SetContractShortcuts({{GbkView("lw"), GbkView("rb2605")}}));
  ShownFace<QuickDealBar> bar(ticket_);
  bar.Focus("XPComboBox8");
  TypeText("LW");
  EXPECT_EQ(bar.Walk(Qt::Key_Return, 1), "XPEdit12");
  PressKey(Qt::Key_Up);
  EXPECT_EQ(bar.Walk(Qt::Key_Return, 2), "XPPriceEdit2 XPButton42");
  for (const char* digit : {"1", "2", "3", "4", "5", "6"}) {
    TypeText(digit);
    PressKey(Qt::Key_Return);
    rig_.Settle();
  }
  EXPECT_EQ(TakeSent(), six_orders_);

  EXPECT_EQ(bar.Walk(Qt::Key_Right, 1), "XPButton46");
  EXPECT_EQ(bar.Walk(Qt::Key_Left, 6),
            "XPButton44 XPButton43 XPButton47 XPButton45 XPButton42 XPPriceEdit2");
  bar.Walk(Qt::Key_Up, 2);
  EXPECT_EQ(Find<QLineEdit>(bar, "XPPriceEdit2").text(), "3203");
  ticket_.SetAtMarket(true);
  bar.Focus("XPEdit12");
  EXPECT_EQ(bar.Walk(Qt::Key_Return, 1), "XPButton42");
}

TEST_F(EntryFacesTest, WhatIsTypedAfterAClickOnTheBarIsNoVolumeOfTheNextOrder) {
  LogIn(kSimple);
  ticket_.ChooseCode("rb2605");
  ShownFace<QuickDealBar> bar(ticket_);
  auto& buy = Find<QWidget>(bar, "XPButton42");
  bar.Focus("XPPriceEdit2");
  PressKey(Qt::Key_Backspace);
  Click(buy);
  EXPECT_THAT(TakeSent(), ElementsAre("rb2605 买入 开仓 投机 3202 x1"));
  bar.Focus("XPEdit12");
  TypeText("2");
  for (int order = 0; order < 2; ++order) {
    Click(buy);
    TypeText("4");
    PressKey(Qt::Key_Return);
    EXPECT_THAT(TakeSent(), ElementsAre("rb2605 买入 开仓 投机 3202 x2"));
  }
}

TEST_F(EntryFacesTest, ACodeTypedIntoTheBarsNumbersIsNoNumber) {
  LogIn(kSimple);
  ShownFace<QuickDealBar> bar(ticket_);
  for (const char* field : {"XPEdit12", "XPPriceEdit2", "XPButton42"}) {
    ticket_.ChooseCode("rb2605");
    bar.Focus(field);
    TypeText("cu2604");
    EXPECT_EQ(ticket_.code_text() + " x" + ticket_.volume_text(), "cu2604 x1") << field;
  }
}

TEST_F(EntryFacesTest, TheSimpleEntryOrdersInItsModeAndAChartOnlyByTheOneButtonOnOffer) {
  rig_.broker().Hold(kTraderAccount, {.code = "rb2605", .volume = 3, .open_price = 3000});
  LogIn(kSimple);
  ShownFace<SimpleEntry> entry(ticket_);
  entry.Focus("ComboBox1001");
  TypeText("rb2605");
  EXPECT_EQ(entry.Walk(Qt::Key_Return, 1), "ComboBox1002");
  TypeText("3");
  entry.ClickOrderButtonForMode();
  EXPECT_EQ(entry.Walk(Qt::Key_Down, 5),
            "XPEdit1001 ComboBox1005 XPEdit1002 XPButton1032 XPButton1033");
  PressKey(Qt::Key_Return);
  EXPECT_THAT(TakeSent(), ElementsAre("rb2605 卖出 平仓 投机 3199 x1"));

  ticket_.SetMode(EntryMode::kBuyOpen);
  entry.ClickOrderButtonForMode();
  entry.ClickOrderButtonForMode();
  EXPECT_THAT(TakeSent(), ElementsAre("rb2605 买入 开仓 投机 3202 x1"));
}

TEST_F(EntryFacesTest, AnEntryThatFindsNothingToCloseNamesLotsWithAnotherHedgeFlag) {
  rig_.broker().Hold(kTraderAccount,
                     {"rb2605", PositionDirection::kLong, HedgeFlag::kHedge, 2, 3000});
  LogIn(kSimple);
  rig_.Trade("rb2605", 3200);
  ticket_.ChooseCode("rb2605");
  ticket_.SetMode(EntryMode::kClose);
  constexpr char kNote[] = "持有保值多仓2手，平仓请双击该持仓";
  EXPECT_EQ(ticket_.HoldBackInMode(TradeDirection::kSell), kNote);
  EXPECT_EQ(ticket_.HoldBack(TradeDirection::kSell, OffsetFlag::kClose), kNote);
}

TEST_F(EntryFacesTest, TheSimpleEntryStaysAtClosingWhileItsContractIsHeld) {
  rig_.broker().Hold(kTraderAccount,
                     {"rb2605", PositionDirection::kShort, HedgeFlag::kSpeculation, 2, 3000});
  LogIn(kSimple);
  rig_.broker().desk().SetMatching(true);
  rig_.Trade("rb2605", 3200);
  ShownFace<SimpleEntry> entry(ticket_);
  ticket_.ChooseCode("rb2605");
  ticket_.SetMode(EntryMode::kClose);
  auto& buy = Find<QWidget>(entry, "XPButton1032");
  auto& sell = Find<QWidget>(entry, "XPButton1033");
  for (int mistakes = 0; mistakes < 3; ++mistakes) {
    Click(sell);
    EXPECT_THAT(NoteIn(entry), ElementsAre("已无可平，开仓请先选择“开仓”"));
    LeaveAlone();
  }
  EXPECT_THAT(TakeSent(), IsEmpty());
  Click(buy);
  EXPECT_THAT(TakeSent(), ElementsAre("rb2605 买入 平仓 投机 3201 x2"));
  LeaveAlone();
  EXPECT_EQ(ticket_.mode(), EntryMode::kOpen);
  EXPECT_EQ(ticket_.HoldBackInMode(kSell), kHasChangedText);

  rig_.clock().Advance(std::chrono::minutes(5));
  for (int presses = 0; presses < 2; ++presses) {
    Click(buy);
    EXPECT_THAT(NoteIn(entry), ElementsAre("已无可平，稍停再按才开仓"));
  }
  EXPECT_THAT(TakeSent(), IsEmpty());
  LeaveAlone();
  Click(buy);
  EXPECT_THAT(TakeSent(), ElementsAre("rb2605 买入 开仓 投机 3201 x1"));
  Click(sell);
  EXPECT_THAT(NoteIn(entry), ElementsAre("持有多仓1手，稍停再按将开仓卖出"));
}

TEST_F(EntryFacesTest, OnlyTheSimpleEntrysButtonsDependOnItsMode) {
  for (const char* code : {"rb2605", "m2605"}) {
    rig_.broker().Hold(kTraderAccount, {.code = code, .volume = 3, .open_price = 3000});
  }
  LogIn(kSimple);
  rig_.broker().desk().SetMatching(true);
  for (const char* code : {"rb2605", "m2605", "cu2604"}) rig_.Trade(code, 3200);
  const auto close = [this](GbkView code) {
    ticket_.PrepareClose({code, PositionDirection::kLong}, true);
    ticket_.PlaceOrderInMode(kSell);
    rig_.Settle();
  };
  enum Face { kEntry, kBar };
  const struct {
    std::function<void()> before;
    Face face;
    const char* note;
  } kCases[] = {
      {[&] { ticket_.FillOrderPanelFromView(TradeRig::StockOf("rb2605")); }, kEntry,
       "持有多仓3手，稍停再按将开仓卖出"},
      {[&] {
         close("rb2605");
         close("m2605");
       },
       kBar, ""},
      {[] {}, kEntry, kOpensNextText},
      {[&] {
         for (int order = 0; order < 2; ++order) ticket_.PlaceOrder(kSell, OffsetFlag::kOpen);
       },
       kBar, ""},
      {[&] {
         ticket_.ChooseCode("rb2605");
         ticket_.SetMode(EntryMode::kBuyOpen);
         rig_.Order("rb2605", kBuy, OffsetFlag::kOpen, 1);
         ticket_.PlaceOrderInMode(kBuy);
       },
       kEntry, "持有多仓2手，稍停再按将开仓卖出"},
      {[&] {
         ticket_.SetMode(EntryMode::kClose);
         ticket_.ChooseCode("cu2604");
       },
       kEntry, "已无可平，开仓请先选择“开仓”"},
  };
  for (const auto& [before, face, note] : kCases) {
    before();
    LeaveAlone();
    const bool is_bar = face == kBar;
    EXPECT_EQ(is_bar ? ticket_.HoldBack(kSell, OffsetFlag::kOpen) : ticket_.HoldBackInMode(kSell),
              note);
    EXPECT_EQ(ticket_.volume_text(), "1");
  }
}

}  // namespace
}  // namespace vexa
