// Opening files by C-style mode, and making and removing the terminal's folders.
#pragma once

#include <optional>
#include <string_view>

#include "platform/os/files/file.h"

namespace vexa {

struct FileMode {
  File::Access access = File::Access::kRead;
  bool append = false;
};

// "r", "w" or "a" in either case; a '+' in second place adds the other direction.
FileMode ParseFileMode(std::string_view mode);

// Unlike fopen it never truncates: a shorter write leaves the old tail until File::Resize cuts it.
[[nodiscard]] std::optional<File> FileOpen(const Path& path, std::string_view mode);

// With every missing parent. False when the folder is not there afterwards.
bool MakeDirs(const Path& folder);
// False when there was no such folder, or it could not be removed.
bool DeleteDirTree(const Path& folder);

// For sections that hold one line per record number.
[[nodiscard]] bool WritePrivateProfileInt(GbkView section, int key, GbkView value,
                                          const Path& file);

}  // namespace vexa
