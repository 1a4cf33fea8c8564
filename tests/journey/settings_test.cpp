// The search, the blocks, the alarms and the settings, reached as a user reaches them.
#include <gmock/gmock.h>

#include "calc/data_center.h"
#include "calc/status_bar/status_bar_indices.h"
#include "core/keys/hot_keys.h"
#include "core/settings/frame_options.h"
#include "dialogs/blocks/block_tree.h"
#include "dialogs/blocks/stock_list_box.h"
#include "dialogs/capture/capture_dialog.h"
#include "dialogs/search/smart_keyboard.h"
#include "marketdata/block/block_group.h"
#include "marketdata/market/lookups.h"
#include "quote/grid/table_grid.h"
#include "quote/table/quote_table.h"
#include "shell/alarms/frame_alarms.h"
#include "shell/menus/frame_menus.h"
#include "support/gui/modal_script.h"
#include "support/platform/waiting.h"
#include "support/quote/table_user.h"
#include "support/shell/terminal.h"
#include "support/sim/stored_quotes.h"
#include "support/ui/controls.h"
#include "support/ui/user.h"
#include "ui/controls/lists/xp_list_view.h"
#include "ui/grid/string_grid.h"
#include "ui/skin/skin.h"
#include "views/view_settings.h"

namespace vexa {
namespace {

using namespace sim_stock;
using testing::ElementsAre;

// Drives the terminal through menus, keys and dialogs and checks that a choice takes effect, at
// once or after a restart as the case may be. Dialogs are played by a script that is set up before
// the action that opens them, since the dialog takes over until it is closed. The helpers then
// make the frame active again so that later keys reach it. The accessors look their objects up at
// each call, so they can be used again after a restart, while pointers and references taken
// earlier cannot.
class SettingsJourney : public testing::Test {
 protected:
  // A fatal failure in SetUp keeps the test body from running, so the tests may count on a started
  // terminal.
  void SetUp() override { ASSERT_TRUE(terminal_.Start()); }

  TMFrame& frame() { return terminal_.frame(); }
  // Casting to a reference throws if another kind of view is active, so this is for moments when
  // the quote table is in front.
  TReport& table() { return dynamic_cast<TReport&>(terminal_.active_view()); }
  TAlarm& alarms() { return frame().alarms().desk().engine(); }

  void Choose(MenuId item, std::function<void(QDialog&)> play) {
    ModalScript script;
    // Has to be registered before the click, which may not return until the dialog is closed.
    script.OnDialog(std::move(play));
    frame().menus().Item(item).Click();
    ShowActive(frame());
  }
  void ChooseFromPopup(QWidget& widget, const QString& item,
                       std::initializer_list<std::function<void(QDialog&)>> plays) {
    ModalScript script;
    script.OnMenu({item});
    // The plays are queued in the order in which their dialogs open. An item that opens two
    // dialogs needs two plays, or the wait below does not end well.
    for (const auto& play : plays) script.OnDialog(play);
    OpenContextMenu(widget);
    EXPECT_TRUE(WaitUntil([&] { return script.finished(); }));
    ShowActive(frame());
  }

  bool Trade(const SimStock& stock, int32_t price) {
    simulator_.PushPrice(stock, price);
    // Waits for the pushed figure to reach the terminal's own store. The price is the raw integer
    // of the quote record, not yet divided by the instrument's divisor.
    return WaitUntil([&] { return GetQuoteRecord(StoredStock(stock))->last == price; });
  }

