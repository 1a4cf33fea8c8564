/*
 * Decides which of the files a server lists may be fetched, how large each may be and where it is
 * stored. Names pass only if they are on a fixed list or fit a narrow pattern, and the place of a
 * file is derived from its name by the same pattern that admitted it. The size limit of a block
 * file also depends on what its folder holds at that moment.
 */
#include "net/info/download_rules.h"

#include <algorithm>
#include <span>

#include "marketdata/market/data_limits.h"
#include "marketdata/market/market_data.h"
#include "net/info/local_files.h"
#include "net/wire/requests.h"
#include "platform/os/files/file.h"
#include "platform/os/files/folder.h"
#include "platform/os/files/profile.h"

namespace vexa {
namespace {

constexpr size_t kMaxFileNameSize = sizeof(CfgFileHead::file_name) - 1;

constexpr GbkView kCalendarFiles[] = {"holiday.ini",  "exwkday.ini",  "FridayEx.ini",
                                      "TimeZone.ini", "daylight.ini", "HisInfos.xml"};

// The blocks, names and figures of instruments.
constexpr GbkView kInstrumentFiles[] = {
    "mktcfgEx.ini", "UserMarket.xml", "blocks.ini",    "hs300w.ini",    "Block\\BlockType.idx",
    "spconfig.ini", "ShortName.ini",  "vmap4clnt.ini", "BondsInfo.dat", "ChangeFactor.csv",
    "forex.ini",    "forfur.ini",     "NewsType.INI"};

constexpr GbkView kBlockFolder = "Block\\";
constexpr GbkView kOptionListEnd = "_option.xml";
// What even the smallest file takes on a disk.
constexpr size_t kLeastFileSize = 4096;

bool IsAmong(std::span<const GbkView> names, GbkView name) {
  return std::ranges::any_of(names,
                             [name](GbkView each) { return EqualsIgnoringCase(name, each); });
}

bool IsNumber(GbkView text) {
  constexpr std::string_view kDigits = "0123456789";
  return !text.empty() && text.bytes().find_first_not_of(kDigits) == std::string_view::npos;
}

// Whether the name is a number between these two.
bool IsNumbered(GbkView name, GbkView head, GbkView tail) {
  // Leaves at least one character for the number and keeps head and tail from overlapping.
  // "Block\Block12.idx" has 17 characters, less 11 and 4, so two are checked as digits.
  if (name.size() <= head.size() + tail.size()) return false;
  const size_t digits = name.size() - head.size() - tail.size();
  return EqualsIgnoringCase(name.Left(head.size()), head) &&
         IsNumber(name.Mid(head.size(), digits)) &&
         EqualsIgnoringCase(name.Mid(head.size() + digits), tail);
}

// Of one type of blocks, or the instruments of one block.
bool IsBlockList(GbkView name) {
  return IsNumbered(name, "Block\\Block", ".idx") || IsNumbered(name, "Block\\", ".dat");
}

// The folder of the market; empty for every other file.
GbkView FolderOfOptionList(GbkView name) {
  // The ending has to begin at the first underscore: "SHFE_option.xml" gives "SHFE", but
  // "A_B_option.xml" gives nothing. The result becomes a folder in a path, hence the test for a
  // plain name.
  const size_t length = name.Find('_');
  if (!EqualsIgnoringCase(name.Mid(length), kOptionListEnd)) return {};
  const GbkView folder = name.Left(length);
  return IsPlainName(folder) ? folder : GbkView();
}

bool MayBeDownloaded(GbkView name) {
  return name.size() <= kMaxFileNameSize &&
         (IsCalendarFile(name) || IsAmong(kInstrumentFiles, name) || IsBlockList(name) ||
          !FolderOfOptionList(name).empty());
}

size_t SizeOfOthers(const Path& file) {
  size_t sum = 0;
  for (const FolderEntry& entry : ListFolder(file.Folder())) {
    const Path other = file.Folder() / entry.name;
    // The file itself does not count, because the download would replace it.
    const auto status = other == file ? std::nullopt : StatusOf(other);
    // Counting each file as at least 4096 bytes makes a crowd of tiny files use up the limit as
    // well.
    if (status) sum += std::max<size_t>(status->size, kLeastFileSize);
  }
  return sum;
}

}  // namespace

size_t SizeLimitOf(GbkView name) {
  if (!EqualsIgnoringCase(name.Left(kBlockFolder.size()), kBlockFolder)) return kLargestDownload;
  const size_t others = SizeOfOthers(PlaceOfDownload(name));
  // The inner minimum keeps the unsigned subtraction from wrapping: once the others reach
  // kMostBlockData, the limit is 0.
  return std::min(kLargestDownload, kMostBlockData - std::min(others, kMostBlockData));
}

std::vector<Gbk> ListedDownloads(const Path& list) {
  const Profile files(ReadWholeFile(list).value_or(Bytes()));
  std::vector<Gbk> names;
  for (const auto& [key, name] : files.Entries("SYSCFG")) {
    // Names that fail the rules are left out silently, and the rest keep their order.
    if (MayBeDownloaded(name)) names.emplace_back(name);
  }
  return names;
}

Path PlaceOfDownload(GbkView name) {
  const GbkView market = FolderOfOptionList(name);
  if (market.empty()) return Path(kDownloadFolder) / name;
  return Path(kDataFolder) / market / "option.xml";
}

bool IsCalendarFile(GbkView name) { return IsAmong(kCalendarFiles, name); }

}  // namespace vexa
