// The tabs with lists: the products' defaults, the short-cuts and the columns; and the order keys.
#include "core/settings/configure_mgr.h"
#include "tradewindow/settings/order_keys_page.h"
#include "tradewindow/settings/settings_fixture.h"
#include "tradewindow/settings/settings_list.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

// Raised when XPEdit23 holds a number while XPEdit20 is 0, as with 0, 5 and 3.
constexpr char kTrailsAlone[] = "浮动止损必须与止损配合使用，请填写止损数值。  ";

TEST_F(TradeSettingsTest, AutomaticStopsAreLimitedCheckedAndStoredBySide) {
  Open();
  QWidget& page = Tab("自动止损止盈");
  const auto change = [&](const char* row, const char* loss, const char* profit,
                          const char* trailing) {
    ClickListRow(page, "XPListBox2", row);
    TypeOver(page, "XPEdit20", loss);
    TypeOver(page, "XPEdit22", profit);
    TypeOver(page, "XPEdit23", trailing);
  };
  Press(page, "XPButton37");
  change("rb      买", "0", "5", "3");
  Press(page, "XPButton37");
  EXPECT_THAT(TakeBoxes(), ElementsAre("请先选择合约。  ", kTrailsAlone));
  // The refused 3 has to go first, since a row with a broken entry cannot be left.
  TypeOver(page, "XPEdit22", "0");
  TypeOver(page, "XPEdit23", "0");

  change("m_o  买", "150", "150", "2");
  Press(page, "XPButton37");
  EXPECT_EQ(ControlText(page, "XPEdit20"), "100");
  change("rb      卖", "99999", "20", "4");
  // The last row was typed without pressing XPButton37, so OK itself has to take it over and cut
  // 99999 to 32767.
  Ok();
  // The m_o row has two decimals in its first two numbers, and its limit of 100 holds for the
  // first alone; rb is stored in whole numbers.
  EXPECT_EQ(Stored("AutoBuyStop", "m_o"), "100.00,150.00,2");
  EXPECT_EQ(Stored("AutoSellStop", "rb"), "32767,20,4");
  EXPECT_EQ(Stored("AutoBuyStop", "rb"), "none");

  Open();
  Tab("自动止损止盈");
  Press(*dialog_, "XPButton5");
  // The reset writes zeros at once, without OK, and has to reach the loaded contracts as well as
  // the file.
  EXPECT_EQ(Stored("AutoSellStop", "rb"), "0,0,0");
  EXPECT_EQ(account().contracts().FindTradableContract("m2605-C-3000")->auto_stops[0], AutoStop());
}

TEST_F(TradeSettingsTest, AnAutomaticStopStaysWithTheRowThatItWasTypedForOrIsRefused) {
  Open();
  QWidget& page = Tab("自动止损止盈");
  const auto& list = Find<TXPListBox>(page, "XPListBox2");
  TypeOver(page, "XPEdit20", "7");
  ClickListRow(page, "XPListBox2", "rb      买");
  EXPECT_EQ(ControlText(page, "XPEdit20"), "7") << "typed before any was chosen";
  ClickListRow(page, "XPListBox2", "rb      卖");
  EXPECT_EQ(ControlText(page, "XPEdit20"), "0");
  // With a bad entry the click on another row, the change of tab and OK are each refused, so three
  // equal boxes come up and the selling row stays chosen.
  for (const auto& [field, typed, refusal] : {std::tuple("XPEdit20", "1.5", kBrokenNumberText),
                                              {"XPEdit20", "-3", kBrokenNumberText},
                                              {"XPEdit23", "4", kTrailsAlone}}) {
    TypeOver(page, field, typed);
    ClickListRow(page, "XPListBox2", "IF      买");
    Tab("默认开仓手数");
    Ok();
    EXPECT_THAT(TakeBoxes(), ElementsAre(refusal, refusal, refusal));
    EXPECT_TRUE(list.Text(ChosenSettingsRow(list)).contains("rb      卖"));
    TypeOver(page, field, "0");
  }
  TypeOver(page, "XPEdit20", "9");
  ClickListRow(page, "XPListBox2", "m_o  买");
  TypeOver(page, "XPEdit20", "-3");
  Ok();
  EXPECT_THAT(TakeBoxes(), ElementsAre(kBrokenNumberText));
  // Fractions are allowed for m_o, though 1.5 was refused for rb.
  TypeOver(page, "XPEdit20", "2.5");
  Ok();
  EXPECT_EQ(Stored("AutoBuyStop", "rb") + ' ' + Stored("AutoSellStop", "rb"), "7,0,0 9,0,0");
  EXPECT_EQ(Stored("AutoBuyStop", "m_o"), "2.50,0.00,0");
}

