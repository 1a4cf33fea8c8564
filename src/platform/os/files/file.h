// Files: open ones for records in place, and whole ones that are replaced safely.
#pragma once

#include <chrono>
#include <optional>

#include "platform/os/bytes.h"
#include "platform/os/files/path.h"

namespace vexa {

using FileTime = std::chrono::sys_time<std::chrono::nanoseconds>;

// An open file, closed with its owner.
class File {
 public:
  // Writing creates a missing file, but never truncates one.
  enum class Access { kRead, kWrite, kReadWrite };
  enum class Origin { kBegin, kCurrent, kEnd };

  [[nodiscard]] static std::optional<File> Open(const Path& path, Access access = Access::kRead);
  File(File&& other) noexcept;
  File& operator=(File&& other) noexcept;
  ~File();

  // The number of bytes read: fewer than `size` at the end or after an error.
  [[nodiscard]] size_t Read(void* buffer, size_t size);
  [[nodiscard]] Bytes ReadUpTo(size_t max_size = SIZE_MAX);
  template <Record T>
  [[nodiscard]] std::optional<T> Read() {
    return ByteView(ReadUpTo(sizeof(T))).Read<T>();
  }

  [[nodiscard]] bool Write(ByteView bytes);
  [[nodiscard]] bool Resize(int64_t size);

  // The new position, or -1.
  int64_t Seek(int64_t offset, Origin origin = Origin::kBegin);
  int64_t Position() const;
  int64_t Size() const;

 private:
  friend class Replacement;
  explicit File(int descriptor) : descriptor_(descriptor) {}

  int descriptor_;
};

struct FileStatus {
  bool is_folder = false;
  int64_t size = 0;
  FileTime modified;
};

std::optional<FileStatus> StatusOf(const Path& path);
// A file or a folder.
bool PathExists(const Path& path);

[[nodiscard]] std::optional<Bytes> ReadWholeFile(const Path& path);

struct SaveOptions {
  // For secrets: only the user may read the file. Otherwise it keeps the rights that it had.
  bool owner_only = false;
  // Off for caches, which can be fetched again and are not worth waiting for the disk.
  bool flush = true;
  std::optional<FileTime> modified;
};

// Replaces the file in one step: whatever fails, it is the old one or the new one. Makes no folder.
// On the UI thread the flush follows (late_flush.h): a power cut before that can spoil the file.
[[nodiscard]] bool SaveFile(const Path& path, ByteView content, const SaveOptions& options = {});
// Replaces `to` as SaveFile does. The copy keeps the modification time, and stays as private.
[[nodiscard]] bool CopyFile(const Path& from, const Path& to);
// Replaces a file at `to`. Also renames folders.
[[nodiscard]] bool RenameFile(const Path& from, const Path& to);
// True when the file is gone, also if it never was there.
bool RemoveFile(const Path& path);
[[nodiscard]] bool SetModifiedTime(const Path& path, FileTime time);

// For tests: while one lives, the n-th file operation that changes the disk fails, counting from 1.
class FileFault {
 public:
  enum class Lasting { kOnce, kFromThenOn };

  explicit FileFault(int nth, Lasting lasting = Lasting::kOnce);
  FileFault(const FileFault&) = delete;
  FileFault& operator=(const FileFault&) = delete;
  ~FileFault();

  bool struck() const;
};

}  // namespace vexa
