// vexa: the terminal.
#include <clocale>
#include <cstdlib>

#include <QApplication>

#include "core/process_values.h"
#include "platform/gui/gui_setup.h"
#include "platform/gui/print_job.h"
#include "platform/gui/screen_saver.h"
#include "platform/os/process.h"
#include "shell/startup/startup.h"
#include "ui/style/xp_style.h"

int main(int argc, char** argv) {
  using namespace vexa;
  // Wayland lets no program place its windows, keep one on top or leave the keyboard where it is.
  // Through the desktop's X server all of that works.
  constexpr char kPlatform[] = "QT_QPA_PLATFORM";
  const bool user_has_chosen = !qEnvironmentVariableIsEmpty(kPlatform);
  if (!user_has_chosen) qputenv(kPlatform, "xcb;wayland");
  PrepareQt();
  const QApplication application(argc, argv);
  // What is started from here, such as a browser, would inherit it.
  if (!user_has_chosen) qunsetenv(kPlatform);
  std::setlocale(LC_NUMERIC, "C");
  QApplication::setQuitOnLastWindowClosed(false);
  SetUpGui();
  InstallXPStyle();
  SuspendScreenSaver("正在显示即时行情");

  // Asked for now, as an update replaces the file.
  const Path program = ProgramFile();
  const TUtilData process_data(program.Folder());
  const RunOutcome outcome = Startup::Run();
  PrintJob::AwaitAll();
  if (outcome == RunOutcome::kRestart) BecomeProgram(program);

  // All is saved. Probes and downloads may still be waiting for the network: they are neither
  // awaited, nor is anything destroyed under them.
  std::_Exit(outcome == RunOutcome::kEnded ? EXIT_SUCCESS : EXIT_FAILURE);
}
