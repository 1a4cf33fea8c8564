/*
 * Runs other programs in four ways: detached, watched from the event loop, waited for within a
 * limit, or in place of this process. WatchProgram and RunProgram first check that the program can
 * be found, and report failure without creating a QProcess if it cannot. StartProgram and
 * BecomeProgram go straight to the call.
 */
#include "platform/os/process.h"

#include <unistd.h>

#include <memory>

#include <QCoreApplication>
#include <QFile>
#include <QFileInfo>
#include <QProcess>
#include <QStandardPaths>

namespace vexa {
namespace {

// QProcess loses a descriptor with each program that is not there.
bool CanStart(const QString& program) {
  return program.contains(u'/') ? QFileInfo(program).isExecutable()
                                : !QStandardPaths::findExecutable(program).isEmpty();
}

}  // namespace

bool StartProgram(const Path& program, const QStringList& arguments, const Path& working_folder) {
  return QProcess::startDetached(program.Resolve(), arguments,
                                 working_folder.empty() ? QString() : working_folder.Resolve());
}

bool WatchProgram(const Path& program, const QStringList& arguments, std::function<void()> on_end) {
  if (!CanStart(program.Resolve())) return false;
  auto process = std::make_unique<QProcess>(QCoreApplication::instance());
  process->setProcessChannelMode(QProcess::ForwardedChannels);
  process->start(program.Resolve(), arguments, QIODevice::ReadOnly);
  // Here the unique_ptr still owns the process and deletes it on return.
  if (!process->waitForStarted()) return false;
  QObject::connect(process.get(), &QProcess::finished, std::move(on_end));
  // Connected after `on_end`, so the callback runs first. After the release below, this or the
  // application object as parent frees the process.
  QObject::connect(process.get(), &QProcess::finished, process.get(), &QObject::deleteLater);
  std::ignore = process.release();
  return true;
}

void BecomeProgram(const Path& program) {
  const QByteArray file = QFile::encodeName(program.Resolve());
  execl(file.constData(), file.constData(), nullptr);
}

std::optional<int> RunProgram(const Path& program, const QStringList& arguments,
                              std::chrono::milliseconds limit) {
  if (!CanStart(program.Resolve())) return std::nullopt;
  QProcess process;
  process.start(program.Resolve(), arguments, QIODevice::ReadOnly);
  // False after a failed start as well as at the limit. A program that is still running is killed
  // by the destructor of `process`.
  if (!process.waitForFinished(static_cast<int>(limit.count()))) return std::nullopt;
  if (process.exitStatus() != QProcess::NormalExit) return std::nullopt;
  return process.exitCode();
}

}  // namespace vexa
