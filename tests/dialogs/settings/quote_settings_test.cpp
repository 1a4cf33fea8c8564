/*
 * Works the quote options dialog page by page and compares the stored settings, the host's restyle
 * count and the messages sent to the frame with what the user did. The fixture opens the dialog in
 * its different forms: the whole set of pages, a single page without the list, or the charts page
 * for one chart. Two kinds of setting run through the tests: most wait for OK, while the selected
 * row's zoom and look apply at once and outlast Cancel. Refused or failed saves must leave the
 * dialog open with one message.
 */
#include <gmock/gmock.h>

#include "calc/status_bar/status_bar_indices.h"
#include "core/text.h"
#include "dialogs/settings/quote_settings_dialog.h"
#include "marketdata/market/detail_items.h"
#include "platform/os/format.h"
#include "platform/os/messages.h"
#include "support/gui/modal_script.h"
#include "support/marketdata/test_store.h"
#include "support/platform/scripted_prompts.h"
#include "support/platform/waiting.h"
#include "support/ui/controls.h"
#include "support/ui/user.h"
#include "ui/controls/lists/xp_list_box.h"
#include "ui/controls/tabs/xp_tab_control.h"
#include "ui/skin/skin.h"
#include "views/view_settings.h"

namespace vexa {
namespace {

using namespace view_setting;
using testing::ElementsAre;

class QuoteOptions : public testing::Test {
 protected:
  QuoteOptions() { ZqCalc_Init(); }

  // Replaces a dialog opened earlier, so tests can reopen it to see what was saved. The host's
  // first callback is counted in restyles_, the second does nothing.
  void Open(const OptionsSetup& setup = {}) {
    dialog_.emplace(nullptr, setup, OptionsHost{[this] { ++restyles_; }, [] {}});
    ShowActive(*dialog_);
  }
  void OpenForChart(ViewType type, GbkView code) {
    Open({OptionsPage::kCharts, false, type, TestStore::Stock(code)});
  }
  // Whether the dialog has closed.
  bool PressOk() {
    Press(*dialog_, "XPButton1");
    return !dialog_->isVisible();
  }

  TXPCheckBox& Box(const char* name) { return Find<TXPCheckBox>(*dialog_, name); }
  TXPComboBox& Combo(const char* name) { return Find<TXPComboBox>(*dialog_, name); }
  TXPEdit& Edit(const char* name) { return Find<TXPEdit>(*dialog_, name); }
  TXPTabControl& Tabs() { return Find<TXPTabControl>(*dialog_, "XPTabControl1"); }
  TXPCheckListBox& Items() { return Find<TXPCheckListBox>(*dialog_, "XPCheckListBox1"); }
  // Rows move and differ between categories, so items are found by the id kept as row data. An
  // absent id gives count(), one past the last row.
  int RowOfItem(int id) {
    int row = 0;
    while (row < Items().count() && Items().Data(row) != id) ++row;
    return row;
  }

  static Gbk UiText(GbkView key) {
    return ConfigureMgr::GetInstance().GetString(ConfigFile::kDefUi, "UI", key);
  }

