/*
 * Keeps one table of commands and their keys, and searches it both ways: from command to key for
 * menu captions, and from key press to command for keyboard input. The table begins as a parsed
 * copy of the built-in list, and loading lays the user's choices from the ini file over it. All
 * functions share the static table behind HotKeyTable, so an entry changed through its span counts
 * at once for lookups, captions and the next save. Keys are held in parsed form and become text
 * just for the file and the captions.
 */
#include "core/keys/hot_keys.h"

#include <algorithm>
#include <array>

#include "core/process_values.h"
#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

struct BuiltIn {
  Command command;
  QStringView name;
  QStringView key;
};

// An entry holds one key, so a function with two, such as 成交明细 on F1 and on 01+ENTER, takes two
// entries. Typed keys may repeat, as "1+ENTER" does for 1分钟线 and 上证Ａ股, but of two entries with the
// same pressed key only the earlier one would run. An entry too many fails to compile, whereas one
// too few leaves a value-initialised entry at the end.
constexpr BuiltIn kBuiltIns[kCommandCount] = {
    {Command::kTickChart, u"闪电图", u"0+ENTER"},
    {Command::kTrendChart, u"分时图", u""},
    {Command::kMinute1, u"1分钟线", u"1+ENTER"},
    {Command::kMinute3, u"3分钟线", u""},
    {Command::kMinute5, u"5分钟线", u"2+ENTER"},
    {Command::kMinute15, u"15分钟线", u"3+ENTER"},
    {Command::kMinute30, u"30分钟线", u"4+ENTER"},
    {Command::kMinute60, u"60分钟线", u"5+ENTER"},
    {Command::kMinute120, u"120分钟线", u""},
    {Command::kMinute240, u"240分钟线", u""},
    {Command::kDay, u"日线", u"6+ENTER"},
    {Command::kWeek, u"周线", u"7+ENTER"},
    {Command::kMonth, u"月线", u"8+ENTER"},
    {Command::kQuarter, u"季线", u"9+ENTER"},
    {Command::kAnyMinutes, u"任意分钟", u"M+ENTER"},
    {Command::kAnyDays, u"任意天", u"D+ENTER"},
    {Command::kShanghaiA, u"上证Ａ股", u"1+ENTER"},
    {Command::kShanghaiB, u"上证Ｂ股", u"2+ENTER"},
    {Command::kShanghaiBonds, u"上证国债", u"5+ENTER"},
    {Command::kShenzhenA, u"深证Ａ股", u"3+ENTER"},
    {Command::kShenzhenB, u"深证Ｂ股", u"4+ENTER"},
    {Command::kShenzhenBonds, u"深证国债", u"6+ENTER"},
    {Command::kShanghaiAByChange, u"上证Ａ股涨幅", u"61+ENTER"},
    {Command::kShanghaiBByChange, u"上证Ｂ股涨幅", u"62+ENTER"},
    {Command::kShanghaiBondsByChange, u"上证国债涨幅", u"65+ENTER"},
    {Command::kShenzhenAByChange, u"深证Ａ股涨幅", u"63+ENTER"},
    {Command::kShenzhenBByChange, u"深证Ｂ股涨幅", u"64+ENTER"},
    {Command::kShenzhenBondsByChange, u"深证国债涨幅", u"66+ENTER"},
    {Command::kTickList, u"成交明细", u"F1"},
    {Command::kTickListTyped, u"成交明细", u"01+ENTER"},
    {Command::kPriceVolume, u"价量分布", u"F2"},
    {Command::kPriceVolumeTyped, u"价量分布", u"02+ENTER"},
    {Command::kShanghaiIndex, u"上证领先指标", u"F3"},
    {Command::kShanghaiIndexTyped, u"上证领先指标", u"03+ENTER"},
    {Command::kShenzhenIndex, u"深证领先指标", u"F4"},
    {Command::kShenzhenIndexTyped, u"深证领先指标", u"04+ENTER"},
    {Command::kSwitchChart, u"图形切换", u"F5"},
    {Command::kSwitchChartTyped, u"图形切换", u"05+ENTER"},
    {Command::kOwnBlock, u"自选品种", u"F6"},
    {Command::kOwnBlockTyped, u"自选品种", u"06+ENTER"},
    {Command::kZoomPane, u"窗口缩放", u"F7"},
    {Command::kZoomPaneTyped, u"窗口缩放", u"07+ENTER"},
    {Command::kNextCycle, u"周期循环", u"F8"},
    {Command::kNextCycleTyped, u"周期循环", u"08+ENTER"},
    {Command::kPreviousCycle, u"反向周期循环", u"SHIFT+F8"},
    {Command::kNews, u"新闻资讯", u"F9"},
    {Command::kNewsTyped, u"新闻资讯", u"09+ENTER"},
    {Command::kBackground, u"基本面资料", u"F10"},
    {Command::kBackgroundTyped, u"基本面资料", u"10+ENTER"},
    {Command::kExternalTrading, u"第三方交易", u"F11"},
    {Command::kTradeWindow, u"网上交易", u"F12"},
    {Command::kInfoMines, u"", u""},
    {Command::kShanghaiNotices, u"", u""},
    {Command::kShenzhenNotices, u"", u""},
    {Command::kShanghaiARanking, u"沪Ａ综合排名", u"81+ENTER"},
    {Command::kShanghaiBRanking, u"沪Ｂ综合排名", u"82+ENTER"},
    {Command::kShanghaiBondsRanking, u"沪国债综合排名", u"85+ENTER"},
    {Command::kShenzhenARanking, u"深Ａ综合排名", u"83+ENTER"},
    {Command::kShenzhenBRanking, u"深Ｂ综合排名", u"84+ENTER"},
    {Command::kShenzhenBondsRanking, u"深国债综合排名", u"86+ENTER"},
    {Command::kFuturesRanking, u"期货热点排名", u"810+ENTER"},
    {Command::kQuotePaging, u"循环报价", u"-"},
    {Command::kFullScreen, u"全屏", u"CTRL+P"},
    {Command::kClosePane, u"关闭窗口", u"CTRL+F4"},
    {Command::kNextPage, u"页面循环", u"CTRL+S"},
    {Command::kPreviousPage, u"反向页面循环", u"SHIFT+CTRL+S"},
    {Command::kRefreshData, u"数据刷新", u""},
    {Command::kAddBlockTab, u"添加板块", u"CTRL+M"},
    {Command::kCloseBlockTab, u"关闭板块", u"CTRL+C"},
    {Command::kAddToOwnBlock, u"加入自选", u"CTRL+Z"},
    {Command::kInfoPanel, u"信息窗口", u"CTRL+L"},
    {Command::kOverlay, u"商品叠加", u"CTRL+O"},
    {Command::kArbitrage, u"套利分析", u"CTRL+A"},
    {Command::kDrawingTools, u"画线工具", u"ALT+F12"},
    {Command::kForwardAdjust, u"前复权", u"CTRL+V"},
    {Command::kBackwardAdjust, u"后复权", u"CTRL+B"},
    {Command::kIndicatorManager, u"指标管理", u"CTRL+F"},
    {Command::kReverseAxis, u"坐标反转", u"CTRL+R"},
    {Command::kPreviousIndicator, u"指标上翻", u"/"},
    {Command::kPreviousIndicator2, u"指标上翻", u"HOME"},
    {Command::kNextIndicator, u"指标下翻", u"*"},
    {Command::kNextIndicator2, u"指标下翻", u"END"},
    {Command::kAlarmSettings, u"预警设置", u""},
    {Command::kExit, u"退出", u"ALT+F4"},
};

