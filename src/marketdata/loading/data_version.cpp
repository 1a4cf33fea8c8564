/*
 * Compares the version number stored in the data folder with the current one, moves the folder
 * aside if it is older, and then stamps the version again.
 */
#include "marketdata/loading/data_version.h"

#include "marketdata/market/market_data.h"
#include "platform/os/files/file.h"
#include "platform/os/files/folder.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr uint32_t kDataVersion = 2;
constexpr unsigned kBackupNames = 255;

bool IsDataVersionOutdated(const Path& path, uint32_t required) {
  auto file = File::Open(path);
  // A missing or cut-off file counts as version 0, and so as outdated.
  return !file || file->Read<uint32_t>().value_or(0) < required;
}

bool WriteDataVersion(const Path& path, uint32_t version) {
  return CreateFolders(path.Folder()) && SaveFile(path, ByteView::Of(version), {.flush = false});
}

bool RenameToFreeBackup(const Path& folder) {
  // Takes the first free suffix from 0 to 254; if none is free, the folder stays.
  for (unsigned n = 0; n < kBackupNames; ++n) {
    const Path backup = Format("%s_%u", folder.text(), n);
    if (!PathExists(backup)) return RenameFile(folder, backup);
  }
  return false;
}

}  // namespace

void PrepareDataFolder() {
  const Path version_file = Path(kDataFolder) / "ver.id";
  // The folder is a cache, so neither step is worth failing a login for.
  if (IsDataVersionOutdated(version_file, kDataVersion)) RenameToFreeBackup(kDataFolder);
  // After a rename the folder is gone, and this creates it again.
  WriteDataVersion(version_file, kDataVersion);
}

}  // namespace vexa
