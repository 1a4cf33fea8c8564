/*
 * Turns C-style mode strings into file access, and wraps the making and removing of folders and
 * the writing of profile lines keyed by number.
 */
#include "core/files.h"

#include "platform/os/files/folder.h"
#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr size_t kTooLongForAFolder = 1020;

}  // namespace

FileMode ParseFileMode(std::string_view mode) {
  const auto begins = [mode](char lower, char upper) {
    return mode.starts_with(lower) || mode.starts_with(upper);
  };
  FileMode parsed{.append = begins('a', 'A')};
  if (parsed.append || begins('w', 'W')) parsed.access = File::Access::kWrite;
  // Checked last, so that the plus overrides the write-only access set just above; "a+" still
  // keeps `append`.
  if (mode.size() > 1 && mode[1] == '+') parsed.access = File::Access::kReadWrite;
  return parsed;
}

std::optional<File> FileOpen(const Path& path, std::string_view mode) {
  if (path.empty()) return std::nullopt;
  const FileMode parsed = ParseFileMode(mode);
  std::optional<File> file = File::Open(path, parsed.access);
  // Appending is this single seek at opening, not a property of the open file.
  if (file && parsed.append) file->Seek(0, File::Origin::kEnd);
  return file;
}

bool MakeDirs(const Path& folder) {
  // The limit counts GBK bytes, of which a Chinese character takes two, and does not apply to a
  // folder that already exists.
  return IsFolder(folder) || (folder.ToGbk().size() < kTooLongForAFolder && CreateFolders(folder));
}

bool DeleteDirTree(const Path& folder) {
  if (!IsFolder(folder)) return false;
  if (RemoveTree(folder)) return true;
  qWarning("删除%s目录失败！", qUtf8Printable(folder.text()));
  return false;
}

bool WritePrivateProfileInt(GbkView section, int key, GbkView value, const Path& file) {
  return WriteProfileString(file, section, FormatGbk("%i", key), value);
}

}  // namespace vexa
