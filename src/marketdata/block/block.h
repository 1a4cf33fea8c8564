// A block (板块) is a named list of instruments; a block type is the blocks of one source.
#pragma once

#include <span>
#include <vector>

#include "marketdata/market/stk_ptr.h"
#include "platform/os/files/path.h"

namespace vexa {

// A slot of the block table. A reload may give a block another; its identity stays.
enum class BlockId : uint16_t { kFirst = 0, kNone = 0xFFFF };

enum class BlockKind : uint8_t {
  // User markets: without a stated kind, a whole market, one of its stock types.
  kUntyped = 0,
  kMarket = 1,
  kGroup = 2,
  // A member of the server type whose header is the nearest earlier block of another kind.
  kServer = 3,
  // Shipped, or the header of a server type.
  kSystem = 4,
  kUser = 5,
  // Deliverable bonds, or a user market of several rules.
  kMix = 6,
};

enum class BlockTypeKind { kShared = 0, kSystem = 1, kServer = 2, kUser = 4 };

inline constexpr size_t kMaxBlocks = 1024;
inline constexpr size_t kMaxBlockTypes = 32;
inline constexpr size_t kMaxBlockItems = 32768;

// The identity of the server's block of the most traded futures.
inline constexpr GbkView kHotFuturesIdentity = "Special_1000";

using BlockName = FixedGbk<16>;
using BlockIdentity = FixedGbk<32>;

struct BLOCK {
  // By market and index.
  bool Contains(STKPTR stock) const;
  bool IsFull() const { return items.size() >= kMaxBlockItems; }
  // False when the block is full.
  bool Append(STKPTR stock);
  // As many as fit.
  void SetItems(std::span<const STKPTR> stocks);
  // Its market and type stand for the whole block's. An empty block passes for the first market's.
  STKPTR First() const { return items.empty() ? STKPTR{0, 0, 0} : items.front().ToStkPtr(); }

  BlockId id = BlockId::kNone;
  BlockIdentity identity;
  BlockName name;
  // Further names by which it is found.
  std::vector<Gbk> aliases;
  Gbk description;
  BlockKind kind = BlockKind::kUser;
  uint16_t type_index = 0;
  // Its position in its type when it was added.
  uint16_t number = 0;
  bool in_use = false;
  bool enabled = false;
  // Spares the name from the next SetBlock.
  bool keep_name = false;
  // The quote-table layout that it asks for; 0 or less for none.
  int layout = 0;
  std::vector<BLKSTKPTR> items;
};

struct BlockTypeInfo {
  BlockName name;
  BlockTypeKind kind = BlockTypeKind::kShared;
  uint16_t index = 0;
  // Of system and user types.
  Path file;
  // False when the file was read before the markets, or held more blocks than there were slots.
  bool complete = true;
  // Of server types.
  uint8_t server_code = 0;
  // In load order.
  std::vector<BlockId> blocks;
};

}  // namespace vexa
