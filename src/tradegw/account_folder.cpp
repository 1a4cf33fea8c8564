#include "tradegw/account_folder.h"

#include "core/process_values.h"
#include "platform/os/files/file.h"
#include "platform/os/files/folder.h"
#include "platform/os/files/profile_files.h"
#include "platform/os/files/unfinished_saves.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr const char* kCopiedMarker = "FilesCop.ied";
constexpr const char* kOwnerNote = "owner.ini";
constexpr char kOwner[] = "Owner";
constexpr const char* kInheritedFiles[] = {"Consign.ini", "ordrtime.ini", "scriptorder.ini",
                                           "stopordr.ini"};

// The marker comes last, so that a copy that failed is tried again.
bool InheritUserFiles(const Path& folder) {
  if (PathExists(folder / kCopiedMarker)) return true;
  for (const char* name : kInheritedFiles) {
    const Path shared = UserFolder() / name;
    const bool wanted = PathExists(shared) && !PathExists(folder / name);
    if (wanted && !CopyFile(shared, folder / name)) return false;
  }
  return SaveFile(folder / kCopiedMarker, {});
}

// Takes over what lies in the user folder's own folder of that name, from before accounts had one.
bool AdoptFolder(const Path& folder, QStringView ending) {
  if (!CreateFolders(folder)) return false;
  const Path older = UserFolder() / folder.FileName();
  for (const FolderEntry& entry : ListFolder(older)) {
    if (entry.name.endsWith(ending, Qt::CaseInsensitive) && !PathExists(folder / entry.name)) {
      std::ignore = RenameFile(older / entry.name, folder / entry.name);
    }
  }
  return true;
}

}  // namespace

// Who has told no site yet may be any of his broker's.
Gbk AccountFolderName(GbkView account, GbkView broker, GbkView site) {
  const Path note = AccountFolder(account) / kOwnerNote;
  const Gbk known_broker = GetProfileString(note, kOwner, "Broker");
  const Gbk known_site = GetProfileString(note, kOwner, "Site");
  const bool is_his = (known_broker.empty() || EqualsIgnoringCase(known_broker, broker)) &&
                      (known_site.empty() || site.empty() || known_site == site);
  if (!is_his) return FormatGbk("%s@%s@%s", account, broker, site);
  // Unwritten, the folder belongs to who logs in next.
  std::ignore = CreateFolders(AccountFolder(account)) && EditProfile(note, [&](Profile& file) {
                  file.Set(kOwner, "Broker", broker);
                  if (!site.empty()) file.Set(kOwner, "Site", site);
                });
  return account;
}

Path AccountFolder(GbkView account) { return UserFolder() / EscapeName(account); }
Path StopOrderFolder(GbkView account) { return AccountFolder(account) / "stoporder"; }
Path TradeLogFolder(GbkView account) { return AccountFolder(account) / "tradelog"; }

Path TradeLogPath(GbkView account, int32_t day) {
  return TradeLogFolder(account) / Format("%i.phl", day);
}

bool TradeStartSession(GbkView account) {
  if (account.empty()) return false;
  RemoveAbandonedSaves(AccountFolder(account), true);
  return AdoptFolder(StopOrderFolder(account), u".sto") &&
         AdoptFolder(TradeLogFolder(account), u".phl") && InheritUserFiles(AccountFolder(account));
}

}  // namespace vexa
