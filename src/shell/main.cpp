// vexa: the terminal.
#include <clocale>
#include <cstdlib>

#include <QApplication>

#include "core/process_values.h"
#include "platform/gui/gui_setup.h"
#include "platform/gui/print_job.h"
#include "platform/gui/screen_saver.h"
#include "platform/os/process.h"
#include "platform/os/scoped_variable.h"
#include "shell/startup/startup.h"
#include "ui/style/xp_style.h"

namespace vexa {
namespace {

std::unique_ptr<QApplication> MakeApplication(int& argc, char** argv) {
  // Wayland lets no program place its windows, keep one on top or leave the keyboard where it is.
  // Through the desktop's X server all of that works.
  constexpr char kPlatform[] = "QT_QPA_PLATFORM";
  const QByteArray chosen = qgetenv(kPlatform);
  const ScopedVariable platform(kPlatform, chosen.isEmpty() ? "xcb;wayland" : chosen);
  // LXQt names its look there.
  const ScopedVariable theme("QT_QPA_PLATFORMTHEME", "");
  PrepareQt();
  return std::make_unique<QApplication>(argc, argv);
}

}  // namespace
}  // namespace vexa

int main(int argc, char** argv) {
  using namespace vexa;
  const std::unique_ptr<QApplication> application = MakeApplication(argc, argv);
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