// Escape is mapped although ParseHotKeyText never yields it, so an Escape press matches no entry
// whose key came from text.
constexpr std::pair<VirtualKey, HotKey::Flag> kNamedKeys[] = {
    {VirtualKey::kTab, HotKey::kTab},       {VirtualKey::kBack, HotKey::kBackspace},
    {VirtualKey::kInsert, HotKey::kInsert}, {VirtualKey::kDelete, HotKey::kDelete},
    {VirtualKey::kHome, HotKey::kHome},     {VirtualKey::kEnd, HotKey::kEnd},
    {VirtualKey::kPageUp, HotKey::kPageUp}, {VirtualKey::kPageDown, HotKey::kPageDown},
    {VirtualKey::kUp, HotKey::kUp},         {VirtualKey::kLeft, HotKey::kLeft},
    {VirtualKey::kDown, HotKey::kDown},     {VirtualKey::kRight, HotKey::kRight},
    {VirtualKey::kSpace, HotKey::kSpace},   {VirtualKey::kEscape, HotKey::kEscape},
};

// Keypad and main keys share a sign, so "-" runs from either. Signs are those without Shift: Shift
// with the equals key is Shift and "=", not "+", which comes from the keypad alone.
constexpr std::pair<VirtualKey, char> kPunctuationKeys[] = {
    {VirtualKey::kMultiply, '*'},     {VirtualKey::kAdd, '+'},
    {VirtualKey::kSubtract, '-'},     {VirtualKey::kMinus, '-'},
    {VirtualKey::kDecimal, '.'},      {VirtualKey::kPeriod, '.'},
    {VirtualKey::kDivide, '/'},       {VirtualKey::kSlash, '/'},
    {VirtualKey::kSemicolon, ';'},    {VirtualKey::kEquals, '='},
    {VirtualKey::kComma, ','},        {VirtualKey::kBackquote, '`'},
    {VirtualKey::kLeftBracket, '['},  {VirtualKey::kBackslash, '\\'},
    {VirtualKey::kRightBracket, ']'}, {VirtualKey::kQuote, '\''},
};

constexpr GbkView kSection = "HotKey";

Path HotKeyFile() { return UserFolder() / "HotKey.ini"; }

