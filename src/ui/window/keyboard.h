// The keyboard belongs to the user. Whatever moves it from code goes through here, and so says on
// whose account.
#pragma once

#include <span>

class QKeyEvent;
class QWidget;

namespace vexa {

// Whether letters and digits are typed there. A password field counts, though it has no input
// method.
bool IsTextField(const QWidget& widget);

// Whether the keyboard is on the widget or in it, or will be once its window is active again.
bool HoldsKeyboard(const QWidget& widget);

// Whether the user is typing or answering: in a text field, and so in the search or a list's
// editor, in a combo box, a dialog or a menu.
bool KeyboardIsInUse();

// For the user's own action. A field's text is selected, as after the Tab key, so that typing
// replaces it.
void MoveKeyboard(QWidget& control);
// The same for a character that was typed on a control which takes none. It replaces the text.
void TypeInto(QWidget& field, const QKeyEvent& key);

// To the next control of `area`, or the one before, and from the last one on to the first.
void TabWithin(QWidget& area, bool next);

// Lets the Tab key lead from each to the next, and only then to what else there is. A number that
// is typed on a button in between would be lost, and the next one taken for it.
void PutInTabOrder(std::span<QWidget* const> controls);

}  // namespace vexa
