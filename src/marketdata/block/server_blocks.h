// The blocks that the server delivers as files under cfg\Block.
#pragma once

#include <vector>

#include "marketdata/block/block.h"
#include "marketdata/market/data_limits.h"
#include "platform/os/bytes.h"

namespace vexa {

#pragma pack(push, 1)

// BlockType.idx is four unused bytes and these.
struct ServerBlockType {
  uint8_t code = 0;
  FixedGbk<36> name;
};
static_assert(sizeof(ServerBlockType) == 37);

// Block<type code>.idx is five unused bytes, a 32-bit count and these.
struct ServerBlockEntry {
  uint32_t number = 0;
  FixedGbk<17> name;
  uint32_t unused = 0;
};
static_assert(sizeof(ServerBlockEntry) == 25);

// <block number>.dat is five unused bytes, a 16-bit count and these.
struct ServerBlockItem {
  uint16_t market_code = 0;
  FixedGbk<21> code;
};
static_assert(sizeof(ServerBlockItem) == 23);

#pragma pack(pop)

// Reads them for one load, and no more than kMostBlockData. A missing file gives nothing, and one
// that is cut short its whole records.
class ServerBlockFiles {
 public:
  // Each type once.
  std::vector<ServerBlockType> ReadBlockTypeIndex();
  std::vector<ServerBlockEntry> ReadBlockIndexes(uint8_t type_code);
  // Gives the block its name, its identity and the instruments that are loaded. The members of the
  // CSI 300 also get their index weights.
  void ReadServerBlock(const ServerBlockEntry& entry, BLOCK& block);

 private:
  Bytes Read(const QString& name);
  template <typename Count, Record T>
  std::vector<T> ReadList(const QString& name);

  size_t bytes_left_ = kMostBlockData;
};

}  // namespace vexa