TEST_F(TradeSettingsTest, OkKeepsTheAutomaticStopOfARowThatWasChosenWithoutALeftClick) {
  PresetTradeSetting("AutoBuyStop", "rb", "30,0,0");
  Open();
  auto& list = Find<TXPListBox>(Tab("自动止损止盈"), "XPListBox2");
  const QListWidgetItem* rebar = list.findItems("rb      买", Qt::MatchContains).at(0);
  // A right click selects the row by another path than a left one. Were the fields not filled from
  // the row, an OK that took them for it would write over 30,0,0.
  Click(*list.viewport(), list.visualItemRect(rebar).center(), Qt::RightButton);
  ASSERT_TRUE(rebar->isSelected());
  Ok();
  EXPECT_EQ(Stored("AutoBuyStop", "rb"), "30,0,0");
}

TEST_F(TradeSettingsTest, AProductsNumberIsStoredAtOnceEvenIfANameTableHasMovedIt) {
  const struct {
    const char* tab;
    GbkView section;
    int ProductDefaults::* field;
    const char* question;
  } cases[] = {
      {"默认开仓手数", "DefVol", &ProductDefaults::default_open_volume,
       "将所有品种的默认开仓手数恢复为 1，是否确认？  "},
      {"默认平仓手数", "DefCloseVol", &ProductDefaults::default_close_volume,
       "将所有品种的默认平仓手数恢复为 0，是否确认？  "},
      {"默认投保标记", "DefaultHeage", &ProductDefaults::default_hedge,
       "将所有品种的默认投保标记恢复为 投机，是否确认？  "},
  };
  Open();
  for (const auto& [tab, section, field, question] : cases) {
    QWidget& page = Tab(tab);
    ClickListRow(page, "XPListBox1", "rb : ");
    auto* hedge = page.findChild<QComboBox*>();
    // A tab without a combo box takes its number in XPEdit16. On the hedge tab rb offers two
    // entries, while IF must have at least three, as index 2 is chosen below.
    if (hedge) {
      EXPECT_EQ(hedge->count(), 2);
    }
    ClickListRow(page, "XPListBox1", "IF : ");
    hedge ? hedge->setCurrentIndex(2) : TypeOver(page, "XPEdit16", "2");
    // The names change and the contracts are rebuilt between choosing IF and storing, so the page
    // must not rely on a position or an object from before.
    ReplaceTradeNames(kTradeShfe, 2, /*with_own=*/false);
    session().RebuildContractInfoList(kTradeShfe);
    Press(page, "XPButton34");
    EXPECT_EQ(Stored(section, "IF"), "2");
    EXPECT_EQ(account().contracts().FindTradableContract("IF2603")->*field, 2);

    ReplaceTradeNames(kTradeShfe, 0);
    session().RebuildContractInfoList(kTradeShfe);
    ClickControl(*dialog_, "XPButton5");
    EXPECT_THAT(TakeBoxes(), ElementsAre(question));
    EXPECT_EQ(Stored(section, "IF"), QString::number(ProductDefaults().*field));
  }
}

TEST_F(TradeSettingsTest, ANumberStaysWithTheProductThatItWasTypedFor) {
  Open();
  QWidget& page = Tab("默认开仓手数");
  TypeOver(page, "XPEdit16", "7");
  ClickListRow(page, "XPListBox1", "rb : ");
  EXPECT_EQ(ControlText(page, "XPEdit16"), "7") << "typed before any was chosen";
  // Choosing a row has focused XPEdit16 and selected its text, so what is typed replaces the 7.
  TypeText("1.5");
  ClickListRow(page, "XPListBox1", "IF : ");
  EXPECT_THAT(TakeBoxes(), ElementsAre(kBrokenNumberText));
  EXPECT_EQ(ControlText(page, "XPEdit16"), "1.5");
  TypeText("7");
  ClickListRow(page, "XPListBox1", "IF : ");
  TypeText("17");
  ClickListRow(page, "XPListBox1", "cu : ");
  TypeText("27");
  Tab("默认平仓手数");
  Tab("默认开仓手数");
  // The list already shows the typed 17, though the file has nothing until OK.
  ClickListRow(page, "XPListBox1", "IF : 17");
  EXPECT_EQ(ControlText(page, "XPEdit16"), "17");
  EXPECT_EQ(Stored("DefVol", "IF"), "none");
  Ok();
  EXPECT_EQ(Stored("DefVol", "rb") + Stored("DefVol", "IF") + Stored("DefVol", "cu"), "71727");
}

