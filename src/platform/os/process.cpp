#include "platform/os/process.h"

#include <unistd.h>

#include <QFile>
#include <QProcess>

namespace vexa {

bool StartProgram(const Path& program, const QStringList& arguments) {
  return QProcess::startDetached(program.Resolve(), arguments);
}

void BecomeProgram(const Path& program) {
  const QByteArray file = QFile::encodeName(program.Resolve());
  execl(file.constData(), file.constData(), nullptr);
}

std::optional<int> RunProgram(const Path& program, const QStringList& arguments,
                              std::chrono::milliseconds limit) {
  QProcess process;
  process.start(program.Resolve(), arguments, QIODevice::ReadOnly);
  if (!process.waitForFinished(static_cast<int>(limit.count()))) return std::nullopt;
  if (process.exitStatus() != QProcess::NormalExit) return std::nullopt;
  return process.exitCode();
}

}  // namespace vexa
