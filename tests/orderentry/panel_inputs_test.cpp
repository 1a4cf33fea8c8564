// The contract, the price and the volume of a panel, and its pop-ups.
#include "orderentry/popups/popup_dialog.h"
#include "orderentry/popups/soft_key_layer.h"
#include "panel_fixture.h"
#include "ui/controls/lists/xp_list_box.h"

namespace vexa {
namespace {

using enum PanelKind;
using testing::ElementsAre;
using testing::IsEmpty;
using PanelInputs = PanelFixture;

QStringList Bands(const TOrderPanel& panel) {
  return {ButtonBand(panel, "XPButton2"), ButtonBand(panel, "XPButton6")};
}

void PickRow(QAbstractItemView& list, const QString& start) {
  const QModelIndexList rows =
      list.model()->match(list.model()->index(0, 0), Qt::DisplayRole, start);
  ASSERT_FALSE(rows.isEmpty()) << start.toStdString();
  Click(*list.viewport(), list.visualRect(rows.first()).center());
}

void PickKind(TOrderPanel& panel, const QString& name) {
  ClickControl(panel, "XPEditPrice");
  auto& list = Find<TXPListBox>(*panel.window(), "XPListBox1");
  ASSERT_TRUE(list.isVisible());
  PickRow(list, name);
  EXPECT_FALSE(list.isVisible());
}

TEST_F(PanelInputs, TheButtonsShowThePriceOfEachKind) {
  Market("IF2603", 4000);
  Set(&TradeSettings::auto_adjust_price, 2);
  TOrderPanel& panel = Float(kLong, "IF2603");
  Book("IF2603", 4001, 3999.8, 4000);
  const std::pair<const char*, QStringList> kCases[] = {
      {"对手价", {"4000.4", "3999.4"}},     {"对手价超一", {"4000.2", "3999.6"}},
      {"对手价超二", {"4000.4", "3999.4"}}, {"挂单价", {"4000.2", "3999.6"}},
      {"最新价", {"4001.4", "4000.6"}},     {"涨停价", {"4400.0", "4400.0"}},
      {"跌停价", {"3600.0", "3600.0"}},     {"市价", {"", ""}},
  };
  for (const auto& [name, bands] : kCases) {
    PickKind(panel, name);
    EXPECT_EQ(Bands(panel), bands) << name;
  }
  Press(panel, "XPButton2");
  EXPECT_THAT(TakeBoxes(), ElementsAre("IF2603 买入 开仓 1手 价格: 市价, 投机\r\n\r\n确认吗？"));
  EXPECT_THAT(TakeOrders(), ElementsAre("IF2603 买入 开仓 1 市价"));
}

TEST_F(PanelInputs, EveryDefaultKindShowsItsNameAndAPrice) {
  TOrderPanel& panel = Dock(kVexa, kRebar);
  for (const auto& [code, name, band] : {std::tuple(5, "涨停价", "3520"),
                                         {0, "对手价", "3201"},
                                         {3, "挂单价", "3200"},
                                         {2, "对手价", "3201"},
                                         {9, "对手价", "3201"}}) {
    Set(&TradeSettings::default_price, code);
    Press(panel, "XPButton3");
    EXPECT_EQ(ControlText(panel, "XPEditPrice"), name);
    EXPECT_EQ(ButtonBand(panel, "XPButton2"), band);
  }
}

TEST_F(PanelInputs, AnArrowAKeyAndANotchEachStepOnceTheFieldWithTheKeyboard) {
  TOrderPanel& panel = Dock(kVexa, kRebar);
  for (const auto& [edit, other, spin, first] :
       {std::tuple("XPEditVol", "XPEditPrice", "XPUpDownVol", 2),
        {"XPEditPrice", "XPEditVol", "XPUpDownPrice", 3202}}) {
    const auto value = [&, edit = edit] {
      DrainEvents();
      return ControlText(panel, edit).toInt();
    };
    Click(Find<QWidget>(panel, spin), QPoint(4, 3));
    EXPECT_EQ(value(), first);
    PressKey(Qt::Key_Right);
    const QString other_text = ControlText(panel, other);
    TurnWheel(Find<QWidget>(panel, other), 120);
    EXPECT_EQ(value(), first + 2);
    EXPECT_EQ(ControlText(panel, other), other_text);
    PressKey(Qt::Key_Left);
    EXPECT_EQ(value(), first + 1);
  }
  Book(kRebar, 3190, 3190, 3191);
  EXPECT_THAT(Bands(panel), ElementsAre("3203", "3203"));
}

TEST_F(PanelInputs, TheClassicPriceFollowsARefreshUntilTheUserSetsIt) {
  TOrderPanel& panel = Dock(kClassic, kRebar);
  PassSeconds(3);
  Book(kRebar, 3210, 3210, 3211);
  EXPECT_EQ(ControlText(panel, "XPPriceEdit1"), "3201");
  Press(panel, "XPButton4");
  EXPECT_EQ(ControlText(panel, "XPPriceEdit1"), "3211");
  Press(panel, "XPRadioButton2");
  EXPECT_EQ(ControlText(panel, "XPPriceEdit1"), "3210");
  TypeOver(panel, "XPPriceEdit1", "3205");
  for (const char* button : {"XPButton4", "XPRadioButton1"}) {
    Press(panel, button);
    EXPECT_EQ(ControlText(panel, "XPPriceEdit1"), "3205");
  }
  TypeOver(panel, "XPPriceEdit1", "");
  Press(panel, "XPRadioButton1");
  EXPECT_EQ(ControlText(panel, "XPPriceEdit1"), "3211");

  // What the store holds of a new contract may be hours old.
  Book(kMeal, 2900, 2900, 2901);
  Choose(kMeal);
  for (const double bid : {3000, 3005}) Book(kMeal, bid, bid, bid + 1);
  EXPECT_EQ(ControlText(panel, "XPPriceEdit1"), "3001");
}

TEST_F(PanelInputs, ATypedClassicPriceThatHasGoneOutWithAnOrderIsNoneForTheOtherSide) {
  Set(&TradeSettings::express_order, true);
  TOrderPanel& panel = Dock(kClassic, kRebar);
  Press(panel, "XPRadioButton2");
  TypeOver(panel, "XPPriceEdit1", "3205");
  for (int order = 0; order < 2; ++order) {
    Press(panel, "XPRadioButton1");
    Press(panel, "XPButton2");
    EXPECT_THAT(TakeOrders(), ElementsAre("rb2605 买入 开仓 1 @3205"));
  }
  Press(panel, "XPRadioButton2");
  EXPECT_EQ(ControlText(panel, "XPPriceEdit1"), "3200");
  TypeOver(panel, "XPPriceEdit1", "3250");
  Press(panel, "XPRadioButton1");
  EXPECT_EQ(ControlText(panel, "XPPriceEdit1"), "3250");
}

TEST_F(PanelInputs, ADoubleClickOnAVolumeLeavesThePriceThatWasSetSinceTheLastOrder) {
  Set(&TradeSettings::express_order, true);
  for (const auto& [kind, label, field, market] :
       {std::tuple(kClassic, "Label4", "XPPriceEdit1", "3201"),
        {kVexa, "LabelBuyOpen", "XPEditPrice", "对手价"}}) {
    TOrderPanel& panel = Dock(kind, kRebar);
    TypeOver(panel, field, "3190");
    DoubleClick(Find<QWidget>(panel, label));
    EXPECT_EQ(ControlText(panel, field), "3190");
    TypeOver(panel, "XPEditVol", "1");
    Press(panel, "XPButton2");
    EXPECT_THAT(TakeOrders(), ElementsAre("rb2605 买入 开仓 1 @3190"));
    DoubleClick(Find<QWidget>(panel, label));
    EXPECT_EQ(ControlText(panel, field), market);
  }
}

TEST_F(PanelInputs, APriceTypedWhileTheFirstQuoteComesReplacesTheOldOne) {
  TOrderPanel& panel = Dock(kClassic, kRebar);
  for (const double bid : {3200, 3210}) {
    Choose(kMeal);
    Choose(kRebar);
    ClickControl(panel, "XPPriceEdit1");
    Book(kRebar, bid, bid, bid + 1);
    TypeText("3190");
    EXPECT_EQ(ControlText(panel, "XPPriceEdit1"), "3190") << bid;
  }
}

TEST_F(PanelInputs, APriceTypedAfterPickingTheMarketIsALimit) {
  TOrderPanel& panel = Dock(kVexa, kRebar);
  ClickControl(panel, "XPEditPrice");
  auto& kinds = Find<TXPListBox>(frame(), "XPListBox1");
  Click(*kinds.viewport(), kinds.visualItemRect(kinds.item(kinds.count() - 1)).center());
  EXPECT_EQ(ControlText(panel, "XPEditPrice"), "市价");
  TypeText("3190");
  Press(panel, "XPButton2");
  EXPECT_THAT(TakeOrders(), ElementsAre("rb2605 买入 开仓 1 @3190"));
}

TEST_F(PanelInputs, TypingReplacesWhatTheFieldHeldAndTabLeadsToTheVolume) {
  TOrderPanel& panel = Dock(kTriple, kRebar);
  ClickControl(panel, "XPEditVol");
  TypeText("5");
  EXPECT_EQ(ControlText(panel, "XPEditVol"), "5");
  ClickControl(panel, "XPComboBox1");
  DrainEvents();
  TypeText(kMeal);
  EXPECT_EQ(ControlText(panel, "XPComboBox1"), kMeal);
  PressKey(Qt::Key_Tab);
  TypeText("3");
  EXPECT_EQ(ControlText(panel, "XPEditVol"), "3");
}

TEST_F(PanelInputs, ThePickerFillsTheVolumeAndGoesWhenThePointerLeaves) {
  TOrderPanel& panel = Dock(kTriple, kRebar);
  ClickControl(panel, "XPEditVol");
  auto& picker = Find<QWidget>(frame(), "VolumeSelectLayer");
  ClickControl(picker, "XPButton8");
  EXPECT_EQ(ControlText(panel, "XPEditVol"), "100");
  EXPECT_FALSE(picker.isVisible());

  ClickControl(panel, "XPEditVol");
  EXPECT_TRUE(picker.isVisible());
  MoveMouse(Find<QWidget>(panel, "XPButtonClose"));
  EXPECT_FALSE(picker.isVisible());

  ClickControl(panel, "XPEditVol");
  TurnWheelOver(Find<QWidget>(panel, "XPEditVol"), 120);
  EXPECT_EQ(ControlText(panel, "XPEditVol"), "101");
  EXPECT_FALSE(picker.isVisible()) << "the buttons below are next";
}

TEST_F(PanelInputs, AContractIsTypedAbbreviatedOrPickedFromItsProduct) {
  ASSERT_TRUE(account().SetContractShortcuts({{GbkView("dp"), GbkView(kMeal)}}));
  TOrderPanel& panel = Dock(kVexa, kRebar);
  TypeOver(panel, "XPComboBox1", "D");
  EXPECT_FALSE(panel.HasTradableContract());
  QInputMethodQueryEvent query(Qt::ImEnabled);
  QCoreApplication::sendEvent(panel.window()->focusWidget(), &query);
  EXPECT_FALSE(query.value(Qt::ImEnabled).toBool()) << "it would make a word of the letters";
  TypeText("p");
  EXPECT_EQ(ControlText(panel, "XPComboBox1"), kMeal);
  PressKey(Qt::Key_End);
  TypeText("-c-3000");
  EXPECT_THAT(peers().followed, ElementsAre(kMeal, kMealCall));

  auto& box = Find<QComboBox>(panel, "XPComboBox1");
  box.showPopup();
  for (const char* entry : {"rb ", kRebar}) {
    ASSERT_TRUE(WaitUntil([&] { return box.view()->isVisible(); }));
    box.view()->setCurrentIndex(box.model()->index(box.findText(entry, Qt::MatchStartsWith), 0));
    QTest::keyClick(box.view(), Qt::Key_Return);
  }
  DrainEvents();
  EXPECT_FALSE(box.view()->isVisible());
  EXPECT_EQ(peers().shown.back(), StockOf(kRebar));
  EXPECT_EQ(ButtonBand(panel, "XPButton2"), "3201");
}

TEST_F(PanelInputs, ACodeThatMayGoOnShowsItsPriceButStaysInThePanelUntilItIsLeft) {
  Market(kMeal, 3000);
  ASSERT_TRUE(account().SetContractShortcuts({{GbkView("m2"), GbkView(kRebar)}}));
  TOrderPanel& panel = Dock(kVexa, kRebar);
  TypeOver(panel, "XPComboBox1", kMeal);
  EXPECT_EQ(ButtonBand(panel, "XPButton6"), "3000");
  EXPECT_THAT(peers().followed, IsEmpty());
  EXPECT_THAT(peers().in_panel, ElementsAre(kRebar, kMeal)) << "the list of positions shows it";
  for (const Qt::Key key : {Qt::Key_Tab, Qt::Key_Return}) {
    TypeOver(panel, "XPComboBox1", kMeal);
    PressKey(key);
    QKeyEvent held(QEvent::KeyPress, Qt::Key_Return, {}, {}, true);
    QApplication::sendEvent(QApplication::focusWidget(), &held);
    TypeText("3");
    EXPECT_EQ(ControlText(panel, "XPEditVol"), "3");
  }
  EXPECT_THAT(peers().followed, ElementsAre(kMeal, kMeal));

  TypeOver(panel, "XPComboBox1", "m2");
  EXPECT_EQ(ControlText(panel, "XPComboBox1"), "m2");
  PressKey(Qt::Key_Return);
  EXPECT_EQ(ControlText(panel, "XPComboBox1"), kRebar);
}

TEST_F(PanelInputs, ARefusedCodeGivesWayToTheNextOne) {
  TOrderPanel& panel = Dock(kTriple, kRebar);
  TypeOver(panel, "XPComboBox1", "cu2699");
  PressKey(Qt::Key_Return);
  TypeText(kRebar);
  EXPECT_EQ(ControlText(panel, "XPComboBox1"), kRebar);
}

TEST_F(PanelInputs, ACodeTypedOnAButtonIsTheNextContract) {
  Set(&TradeSettings::express_order, true);
  for (const auto& [kind, button] : {std::pair(kVexa, "XPButton2"), {kClassic, "XPButton2"}}) {
    TOrderPanel& panel = Dock(kind, kRebar);
    ClickControl(panel, button);
    EXPECT_EQ(TakeOrders().size(), 1);
    TypeText("cu2604");
    PressKey(Qt::Key_Return);
    EXPECT_EQ(ControlText(panel, "XPComboBox1"), "cu2604");
    EXPECT_THAT(TakeOrders(), IsEmpty());
  }
}

TEST_F(PanelInputs, TheTabKeyLeadsThroughWhatIsTyped) {
  Set(&TradeSettings::express_order, true);
  for (const PanelKind kind : {kClassic, kVexa, kTriple, kLong}) {
    TOrderPanel& panel = Dock(kind, kRebar);
    TypeOver(panel, "XPComboBox1", kRebar);
    for (const char* text : {"3", "3190"}) {
      PressKey(Qt::Key_Tab);
      TypeText(text);
    }
    EXPECT_EQ(ControlText(panel, "XPEditVol"), "3");
    EXPECT_EQ(ControlText(panel, kind == kClassic ? "XPPriceEdit1" : "XPEditPrice"), "3190");
  }
}

TEST_F(PanelInputs, ANumberTypedBehindAKindsNameReplacesIt) {
  TOrderPanel& panel = Dock(kVexa, kRebar);
  PickKind(panel, "市价");
  PressKey(Qt::Key_End);
  TypeText("3190");
  Press(panel, "XPButton2");
  EXPECT_THAT(TakeOrders(), ElementsAre("rb2605 买入 开仓 1 @3190"));
}

TEST_F(PanelInputs, TheChoiceOfAutomaticOffsetIsTheAccounts) {
  Press(Dock(kVexa, kRebar), "XPCheckBox3");
  TOrderPanel& second = Float(kVexa, kRebar);
  EXPECT_FALSE(Find<QCheckBox>(second, "XPCheckBox3").isChecked());
  EXPECT_TRUE(Find<QRadioButton>(second, "XPRadioButton3").isChecked());
}

TXPButton& SoftKey(const QWidget& keys, const QString& caption) {
  const auto all = keys.findChildren<TXPButton*>();
  return **std::ranges::find(all, caption, &TXPButton::text);
}

TEST_F(PanelInputs, ALockedPanelIsMaskedUntilTheSoftKeyboardUnlocksIt) {
  ASSERT_FALSE(session().LogIn({.account = "8802", .password = "2580"}));
  for (Settle(); WaitsForUser(session().stage()); Settle()) session().ConfirmStage();
  ASSERT_TRUE(session().IsTradeLoggedIn());
  TOrderPanel& panel = Float(kVexa, kRebar);
  session().Lock();
  EXPECT_FALSE(Find<QWidget>(panel, "XPButton2").isEnabled());
  TypeText("1");
  PressKey(Qt::Key_Return);
  DrainEvents();
  EXPECT_THAT(TakeBoxes(), ElementsAre("交易密码错误"));

  ClickControl(panel, "ImageSoftKey");
  auto& keys = Find<TSoftKeyLayer>(panel, "SoftKeyLayer");
  for (const char* key : {"←退格", "←退格", "2", "5", "8", "0"}) Click(SoftKey(keys, key));
  ClickControl(panel, "XPEditPwd");
  EXPECT_TRUE(keys.isVisible());
  ClickControl(panel, "XPButtonSystemUnlock");
  EXPECT_FALSE(keys.isVisible());
  EXPECT_FALSE(session().locked());
  EXPECT_FALSE(Find<QWidget>(panel, "PanelMask").isVisible());
  EXPECT_EQ(ControlText(panel, "XPEditPwd"), "");
}

TEST_F(PanelInputs, TheSoftKeyboardHasEachDigitOnceAndNeverInTheSameOrder) {
  QLineEdit field(&frame());
  TSoftKeyLayer keys(&frame());
  std::set<QString> layouts;
  for (int opening = 0; opening < 4; ++opening) {
    keys.ShowFor(field, field);
    QString layout;
    for (const TXPButton* key : keys.findChildren<TXPButton*>()) layout += key->text();
    EXPECT_TRUE(std::ranges::is_permutation(layout, QString("0123456789←退格")));
    layouts.insert(layout);
  }
  EXPECT_GT(layouts.size(), 1U);
  EXPECT_EQ(keys.y(), 0);
}

TEST_F(PanelInputs, TheFrameHearsOnceOfAPopupsStartAndOnceOfItsEnd) {
  std::vector<Handle> opened, closed;
  frame_mailbox().On<PopupOpened>([&](const auto& popup) { opened.push_back(popup.id); });
  frame_mailbox().On<PopupClosed>([&](const auto& popup) { closed.push_back(popup.id); });
  TPopupDlg(&frame(), "Answered", u"").reject();
  delete new TPopupDlg(&frame(), "Deleted", u"");
  DrainEvents();
  EXPECT_EQ(opened.size(), 2U);
  EXPECT_EQ(closed, opened);
}

}  // namespace
}  // namespace vexa
