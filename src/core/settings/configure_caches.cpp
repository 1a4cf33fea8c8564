// ConfigureMgr: the reads that are made too often to go to the files each time.
#include <algorithm>

#include "core/settings/configure_mgr.h"

namespace vexa {
namespace {

// A hit allocates nothing.
template <typename Cache, typename Read>
const auto& Remembered(Cache& cache, ConfigFile id, GbkView section, GbkView key, Read read) {
  // Made of views, which the map's std::less<> compares with the stored keys directly. Ids that
  // name the same file, such as kQuoteTables and kSetting, share their entries. The fallback and
  // the delimiters are not part of the name, so callers of one key have to agree on them.
  const std::tuple name(ConfigureMgr::FileName(id).bytes(), section.bytes(), key.bytes());
  auto found = cache.find(name);
  // The read runs only on a miss. Section and key are copied into strings here, while the file
  // name can stay a view because it comes from a static table. References into a std::map survive
  // later insertions, though not ClearCaches().
  if (found == cache.end()) found = cache.emplace(typename Cache::key_type(name), read()).first;
  return found->second;
}

}  // namespace

Gbk ConfigureMgr::GetStringCached(ConfigFile id, GbkView section, GbkView key, GbkView fallback) {
  // On a miss GetString takes this same mutex again in UserFilePath, which is why it is recursive.
  // The result is copied out before the lock is released.
  const std::scoped_lock lock(mutex_);
  return Remembered(string_cache_, id, section, key,
                    [&] { return GetString(id, section, key, fallback); });
}

// The reference points into the cache, so it may be used only for as long as the caller keeps the
// lock.
const std::vector<Gbk>& ConfigureMgr::CachedStringList(ConfigFile id, GbkView section, GbkView key,
                                                       GbkView fallback, GbkView delimiters) {
  return Remembered(string_list_cache_, id, section, key,
                    [&] { return GetStringList(id, section, key, fallback, delimiters); });
}

const std::vector<int>& ConfigureMgr::CachedIntList(ConfigFile id, GbkView section, GbkView key,
                                                    GbkView fallback, GbkView delimiters) {
  return Remembered(int_list_cache_, id, section, key,
                    [&] { return GetIntList(id, section, key, fallback, delimiters); });
}

std::vector<Gbk> ConfigureMgr::GetStringListCached(ConfigFile id, GbkView section, GbkView key,
                                                   GbkView fallback, GbkView delimiters) {
  const std::scoped_lock lock(mutex_);
  // Returning by value copies the list while the lock is still held, so a later ClearCaches()
  // cannot touch the caller's copy.
  return CachedStringList(id, section, key, fallback, delimiters);
}

std::vector<int> ConfigureMgr::GetIntListCached(ConfigFile id, GbkView section, GbkView key,
                                                GbkView fallback, GbkView delimiters) {
  const std::scoped_lock lock(mutex_);
  return CachedIntList(id, section, key, fallback, delimiters);
}

bool ConfigureMgr::StringListContains(ConfigFile id, GbkView section, GbkView key, GbkView fallback,
                                      GbkView text, GbkView delimiters, bool case_sensitive) {
  const std::scoped_lock lock(mutex_);
  const auto matches = [&](GbkView item) {
    return case_sensitive ? item == text : EqualsIgnoringCase(item, text);
  };
  // Searches the cached list in place, without copying it; the lock keeps it alive meanwhile.
  return std::ranges::any_of(CachedStringList(id, section, key, fallback, delimiters), matches);
}

bool ConfigureMgr::IntListContains(ConfigFile id, GbkView section, GbkView key, GbkView fallback,
                                   int value, GbkView delimiters) {
  const std::scoped_lock lock(mutex_);
  const std::vector<int>& values = CachedIntList(id, section, key, fallback, delimiters);
  return std::ranges::find(values, value) != values.end();
}

void ConfigureMgr::ClearCaches() {
  // Waits for a search that is still walking a cached list.
  const std::scoped_lock lock(mutex_);
  string_cache_.clear();
  int_list_cache_.clear();
  string_list_cache_.clear();
}

}  // namespace vexa
