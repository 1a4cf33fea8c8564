// What the program does once, before its first window.
#pragma once

#include <QByteArray>
#include <QGuiApplication>

namespace vexa {

// Call before there is a QApplication.
inline void PrepareQt() {
  // Where Qt moves a widget by copying its picture, it may later paint it over what lies above it.
  qputenv("QT_NO_FAST_MOVE", "1");
  // The look is the program's own. What KDE and LXQt bring for Qt would put their colours over it
  // whenever they change, and what GTK brings has a file dialog that RunModal cannot see.
  QGuiApplication::setDesktopSettingsAware(false);
}

// Call once the QApplication exists: sets the dialog font, has prompts shown as message boxes,
// and turns Qt's own dialogs and menus (files, printing, colours, editing) Chinese.
void SetUpGui();

}  // namespace vexa
