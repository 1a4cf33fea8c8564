// The entry of every test program.
#include <gtest/gtest.h>

#include <clocale>

#include <QApplication>

#include "platform/gui/gui_setup.h"

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  // Set VEXA_TEST_PLATFORM=xcb to watch a test on the screen.
  qputenv("QT_QPA_PLATFORM", qEnvironmentVariable("VEXA_TEST_PLATFORM", "offscreen").toUtf8());
  qputenv("QTWEBENGINE_CHROMIUM_FLAGS", "--disable-gpu --disable-background-networking");
  qputenv("LC_ALL", "C.UTF-8");
  qputenv("CUPS_SERVER", "/nonexistent");  // The print dialog would ask the machine's own.
  vexa::PrepareQt();
  const QApplication application(argc, argv);
  QApplication::setQuitOnLastWindowClosed(false);
  std::setlocale(LC_NUMERIC, "C");
  return RUN_ALL_TESTS();
}

// Fontconfig keeps its configuration until the process ends, and the browser engine, which alone
// uses udev, much else. Without OpenGL, some versions of Qt lose the surface that they try it on.
extern "C" const char* __lsan_default_suppressions() {
  return "leak:libfontconfig\nleak:libQt6WebEngineCore\nleak:libudev\nleak:newFallbackSurface\n";
}
extern "C" const char* __lsan_default_options() { return "print_suppressions=0"; }
extern "C" const char* __ubsan_default_options() { return "print_stacktrace=1"; }
