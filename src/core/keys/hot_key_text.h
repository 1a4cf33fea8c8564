// A hot key, and the text that stands for it in HotKey.ini and in the hot-key dialog: "CTRL+P",
// "SHIFT+F8", "61+ENTER".
#pragma once

#include <cstdint>

#include <QString>

namespace vexa {

struct HotKey {
  enum Flag : uint32_t {
    kCtrl = 1 << 0,
    kShift = 1 << 1,
    kAlt = 1 << 2,
    kEnter = 1 << 3,  // Ends a typed sequence.
    kTab = 1 << 4,
    kBackspace = 1 << 5,
    kInsert = 1 << 6,
    kDelete = 1 << 7,
    kHome = 1 << 8,
    kEnd = 1 << 9,
    kPageUp = 1 << 10,
    kPageDown = 1 << 11,
    kUp = 1 << 12,
    kLeft = 1 << 13,
    kDown = 1 << 14,
    kRight = 1 << 15,
    kSpace = 1 << 16,
    kF1 = 1 << 17,  // F2 to F12 follow.
    kEscape = 1 << 29,
  };
  static constexpr uint32_t FunctionKey(int number) { return kF1 << (number - 1); }

  bool empty() const { return flags == 0 && characters.isEmpty(); }
  // Typed into the keyboard search rather than pressed.
  bool IsTyped() const { return flags & kEnter; }
  bool operator==(const HotKey&) const = default;

  uint32_t flags = 0;
  QString characters;  // Upper case; empty beside a named key.
};

// Never fails: a text is reduced to what can be a hot key, at worst to none.
HotKey ParseHotKeyText(QStringView text);
QString FormatHotKeyText(const HotKey& key);
// As menus show it: "61" rather than "61+ENTER".
QString HotKeyToText(const HotKey& key);

}  // namespace vexa
