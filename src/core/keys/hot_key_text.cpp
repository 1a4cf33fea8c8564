/*
 * Translates between hot keys and their text. Parsing first strips the text to upper-case key
 * characters, then consumes it from the left: modifiers add up, a named key ends the parse, and
 * anything else collects as characters. Formatting goes the other way from the same two name
 * tables, so a name changed there changes both directions, and with them what saved texts mean.
 */
#include "core/keys/hot_key_text.h"

#include <span>

namespace vexa {
namespace {

constexpr int kMaxCharacters = 15;
constexpr QStringView kEnterName = u"ENTER";
constexpr QStringView kEnterSuffix = u"+ENTER";
constexpr QStringView kPunctuation = u"`-=\\[];',./*+";

struct KeyName {
  uint32_t flag;
  QStringView text;
};

// The order here is the order in written text, while parsing takes any: "SHIFT+CTRL+S" is written
// back as "CTRL+SHIFT+S".
constexpr KeyName kModifierNames[] = {
    {HotKey::kCtrl, u"CTRL+"},
    {HotKey::kAlt, u"ALT+"},
    {HotKey::kShift, u"SHIFT+"},
};

// F10 to F12 come before F1, with which they begin.
constexpr KeyName kKeyNames[] = {
    {HotKey::kTab, u"TAB"},
    {HotKey::kBackspace, u"BACKSPACE"},
    {HotKey::kInsert, u"INSERT"},
    {HotKey::kDelete, u"DELETE"},
    {HotKey::kHome, u"HOME"},
    {HotKey::kEnd, u"END"},
    {HotKey::kPageUp, u"PAGEUP"},
    {HotKey::kPageDown, u"PAGEDOWN"},
    {HotKey::kUp, u"UP"},
    {HotKey::kLeft, u"LEFT"},
    {HotKey::kDown, u"DOWN"},
    {HotKey::kRight, u"RIGHT"},
    {HotKey::kSpace, u"SPACE"},
    {HotKey::FunctionKey(12), u"F12"},
    {HotKey::FunctionKey(11), u"F11"},
    {HotKey::FunctionKey(10), u"F10"},
    {HotKey::FunctionKey(1), u"F1"},
    {HotKey::FunctionKey(2), u"F2"},
    {HotKey::FunctionKey(3), u"F3"},
    {HotKey::FunctionKey(4), u"F4"},
    {HotKey::FunctionKey(5), u"F5"},
    {HotKey::FunctionKey(6), u"F6"},
    {HotKey::FunctionKey(7), u"F7"},
    {HotKey::FunctionKey(8), u"F8"},
    {HotKey::FunctionKey(9), u"F9"},
    {HotKey::kEscape, u"ESC"},
};

// Escape always steps back, so no text binds it.
constexpr auto kBindableNames = std::span(kKeyNames).first(std::size(kKeyNames) - 1);

// Spaces go too, so "Ctrl + Page Up" is read as "CTRL+PAGEUP".
QString KeepKeyCharacters(QStringView text) {
  QString kept;
  for (QChar character : text) {
    const bool is_ascii = character <= u'~';
    if (is_ascii && (character.isLetterOrNumber() || kPunctuation.contains(character))) {
      kept += character.toUpper();
    }
  }
  return kept;
}

const KeyName* NameAtStart(QStringView text, std::span<const KeyName> names) {
  for (const KeyName& name : names) {
    if (text.startsWith(name.text)) return &name;
  }
  return nullptr;
}

// Several characters can only be typed, and nothing is typed with a modifier held.
HotKey CharacterKey(uint32_t modifiers, const QString& characters, bool ends_with_enter) {
  if (characters.isEmpty()) return {};
  if (ends_with_enter && modifiers == 0) return {HotKey::kEnter, characters.left(kMaxCharacters)};
  // "61" without Enter binds "6" alone, and so does "CTRL+61+ENTER", with Ctrl.
  return {modifiers, characters.left(1)};
}

}  // namespace

HotKey ParseHotKeyText(QStringView text) {
  const QString kept = KeepKeyCharacters(text);
  uint32_t modifiers = 0;
  QString characters;
  QStringView rest = kept;
  // "+ENTER" has to be recognised before its plus is taken as a character, since a plus can be a
  // key itself: "++ENTER" is a typed "+".
  while (!rest.isEmpty() && !rest.startsWith(kEnterSuffix)) {
    if (const KeyName* modifier = NameAtStart(rest, kModifierNames)) {
      modifiers |= modifier->flag;
      rest = rest.mid(modifier->text.size());
      // Enter after a modifier has lost its plus to the modifier's name, so the loop condition
      // would miss it.
      if (rest.startsWith(kEnterName)) break;
    } else if (const KeyName* key = NameAtStart(rest, kBindableNames)) {
      // Characters collected before a named key are dropped: "5F1" gives F1.
      return {modifiers | key->flag, {}};
    } else {
      characters += rest.front();
      rest = rest.mid(1);
    }
  }
  // The loop leaves either nothing or a text that begins with Enter, so a remainder means Enter.
  return CharacterKey(modifiers, characters, !rest.isEmpty());
}

QString FormatHotKeyText(const HotKey& key) {
  QString text;
  for (const KeyName& modifier : kModifierNames) {
    if (key.flags & modifier.flag) text += modifier.text;
  }
  if (key.IsTyped() && !text.isEmpty()) return text.append(kEnterName);
  for (const KeyName& name : kKeyNames) {
    // A named key wins over any characters, and with several flags set the first in table order is
    // written.
    if (key.flags & name.flag) return text.append(name.text);
  }
  text += key.characters;
  if (key.IsTyped()) text += text.isEmpty() ? kEnterName : kEnterSuffix;
  return text;
}

QString HotKeyToText(const HotKey& key) {
  QString text = FormatHotKeyText(key);
  if (text.endsWith(kEnterSuffix)) text.chop(kEnterSuffix.size());
  return text;
}

}  // namespace vexa
