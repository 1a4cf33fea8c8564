#include "platform/os/files/late_flush.h"

#include <fcntl.h>
#include <unistd.h>

#include <QFile>
#include <QThreadPool>

namespace vexa {
namespace {

bool WriteOver(const Path& path, ByteView content) {
  const auto old = StatusOf(path);
  if (!old || old->size < std::ssize(content)) return false;
  auto file = File::Open(path, File::Access::kWrite);
  return file && file->Write(content) && file->Resize(std::ssize(content));
}

}  // namespace

bool SaveFileFlushLater(const Path& path, ByteView content, Handle owner,
                        std::function<void()> lost) {
  if (!SaveFile(path, content, {.flush = false}) && !WriteOver(path, content)) return false;
  const int saved = open(QFile::encodeName(path.Resolve()), O_RDONLY | O_CLOEXEC);
  if (saved < 0) return true;
  QThreadPool::globalInstance()->start([saved, owner, lost = std::move(lost)] {
    if (fsync(saved) != 0) PostTask(owner, lost);
    close(saved);
  });
  return true;
}

}  // namespace vexa
