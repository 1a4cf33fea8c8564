// Tells the user that a press of his did nothing, or less than it might have.
#pragma once

#include <functional>

#include <QString>

class QWidget;

namespace vexa {

// A small note in the window of `place`: beside the pointer if that is over `place`, and otherwise
// beside `place` itself. It takes neither the keyboard nor a click, covers no button, and goes with
// the next press, or after two seconds. An area that is kept clear of windows that come unasked is
// kept clear of it as well, unless the note is for something within.
void TellHeldBack(QWidget& place, const QString& why);
// The same, but for as long as it holds, and not in place of what the press has been told.
void TellWhile(QWidget& place, const QString& text, std::function<bool()> holds);

}  // namespace vexa
