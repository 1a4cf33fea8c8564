// What the trade window's order entry and its lists share in taking keys.
#pragma once

#include <initializer_list>
#include <optional>

#include "platform/gui/keys.h"

namespace vexa {

struct FocusMove {
  const QWidget* from;
  QWidget* to;
};
using FocusMoves = std::initializer_list<FocusMove>;

// False when none starts at `focus`. A disabled target leaves the focus where it is.
bool MakeFocusMove(const QWidget& focus, FocusMoves moves);

// kNone with Ctrl or Alt, which belong to the hot keys.
VirtualKey PlainKeyOf(const QKeyEvent& event);
// In the main row or on the pad.
std::optional<int> DigitOfKey(VirtualKey key);
// A held key leads to no other control: the digits that follow would be orders there.
bool IsHeldMove(const QKeyEvent& event);
// On an order button or in a number: the digits behind a letter belong to its code.
bool BeginsCode(const QKeyEvent& event);

}  // namespace vexa
