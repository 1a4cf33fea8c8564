// What the program does once, before its first window.
#pragma once

namespace vexa {

// Call once the QApplication exists: sets the dialog font, has prompts shown as message boxes,
// and turns Qt's own dialogs and menus (files, printing, colours, editing) Chinese.
void SetUpGui();

}  // namespace vexa
