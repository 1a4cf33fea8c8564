/*
 * Reads the delivered block files into packed records and fills blocks from them. The type index
 * gives the codes that name the block lists, and a list's entries give the numbers that name the
 * item files. All reads of one ServerBlockFiles draw on the same byte budget, so the order of
 * reading decides which files still fit.
 */
#include "marketdata/block/server_blocks.h"

#include <bitset>

#include "core/percent.h"
#include "marketdata/market/lookups.h"
#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr size_t kTypeIndexHeadSize = 4;
constexpr size_t kListHeadSize = 5;
constexpr char kWeightsFile[] = "..\\cfg\\hs300w.ini";

// The weights go into the finance records of the instruments, not into the block. Without the file
// they stay as they were.
void ApplyIndexWeights(const BLOCK& block) {
  if (!PathExists(kWeightsFile)) return;
  const auto weights = LoadProfile(kWeightsFile);
  for (const BLKSTKPTR& item : block.items) {
    if (FinanceRecord* finance = GetFinanceRecord(item.ToStkPtr())) {
      const GbkView weight = weights->GetString("WEIGHT", GetNameRecord(item.ToStkPtr())->code);
      finance->index_weight = static_cast<float>(weight.ToDouble() * kOnePercent);
    }
  }
}

}  // namespace

Bytes ServerBlockFiles::Read(const QString& name) {
  const Path path = Path("..\\cfg\\Block") / name;
  const auto status = StatusOf(path);
  // The size is checked before reading, so a file over the remaining budget is never loaded and
  // uses none of it; a smaller one may still follow.
  if (!status || std::cmp_greater(status->size, bytes_left_)) return {};
  const Bytes content = ReadWholeFile(path).value_or(Bytes());
  // The file may have grown since its size was taken. The minimum keeps this unsigned count from
  // wrapping below zero.
  bytes_left_ -= std::min(content.size(), bytes_left_);
  return content;
}

// Count is the width of the count field: with two bytes the records start at byte 7, with four at
// byte 9. A missing file comes as empty bytes and ends at the Skip.
template <typename Count, Record T>
std::vector<T> ServerBlockFiles::ReadList(const QString& name) {
  const Bytes content = Read(name);
  ByteView file(content);
  if (!file.Skip(kListHeadSize)) return {};
  const Count count = file.Read<Count>().value_or(0);
  return file.ReadUpTo<T>(count);
}

std::vector<ServerBlockType> ServerBlockFiles::ReadBlockTypeIndex() {
  const Bytes content = Read("BlockType.idx");
  ByteView file(content);
  if (!file.Skip(kTypeIndexHeadSize)) return {};
  std::vector<ServerBlockType> types;
  // One bit for each possible code, 0 to 255. The first record with a code wins.
  std::bitset<UINT8_MAX + 1> seen;
  while (const auto type = file.Read<ServerBlockType>()) {
    if (!seen.test(type->code)) types.push_back(*type);
    seen.set(type->code);
  }
  return types;
}

std::vector<ServerBlockEntry> ServerBlockFiles::ReadBlockIndexes(uint8_t type_code) {
  return ReadList<uint32_t, ServerBlockEntry>(Format("Block%u.idx", unsigned{type_code}));
}

void ServerBlockFiles::ReadServerBlock(const ServerBlockEntry& entry, BLOCK& block) {
  block.name = entry.name.view();
  // The number is signed here but unsigned in the file name: 4294967295 gives "Special_-1" and
  // "4294967295.dat".
  block.identity = FormatGbk("Special_%d", static_cast<int32_t>(entry.number));
  for (const auto& item : ReadList<uint16_t, ServerBlockItem>(Format("%u.dat", entry.number))) {
    if (const IDS* record = FindStockByCode(item.code, FindMarketIndexByCode(item.market_code))) {
      block.Append(STKPTR::FromNameRecord(record));
    }
  }
  // Must follow the loop, because the weights are applied to the items already in the block.
  if (block.name.view() == "沪深300") ApplyIndexWeights(block);
}

}  // namespace vexa
