// Every block and block type: from the bond data, the user markets, the server's files and the two
// blocks.ini files. The main frame owns it; others reach it through Blocks().
//
// Names and identities match exactly. Hold a BlockId or an identity across a reload, not a pointer.
#pragma once

#include <functional>
#include <span>
#include <vector>

#include "marketdata/block/block.h"

namespace vexa {

// What SetBlock makes a block of. Texts and items are cut to fit.
struct BlockContent {
  GbkView identity;
  GbkView name;
  std::span<const Gbk> aliases;
  GbkView description;
  int layout = 0;
  std::span<const STKPTR> items;
  BlockKind kind = BlockKind::kUntyped;
};

class TBlockGroup {
 public:
  // Reads the user markets and builds the blocks.
  TBlockGroup();
  TBlockGroup(const TBlockGroup&) = delete;
  TBlockGroup& operator=(const TBlockGroup&) = delete;
  ~TBlockGroup();

  // Items are positions in the name tables: call this whenever those have changed.
  void ReloadAll();
  void Clear();

  // By id, with the slots that are no longer in use.
  std::span<BLOCK> BlockTable() { return blocks_; }
  std::span<BlockTypeInfo> BlockTypeTable() { return types_; }

  BLOCK* FindBlockById(BlockId id);
  // By name or alias.
  BLOCK* FindBlockByName(GbkView name);
  BLOCK* FindBlockByIdentity(GbkView identity);
  BlockId FindBlockIdByIdentity(GbkView identity);
  // A block that holds it, for choice a mixed one or else a whole market; failing that, the first.
  BlockId FindBlockOfStock(STKPTR stock) const;
  BlockTypeInfo* FindBlockTypeByCode(uint8_t server_code);
  BlockTypeInfo* GetUserBlockType();

  // Creates or updates the block with that identity. kNone when the table is full.
  BlockId SetBlock(const BlockContent& content);
  // kNone when there is no such block.
  BlockId RenameBlock(GbkView identity, GbkView name);

  // An empty block with an identity of its own, or null when the table is full. Neither of these
  // saves.
  BLOCK* AddUserBlock(GbkView name);
  void RemoveUserBlock(BlockId id);
  // False leaves the file as it was. It is never replaced by blocks that could not be read in full.
  [[nodiscard]] bool SaveUserBlocks();
  bool last_save_failed() const { return last_save_failed_; }

 private:
  // These give null when their table is full.
  BLOCK* AllocBlock();
  BLOCK* AddBlock(BlockTypeInfo& type, BlockKind kind);
  BlockTypeInfo* AllocBlockType();
  BlockTypeInfo* AddBlockType(BlockTypeKind kind, GbkView name);
  BlockTypeInfo* FindLastType(BlockTypeKind kind);
  void GiveDefaultIdentity(BLOCK& block);

  void LoadFileBlocks();
  void LoadServerBlocks();
  BlockTypeInfo* AddServerType(uint8_t server_code, GbkView name);
  void LoadIniBlocks(BlockTypeInfo& type, BlockKind kind);
  [[nodiscard]] bool SaveIniBlocks(const BlockTypeInfo& type);

  // Both have room for all their slots from the start, so adding one moves none.
  std::vector<BLOCK> blocks_;
  std::vector<BlockTypeInfo> types_;
  bool last_save_failed_ = false;
};

// The one group. There must be one.
TBlockGroup& Blocks();

// Set by the bond data centre, whose deliverable-bond blocks come first in every reload.
void SetBondBlockBuilder(std::function<void(TBlockGroup&)> builder);

}  // namespace vexa
