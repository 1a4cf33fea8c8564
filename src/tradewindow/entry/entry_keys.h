// What the faces of the ticket share in taking keys.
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

// Also while its window is not the active one.
bool HoldsKeyboard(const QWidget& widget);
// As the Tab key would: a text is selected, so that typing replaces it.
void FocusField(QWidget& field);
// False when none starts at `focus`. A disabled target leaves the focus where it is.
bool MakeFocusMove(const QWidget& focus, FocusMoves moves);

// kNone with Ctrl or Alt, which belong to the hot keys.
VirtualKey PlainKeyOf(const QKeyEvent& event);
// In the main row or on the pad.
std::optional<int> DigitOfKey(VirtualKey key);

}  // namespace vexa
