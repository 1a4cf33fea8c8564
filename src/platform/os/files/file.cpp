#include "platform/os/files/file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <cstdio>
#include <utility>

#include <QFile>

#include "platform/os/files/late_flush.h"
#include "platform/os/files/unfinished_saves.h"
#include "platform/os/format.h"
#include "platform/os/prompt.h"

namespace vexa {
namespace {

using namespace std::chrono;

constexpr mode_t kUsualRights = 0666;
constexpr mode_t kOwnerRights = 0600;
constexpr mode_t kOthersRights = 0077;

struct {
  std::atomic<int> nth;  // 0 while there is no FileFault.
  std::atomic<int> operations;
  std::atomic<bool> lasting;
} fault;

// Asked before every operation that changes the disk.
bool MayChangeDisk() {
  if (fault.nth == 0) return true;
  const int operation = ++fault.operations;
  return fault.lasting ? operation < fault.nth : operation != fault.nth;
}

QByteArray HostName(const Path& path) { return QFile::encodeName(path.Resolve()); }

std::optional<struct stat> Stat(const QByteArray& name) {
  struct stat status;
  if (stat(name, &status) != 0) return std::nullopt;
  return status;
}

FileTime ModifiedTime(const struct stat& status) {
  return FileTime(seconds(status.st_mtim.tv_sec) + nanoseconds(status.st_mtim.tv_nsec));
}

bool SetModified(const QByteArray& name, FileTime time) {
  const auto whole = floor<seconds>(time);
  const timespec times[] = {{0, UTIME_OMIT},
                            {whole.time_since_epoch().count(), (time - whole).count()}};
  return MayChangeDisk() && utimensat(AT_FDCWD, name, times, 0) == 0;
}

}  // namespace

// A temporary file beside its target, which either takes the target's place or disappears.
class Replacement {
 public:
  explicit Replacement(const Path& target)
      : target_(HostName(target)), temporary_(target_ + NewUnfinishedSuffix().toLatin1()) {}
  ~Replacement() { unlink(temporary_); }

  bool Write(ByteView content, const SaveOptions& options) {
    if (target_.isEmpty() || !MayChangeDisk()) return false;
    File file(open(temporary_, O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, Rights(options)));
    if (file.descriptor_ < 0 || !file.Write(content)) return false;
    if (options.flush && !(MayChangeDisk() && fsync(file.descriptor_) == 0)) return false;
    return !options.modified || SetModified(temporary_, *options.modified);
  }

  bool Commit() { return MayChangeDisk() && rename(temporary_, target_) == 0; }

 private:
  mode_t Rights(const SaveOptions& options) const {
    if (options.owner_only) return kOwnerRights;
    const auto old = Stat(target_);
    return old ? old->st_mode & ACCESSPERMS : kUsualRights;
  }

  QByteArray target_;
  QByteArray temporary_;
};

std::optional<File> File::Open(const Path& path, Access access) {
  if (access != Access::kRead && !MayChangeDisk()) return std::nullopt;
  const int flags = access == Access::kRead    ? O_RDONLY
                    : access == Access::kWrite ? O_WRONLY | O_CREAT
                                               : O_RDWR | O_CREAT;
  // Without O_NONBLOCK a pipe in the file's place would hang the caller.
  File file(open(HostName(path), flags | O_CLOEXEC | O_NONBLOCK, kUsualRights));
  struct stat status;
  if (fstat(file.descriptor_, &status) != 0 || !S_ISREG(status.st_mode)) return std::nullopt;
  return file;
}

File::File(File&& other) noexcept : descriptor_(std::exchange(other.descriptor_, -1)) {}

File& File::operator=(File&& other) noexcept {
  std::swap(descriptor_, other.descriptor_);
  return *this;
}

File::~File() {
  if (descriptor_ >= 0) close(descriptor_);
}

size_t File::Read(void* buffer, size_t size) {
  size_t done = 0;
  while (done < size) {
    const ssize_t count = read(descriptor_, static_cast<char*>(buffer) + done, size - done);
    if (count < 0 && errno == EINTR) continue;
    if (count <= 0) break;
    done += count;
  }
  return done;
}

Bytes File::ReadUpTo(size_t max_size) {
  Bytes bytes(std::min<size_t>(max_size, std::max<int64_t>(Size() - Position(), 0)));
  bytes.resize(Read(bytes.data(), bytes.size()));
  return bytes;
}

bool File::Write(ByteView bytes) {
  if (!MayChangeDisk()) return false;
  while (!bytes.empty()) {
    const ssize_t count = write(descriptor_, bytes.data(), bytes.size());
    if (count < 0 && errno == EINTR) continue;
    if (count <= 0) return false;
    bytes.TakeUpTo(count);
  }
  return true;
}

bool File::Resize(int64_t size) { return MayChangeDisk() && ftruncate(descriptor_, size) == 0; }

int64_t File::Seek(int64_t offset, Origin origin) {
  constexpr int kWhence[] = {SEEK_SET, SEEK_CUR, SEEK_END};
  return lseek(descriptor_, offset, kWhence[static_cast<int>(origin)]);
}

int64_t File::Position() const { return lseek(descriptor_, 0, SEEK_CUR); }

int64_t File::Size() const {
  struct stat status;
  return fstat(descriptor_, &status) == 0 ? status.st_size : 0;
}

std::optional<FileStatus> StatusOf(const Path& path) {
  const auto status = Stat(HostName(path));
  if (!status) return std::nullopt;
  return FileStatus{S_ISDIR(status->st_mode), status->st_size, ModifiedTime(*status)};
}

bool PathExists(const Path& path) { return StatusOf(path).has_value(); }

std::optional<Bytes> ReadWholeFile(const Path& path) {
  auto file = File::Open(path);
  if (!file) return std::nullopt;
  Bytes content(file->Size());
  if (file->Read(content.data(), content.size()) != content.size()) return std::nullopt;
  return content;
}

bool SaveFile(const Path& path, ByteView content, const SaveOptions& options) {
  if (options.flush && IsUiThread() && !WaitForDisk::IsWanted()) {
    SaveOptions unflushed = options;
    unflushed.flush = false;
    return SaveThenFlush(
        path, [&] { return SaveFile(path, content, unflushed); },
        [name = path.FileName()] {
          ShowError(Format("写入磁盘失败，文件 %s 可能没有保存。请检查磁盘。  ", name));
        });
  }
  Replacement replacement(path);
  return replacement.Write(content, options) && replacement.Commit();
}

bool CopyFile(const Path& from, const Path& to) {
  const auto status = Stat(HostName(from));
  const auto content = ReadWholeFile(from);
  if (!status || !content) return false;
  const bool is_private = (status->st_mode & kOthersRights) == 0;
  return SaveFile(to, *content, {.owner_only = is_private, .modified = ModifiedTime(*status)});
}

bool RenameFile(const Path& from, const Path& to) {
  return MayChangeDisk() && rename(HostName(from), HostName(to)) == 0;
}

bool RemoveFile(const Path& path) {
  const QByteArray name = HostName(path);
  return MayChangeDisk() && (unlink(name) == 0 || errno == ENOENT);
}

bool SetModifiedTime(const Path& path, FileTime time) { return SetModified(HostName(path), time); }

FileFault::FileFault(int nth, Lasting lasting) {
  fault.operations = 0;
  fault.lasting = lasting == Lasting::kFromThenOn;
  fault.nth = nth;
}

FileFault::~FileFault() { fault.nth = 0; }

bool FileFault::struck() const { return fault.operations >= fault.nth; }

}  // namespace vexa
