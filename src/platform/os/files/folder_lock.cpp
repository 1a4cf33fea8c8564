#include "platform/os/files/folder_lock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>

#include <QFile>

namespace vexa {

FolderLock::FolderLock(const Path& folder)
    : folder_(folder),
      descriptor_(open(QFile::encodeName(folder.Resolve()), O_RDONLY | O_DIRECTORY | O_CLOEXEC)),
      taken_(descriptor_ >= 0 && flock(descriptor_, LOCK_EX | LOCK_NB) != 0 &&
             errno == EWOULDBLOCK) {}

FolderLock::~FolderLock() {
  if (descriptor_ < 0) return;
  // A child that is just being started may still share the descriptor.
  flock(descriptor_, LOCK_UN);
  close(descriptor_);
}

}  // namespace vexa
