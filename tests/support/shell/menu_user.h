// Plays the user at the main menu.
#pragma once

#include <functional>

#include "support/gui/modal_script.h"

namespace vexa {

class TMFrame;

// Clicks that caption of the menu bar. A ModalScript must be there to answer the menu.
void ClickMenuBar(TMFrame& frame, const QString& caption);

// With the mouse and the keyboard: {"系统", "显示风格", "浅色"}. `dialog` answers what it opens.
void ChooseFromMainMenu(TMFrame& frame, const QStringList& path,
                        std::function<void(QDialog&)> dialog = {});

// As the menu shows them. A checked item's begins with "*", and a disabled one's with "!".
QStringList ShownCaptions(TMFrame& frame, const QStringList& path);

}  // namespace vexa
