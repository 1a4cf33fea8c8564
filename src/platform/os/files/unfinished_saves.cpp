#include "platform/os/files/unfinished_saves.h"

#include <signal.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>

#include <QRegularExpression>

#include "platform/os/format.h"

namespace vexa {

QString NewUnfinishedSuffix() {
  static std::atomic<int> serial;
  return Format(".%d-%d.new", getpid(), ++serial);
}

bool IsAbandonedSave(const QString& file_name) {
  if (!file_name.endsWith(u".new")) return false;
  const pid_t writer =
      QRegularExpression(R"(\.(\d+)-\d+\.new$)").match(file_name).captured(1).toInt();
  return writer > 0 && kill(writer, 0) != 0 && errno == ESRCH;
}

}  // namespace vexa
