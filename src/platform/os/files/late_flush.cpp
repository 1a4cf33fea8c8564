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

bool SaveThenFlush(const Path& path, const std::function<bool()>& save,
                   std::function<void()> lost) {
  const QByteArray name = QFile::encodeName(path.Resolve());
  // Freeing the file that is replaced can take as long as a flush, and waits for its last handle.
  // Without O_NONBLOCK a pipe in its place would hang the caller.
  const int replaced = open(name, O_RDONLY | O_CLOEXEC | O_NONBLOCK);
  const bool is_saved = save();
  const int saved = is_saved ? open(name, O_RDONLY | O_CLOEXEC) : -1;
  QThreadPool::globalInstance()->start([replaced, saved, lost = std::move(lost)] {
    if (saved >= 0 && fsync(saved) != 0) lost();
    for (const int file : {saved, replaced}) {
      if (file >= 0) close(file);
    }
  });
  return is_saved;
}

bool SaveFileFlushLater(const Path& path, ByteView content, Handle owner,
                        std::function<void()> lost) {
  const auto save = [&] {
    return SaveFile(path, content, {.flush = false}) || WriteOver(path, content);
  };
  return SaveThenFlush(path, save, [owner, lost = std::move(lost)] { PostTask(owner, lost); });
}

}  // namespace vexa
