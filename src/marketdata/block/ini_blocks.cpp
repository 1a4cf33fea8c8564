#include "marketdata/block/ini_blocks.h"

#include <map>

#include "marketdata/market/lookups.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr GbkView kFileInfo = "FileInfo";
constexpr size_t kLegacyIndexLength = 2;
constexpr size_t kLegacyCodeOffset = 4;

// By key in upper case; the first of equal keys counts.
using Values = std::map<Gbk, GbkView>;

struct Item {
  const TMarketData* market;
  GbkView code;
};

Values ValuesOf(const Profile::Listing& section) {
  Values values;
  for (const auto& [key, value] : section.entries) values.emplace(ToUpper(key), value);
  return values;
}

GbkView ValueOf(const Values& values, GbkView key) {
  const auto found = values.find(ToUpper(key));
  return found == values.end() ? GbkView() : found->second;
}

Item ParseItem(GbkView text) {
  const size_t blank = std::min(text.Find(' '), text.size());
  return {FindMarketByName(text.Left(blank)), text.Mid(blank).Trimmed()};
}

Item ParseLegacyItem(GbkView line) {
  if (const Item item = ParseItem(line); item.market) return item;
  // Anything else that is no number would pass for market 0.
  if (line.bytes().find_first_of("0123456789") != 0) return {};
  return {FindMarketByIndex(line.Left(kLegacyIndexLength).ToInt()), line.Mid(kLegacyCodeOffset)};
}

void AddIfLoaded(const Item& item, IniBlock& block) {
  const IDS* record = item.market ? item.market->FindStockByCode(item.code) : nullptr;
  if (record) block.items.push_back(STKPTR::FromNameRecord(record));
}

void ReadNumberedItems(const Values& values, IniBlock& block) {
  for (int number = 1;; ++number) {
    const GbkView text = ValueOf(values, FormatGbk("I%d", number));
    if (text.empty()) return;
    AddIfLoaded(ParseItem(text), block);
  }
}

void ReadLegacyItems(const Profile::Listing& section, IniBlock& block) {
  for (const GbkView line : section.bare_lines) AddIfLoaded(ParseLegacyItem(line), block);
}

Gbk FormatBlock(const BLOCK& block) {
  Gbk text = FormatGbk("[%s]\r\n%s=%s\r\n", block.name, kBlockIdentityKey, block.identity);
  int number = 0;
  for (const BLKSTKPTR& item : block.items) {
    if (const IDS* record = GetNameRecord(item.ToStkPtr())) {
      const GbkView folder = GetMarket(record->market)->folder();
      text += FormatGbk("I%d=%s %s\r\n", ++number, folder, record->code);
    }
  }
  return text;
}

}  // namespace

bool IsLegacyBlockFile(const Profile& file) { return file.GetInt(kFileInfo, "Version", 0) == 0; }

std::vector<IniBlock> ParseIniBlocks(const Profile& file) {
  const bool legacy = IsLegacyBlockFile(file);
  std::vector<IniBlock> blocks;
  for (const Profile::Listing& section : file.ListSections()) {
    const Values values = ValuesOf(section);
    IniBlock block{section.name, ValueOf(values, kBlockIdentityKey)};
    // With an identity, it is a block that the user has given that name.
    if (EqualsIgnoringCase(block.name, kFileInfo) && block.identity.empty()) continue;
    // Read in either format, so that a file which has lost its version keeps its items.
    ReadNumberedItems(values, block);
    if (legacy) ReadLegacyItems(section, block);
    blocks.push_back(std::move(block));
  }
  return blocks;
}

Gbk FormatIniBlocks(std::span<const BLOCK* const> blocks) {
  Gbk text = FormatGbk("[%s]\r\nVersion=1\r\n", kFileInfo);
  for (const BLOCK* block : blocks) text += FormatBlock(*block);
  return text;
}

}  // namespace vexa
