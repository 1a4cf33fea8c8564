// For the targets that paint: fonts need an application.
#pragma once

#include <QApplication>

namespace vexa {

inline void StartOffscreen() {
  static int argc = 1;
  static char name[] = "fuzz";
  static char* argv[] = {name, nullptr};
  qputenv("QT_QPA_PLATFORM", "offscreen");
  if (!qApp) new QApplication(argc, argv);
}

}  // namespace vexa

// Until the process ends, Fontconfig keeps its configuration, and some versions of Qt their fonts.
extern "C" [[gnu::used]] inline const char* __lsan_default_suppressions() {
  return "leak:libfontconfig\nleak:libQt6Gui\n";
}
