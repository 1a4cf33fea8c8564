// The windows behind platform/os's prompts.
#pragma once

#include "platform/os/prompt.h"

class QMessageBox;

namespace vexa {

// A box above whichever window the user is working in. Closing it declines. A notice that comes
// while another is open joins that, and returns at once.
Answer ShowMessageBox(const Prompt& prompt);

// The same box for a caller that shows it himself. Its result is a QMessageBox::StandardButton.
QMessageBox* NewPromptBox(const Prompt& prompt);

// A box for the rest of a caller's own: its text is plain, and scrolls where it would be too long
// for the screen. It has no buttons yet.
QMessageBox* NewMessageBox(const QString& caption);
void SetBoxText(QMessageBox& box, const QString& text);

}  // namespace vexa
