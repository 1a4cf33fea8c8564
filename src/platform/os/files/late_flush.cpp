#include "platform/os/files/late_flush.h"

#include <fcntl.h>
#include <unistd.h>

#include <QFile>
#include <QThreadPool>

namespace vexa {

bool SaveFileFlushLater(const Path& path, ByteView content) {
  if (!SaveFile(path, content, {.flush = false})) return false;
  const int saved = open(QFile::encodeName(path.Resolve()), O_RDONLY | O_CLOEXEC);
  if (saved < 0) return true;
  QThreadPool::globalInstance()->start([saved] {
    fsync(saved);
    close(saved);
  });
  return true;
}

}  // namespace vexa
