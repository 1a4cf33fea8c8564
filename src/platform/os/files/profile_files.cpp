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
  ino_t file = 0;  // A save puts a new one in place.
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
  std::map<QByteArray, CachedProfile> files;
};

// Never destroyed: workers may read settings while the process ends.
Cache& TheCache() {
  static auto* const cache = new Cache;
  return *cache;
}

// Null when the file is there but cannot be read, or not as a whole: no edit may save the rest.
std::shared_ptr<const Profile> Load(const Path& path) {
  const QByteArray place = QFile::encodeName(path.Resolve());
  const std::scoped_lock lock(TheCache().mutex);
  struct stat status;
  if (stat(place, &status) != 0) {
    TheCache().files.erase(place);
    return std::make_shared<Profile>();
  }
  const Version version{
      status.st_ino, status.st_size,
      FileTime(seconds(status.st_ctim.tv_sec) + nanoseconds(status.st_ctim.tv_nsec))};
  CachedProfile& cached = TheCache().files[place];
  if (cached.version == version) return cached.profile;

  const bool settled = abs(system_clock::now() - version.changed) > kSettlingTime;
  auto content = ReadWholeFile(path);
  if (!content) return nullptr;
  if (!cached.profile || *content != cached.content) {
    const auto profile = std::make_shared<Profile>(*content);
    const bool is_whole = profile->ToBytes().size() >= content->size();
    cached.profile = is_whole ? profile : nullptr;
    cached.content = std::move(*content);
  }
  cached.version = settled ? std::optional(version) : std::nullopt;
  return cached.profile;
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