  Terminal terminal_;
  // Bound to terminal_ above, so the two must keep this order.
  TestSimulator& simulator_ = terminal_.simulator();
};

TEST_F(SettingsJourney, AContractIsFoundKeptInABlockAndWatchedByAnAlarm) {
  const auto copper_is_first_hit = [&] {
    const auto& hits = frame().findChild<TSmartKB*>()->hits();
    return !hits.empty() && std::get<IDS>(hits.front()).code.view() == kCopper.code;
  };
  TypeText("ht2604");
  EXPECT_TRUE(copper_is_first_hit());
  // Closes the search, so that the steps below start from the table again.
  PressKey(Qt::Key_Escape);

  ChooseFromPopup(table().grid(), "板块设置",
                  {[](QDialog& blocks) { Press(blocks, "Button3"); },
                   [](QDialog& editor) {
                     ShowActive(editor);
                     // The cast is unchecked: it relies on the editor's tree being a BlockTree.
                     static_cast<BlockTree*>(editor.findChild<TXPTreeView*>())
                         ->SelectBlock(Blocks().FindBlockIdByIdentity("SYSBLK_SHFE"));
                     Find<TXPEdit>(editor, "Edit1").setText("我的铜");
                     TypeText("ht2604");
                     PressKey(Qt::Key_Return);
                     Press(editor, "Button5");
                   }});
  const BLOCK* block = Blocks().FindBlockByName("我的铜"_gbk);
  ASSERT_NE(block, nullptr);
  // With copper as the block's one contract, the alarm item of the context menu can only mean
  // copper.
  ASSERT_TRUE(table().ShowBlock(block->id));
  ChooseFromPopup(table().grid(), "加入预警", {[](QDialog& editor) {
                    Find<TXPCheckBox>(editor, "CheckBox1").setChecked(true);
                    Find<TXPEdit>(editor, "Edit_Up").setText("200000");
                    editor.accept();
                  }});

  // The alarm alone keeps the contract subscribed.
  ASSERT_TRUE(table().ShowBlock(Blocks().FindBlockIdByIdentity("SYSBLK_FOREX")));
  // Once the euro streams, the table's subscription has moved on to the other block. Copper prices
  // that still arrive are then due to the alarm.
  ASSERT_TRUE(terminal_.WaitForStream(kEuro));
  int fired = 0;
  QObject::connect(&alarms(), &TAlarm::Fired, [&] { ++fired; });
  // Turns a price into the raw integer that is pushed. With a divisor of 10, 199,990 becomes
  // 1,999,900, which is 10 below the limit of 200,000 in price. The product has to fit 32 bits.
  const int32_t unit = GetNameRecord(StoredStock(kCopper))->divisor;
  ASSERT_TRUE(Trade(kCopper, 199'990 * unit));
  EXPECT_EQ(fired, 0);
  ASSERT_TRUE(Trade(kCopper, 200'010 * unit));
  // A second trade above the limit must not fire again. The events are drained before counting, so
  // that a late second signal would be seen.
  ASSERT_TRUE(Trade(kCopper, 200'020 * unit));
  DrainEvents();
  EXPECT_EQ(fired, 1);

  ASSERT_TRUE(terminal_.Restart());
  // Looked up by name again, because the block pointer from before the restart is no longer to be
  // used.
  EXPECT_THAT(StocksOf(Blocks().FindBlockByName("我的铜"_gbk)), ElementsAre(StoredStock(kCopper)));
  ASSERT_EQ(alarms().alarms().size(), 1u);
  EXPECT_EQ(alarms().alarms()[0].stock, StoredStock(kCopper));
  EXPECT_EQ(alarms().alarms()[0].limits[kUpperPrice], 200'000);
}

TEST_F(SettingsJourney, AChangedHotKeyWorksAndShowsInTheMenu) {
  Choose(MenuId::kHotKeys, [](QDialog& dialog) {
    // Finds the entry by its command, and its distance from the start of the table serves as the
    // grid row. The grid must therefore list the entries in table order from row 0, with the keys
    // in column 1.
    const auto row = std::ranges::find(HotKeyTable(), Command::kFullScreen, &HotKeyEntry::command);
    Find<TStringGrid>(dialog, "XPStringGrid1").SetCell(1, row - HotKeyTable().begin(), "ctrl+g");
    dialog.accept();
  });
  EXPECT_TRUE(frame().menus().Item(MenuId::kFullScreen).Caption().endsWith("CTRL+G"));
  // Tried first, while the frame is still normal. After Ctrl+G the frame is full screen, and this
  // check could no longer tell the two keys apart.
  PressKey(Qt::Key_P, Qt::ControlModifier);
  EXPECT_FALSE(frame().isFullScreen());
  PressKey(Qt::Key_G, Qt::ControlModifier);
  EXPECT_TRUE(frame().isFullScreen());

  ASSERT_TRUE(terminal_.Restart());
  EXPECT_TRUE(frame().menus().Item(MenuId::kFullScreen).Caption().endsWith("CTRL+G"));
}

TEST_F(SettingsJourney, TheTablesSettingsTakeEffectAndShortNamesAfterARestart) {
  // Reads the record anew at each call, so it can show the name before and after the restart.
  const auto rebar_name = [] { return GetNameRecord(StoredStock(kRebar))->name.ToQString(); };
  const TableGrid& grid = table().grid();
  ChooseFromPopup(table().grid(), "属性", {[&](QDialog& dialog) {
                    Find<TXPEdit>(dialog, "XPEditF3").setText("12");
                    // Checked while the dialog is still open: the new size must reach the grid as
                    // it is typed, before XPButton1 is pressed.
                    EXPECT_GT(grid.RowHeight(grid.Row()), grid.DefaultRowHeight());
                    Find<TXPComboBox>(dialog, "XPComboBox2").setCurrentText("滚动一页");
                    Press(dialog, "XPCheckBoxShortStockName");
                    Press(dialog, "XPButton1");
                  }});
  TurnWheel(table().grid(), -120);
  // One notch by a single row would take the choice from index 0 to 1. Anything beyond 1 shows
  // that the wheel now moves by a page.
  EXPECT_GT(table().selected_index(), 1);
  EXPECT_EQ(rebar_name(), "螺纹钢2605");

  ASSERT_TRUE(terminal_.Restart());
  EXPECT_EQ(rebar_name(), "螺纹2605");
}

TEST_F(SettingsJourney, CancelKeepsOnlyWhatAppliedAtOnceAndOkRestylesTheFrame) {
  // Makes the same three changes and leaves by the given button. The press on XPCheckBox15 toggles
  // it, so the second run works only if the cancelled first run has left the box unchecked.
  const auto change_and_press = [&](const char* button) {
    Choose(MenuId::kOptions, [button](QDialog& dialog) {
      Find<TXPCheckBox>(dialog, "XPCheckBoxF14").setChecked(true);
      Find<TXPComboBox>(dialog, "XPComboBox5").setCurrentIndex(0);
      Press(dialog, "XPCheckBox15");
      Press(dialog, button);
    });
  };
  change_and_press("XPButton2");
  // The row's look holds although the dialog was left by XPButton2, while the skin stays 1 and
  // anti_blocked stays false. Only the second run, which ends with XPButton1, brings skin 0 and
  // true.
  EXPECT_EQ(view_setting::kSelectedRowLook.Get(), kSelectedRowFilled | kSelectedRowFramed);
  EXPECT_EQ(ConfiguredSkin().skin, 1);
  EXPECT_FALSE(FrameOptions::Current().anti_blocked);

  change_and_press("XPButton1");
  EXPECT_EQ(CurrentSkin().choice.skin, 0);
  EXPECT_TRUE(FrameOptions::Current().anti_blocked);
}

TEST_F(SettingsJourney, TheStatusBarStreamsThePickedInstrument) {
  // Panel2 is looked up inside the status bar, not in the whole frame, since control names such as
  // this need not be unique.
  ChooseFromPopup(Find<QWidget>(Find<QWidget>(frame(), "StatusBar"), "Panel2"), "自定义",
                  {[](QDialog& dialog) {
                     // Opens the picker from within this play, which is why the picker's play
                     // stands second in the list.
                     Press(dialog, "StatusBarStock2Select");
                     Press(dialog, "XPButton1");
                   },
                   [](QDialog& picker) {
                     ShowActive(picker);
                     // The typed code goes to whatever has the focus, so the list must get it
                     // first.
                     picker.findChild<TXPListBox*>()->setFocus();
                     TypeText("EURUSD");
                     PressKey(Qt::Key_Return);
                   }});
  // Counts from 0, so the instrument chosen with StatusBarStock2Select is at index 1.
  EXPECT_EQ(DataCenter::Get<SBStockDataCenter>().GetIndexRecord(1),
            GetNameRecord(StoredStock(kEuro)));
  EXPECT_TRUE(terminal_.WaitForStream(kEuro));
}

TEST_F(SettingsJourney, TheUserInformationShowsTheAccountOnlyWhileConnected) {
  Choose(MenuId::kUserInfo, [](QDialog& box) {
    box.grab().save(ArtifactPath("user_info.png"));
    EXPECT_EQ(Find<QLabel>(box, "Label7").text(), "tester");
    // The pattern must match the whole text, so 2026年04月01日 passes and a dash or an empty label
    // does not. It checks the form of a date and not whether that day exists.
    EXPECT_THAT(Find<QLabel>(box, "Label8").text().toStdString(),
                testing::MatchesRegex("20[0-9]{2}年[01][0-9]月[0-3][0-9]日"));
  });
  ASSERT_TRUE(terminal_.Restart(Terminal::BrowseOffline));
  Choose(MenuId::kUserInfo, [](QDialog& box) {
    EXPECT_EQ(Find<QLabel>(box, "Label7").text(), "－");
    EXPECT_FALSE(Find<QLabel>(box, "Label8").isEnabled());
  });
}

TEST_F(SettingsJourney, TheSmallWindowsOpenFromTheirItems) {
  Choose(MenuId::kCycleOrder,
         [](QDialog& dialog) { EXPECT_EQ(dialog.windowTitle(), "周期循环次序"); });
  Choose(MenuId::kAbout, [](QDialog& box) { EXPECT_EQ(box.windowTitle(), "关于"); });

  ModalScript script;
  frame().menus().Item(MenuId::kHotKeyHelp).Click();
  // The help window does not hold up the click that opens it, so it is found afterwards without a
  // script.
  QDialog& help = Find<QDialog>(frame(), "hotkeydlg");
  help.grab().save(ArtifactPath("hot_key_help.png"));
  // Registered only now, for the dialog that the next press opens.
  script.OnDialog([](QDialog& dialog) { EXPECT_EQ(dialog.windowTitle(), "设置快捷键"); });
  Press(help, "XPButton2");
  frame().menus().Item(MenuId::kHotKeyHelp).Click();
  // The second click on the same item closes the help. The window may be deleted a little later,
  // hence the wait.
  EXPECT_TRUE(WaitUntil([&] { return !frame().findChild<QDialog*>("hotkeydlg"); }));

  script.OnDialog<TCaptureDlg>([](TCaptureDlg& capture) {
    ShowActive(capture);
    PressKey(Qt::Key_Escape);
    EXPECT_FALSE(capture.isVisible());
  });
  frame().menus().Item(MenuId::kCapture).Click();
}

TEST_F(SettingsJourney, TheTestToolsWorkOnTheChosenMarket) {
  const TMarketData& market = *FindMarketByCode(market_code::kForex);
  const auto pick_it = [&](QDialog& dialog) {
    // Uses the market's index as the row, so the list has to show the markets in index order.
    Find<TXPListView>(dialog, "XPListView1").SelectRow(market.index());
    dialog.accept();
  };
  std::vector<uint8_t> reset;
  frame().hooks().quotes_cleared.Add([&](uint8_t index) { reset.push_back(index); });
  Choose(MenuId::kSimulateOpening, pick_it);
  DrainEvents();
  // Exactly one entry: the chosen market is cleared once, and no other is cleared with it.
  EXPECT_THAT(reset, ElementsAre(market.index()));

  ASSERT_TRUE(terminal_.Restart(Terminal::BrowseOffline));
  // Keeps the date alone, so that a clock running on between two readings does not matter.
  const auto server_day = [] { return GetMarket(0)->server_time().ToPacked().Date(); };
  // A copy, taken before the dialog sets the market back. Stepping the copy back by a day gives
  // the date to expect.
  DateTimeFields day_before = GetMarket(0)->server_time();
  day_before.PrevDay();
  Choose(MenuId::kMarketDayBack, [](QDialog& dialog) {
    Find<TXPListView>(dialog, "XPListView1").SelectRow(0);
    dialog.accept();
  });
  EXPECT_EQ(server_day(), day_before.ToPacked().Date());
}

}  // namespace
}  // namespace vexa
