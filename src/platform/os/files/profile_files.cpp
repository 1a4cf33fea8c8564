#include "platform/os/files/profile_files.h"

#include <sys/stat.h>

#include <map>
#include <mutex>

#include <QFile>

namespace vexa {
namespace {

using namespace std::chrono;

// The disk's clock is coarse: a file this young could change again and still look the same.
constexpr milliseconds kSettlingTime{20};

struct Version {
  int64_t size = 0;
  FileTime changed;

  bool operator==(const Version&) const = default;
};

struct CachedProfile {
  std::optional<Version> version;  // Empty while it cannot be trusted.
  Bytes content;
  std::shared_ptr<const Profile> profile;
};

struct Cache {
  std::recursive_mutex mutex;
  std::map<std::pair<dev_t, ino_t>, CachedProfile> files;
};

// Never destroyed: workers may read settings while the process ends.
Cache& TheCache() {
  static auto* const cache = new Cache;
  return *cache;
}

// Null when the file is there but cannot be read.
std::shared_ptr<const Profile> Load(const Path& path) {
  struct stat status;
  if (stat(QFile::encodeName(path.Resolve()), &status) != 0) return std::make_shared<Profile>();
  const Version version{status.st_size, FileTime(seconds(status.st_ctim.tv_sec) +
                                                 nanoseconds(status.st_ctim.tv_nsec))};

  const std::scoped_lock lock(TheCache().mutex);
  CachedProfile& cached = TheCache().files[{status.st_dev, status.st_ino}];
  if (cached.version == version) return cached.profile;

  const bool settled = abs(system_clock::now() - version.changed) > kSettlingTime;
  auto content = ReadWholeFile(path);
  if (!content) return nullptr;
  if (!cached.profile || *content != cached.content) {
    cached.profile = std::make_shared<Profile>(*content);
    cached.content = std::move(*content);
  }
  cached.version = settled ? std::optional(version) : std::nullopt;
  return cached.profile;
}

// A save gives the file a new identity on the disk; this drops the entry of its old one.
void Forget(const std::shared_ptr<const Profile>& profile) {
  std::erase_if(TheCache().files, [&](const auto& file) { return file.second.profile == profile; });
}

}  // namespace

std::shared_ptr<const Profile> LoadProfile(const Path& path) {
  auto profile = Load(path);
  return profile ? profile : std::make_shared<Profile>();
}

bool EditProfile(const Path& path, const std::function<void(Profile&)>& edit,
                 const SaveOptions& options) {
  const std::scoped_lock lock(TheCache().mutex);
  const auto old = Load(path);
  if (!old) return false;
  Profile edited = *old;
  edit(edited);
  const Bytes content = edited.ToBytes();
  if (content == old->ToBytes()) return true;
  Forget(old);
  return SaveFile(path, content, options);
}

Gbk GetProfileString(const Path& path, GbkView section, GbkView key, GbkView fallback) {
  return LoadProfile(path)->GetString(section, key, fallback);
}

int GetProfileInt(const Path& path, GbkView section, GbkView key, int fallback) {
  return LoadProfile(path)->GetInt(section, key, fallback);
}

bool WriteProfileString(const Path& path, GbkView section, GbkView key, GbkView value) {
  return EditProfile(path, [&](Profile& profile) { profile.Set(section, key, value); });
}

}  // namespace vexa
