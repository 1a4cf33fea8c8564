// The store of the terminal's settings: INI files, each in a shipped copy that holds the defaults
// and a user copy that holds only what differs from them.
#pragma once

#include <cstdint>
#include <map>
#include <mutex>
#include <span>
#include <tuple>
#include <vector>

#include "platform/os/files/file.h"
#include "platform/os/gbk.h"

namespace vexa {

// Several ids name one file.
enum class ConfigFile : uint8_t {
  kQuoteTables = 0,      // Setting.ini
  kColorFont = 1,        // clrfont.ini
  kTheme = 2,            // clrfont.ini
  kDetailItems = 3,      // defui.ini
  kSetting = 4,          // Setting.ini
  kChart = 5,            // clrfont.ini
  kDefUi = 6,            // defui.ini
  kUserSetting = 7,      // usersetting.ini
  kSpecialIndex = 8,     // spconfig.ini
  kTrading = 9,          // Trading.ini
  kTraderSeat = 10,      // TraderSeat.ini
  kConsign = 11,         // Consign.ini, one user copy per trading account
  kConsignSetting = 12,  // ConsignSetting.ini, likewise
  kServer = 13,          // Server.ini, shipped beside the program
  kShortName = 14,       // ShortName.ini
  kForex = 15,           // forex.ini
  kVirtualMap = 16,      // vmap4clnt.ini
};

// A read takes the user's value if it is not empty, else the shipped one, else `fallback`;
// `system_only` skips the user's. Any thread may call.
class ConfigureMgr {
 public:
  static ConfigureMgr& GetInstance();
  // Forgets the account and the caches.
  static void Destroy();

  // All empty for a number that is no file id.
  static GbkView FileName(ConfigFile id);
  static Path SystemFilePath(ConfigFile id);
  static Path BackupFilePath(ConfigFile id);
  Path UserFilePath(ConfigFile id) const;

  // Whoever starts the account's session makes its folder.
  void SetAccount(GbkView account);
  void ClearAccount() { SetAccount({}); }

  int GetInt(ConfigFile id, GbkView section, GbkView key, int fallback,
             bool system_only = false) const;
  bool GetBool(ConfigFile id, GbkView section, GbkView key, bool fallback) const {
    return GetInt(id, section, key, fallback) != 0;
  }
  Gbk GetString(ConfigFile id, GbkView section, GbkView key, GbkView fallback = {},
                bool system_only = false) const;
  // Lists are split as SplitQuoted does, `fallback` too.
  std::vector<Gbk> GetStringList(ConfigFile id, GbkView section, GbkView key, GbkView fallback = {},
                                 GbkView delimiters = ",", bool system_only = false) const;
  std::vector<int> GetIntList(ConfigFile id, GbkView section, GbkView key, GbkView fallback = {},
                              GbkView delimiters = ",", bool system_only = false) const;

  // Writing the shipped value removes the user's key. False when the user copy was not saved.
  bool SetInt(ConfigFile id, GbkView section, GbkView key, int value);
  bool SetString(ConfigFile id, GbkView section, GbkView key, GbkView value,
                 const SaveOptions& options = {});
  bool SetIntList(ConfigFile id, GbkView section, GbkView key, std::span<const int> values,
                  GbkView separator = ",");
  static bool DeleteKey(GbkView section, GbkView key, const Path& path);

  // These answer from the first read of their key, whatever is written later, until ClearCaches().
  Gbk GetStringCached(ConfigFile id, GbkView section, GbkView key, GbkView fallback = {});
  std::vector<Gbk> GetStringListCached(ConfigFile id, GbkView section, GbkView key,
                                       GbkView fallback = {}, GbkView delimiters = ",");
  std::vector<int> GetIntListCached(ConfigFile id, GbkView section, GbkView key,
                                    GbkView fallback = {}, GbkView delimiters = ",");
  bool StringListContains(ConfigFile id, GbkView section, GbkView key, GbkView fallback,
                          GbkView text, GbkView delimiters = ",", bool case_sensitive = true);
  bool IntListContains(ConfigFile id, GbkView section, GbkView key, GbkView fallback, int value,
                       GbkView delimiters = ",");
  void ClearCaches();

  // These four merge the two copies, and tell names apart by case.
  // Sorted; the comma-separated `fallback` when there are none.
  std::vector<Gbk> GetSectionKeys(ConfigFile id, GbkView section, GbkView fallback = {},
                                  bool system_only = false) const;
  // In file order, the user's first.
  std::vector<Gbk> GetSectionNames(ConfigFile id, bool system_only = false) const;
  bool SectionExists(ConfigFile id, GbkView section, bool system_only = false) const;
  // Without the empty values.
  std::map<Gbk, Gbk> ReadSection(ConfigFile id, GbkView section, bool system_only = false) const;

  static void EnsureFolders();
  // At start-up: drops the user's values whose shipped default has changed since the last start,
  // and those that equal it. Columns of his own he keeps.
  void SyncUserOverrides();

 private:
  // File name, section and key.
  using CacheKey = std::tuple<std::string_view, std::string, std::string>;
  template <typename Value>
  using Cache = std::map<CacheKey, Value, std::less<>>;

  ConfigureMgr() = default;

  // In the order in which reads try them.
  std::vector<Path> Copies(ConfigFile id, bool system_only) const;
  // The caller holds the lock.
  const std::vector<Gbk>& CachedStringList(ConfigFile id, GbkView section, GbkView key,
                                           GbkView fallback, GbkView delimiters);
  const std::vector<int>& CachedIntList(ConfigFile id, GbkView section, GbkView key,
                                        GbkView fallback, GbkView delimiters);

  mutable std::recursive_mutex mutex_;
  Gbk account_;
  Cache<Gbk> string_cache_;
  Cache<std::vector<int>> int_list_cache_;
  Cache<std::vector<Gbk>> string_list_cache_;
};

}  // namespace vexa
