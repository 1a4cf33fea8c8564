/*
 * Remembers every file and folder under a root, and later brings the tree back to that state. The
 * constructor first adds missing settings files and trims the market list, so both changes are
 * part of what is remembered. Restore walks the tree to delete what is unknown, then goes through
 * the remembered names to write what is not intact. A special write time tells it which files to
 * skip without reading them, so the first call rewrites every file.
 */
#include "home_image.h"

#include <set>

#include "core/settings/configure_mgr.h"
#include "marketdata/market/market_table.h"
#include "platform/os/files/file.h"
#include "support/platform/temp_home.h"

namespace vexa {
namespace {

namespace fs = std::filesystem;

// Marks a file that nobody has written since. No server can send a time as fine as this.
const fs::file_time_type kUntouched =
    fs::file_time_type::clock::from_sys(FileTime(std::chrono::milliseconds(1)));

Path PathOf(const std::string& name) { return QString::fromStdString(name); }

// An empty file says the same, and a missing one is searched for in every spelling at each read.
void MakeSettingsFiles() {
  // Stops at the first id without a file name, so the ids in use must have no gaps.
  for (uint8_t id = 0; !ConfigureMgr::FileName(ConfigFile{id}).empty(); ++id) {
    for (const Path& file : {ConfigureMgr::SystemFilePath(ConfigFile{id}),
                             ConfigureMgr::GetInstance().UserFilePath(ConfigFile{id})}) {
      if (!file.empty() && !PathExists(file)) WriteBytes(file, {});
    }
  }
}

void DropEmptyMarketSlots() {
  const size_t used = LoadMarketInfoFile().value().size() * sizeof(MarketInfo);
  const Bytes list = ReadBytes(kMarketListFile);
  WriteBytes(kMarketListFile, ByteView(list).TakeUpTo(sizeof(MarketListHead) + used));
}

}  // namespace

HomeImage::HomeImage(const Path& root) : root_(root.Resolve().toStdString()) {
  MakeSettingsFiles();
  DropEmptyMarketSlots();
  for (const fs::directory_entry& entry : fs::recursive_directory_iterator(root_)) {
    entries_[entry.path()] = ReadWholeFile(PathOf(entry.path()));
  }
}

void HomeImage::Restore() const {
  std::set<std::string> intact;
  for (auto walk = fs::recursive_directory_iterator(root_); walk != end(walk); ++walk) {
    const auto known = entries_.find(walk->path().native());
    // Also catches a change of kind: a folder where a file was gives true on both sides, and a
    // file where a folder was gives false on both.
    if (known == entries_.end() || walk->is_directory() == known->second.has_value()) {
      // Without this the walk would next try to enter the folder that has just been removed.
      walk.disable_recursion_pending();
      fs::remove_all(walk->path());
    } else if (walk->is_directory() || walk->last_write_time() == kUntouched) {
      intact.insert(known->first);
    }
  }
  // The map is sorted by name, so a folder comes before its contents and exists by the time they
  // are written.
  for (const auto& [name, content] : entries_) {
    if (intact.contains(name)) continue;
    if (content) {
      Overwrite(PathOf(name), *content);
      fs::last_write_time(name, kUntouched);
    } else {
      fs::create_directory(name);
    }
  }
}

void Overwrite(const Path& path, ByteView content) {
  auto file = File::Open(path, File::Access::kWrite);
  // Writing 10 bytes over 100 would leave the old tail of 90, so the file is then cut to the new
  // size.
  if (!file || !file->Write(content) || !file->Resize(std::ssize(content))) {
    qFatal("Cannot write %s", qUtf8Printable(path.text()));
  }
}

}  // namespace vexa
