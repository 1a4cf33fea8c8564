// Keeps a folder to one user at a time, among all processes. The system holds the lock, so it ends
// with its process, however that ends, and leaves no file behind.
#pragma once

#include "platform/os/files/path.h"

namespace vexa {

class FolderLock {
 public:
  explicit FolderLock(const Path& folder);
  FolderLock(const FolderLock&) = delete;
  FolderLock& operator=(const FolderLock&) = delete;
  ~FolderLock();

  // Somebody else holds it. A folder that cannot be locked at all is not taken.
  bool taken() const { return taken_; }
  const Path& folder() const { return folder_; }

 private:
  Path folder_;
  int descriptor_;
  bool taken_;
};

}  // namespace vexa
