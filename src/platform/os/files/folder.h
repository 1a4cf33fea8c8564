// Folders, and the places that the process knows.
#pragma once

#include <optional>
#include <vector>

#include "platform/os/files/path.h"

namespace vexa {

struct FolderEntry {
  QString name;
  // False for a link to a folder, so that a walk never leaves its tree.
  bool is_folder = false;
};

// Sorted by name, without "." and ".."; empty if it is no folder.
std::vector<FolderEntry> ListFolder(const Path& folder);
bool IsFolder(const Path& path);
// With every missing parent. True when the folder is there afterwards.
[[nodiscard]] bool CreateFolders(const Path& folder);
// For its owner alone, who may have let others in by accident.
[[nodiscard]] bool KeepFolderPrivate(const Path& folder);
// Removes links, never what they point to. False when there was nothing, or something is left.
bool RemoveTree(const Path& folder);

// What this user may still write on the folder's disk.
std::optional<int64_t> FreeBytes(const Path& folder);

Path ProgramFile();
// Every relative Path starts here.
Path WorkingFolder();
[[nodiscard]] bool SetWorkingFolder(const Path& folder);

}  // namespace vexa
