#include "marketdata/block/server_blocks.h"

#include "core/percent.h"
#include "marketdata/market/lookups.h"
#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr size_t kTypeIndexHeadSize = 4;
constexpr size_t kListHeadSize = 5;
constexpr char kWeightsFile[] = "..\\cfg\\hs300w.ini";

Bytes ReadBlockFile(const QString& name) {
  return ReadWholeFile(Path("..\\cfg\\Block") / name).value_or(Bytes());
}

template <typename Count, Record T>
std::vector<T> ReadList(const QString& name) {
  const Bytes content = ReadBlockFile(name);
  ByteView file(content);
  if (!file.Skip(kListHeadSize)) return {};
  const Count count = file.Read<Count>().value_or(0);
  return file.ReadUpTo<T>(count);
}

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

std::vector<ServerBlockType> ReadBlockTypeIndex() {
  const Bytes content = ReadBlockFile("BlockType.idx");
  ByteView file(content);
  if (!file.Skip(kTypeIndexHeadSize)) return {};
  return file.ReadUpTo<ServerBlockType>();
}

std::vector<ServerBlockEntry> ReadBlockIndexes(uint8_t type_code) {
  return ReadList<uint32_t, ServerBlockEntry>(Format("Block%u.idx", unsigned{type_code}));
}

void ReadServerBlock(const ServerBlockEntry& entry, BLOCK& block) {
  block.name = entry.name.view();
  block.identity = FormatGbk("Special_%d", static_cast<int32_t>(entry.number));
  for (const auto& item : ReadList<uint16_t, ServerBlockItem>(Format("%u.dat", entry.number))) {
    if (const IDS* record = FindStockByCode(item.code, FindMarketIndexByCode(item.market_code))) {
      block.Append(STKPTR::FromNameRecord(record));
    }
  }
  if (block.name.view() == "沪深300") ApplyIndexWeights(block);
}

}  // namespace vexa
