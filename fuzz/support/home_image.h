// Lets all inputs share one home, which is far cheaper than making one for each, and still start
// from the same files.
#pragma once

#include <filesystem>
#include <map>
#include <optional>

#include "platform/os/bytes.h"
#include "platform/os/files/path.h"

namespace vexa {

class HomeImage {
 public:
  // Remembers the home as it is now, after trimming what only costs time.
  explicit HomeImage(const Path& root);

  // Removes what has been added, and writes again what has been changed or removed.
  void Restore() const;

 private:
  std::filesystem::path root_;
  // By full name. Folders have no content.
  std::map<std::string, std::optional<Bytes>> entries_;
};

// In place, as the cache of profiles would keep an entry for every new file.
void Overwrite(const Path& path, ByteView content);

}  // namespace vexa
