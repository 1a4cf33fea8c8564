/*
 * Turns the text of a block file into IniBlock records, and blocks back into such text. Parsing
 * puts the keys of a section into a table, then resolves its items to loaded instruments or keeps
 * them as waiting text. Formatting also parses the file that is to be replaced, since loading
 * hands a BLOCK its items but not the waiting ones, and merges those back in between the block's
 * own.
 */
#include "marketdata/block/ini_blocks.h"

#include <map>

#include "marketdata/market/late_names.h"
#include "marketdata/market/lookups.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr GbkView kFileInfo = "FileInfo";
constexpr size_t kLegacyIndexLength = 2;
constexpr size_t kLegacyCodeOffset = 4;

// By key in upper case; the first of equal keys counts.
using Values = std::map<Gbk, GbkView>;

// The market is null when the text names none that is known. The code is a view into the text that
// was parsed.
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
  // Text without a blank counts as a market name with an empty code. "SHFE 010101" splits at 4
  // into "SHFE" and, once trimmed, "010101".
  const size_t blank = std::min(text.Find(' '), text.size());
  return {FindMarketByName(text.Left(blank)), text.Mid(blank).Trimmed()};
}

Item ParseLegacyItem(GbkView line) {
  if (const Item item = ParseItem(line); item.market) return item;
  // Anything else that is no number would pass for market 0.
  if (line.bytes().find_first_of("0123456789") != 0) return {};
  // "03  010101" gives index 3 from its first two characters and the code "010101" from offset 4.
  return {FindMarketByIndex(line.Left(kLegacyIndexLength).ToInt()), line.Mid(kLegacyCodeOffset)};
}

Gbk TextOf(const TMarketData& market, GbkView code) { return market.folder() + " " + code; }

// Of a market with names, an unknown code is one that has expired.
void AddItem(const Item& item, GbkView text, IniBlock& block) {
  // The place is the number of items loaded so far, so places never fall within a block, and
  // FormatBlock can merge in one pass. With a known market the text is rebuilt, which turns a
  // legacy index line into the form that ParseItem reads.
  if (LacksNames(item.market)) {
    block.waiting.push_back(
        {block.items.size(), item.market ? TextOf(*item.market, item.code) : Gbk(text)});
  } else if (const IDS* record = item.market->FindStockByCode(item.code)) {
    block.items.push_back(STKPTR::FromNameRecord(record));
  }
}

void ReadNumberedItems(const Values& values, IniBlock& block) {
  for (int number = 1;; ++number) {
    const GbkView text = ValueOf(values, FormatGbk("I%d", number));
    // The first gap ends the list: with I1, I2 and I4, the last is not read. Whatever writes these
    // keys must number them without holes.
    if (text.empty()) return;
    AddItem(ParseItem(text), text, block);
  }
}

void ReadLegacyItems(const Profile::Listing& section, IniBlock& block) {
  for (const GbkView line : section.bare_lines) {
    // A bare line without a known market is dropped here, while a numbered item goes on to AddItem
    // even then.
    if (const Item item = ParseLegacyItem(line); item.market) AddItem(item, line, block);
  }
}

// The stored text is turned into the block's own type before comparing, so that a text cut to fit
// on loading still matches. The name decides only where the file gives no identity.
bool IsStoredForm(const IniBlock& stored, const BLOCK& block) {
  return stored.identity.empty() ? BlockName(stored.name) == block.name
                                 : BlockIdentity(stored.identity) == block.identity;
}

Gbk FormatBlock(const BLOCK& block, const std::vector<WaitingItem>& waiting) {
  Gbk text = FormatGbk("[%s]\r\n%s=%s\r\n", block.name, kBlockIdentityKey, block.identity);
  int number = 0;
  const auto add = [&](GbkView item) { text += FormatGbk("I%d=%s\r\n", ++number, item); };
  auto next = waiting.begin();
  const auto add_waiting = [&](size_t place) {
    for (; next != waiting.end() && next->place <= place; ++next) add(next->text);
  };
  // Waiting items go in before the loaded item at their place: with items A and B and one waiting
  // at place 1, the result is I1=A, I2=the waiting one, I3=B. An item without a name record uses
  // up no number, so the numbering stays unbroken.
  for (size_t place = 0; place < block.items.size(); ++place) {
    add_waiting(place);
    const IDS* record = GetNameRecord(block.items[place].ToStkPtr());
    if (record) add(TextOf(*GetMarket(record->market), record->code));
  }
  // Places at or beyond the end of the items are still to be written, as when the block has become
  // shorter since it was read.
  add_waiting(kMaxBlockItems);
  return text;
}

}  // namespace

// A missing version reads as 0, so an empty profile counts as legacy too.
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

// Only the given blocks are written, in their order. A section of the old file that matches none
// of them disappears together with its waiting items.
Gbk FormatIniBlocks(std::span<const BLOCK* const> blocks, const Profile& old_file) {
  const std::vector<IniBlock> old_blocks = ParseIniBlocks(old_file);
  Gbk text = FormatGbk("[%s]\r\nVersion=1\r\n", kFileInfo);
  for (const BLOCK* block : blocks) {
    const auto old = std::ranges::find_if(
        old_blocks, [block](const IniBlock& stored) { return IsStoredForm(stored, *block); });
    text +=
        FormatBlock(*block, old == old_blocks.end() ? std::vector<WaitingItem>() : old->waiting);
  }
  return text;
}

}  // namespace vexa
