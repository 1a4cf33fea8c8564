// Virtual-key codes, which hot-key settings store and key handlers switch on, and Qt's keys.
#pragma once

#include <cstdint>

class QKeyEvent;
class QWidget;

namespace vexa {

// A letter or a digit has the code of its ASCII capital; see CharacterKey.
enum class VirtualKey : std::uint16_t {
  kNone = 0,
  kBack = 0x08,
  kTab = 0x09,
  kReturn = 0x0D,
  kShift = 0x10,
  kControl = 0x11,
  kAlt = 0x12,
  kPause = 0x13,
  kCapsLock = 0x14,
  kEscape = 0x1B,
  kSpace = 0x20,
  kPageUp = 0x21,
  kPageDown = 0x22,
  kEnd = 0x23,
  kHome = 0x24,
  kLeft = 0x25,
  kUp = 0x26,
  kRight = 0x27,
  kDown = 0x28,
  kPrintScreen = 0x2C,
  kInsert = 0x2D,
  kDelete = 0x2E,
  k0 = '0',
  k9 = '9',
  kA = 'A',
  kZ = 'Z',
  kContextMenu = 0x5D,
  kNumpad0 = 0x60,
  kNumpad9 = 0x69,
  kMultiply = 0x6A,
  kAdd = 0x6B,
  kSubtract = 0x6D,
  kDecimal = 0x6E,
  kDivide = 0x6F,
  kF1 = 0x70,
  kF2,
  kF3,
  kF4,
  kF5,
  kF6,
  kF7,
  kF8,
  kF9,
  kF10,
  kF11,
  kF12,
  kNumLock = 0x90,
  kScrollLock = 0x91,
  kSemicolon = 0xBA,
  kEquals = 0xBB,
  kComma = 0xBC,
  kMinus = 0xBD,
  kPeriod = 0xBE,
  kSlash = 0xBF,
  kBackquote = 0xC0,
  kLeftBracket = 0xDB,
  kBackslash = 0xDC,
  kRightBracket = 0xDD,
  kQuote = 0xDE,
};

constexpr VirtualKey CharacterKey(char capital_or_digit) {
  return static_cast<VirtualKey>(capital_or_digit);
}

// The key that was struck, whatever Shift made of it; kNone for one without a code.
VirtualKey ToVirtualKey(const QKeyEvent& event);

// A Qt::Key, or 0.
int ToQtKey(VirtualKey key);

// Queues a press of `key` for `widget`, as if the user had struck it there.
void PostKey(QWidget& widget, VirtualKey key);

}  // namespace vexa
