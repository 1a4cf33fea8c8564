#include "net/info/download_rules.h"

#include <algorithm>

#include "platform/os/files/path.h"

namespace vexa {
namespace {

constexpr GbkView kServedFiles[] = {
    // Calendars and the markets' hours.
    "holiday.ini", "exwkday.ini", "FridayEx.ini", "TimeZone.ini", "daylight.ini", "HisInfos.xml",
    "mktcfgEx.ini",
    // The blocks, names and figures of instruments.
    "UserMarket.xml", "blocks.ini", "hs300w.ini", "spconfig.ini", "ShortName.ini", "vmap4clnt.ini",
    "BondsInfo.dat", "ChangeFactor.csv", "forex.ini", "forfur.ini", "NewsType.INI"};

constexpr GbkView kOptionListEnd = "_option.xml";

}  // namespace

bool MayBeDownloaded(GbkView name) {
  const auto is_name = [name](GbkView served) { return EqualsIgnoringCase(name, served); };
  return std::ranges::any_of(kServedFiles, is_name) || !FolderOfOptionList(name).empty();
}

GbkView FolderOfOptionList(GbkView name) {
  const size_t length = name.Find('_');
  if (!EqualsIgnoringCase(name.Mid(length), kOptionListEnd)) return {};
  const GbkView folder = name.Left(length);
  return IsPlainName(folder) ? folder : GbkView();
}

}  // namespace vexa