TEST_F(TradeSettingsTest, EnterTakesWhatWasTypedOnEachTab) {
  PresetTradeSetting("DefVol", "IF", "0");
  Open();
  const auto choose = [this](const char* tab, const char* row) -> QWidget& {
    QWidget& page = Tab(tab);
    ClickListRow(page, "XPListBox1", row);
    return page;
  };
  // No button is pressed on these tabs: the Enter below has to take over the 7, the hedge and the
  // short-cut together.
  TypeOver(choose("默认开仓手数", "rb : "), "XPEdit16", "7");
  choose("默认平仓手数", "IF : ");
  QWidget& hedges = choose("默认投保标记", "rb : ");
  hedges.findChild<QComboBox*>()->setFocus();
  PressKey(Qt::Key_Down);
  QWidget& shortcuts = Tab("快捷键");
  TypeOver(shortcuts, "XPEdit17", "r");
  TypeOver(shortcuts, "XPEdit18", "rb2605");
  PressKey(Qt::Key_Return);
  EXPECT_FALSE(dialog_->isVisible());
  EXPECT_EQ(Stored("DefVol", "rb") + Stored("DefaultHeage", "rb"), "71");
  EXPECT_EQ(Stored("ShortCut", "sc1"), "r,rb2605");

  Open();
  choose("默认开仓手数", "IF : ");
  // No string is typed to go with q, so Enter closes the dialog without storing it; IF was chosen
  // but not changed and keeps its 0.
  TypeOver(Tab("快捷键"), "XPEdit17", "q");
  PressKey(Qt::Key_Return);
  EXPECT_FALSE(dialog_->isVisible());
  EXPECT_EQ(Stored("DefVol", "IF") + Stored("ShortCut", "sc2"), "0none");
}

TEST_F(TradeSettingsTest, ShortcutsAreAddedChangedAndDeletedAtOnce) {
  Open();
  QWidget& page = Tab("快捷键");
  const auto store = [&](const char* shortcut, const char* code) {
    TypeOver(page, "XPEdit17", shortcut);
    TypeOver(page, "XPEdit18", code);
    Press(page, "XPButton34");
  };
  store("", "cu2604");
  store("x", "");
  EXPECT_THAT(TakeBoxes(), ElementsAre("请输入快捷键。  ", "请输入被代表的字符串。  "));
  // The comma is dropped, as it parts the two halves of a stored entry, and abcdefg is cut to six
  // letters. rb then matches RB whatever its case, so it changes sc1 instead of adding an entry.
  store("R,B", "cu2604");
  store("abcdefg", "m2605");
  store("rb", "rb2605");
  EXPECT_EQ(ControlText(page, "XPButton34"), "修改");
  EXPECT_EQ(Stored("ShortCut", "sc1") + ' ' + Stored("ShortCut", "sc2"), "RB,rb2605 abcdef,m2605");

  ClickListRow(page, "XPListBox1", "RB = rb2605");
  Press(page, "XPButton35");
  EXPECT_EQ(ControlText(page, "XPEdit17") + ControlText(page, "XPButton34"), "添加");
  // The numbering closes up after a deletion: the second entry moves to sc1 and sc2 is gone.
  EXPECT_EQ(Stored("ShortCut", "sc1") + ' ' + Stored("ShortCut", "sc2"), "abcdef,m2605 none");
}

TEST_F(TradeSettingsTest, OrderKeysAreSingleAndDistinctWithinTheirFamily) {
  ASSERT_TRUE(LogIn());
  OptionShortcuts& keys = account().option_shortcuts();
  keys.SetOptionShortcut(6, '2', 7);
  keys.SetOptionShortcut(12, 0, 1);
  OrderKeysPage page(keys);
  ShowActive(page);
  // The rows build on each other in one page. # is refused and the B before it stays; XPEditF24
  // may hold the same B, being of another family, but XPEditF22 may not. The 2 in the last row
  // meets the one set for record 6.
  const std::tuple<const char*, const char*, const char*, QStringList> cases[] = {
      {"XPEditF14", "b", "B", {}},
      {"XPEditF14", "#", "B", {"快捷键只能为字母或数字。  "}},
      {"XPEditF24", "b", "B", {}},
      {"XPEditF22", "B", "", {"指定的快捷键与其它快捷键冲突，请重新指定。  "}},
      {"XPEditF25", "b", "", {"买入、卖出快捷键冲突。  "}},
      {"XPEditF26", "2", "", {"指定的快捷键与平今快捷键有冲突。  "}},
  };
  for (const auto& [field, typed, shown, boxes] : cases) {
    Find<QWidget>(page, field).setFocus();
    TypeText(typed);
    EXPECT_EQ(ControlText(page, field), shown) << field;
    EXPECT_EQ(TakeBoxes(), boxes) << field;
  }
  page.StoreInto(keys);
  EXPECT_THAT(keys.records(), SizeIs(15));
  EXPECT_EQ(keys.GetOptionShortcut(6), (OptionShortcut{6, '2', 0, 7}));
  EXPECT_EQ(keys.GetOptionShortcut(9), (OptionShortcut{9, 'B', 0, 1}));
  EXPECT_EQ(keys.GetOptionShortcut(12), OptionShortcut{12});
}

