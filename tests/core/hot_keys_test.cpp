/*
 * Checks hot keys from text to command, and the chart cycle order that is kept in the settings.
 * Text goes through ParseHotKeyText into a HotKey and comes back through FormatHotKeyText, while a
 * press is looked up by FindHotKeyCommand in the table that HotKeyTable exposes. That table is
 * shared state, so the tests that use it first make a CoreHome, and what they write to a file
 * counts only after LoadHotKeys or LoadCycleOrder has run.
 */
#include "core/keys/hot_keys.h"

#include <gmock/gmock.h>

#include "core/process_values.h"
#include "core/settings/configure_mgr.h"
#include "core/settings/cycle_order.h"
#include "platform/os/files/profile_files.h"
#include "support/core/core_home.h"

namespace vexa {
namespace {

Path HotKeyFile() { return UserFolder() / "HotKey.ini"; }

TEST(HotKeyText, IsReducedToWhatCanBeAKey) {
  // Formatting what was parsed gives one canonical spelling: modifiers in the order CTRL, ALT,
  // SHIFT and letters in upper case. A typed sequence keeps its +ENTER and at most 15 characters,
  // but behind a modifier only its first character stays, so CTRL+81+ENTER becomes CTRL+8. ESC and
  // ENTER are not read as key names here and shrink to the letter E.
  const std::pair<QString, QString> cases[] = {
      {"ctrl + p", "CTRL+P"},
      {"SHIFT+ALT+CTRL+S", "CTRL+ALT+SHIFT+S"},
      {"F10", "F10"},
      {"shift+f1", "SHIFT+F1"},
      {"PAGEUP+ENTER", "PAGEUP"},
      {"810+ENTER", "810+ENTER"},
      {"++ENTER", "++ENTER"},
      {"1234567890123456789+ENTER", "123456789012345+ENTER"},
      {"CTRL+AB", "CTRL+A"},
      {"CTRL+81+ENTER", "CTRL+8"},
      {"ESC", "E"},
      {"ENTER", "E"},
      {"+ENTER", ""},
      {"CTRL+ENTER", ""},
      {"ALT+", ""},
      {"全屏 é!", ""},
  };
  for (const auto& [text, canonical] : cases) {
    EXPECT_EQ(FormatHotKeyText(ParseHotKeyText(text)), canonical) << text.toStdString();
  }
}

TEST(HotKeyText, MenusLeaveOutTheEnterThatEndsASequence) {
  EXPECT_EQ(HotKeyToText({HotKey::kEnter, "01"}), "01");
  // ENTER is named only when nothing else describes the key; a typed sequence or a modifier is
  // enough to leave it out.
  EXPECT_EQ(HotKeyToText({HotKey::kEnter, ""}), "ENTER");
  EXPECT_EQ(HotKeyToText({HotKey::kCtrl | HotKey::kShift | HotKey::kEnter, ""}), "CTRL+SHIFT");
  EXPECT_EQ(HotKeyToText({HotKey::kAlt | HotKey::kEscape, ""}), "ALT+ESC");
}

TEST(HotKeys, APressFindsItsCommandOnlyWithExactlyItsModifiers) {
  const CoreHome home;
  // Modifiers have to match exactly, except that the keypad flag is ignored: the divide key of the
  // keypad finds the same command as the slash.
  const struct {
    VirtualKey key;
    Qt::KeyboardModifiers modifiers;
    Command command;
  } cases[] = {
      {CharacterKey('P'), Qt::ControlModifier, Command::kFullScreen},
      {CharacterKey('P'), Qt::ControlModifier | Qt::ShiftModifier, Command::kNone},
      {CharacterKey('S'), Qt::ControlModifier | Qt::ShiftModifier, Command::kPreviousPage},
      {VirtualKey::kF8, {}, Command::kNextCycle},
      {VirtualKey::kF8, Qt::ShiftModifier, Command::kPreviousCycle},
      {VirtualKey::kF12, Qt::AltModifier, Command::kDrawingTools},
      {VirtualKey::kHome, Qt::KeypadModifier, Command::kPreviousIndicator2},
      {VirtualKey::kSlash, {}, Command::kPreviousIndicator},
      {VirtualKey::kDivide, Qt::KeypadModifier, Command::kPreviousIndicator},
      // "0+ENTER" is typed, and a key without a name must not find a command without a key.
      {VirtualKey::k0, {}, Command::kNone},
      {VirtualKey::kReturn, {}, Command::kNone},
      {VirtualKey::kPause, {}, Command::kNone},
  };
  for (const auto& [key, modifiers, command] : cases) {
    EXPECT_EQ(FindHotKeyCommand(key, modifiers), command) << static_cast<int>(key);
  }
}

TEST(HotKeys, TheUsersFileMovesAndRemovesKeysByCommandNumber) {
  const CoreHome home;
  // Each line is h, a command number and a key. An empty value takes the key away, and lower case
  // is accepted.
  WriteText(HotKeyFile(), "[HotKey]\nh59=F5\nh48=\nh82=alt+9\nh76=F9\n");
  LoadHotKeys();

  // Ctrl+P belongs to kFullScreen in the default table, so finding nothing shows that the file
  // replaces a default key and does not add a second one.
  EXPECT_EQ(FindHotKeyCommand(CharacterKey('P'), Qt::ControlModifier), Command::kNone);
  EXPECT_EQ(FindHotKeyCommand(VirtualKey::kF12, {}), Command::kNone);
  EXPECT_EQ(FindHotKeyCommand(VirtualKey::kNumpad9, Qt::AltModifier), Command::kTrendChart);
  // Of two commands on one key, the one that is listed first.
  EXPECT_EQ(FindHotKeyCommand(VirtualKey::kF5, {}), Command::kSwitchChart);
  EXPECT_EQ(FindHotKeyCommand(VirtualKey::kF9, {}), Command::kNews);
}

TEST(HotKeys, EveryKeySurvivesSavingAndLoading) {
  const CoreHome home;
  // These characters have a meaning in an ini file, as comment, separator, section or quote, and
  // the last text stands for a command without a key. Each must come back from the file unchanged.
  const QString awkward[] = {";", "=", "[", "'", "\\", "CTRL++", ""};
  // The row counter lives in the lambda, so the texts go to the first seven rows of the table in
  // order.
  std::ranges::for_each(awkward, [row = 0](const QString& text) mutable {
    HotKeyTable()[row++].key = ParseHotKeyText(text);
  });
  // A copy of the rows, because LoadHotKeys writes to the table they come from. The round brackets
  // matter: with braces the vector would hold the two iterators.
  const std::vector saved(HotKeyTable().begin(), HotKeyTable().end());

  ASSERT_TRUE(SaveHotKeys());
  LoadHotKeys();

  EXPECT_EQ(GetProfileString(HotKeyFile(), "HotKey", "h75"), "CTRL+SHIFT+S");
  for (const HotKeyEntry& entry : saved) {
    EXPECT_EQ(HotKeyOf(entry.command), entry.key) << static_cast<int>(entry.command);
  }
}

TEST(CycleOrder, AnySettingGivesEveryCycleOnce) {
  const CoreHome home;
  EXPECT_EQ(ChartPeriodOrder()[0], (ChartPeriod{ChartCycle::kTick, false}));
  EXPECT_EQ(ChartPeriodOrder()[7], (ChartPeriod{ChartCycle::kMinute120, true}));

  // Codes that are missing from the setting are appended in the default order, and a repeated one
  // counts once, so 0D after xD is dropped. A first character other than 0 is saved as 1. The 1D
  // behind the unknown 1Z has no effect, which leaves D in its default place as 0D.
  const std::pair<Gbk, Gbk> cases[] = {
      {"1D,0W", "1D,0W,0T,01,03,0Y,05,015,030,060,0M,0S,0X,0120,0240"},
      {"xD,0D,115,11,1", "1D,115,11,0T,03,0Y,05,030,060,0W,0M,0S,0X,0120,0240"},
      {"1Z,1D", "0T,01,03,0Y,05,015,030,060,0D,0W,0M,0S,0X,0120,0240"},
  };
  ConfigureMgr& settings = ConfigureMgr::GetInstance();
  for (const auto& [setting, saved] : cases) {
    // The same setting is input and output: the value read back below is the one that
    // SaveCycleOrder wrote over it.
    settings.SetString(ConfigFile::kSetting, "Parameter", "CycleOrder", setting);
    LoadCycleOrder();
    ASSERT_TRUE(SaveCycleOrder());
    EXPECT_EQ(settings.GetString(ConfigFile::kSetting, "Parameter", "CycleOrder"), saved);
  }
}

}  // namespace
}  // namespace vexa