// The command's number is its key in the file, so renumbering commands would hand saved keys to
// the wrong ones.
Gbk KeyName(Command command) { return FormatGbk("h%u", static_cast<unsigned>(command)); }

// An empty key text parses to an empty HotKey, which leaves the command without a key.
std::array<HotKeyEntry, kCommandCount> DefaultTable() {
  std::array<HotKeyEntry, kCommandCount> table;
  std::ranges::transform(kBuiltIns, table.begin(), [](const BuiltIn& built_in) {
    return HotKeyEntry{built_in.command, built_in.name.toString(), ParseHotKeyText(built_in.key)};
  });
  return table;
}

// With Num Lock off the keypad already reports the navigation keys.
HotKey UnmodifiedKey(VirtualKey key) {
  const auto within = [key](VirtualKey first, VirtualKey last) {
    return first <= key && key <= last;
  };
  // Relies on the codes of a run being consecutive: the keypad's 7 lies 7 past its 0, and '0' + 7
  // is '7'.
  const auto past = [key](VirtualKey first) {
    return static_cast<int>(key) - static_cast<int>(first);
  };
  const auto character = [](int code) { return HotKey{0, QChar(code)}; };

  if (within(VirtualKey::k0, VirtualKey::k9)) return character('0' + past(VirtualKey::k0));
  if (within(VirtualKey::kA, VirtualKey::kZ)) return character('A' + past(VirtualKey::kA));
  // Yields the same characters as the main digit row, so a binding does not tell the two apart.
  if (within(VirtualKey::kNumpad0, VirtualKey::kNumpad9)) {
    return character('0' + past(VirtualKey::kNumpad0));
  }
  if (within(VirtualKey::kF1, VirtualKey::kF12)) {
    return {HotKey::FunctionKey(1 + past(VirtualKey::kF1)), {}};
  }
  for (const auto& [named_key, flag] : kNamedKeys) {
    if (named_key == key) return {flag, {}};
  }
  for (const auto& [punctuation_key, sign] : kPunctuationKeys) {
    if (punctuation_key == key) return character(sign);
  }
  // A key outside all groups gives the empty HotKey, by which FindHotKeyCommand knows to stop.
  return {};
}

}  // namespace

std::span<HotKeyEntry, kCommandCount> HotKeyTable() {
  // Built on the first call; later calls refer to the same entries, so changes made through the
  // span last.
  static std::array table = DefaultTable();
  return table;
}

// A command that is not in the table gives an empty key, just like one that has none.
HotKey HotKeyOf(Command command) {
  const auto entry = std::ranges::find(HotKeyTable(), command, &HotKeyEntry::command);
  return entry == HotKeyTable().end() ? HotKey() : entry->key;
}

QString CaptionWithHotKey(const QString& caption, Command command) {
  const QString key = HotKeyToText(HotKeyOf(command));
  return key.isEmpty() ? caption : caption + "      " + key;
}

void LoadHotKeys() {
  // Starting again from the defaults keeps a reload from leaving earlier changes on commands that
  // the file does not name.
  std::ranges::copy(DefaultTable(), HotKeyTable().begin());
  const auto profile = LoadProfile(HotKeyFile());
  for (HotKeyEntry& entry : HotKeyTable()) {
    // A text that is found replaces the default even if it parses to no key, so a command can be
    // left unbound.
    if (const auto text = profile->Find(kSection, KeyName(entry.command))) {
      entry.key = ParseHotKeyText(text->ToQString());
    }
  }
}

bool SaveHotKeys() {
  return EditProfile(HotKeyFile(), [](Profile& profile) {
    // Entries still at their default are written as well, so after a save the file, not the
    // built-in list, decides their keys.
    for (const HotKeyEntry& entry : HotKeyTable()) {
      // The full text is needed here: the menu form "61" would be read back as the single key "6".
      profile.Set(kSection, KeyName(entry.command), Gbk(FormatHotKeyText(entry.key)));
    }
  });
}

Command FindHotKeyCommand(VirtualKey key, Qt::KeyboardModifiers modifiers) {
  HotKey pressed = UnmodifiedKey(key);
  // Has to come before the modifiers are added, as their flags alone would make the press
  // non-empty.
  if (pressed.empty()) return Command::kNone;
  if (modifiers & Qt::ControlModifier) pressed.flags |= HotKey::kCtrl;
  if (modifiers & Qt::ShiftModifier) pressed.flags |= HotKey::kShift;
  if (modifiers & Qt::AltModifier) pressed.flags |= HotKey::kAlt;
  // Flags and characters must match exactly, so Ctrl+Shift+P does not run "CTRL+P". A typed entry
  // carries kEnter, which a press never gets.
  const auto entry = std::ranges::find(HotKeyTable(), pressed, &HotKeyEntry::key);
  return entry == HotKeyTable().end() ? Command::kNone : entry->command;
}

}  // namespace vexa
