// The first three tabs, and what OK does.
#include <QFileDialog>

#include "core/settings/configure_mgr.h"
#include "platform/os/files/file.h"
#include "support/gui/desktop_browser.h"
#include "support/gui/modal_script.h"
#include "tradewindow/settings/settings_fixture.h"

namespace vexa {
namespace {

using testing::AnyOf;
using testing::ElementsAre;
using testing::IsEmpty;

// One step of the round trip. A step with an empty key only sets its control in the open dialog;
// it is accepted together with the next step that has a key.
struct SettingCase {
  const char* control;
  // A check state, an index or a text.
  QVariant value;
  GbkView key = "";
  const char* stored = "";
  GbkView section = "Script";
};

// Names the Qt property that a user's action changes. Whatever is neither a combo box nor a line
// edit is taken to have a check state.
const char* UserProperty(const QWidget& control) {
  if (qobject_cast<const QComboBox*>(&control)) return "currentIndex";
  return qobject_cast<const QLineEdit*>(&control) ? "text" : "checked";
}

// One at a time, so that two controls which were exchanged do not cover for each other.
TEST_F(TradeSettingsTest, EverySettingGoesFromItsControlToTheFileAndBack) {
  // The order matters, since later rows start from what earlier ones stored. Ticking
  // XPCheckBoxLock stores 5 under AutoLockSystem and XPEdit5 then replaces it by 45; TimeOut goes
  // to 20, to 8 and to 0 when XPCheckBox4 is unticked again.
  const SettingCase cases[] = {
      {"XPCheckBox30", true, "SimpleUI", "0"},
      {"XPCheckBox16", false, "FloatUIAutoHide", "0"},
      {"XPCheckBox17", false, "QuickDeal", "0"},
      {"XPCheckBox6", false, "SyncContract", "0"},
      {"XPCheckBox3", false, "DirectCancelOrder", "0"},
      {"XPCheckBox11", false, "ClickOrderToClose", "0"},
      {"XPCheckBox18", false, "ResetUI", "0"},
      {"XPCheckBox13", false, "ResetToOpen", "0"},
      {"XPCheckBox14", true, "ExpressOrder", "1", "Config"},
      {"XPCheckBox12", true, "PlayDealSound", "1"},
      {"XPEdit1", "叮.wav", "DealSound", "叮.wav"},
      {"XPCheckBoxLock", true, "AutoLockSystem", "5"},
      {"XPEdit5", "45", "AutoLockSystem", "45"},
      {"XPCheckBoxAutoAdjustPrice", true, "AutoAdjustPrice", "1"},
      {"XPEdit15", "20", "AutoAdjustPrice", "20"},
      {"XPComboBoxF5", 2, "DefaultPrice2", "15"},
      {"XPCheckBoxEmbeddedOP", false, "ShowEmbeddedOrderPanel", "0", "UI"},
      {"XPCheckBoxAutoLongOP", false, "AutoLongOrderPanel", "0", "UI"},
      {"XPCheckBoxAutoHideOrderPanelWhenCallUp", false, "AutoHideOrderPanelWhenCallUp", "0", "UI"},
      {"XPCheckBox_MinHide", true, "MinHide", "1", "UI"},
      {"XPCheckBox_ShowHide", true, "ShowHide", "1", "UI"},
      {"XPCheckBox1", true},
      {"XPEdit6", "-3", "PriceOffset", "-3"},
      {"XPEdit9", "20", "TimeOut", "20"},
      {"XPCheckBox4", true, "ReInputOrder", "0"},
      {"XPEdit7", "8", "TimeOut", "8"},
      {"XPCheckBox4", false, "TimeOut", "0"},
      {"XPEdit12", "3", "StopTrigger1", "3"},
      {"XPEdit4", "6", "StopTriggerP", "6"},
      {"XPComboBox2", 1, "StopTriggerMethodL", "1"},
      {"XPComboBox3", 1, "StopTriggerMethodP2", "1"},
      {"XPComboBox8", 0, "StopLPrice2", "0"},
      {"XPComboBox7", 3, "StopPPrice2", "3"},
      {"XPCheckBox21", true},
      {"XPEdit2", "4", "PriceOffsetS", "4"},
      {"XPCheckBox28", true},
      {"XPEdit11", "7", "PriceOffsetSSell", "7"},
      {"XPEdit13", "30", "TimeOutS", "30"},
      {"XPCheckBox22", true, "ReInputOrderS", "0"},
      {"XPEdit3", "9", "TimeOutS", "9"},
      {"XPComboBox1", 0, "StopExpiredDefault", "0"},
  };
  PresetTradeSetting("Script", "FloatUI", "1");
  ASSERT_TRUE(LogIn());
  dialog_.emplace(&frame(), session(), columns_);
  for (const auto& [name, value, key, stored, section] : cases) {
    SCOPED_TRACE(name);
    auto& control = Find<QWidget>(*dialog_, name);
    // The control has to start from another value, or the row could pass without any change.
    ASSERT_NE(control.property(UserProperty(control)), value);
    control.setProperty(UserProperty(control), value);
    if (key.empty()) continue;
    dialog_->accept();
    EXPECT_EQ(Stored(section, key), stored);
    // The file is read anew, so an OK that stored a setting without putting it in force, or the
    // reverse, is caught.
    EXPECT_EQ(ReadTradeSettings(*LoadProfile(account().ConsignFile())), session().settings());

    const auto& again = Find<QWidget>(dialog_.emplace(&frame(), session(), columns_), name);
    EXPECT_EQ(again.property(UserProperty(again)), value);
  }
  EXPECT_THAT(TakeBoxes(), ElementsAre(testing::ResultOf(
                               [](const QString& box) { return box.contains("一键下单"); }, true)));
}

TEST_F(TradeSettingsTest, OkLimitsWildNumbersAndKeepsWhatIsNotShown) {
  // Each row is written before the login and read after an OK without any edits. TimeOut 0 becomes
  // 1, and 99999999999, too large for 32 bits, becomes 32767; rows with equal values must come
  // through as they were.
  const struct {
    GbkView key;
    GbkView before;
    const char* after;
  } cases[] = {
      {"TimeOut", "0", "1"},         {"TimeOutS", "99999999999", "32767"},
      {"AutoLockSystem", "-4", "0"}, {"PriceOffset", "-2147483648", "-10000"},
      {"StopTrigger1", "77", "6"},   {"StopLPrice2", "9", "-1"},
      {"DefaultPrice2", "7", "0"},   {"Alpha", "200", "90"},
      {"QuickDeal", "1", "1"},       {"FastClosePosition", "1", "1"},
      {"ManualOffset", "3", "3"},    {"OrderColor", "2", "2"},
      {"PriceOffsetS", "2", "2"},
  };
  for (const auto& [key, before, after] : cases) PresetTradeSetting("Script", key, before);
  PresetTradeSetting("UI", "LayOut1", "99");
  Open();
  Ok();
  for (const auto& [key, before, after] : cases)
    EXPECT_EQ(Stored("Script", key), after) << Gbk(key).bytes();
  EXPECT_EQ(Stored("Script", "FocusInputOrder"), "none");
}

TEST_F(TradeSettingsTest, AdjustmentsTakeOnlyANumberAndGoWithTheLimitPrice) {
  PresetTradeSetting("Script", "PriceOffset", "2");  // The stops' follow it.
  Open();
  QWidget& quick = Tab("快捷操作");
  TypeOver(quick, "XPEdit6", "-1.5");
  Ok();
  Tab("止损止盈");
  // One box comes from OK and one from the change of tab; both are refused while -1.5 stands.
  EXPECT_THAT(TakeBoxes(), ElementsAre(kBrokenNumberText, kBrokenNumberText));
  EXPECT_TRUE(quick.isVisible());
  // This goes to whatever has the focus: the refusals must have left XPEdit6 focused with its text
  // selected, or -12 would not replace -1.5.
  TypeText("-12");
  TypeOver(quick, "XPEdit9", "");
  EXPECT_FALSE(Find<QWidget>(Tab("止损止盈"), "XPCheckBox21").isEnabled());
  Ok();
  const TradeSettings& settings = session().settings();
  // The emptied XPEdit9 counts as 1. Both stop offsets are 0 instead of following the limit offset
  // to -12.
  EXPECT_EQ(std::tuple(settings.price_offset, settings.time_out, settings.price_offset_s,
                       settings.price_offset_s_sell),
            std::tuple(-12, 1, 0, 0));
}

TEST_F(TradeSettingsTest, TheArrangementIsStoredAtOnceAndSurvivesEscape) {
  Open();
  Press(*dialog_, "XPCheckBox30");
  Press(*dialog_, "XPRadioButton2");
  Find<QWidget>(*dialog_, "XPComboBox6").setFocus();
  PressKey(Qt::Key_Up);
  EXPECT_THAT(TakeBoxes(), ElementsAre("请选择不同的版面!"));
  PressKey(Qt::Key_Down);
  PressKey(Qt::Key_Escape);
  EXPECT_FALSE(dialog_->isVisible());
  // Left gives 1 and LayOut2 gives 2, both written before Escape; SimpleUI gives none because its
  // check box waits for OK.
  EXPECT_EQ(Stored("UI", "Left") + Stored("UI", "LayOut2") + Stored("Script", "SimpleUI"),
            "12none");
}

TEST_F(TradeSettingsTest, HelpOpensTheDistributorsPageAtTheTabsAnchor) {
  Open();
  EXPECT_FALSE(Find<QWidget>(*dialog_, "Label55").isVisible()) << "there is no address";
  ConfigureMgr::GetInstance().SetString(ConfigFile::kUserSetting, "Trade", "HelpURL",
                                        "http://help.example/");
  const DesktopBrowser browser;
  // A new dialog is needed to pick up the address. The first tab opens it bare, the second adds an
  // anchor.
  Open();
  for (const char* tab : {"快捷操作", "止损止盈"}) {
    Tab(tab);
    ClickControl(*dialog_, "Label55");
  }
  EXPECT_THAT(browser.opened, ElementsAre("http://help.example/", "http://help.example/#option2"));
}

TEST_F(TradeSettingsTest, ASoundThatWasBrowsedForIsFoundByThePlayButton) {
  Open();
  TypeOver(*dialog_, "XPEdit1", "gone.wav");
  Press(*dialog_, "XPButton3");
  EXPECT_THAT(TakeBoxes(), ElementsAre("指定的声音文件不存在。  "));

  const Path sound = account().folder() / "叮.wav";
  WriteBytes(sound, {});
  ModalScript script;
  // Registered before XPButton4 is pressed, because a modal dialog holds up the press until it is
  // closed.
  script.OnDialog<QFileDialog>([&](QFileDialog& browser) {
    browser.findChild<QLineEdit*>("fileNameEdit")->setText(sound.Resolve());
    // accept is protected in QFileDialog but public in QDialog; the virtual call still runs the
    // file dialog's own.
    static_cast<QDialog&>(browser).accept();
  });
  Press(*dialog_, "XPButton4");
  Press(*dialog_, "XPButton3");
  EXPECT_THAT(TakeBoxes(), IsEmpty());
  dialog_->accept();
  EXPECT_EQ(QFileInfo(Stored("Script", "DealSound")), QFileInfo(sound.Resolve()));
}

TEST_F(TradeSettingsTest, WithEachWriteFailingInTurnAFileIsOldOrNewAndItIsSaidOnce) {
  const std::array<const char*, 3> names = {"Consign.ini", "ConsignSetting.ini",
                                            "OptionShortcut.dat"};
  using Files = std::array<Bytes, 3>;
  const auto read = [&] {
    Files files;
    for (size_t i = 0; i < names.size(); ++i) files[i] = ReadBytes(account().folder() / names[i]);
    return files;
  };
  const auto change = [&] {
    Press(*dialog_, "XPCheckBox12");
    ClickField(Tab("表格设置"), "状态", FieldPart::kCaption);
    Press(*dialog_, "XPButtonListColumnUp");
  };
  Open();
  const Files old_files = read();
  change();
  Ok();
  const Files new_files = read();

  // Lets the nth write of an OK fail, for rising nth, until an OK ends without a fault because it
  // has fewer writes than nth.
  for (int nth = 1;; ++nth) {
    // The old contents must be back before Open, whose login reads them.
    for (size_t i = 0; i < names.size(); ++i)
      WriteBytes(account().folder() / names[i], old_files[i]);
    Open();
    change();
    // Created after Open and the changes, so that the writes counted are those of OK.
    const FileFault fault(nth);
    Ok();
    if (!fault.struck()) break;
    const Files files = read();
    for (size_t i = 0; i < names.size(); ++i)
      EXPECT_THAT(files[i], AnyOf(old_files[i], new_files[i]));
    // Silence is right only when all three files are new; a mixture or the old set must give
    // exactly one box.
    EXPECT_EQ(TakeBoxes(), files == new_files ? QStringList() : QStringList{"保存设置失败。  "})
        << nth;
    // A failed save does not undo the change for the running session.
    EXPECT_TRUE(session().settings().play_deal_sound);
  }
}

}  // namespace
}  // namespace vexa
