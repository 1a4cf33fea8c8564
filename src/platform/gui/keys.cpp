#include "platform/gui/keys.h"

#include <span>
#include <string_view>

#include <QCoreApplication>
#include <QKeyEvent>
#include <QWidget>

namespace vexa {
namespace {

using enum VirtualKey;

// `count` keys in a row. `other` is what Qt reports for the same key when it is shifted.
struct KeyRange {
  VirtualKey first;
  Qt::Key qt_first;
  int count = 1;
  Qt::Key other = Qt::Key_unknown;
};

constexpr KeyRange kKeypadKeys[] = {
    {kNumpad0, Qt::Key_0, 10},  {kMultiply, Qt::Key_Asterisk}, {kAdd, Qt::Key_Plus},
    {kSubtract, Qt::Key_Minus}, {kDecimal, Qt::Key_Period},    {kDivide, Qt::Key_Slash},
};

constexpr KeyRange kMainKeys[] = {
    {kA, Qt::Key_A, 26},
    {k0, Qt::Key_0, 10},
    {kF1, Qt::Key_F1, 24},
    {kLeft, Qt::Key_Left, 4},
    {kBack, Qt::Key_Backspace},
    {kTab, Qt::Key_Tab, 1, Qt::Key_Backtab},
    {kReturn, Qt::Key_Return, 1, Qt::Key_Enter},
    {kShift, Qt::Key_Shift},
    {kControl, Qt::Key_Control},
    {kAlt, Qt::Key_Alt},
    {kPause, Qt::Key_Pause},
    {kCapsLock, Qt::Key_CapsLock},
    {kEscape, Qt::Key_Escape},
    {kSpace, Qt::Key_Space},
    {kPageUp, Qt::Key_PageUp},
    {kPageDown, Qt::Key_PageDown},
    {kEnd, Qt::Key_End},
    {kHome, Qt::Key_Home},
    {kPrintScreen, Qt::Key_Print},
    {kInsert, Qt::Key_Insert},
    {kDelete, Qt::Key_Delete},
    {kContextMenu, Qt::Key_Menu},
    {kNumLock, Qt::Key_NumLock},
    {kScrollLock, Qt::Key_ScrollLock},
    {kSemicolon, Qt::Key_Semicolon, 1, Qt::Key_Colon},
    {kEquals, Qt::Key_Equal, 1, Qt::Key_Plus},
    {kComma, Qt::Key_Comma, 1, Qt::Key_Less},
    {kMinus, Qt::Key_Minus, 1, Qt::Key_Underscore},
    {kPeriod, Qt::Key_Period, 1, Qt::Key_Greater},
    {kSlash, Qt::Key_Slash, 1, Qt::Key_Question},
    {kBackquote, Qt::Key_QuoteLeft, 1, Qt::Key_AsciiTilde},
    {kLeftBracket, Qt::Key_BracketLeft, 1, Qt::Key_BraceLeft},
    {kBackslash, Qt::Key_Backslash, 1, Qt::Key_Bar},
    {kRightBracket, Qt::Key_BracketRight, 1, Qt::Key_BraceRight},
    {kQuote, Qt::Key_Apostrophe, 1, Qt::Key_QuoteDbl},
};

constexpr std::u32string_view kShiftedDigits = U")!@#$%^&*(";

VirtualKey Offset(VirtualKey key, int by) {
  return static_cast<VirtualKey>(static_cast<int>(key) + by);
}

VirtualKey FindVirtualKey(std::span<const KeyRange> ranges, int qt_key) {
  for (const KeyRange& range : ranges) {
    const int offset = qt_key - range.qt_first;
    if (offset >= 0 && offset < range.count) return Offset(range.first, offset);
    if (qt_key == range.other && qt_key != Qt::Key_unknown) return range.first;
  }
  return kNone;
}

int FindQtKey(std::span<const KeyRange> ranges, VirtualKey key) {
  for (const KeyRange& range : ranges) {
    const int offset = static_cast<int>(key) - static_cast<int>(range.first);
    if (offset >= 0 && offset < range.count) return range.qt_first + offset;
  }
  return 0;
}

}  // namespace

VirtualKey ToVirtualKey(const QKeyEvent& event) {
  if (event.modifiers().testFlag(Qt::KeypadModifier)) {
    if (const VirtualKey key = FindVirtualKey(kKeypadKeys, event.key()); key != kNone) return key;
  }
  const std::size_t digit = kShiftedDigits.find(static_cast<char32_t>(event.key()));
  if (digit != std::u32string_view::npos) return Offset(k0, static_cast<int>(digit));
  return FindVirtualKey(kMainKeys, event.key());
}

int ToQtKey(VirtualKey key) {
  const int on_keypad = FindQtKey(kKeypadKeys, key);
  return on_keypad != 0 ? on_keypad : FindQtKey(kMainKeys, key);
}

void PostKey(QWidget& widget, VirtualKey key) {
  const auto modifiers = FindQtKey(kKeypadKeys, key) != 0 ? Qt::KeypadModifier : Qt::NoModifier;
  for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease}) {
    QCoreApplication::postEvent(&widget, new QKeyEvent(type, ToQtKey(key), modifiers));
  }
}

}  // namespace vexa
