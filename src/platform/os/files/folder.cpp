/*
 * Turns Path text into host names for std::filesystem and reports its error codes as false or an
 * empty result, not as exceptions. HostPath looks up the spelling on disk anew at each call, and
 * TextOf brings names back as text.
 */
#include "platform/os/files/folder.h"

#include <algorithm>
#include <filesystem>

#include <QFile>

namespace vexa {
namespace {

namespace fs = std::filesystem;

fs::path HostPath(const Path& path) { return QFile::encodeName(path.Resolve()).toStdString(); }

QString TextOf(const fs::path& path) { return QFile::decodeName(path.c_str()); }

}  // namespace

std::vector<FolderEntry> ListFolder(const Path& folder) {
  std::vector<FolderEntry> entries;
  std::error_code error;
  // An iterator that fails to open or to advance equals `end`, so an error ends the loop and the
  // entries read so far are returned.
  for (fs::directory_iterator at(HostPath(folder), error), end; at != end; at.increment(error)) {
    entries.push_back({TextOf(at->path().filename()), fs::is_directory(at->symlink_status(error))});
  }
  std::ranges::sort(entries, {}, &FolderEntry::name);
  return entries;
}

bool IsFolder(const Path& path) {
  std::error_code error;
  return fs::is_directory(HostPath(path), error);
}

bool CreateFolders(const Path& folder) {
  std::error_code error;
  fs::create_directories(HostPath(folder), error);
  // create_directories also returns false for a folder that was there already, so a look
  // afterwards decides.
  return IsFolder(folder);
}

bool KeepFolderPrivate(const Path& folder) {
  std::error_code error;
  fs::permissions(HostPath(folder), fs::perms::owner_all, error);
  return !error;
}

bool RemoveTree(const Path& folder) {
  std::error_code error;
  // After an error the count is the largest uintmax_t, which passes `> 0`; hence the second test.
  return fs::remove_all(HostPath(folder), error) > 0 && !error;
}

std::optional<int64_t> FreeBytes(const Path& folder) {
  std::error_code error;
  const fs::space_info space = fs::space(HostPath(folder), error);
  if (error) return std::nullopt;
  return space.available;
}

Path ProgramFile() {
  std::error_code error;
  // The first call fixes the answer, so it must come before the file is replaced.
  static const QString program = TextOf(fs::read_symlink("/proc/self/exe", error));
  return program;  // Remembered, since an update may replace the file.
}

Path WorkingFolder() {
  std::error_code error;
  return TextOf(fs::current_path(error));
}

bool SetWorkingFolder(const Path& folder) {
  std::error_code error;
  fs::current_path(HostPath(folder), error);
  return !error;
}

}  // namespace vexa