class ColumnTabTest : public TradeSettingsTest {
 protected:
  // The order has to be written between the two logins: Open logs in once more and then loads the
  // columns.
  QWidget& OpenWithOrderColumns(GbkView order) {
    EXPECT_TRUE(LogIn());
    ConfigureMgr::GetInstance().SetString(ConfigFile::kConsignSetting, "List_Order", "ColumnOrder",
                                          order);
    Open();
    return Tab("表格设置");
  }
};

TEST_F(ColumnTabTest, EveryKnownColumnIsListedOnceWhateverTheFileSays) {
  // Besides a lone 4 there are repeats, unknown numbers and a text. Column 4 comes first in each
  // case, and the columns that the order leaves out still have to follow.
  for (const GbkView order : {GbkView("4"), GbkView("4,1,1,4"), GbkView("99,-1,4,x")}) {
    QStringList fields = ListedFields(OpenWithOrderColumns(order));
    EXPECT_EQ(fields.front(), "委托价格 75");
    EXPECT_EQ(fields.removeDuplicates(), 0);
    EXPECT_THAT(fields, SizeIs(TradeListMgr::CatalogSize(TradeListId::kOrders)));
  }
}

TEST_F(ColumnTabTest, SomeColumnsCannotBeHiddenThoughTheyCanBeMoved) {
  QWidget& page = OpenWithOrderColumns("4");
  ClickField(page, "委托价格", FieldPart::kTick);
  // One click breaks two rules: the column is the only one shown, and it is one that may not be
  // hidden at all.
  EXPECT_THAT(TakeBoxes(), ElementsAre("表格至少要显示1个字段", "不能隐藏委托价格"));
  ClickField(page, "委托价格", FieldPart::kCaption);
  Press(page, "XPButtonListColumnDown");
  EXPECT_THAT(ListedFields(page).first(2), ElementsAre("(委托时间 70)", "委托价格 75"));
  EXPECT_THAT(TakeBoxes(), IsEmpty());

  ClickListRow(page, "XPListBox3", "持仓");
  ClickField(page, "合约", FieldPart::kTick);
  ClickField(page, "名称", FieldPart::kTick);
  EXPECT_THAT(TakeBoxes(), ElementsAre("合约和名称需至少显示一个"));
  ClickListRow(page, "XPListBox3", "行权宣告");
  EXPECT_THAT(ListedFields(page), IsEmpty());
  Ok();
  EXPECT_FALSE(columns_.Layout(TradeListId::kPositions).front().shown);
}

TEST_F(ColumnTabTest, EnterAndEscapeEndOnlyTheWidthEditor) {
  QWidget& page = OpenWithOrderColumns("4");
  for (const auto& [typed, key] : {std::pair("1500", Qt::Key_Return), {"7", Qt::Key_Escape}}) {
    ClickField(page, "委托价格", FieldPart::kWidth);
    TypeText(typed);
    PressKey(key);
    // Return takes 1500 and Escape drops the 7. Both keys must stay inside the editor, as they
    // would otherwise close the dialog.
    EXPECT_EQ(ListedFields(page).front(), "委托价格 1500");
    EXPECT_TRUE(dialog_->isVisible());
  }
}

TEST_F(ColumnTabTest, AnOkThatTheColumnsRefusePutsNothingInForce) {
  OpenWithOrderColumns("99");
  Press(*dialog_, "XPCheckBox14");
  // Discards a box that the tick may have raised, so that the check below sees OK's alone.
  TakeBoxes();
  Ok();
  EXPECT_THAT(TakeBoxes(), ElementsAre("表格“当日委托”至少要显示1个字段"));
  EXPECT_TRUE(dialog_->isVisible());
  // The columns have to be checked before anything is applied: the tick must reach neither the
  // session nor the file.
  EXPECT_FALSE(session().settings().express_order);
  EXPECT_EQ(Stored("Config", "ExpressOrder"), "none");
}

}  // namespace
}  // namespace vexa