  TestStore store_{TempHome::Content::kShipped};
  ScriptedPrompts prompts_;
  int restyles_ = 0;
  std::optional<TQuoteOptionDlg> dialog_;
};

// Each case flips one box from its initial state, and each flip must set the bit. For a box that
// starts ticked the bit thus means "off": XPCheckBox5 starts ticked with 0x8 clear, and clearing
// the tick sets 0x8. The bits add up from case to case, so a box that disturbed another's bit
// would show.
TEST_F(QuoteOptions, EachBoxHasItsOwnPropertyBitAndSense) {
  const struct {
    const char* box;
    int bit;
    bool checked_at_first;
  } kCases[] = {
      {"XPCheckBox7", 0x1, false},     {"XPCheckBox3", 0x4, false},
      {"XPCheckBox5", 0x8, true},      {"XPCheckBox1", 0x10, false},
      {"XPCheckBox6", 0x20, false},    {"XPCheckBox4", 0x40, false},
      {"XPCheckBox10", 0x200, true},   {"XPCheckBox11", 0x400, true},
      {"XPCheckBox12", 0x1000, false}, {"XPCheckBox13", 0x2000, true},
      {"XPCheckBox14", 0x4000, true},  {"XPCheckBox2", 0x20000, true},
  };
  // 0x8000 and 0x2 belong to none of the boxes below and must survive every save.
  constexpr int kNotTheDialogs = 0x8002;
  ASSERT_TRUE(kProperties.Set(kNotTheDialogs));
  // kDaySplitterCopy is expected from the first OK on, although the test never sets it.
  int expected = kNotTheDialogs | kDaySplitterCopy;
  for (const auto& [box, bit, checked_at_first] : kCases) {
    Open();
    EXPECT_EQ(Box(box).isChecked(), checked_at_first) << box;
    Box(box).toggle();
    ASSERT_TRUE(PressOk());
    expected |= bit;
    EXPECT_EQ(kProperties.Get(), expected) << box;
  }
}

TEST_F(QuoteOptions, ChoicesAreSavedAndShownAgain) {
  // Both values are beyond what the dialog can show as they are: the cycle appears as the daily
  // one, and the zoom of 99 comes back from OK as 16.
  ASSERT_TRUE(kDefaultCycle.Set(static_cast<int>(ChartCycle::kAnyDays)));
  ASSERT_TRUE(kKLineZoom.Set(99));
  Open();
  for (int page = 0; page < Find<TXPListBox>(*dialog_, "XPListBox1").count(); ++page) {
    Find<TXPListBox>(*dialog_, "XPListBox1").setCurrentRow(page);
    dialog_->grab().save(ArtifactPath(Format("options_%d.png", page)));
  }
  EXPECT_EQ(Combo("XPComboBox1").currentText(), "日线");
  EXPECT_EQ(Combo("XPComboBox5").count(), 2);
  Combo("XPComboBox1").setCurrentText("120分钟");
  Combo("XPComboBox2").setCurrentText("滚动至下一品种");
  Combo("XPComboBox4").setCurrentIndex(0);
  // Emitted by hand so that the index set from code is handled like a user's choice.
  Q_EMIT Combo("XPComboBox4").OnChange();
  // No formula for a lower pane leaves one window, the main one. The field must come back empty
  // too, not filled with a default.
  Edit("XPEdit2").clear();
  ASSERT_TRUE(PressOk());

  EXPECT_EQ(kDefaultCycle.Get(), 13);
  EXPECT_EQ(kKLineZoom.Get(), 16);
  // The mask 0x180 covers two bits that hold one choice between them, here 0x100 for scrolling on
  // to the next instrument.
  EXPECT_EQ(kProperties.Get() & 0x180, 0x100);
  EXPECT_EQ(ConfiguredSkin(), (SkinChoice{UiLayout::kToolBarLeft, 0}));
  EXPECT_EQ(DefaultViewAttr(ViewType::kKLine).window_count, 1u);
  Open();
  EXPECT_EQ(Combo("XPComboBox2").currentText(), "滚动至下一品种");
  EXPECT_EQ(Edit("XPEdit2").text(), "");
}

// The first entry of XPEdit1 is the main formula and the rest are overlays. So " ,MA" has no main
// formula, and MA, though fit as an overlay in the stored "K,MA", is refused alone. Empty entries
// between commas are passed over, which is why "BAR,,NOPE" complains about NOPE.
TEST_F(QuoteOptions, FormulasMustExistAndSuitTheirPane) {
  const struct {
    const char* main;
    const char* sub;
    const char* complaint;
  } kCases[] = {
      {" ,MA", "", "主图指标不能为空。  "},
      {"", "", "主图指标不能为空。  "},
      {"NOPE", "", "主图指标 NOPE 不存在。  "},
      {"MA", "", "MA 不是主图指标。  "},
      {"BAR,,NOPE", "", "主图叠加指标 NOPE 不存在。  "},
      {"BAR,VOL", "", "VOL 不是主图叠加指标。  "},
      {"BAR", "VOL,NOPE", "副图指标 NOPE 不存在。  "},
      {"BAR", "MA", "MA 不是副图指标。  "},
  };
  // One dialog serves all cases, since each refused OK leaves it open; the stored formulas must
  // stay as they were throughout.
  Open();
  for (const auto& [main, sub, complaint] : kCases) {
    Edit("XPEdit1").setText(main);
    Edit("XPEdit2").setText(sub);
    ASSERT_FALSE(PressOk());
    EXPECT_EQ(prompts_.TakeTexts(), QStringList(complaint));
    EXPECT_EQ(UiText("MainGraph"), "K,MA");
  }
  // Lower case, a trailing blank and an empty entry are all accepted, and the text is stored
  // exactly as typed.
  Edit("XPEdit2").setText("rsi ,,VOL");
  ASSERT_TRUE(PressOk());
  EXPECT_EQ(UiText("MainGraph"), "BAR");
  EXPECT_EQ(UiText("SubGraph"), "rsi ,,VOL");
}

TEST_F(QuoteOptions, RestoringAndCancellingKeepsOnlyWhatAppliesAtOnce) {
  Open();
  // Setting the text is enough: 250 is cut to 100 in the field and stored at once, without OK.
  Edit("XPEditF3").setText("250");
  EXPECT_EQ(Edit("XPEditF3").text(), "100");
  EXPECT_EQ(kSelectedRowZoom.Get(), 100);
  Edit("XPEditF4").setText("2");
  Box("XPCheckBoxF14").click();
  EXPECT_EQ(kSelectedRowLook.Get(), 3);
  EXPECT_GE(restyles_, 2);
  Box("XPCheckBox8").click();
  ASSERT_TRUE(PressOk());

  Open();
  // Restores the defaults. The zooms and the look go back at once and stay so after Cancel,
  // whereas the newly ticked XPCheckBox8 is dropped and kHollowCandles keeps the 0 saved before.
  Press(*dialog_, "XPButton5");
  EXPECT_TRUE(Box("XPCheckBox8").isChecked());
  Press(*dialog_, "XPButton2");
  EXPECT_EQ(kSelectedRowZoom.Get(), 0);
  EXPECT_EQ(kPanelZoom.Get(), 6);
  EXPECT_EQ(kSelectedRowLook.Get(), 1);
  EXPECT_EQ(kHollowCandles.Get(), 0);
}

TEST_F(QuoteOptions, AViewsOwnPageRestoresOnlyWhatItShows) {
  using Slots = SBStockDataCenter;
  constexpr SkinChoice kOtherLook{UiLayout::kToolBarLeft, 0};
  const Gbk other_slot = "金,2000,010902,0"_gbk;
  for (const OptionsPage page :
       {OptionsPage::kQuotes, OptionsPage::kCharts, OptionsPage::kStatusBar}) {
    SCOPED_TRACE(static_cast<int>(page));
    // Four settings are moved off their defaults anew in each round, because the round before has
    // restored one of them. The skin belongs to none of the three pages and must never change;
    // each of the others may be reset by its own page only.
    ASSERT_TRUE(ConfigureSkin(kOtherLook) && kSelectedRowZoom.Set(5) &&
                kProperties.Set(kPanelAtLeftProperty) && Slots::WriteSlotSetting(0, other_slot));
    Open({.page = page, .show_list = false});
    Press(*dialog_, "XPButton5");
    ASSERT_TRUE(PressOk());
    EXPECT_EQ(ConfiguredSkin(), kOtherLook);
    EXPECT_EQ(kSelectedRowZoom.Get() == 0, page == OptionsPage::kQuotes);
    EXPECT_EQ((kProperties.Get() & kPanelAtLeftProperty) == 0, page == OptionsPage::kCharts);
    EXPECT_EQ(Slots::ReadSlotSetting(0) != other_slot, page == OptionsPage::kStatusBar);
  }
}

TEST_F(QuoteOptions, AZoomThatIsNoNumberStaysAndBringsOkBackToItsPage) {
  Open({.page = OptionsPage::kQuotes});
  Edit("XPEditF3").setFocus();
  // Unlike 250, which is corrected, text that is no whole number is left standing, so the user can
  // see and mend it.
  TypeText("1.5");
  EXPECT_EQ(Edit("XPEditF3").text(), "1.5");
  // Leaves the page with the broken field, so OK has to find the error on a hidden page and bring
  // that page back.
  Find<TXPListBox>(*dialog_, "XPListBox1").setCurrentRow(0);
  EXPECT_FALSE(PressOk());
  EXPECT_EQ(prompts_.TakeTexts(), QStringList(kBrokenNumberText));
  EXPECT_TRUE(Edit("XPEditF3").isVisible());
}

TEST_F(QuoteOptions, EachCategoryKeepsItsOwnItemsAndNames) {
  Open({.page = OptionsPage::kCharts});
  EXPECT_EQ(Items().count(), 40);
  EXPECT_EQ(Items().Text(RowOfItem(12)), "仓差");
  // Item 30 is unticked and item 31 is moved by two presses. The stored list holds only ticked ids
  // in row order, so it begins 29,31,28 and 30 is missing.
  Items().SetChecked(RowOfItem(30), false);
  Items().setCurrentRow(RowOfItem(31));
  Press(*dialog_, "XPButton4");
  Press(*dialog_, "XPButton4");

  // Switches category without saving; the edits to the first category must be kept until the
  // single OK stores both. Item 12 has another name here, and once ticked it comes last in
  // DetailItem33.
  Click(Tabs(), Tabs().TabRect(static_cast<int>(DetailCategory::kIndices)).Center());
  EXPECT_EQ(Items().Text(RowOfItem(12)), "量比");
  Items().SetChecked(RowOfItem(12), true);
  ASSERT_TRUE(PressOk());

  EXPECT_THAT(UiText("DetailItem30").bytes(), testing::StartsWith("29,31,28,"));
  EXPECT_EQ(UiText("DetailItem33"), "1,6,3,8,5,10,43,7,12");

  Open({.page = OptionsPage::kCharts});
  // An empty list must be stored as such and not be taken for a missing setting that calls for the
  // defaults.
  for (int row = 0; row < Items().count(); ++row) Items().SetChecked(row, false);
  ASSERT_TRUE(PressOk());
  EXPECT_EQ(LoadDetailItems(DetailCategory::kFutures), DetailItems()) << "none is a choice, too";
}

TEST_F(QuoteOptions, AChartIsOfferedAndToldOnlyWhatConcernsIt) {
  Mailbox frame;
  std::vector<ChartSetting> told;
  frame.On<ChartSettingChanged>([&](const auto& changed) { told.push_back(changed.setting); });
  // Makes the mailbox the receiver of the dialog's change messages.
  SetFrameHandle(frame.handle());

  OpenForChart(ViewType::kKLine, "000001");
  dialog_->grab().save(ArtifactPath("options_kline.png"));
  EXPECT_FALSE(Items().isEnabled());
  EXPECT_FALSE(Edit("XPEdit1").isVisible());
  EXPECT_FALSE(Combo("XPComboBox6").isVisible());

  // Settings that a trend chart does not concern. Restoring the defaults from its page must leave
  // both as they are.
  ASSERT_TRUE(kHollowCandles.Set(0) && kPanelZoom.Set(2));
  OpenForChart(ViewType::kTrend, "040512");
  EXPECT_EQ(Tabs().TabCount(), 1);
  EXPECT_EQ(Tabs().TabText(0), "国债期货");
  Press(*dialog_, "XPButton5");
  Items().SetChecked(RowOfItem(31), false);
  // Forgets what has been told so far, so that the list shows the messages of this OK. They are
  // delivered as events are processed, hence the DrainEvents() before the comparison.
  told.clear();
  ASSERT_TRUE(PressOk());
  DrainEvents();
  EXPECT_THAT(told, ElementsAre(ChartSetting::kTickZoom));
  EXPECT_EQ(kHollowCandles.Get(), 0);
  EXPECT_EQ(kPanelZoom.Get(), 2);
  EXPECT_EQ(LoadDetailItems(DetailCategory::kBondFutures).front(), 30);
  // The mailbox is local to this test, so its handle must not stay registered.
  SetFrameHandle(Handle::kNone);
}

TEST_F(QuoteOptions, AnEmptyStatusBarRowIsLeftUntilAnInstrumentIsPicked) {
  using Slots = SBStockDataCenter;
  // Has three fields where the other slots have four. The row shows no instrument and its volume
  // box is disabled, yet OK must not overwrite the stored text.
  ASSERT_TRUE(Slots::WriteSlotSetting(0, "沪,1000,000001"_gbk));
  Open({.page = OptionsPage::kStatusBar, .show_list = false});
  EXPECT_EQ(Edit("StatusBarStock1").text(), "");
  EXPECT_FALSE(Combo("StatusBarStock1Vol").isEnabled());

  ModalScript script;
  // Registered before the button is pressed, because the picker is modal and the press returns
  // only once it has closed.
  script.OnDialog([](QDialog& picker) {
    ShowActive(picker);
    picker.findChild<TXPListBox*>()->setFocus();
    TypeText("hj");
    PressKey(Qt::Key_Return);
  });
  Press(*dialog_, "StatusBarStock2Select");
  EXPECT_TRUE(Edit("StatusBarStock2").text().endsWith("/沪金2702"));
  EXPECT_TRUE(Combo("StatusBarStock2Vol").isEnabled());
  // The stored slot is comma-separated, so a name with a comma must be quoted; the quotation mark
  // inside it is dropped. An emptied name is stored as one blank. Controls count from 1 and slots
  // from 0, so StatusBarStock2 is slot 1.
  Edit("StatusBarStock2Name").setText("a,\"b");
  Edit("StatusBarStock3Name").clear();
  ASSERT_TRUE(PressOk());

  EXPECT_EQ(Slots::ReadSlotSetting(0), "沪,1000,000001");
  EXPECT_THAT(SplitQuoted(Slots::ReadSlotSetting(1)), ElementsAre("a,b", "2000", "010902", "0"));
  EXPECT_THAT(SplitQuoted(Slots::ReadSlotSetting(2)), ElementsAre(" ", "1000", "000300", "2"));
}

TEST_F(QuoteOptions, AFailedSaveIsReported) {
  Open({.page = OptionsPage::kQuotes, .show_list = false, .view = ViewType::kReport});
  dialog_->grab().save(ArtifactPath("options_table.png"));
  EXPECT_FALSE(Find<TXPButton>(*dialog_, "XPButton2").isVisible());
  Box("XPCheckBoxShortStockName").click();
  // Set up only after the dialog is open, so the failure hits the save and not the loading.
  const FileFault full_disk(1, FileFault::Lasting::kFromThenOn);
  EXPECT_FALSE(PressOk());
  EXPECT_EQ(prompts_.TakeTexts(), QStringList("保存参数设置失败。  "));
}

}  // namespace
}  // namespace vexa
