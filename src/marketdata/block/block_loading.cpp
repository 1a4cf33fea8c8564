// Filling the block table from the block files, and writing the user's blocks back.
#include "core/process_values.h"
#include "marketdata/block/block_group.h"
#include "marketdata/block/ini_blocks.h"
#include "marketdata/block/server_blocks.h"
#include "marketdata/market/market_table.h"
#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

bool HasInstruments() { return std::ranges::any_of(MarketTable(), &TMarketData::stock_count); }

// A failure costs nothing: the next load arrives at the same identity.
void RecordIdentity(const Path& file, GbkView section, GbkView identity) {
  std::ignore = EditProfile(file, [&](Profile& profile) {
    if (profile.GetString(section, kBlockIdentityKey).empty()) {
      profile.Set(section, kBlockIdentityKey, identity);
    }
  });
}

}  // namespace

void TBlockGroup::LoadFileBlocks() {
  LoadServerBlocks();
  if (BlockTypeInfo* type = AddBlockType(BlockTypeKind::kSystem, "系统板块"_gbk)) {
    type->file = "..\\cfg\\blocks.ini";
    LoadIniBlocks(*type, BlockKind::kSystem);
  }
  if (BlockTypeInfo* type = AddBlockType(BlockTypeKind::kUser, "用户板块"_gbk)) {
    type->file = UserFolder() / "blocks.ini";
    LoadIniBlocks(*type, BlockKind::kUser);
  }
}

void TBlockGroup::LoadServerBlocks() {
  ServerBlockFiles files;
  for (const ServerBlockType& listed : files.ReadBlockTypeIndex()) {
    for (const ServerBlockEntry& entry : files.ReadBlockIndexes(listed.code)) {
      BlockTypeInfo* type = FindBlockTypeByCode(listed.code);
      if (!type) type = AddServerType(listed.code, listed.name);
      BLOCK* block = type ? AddBlock(*type, BlockKind::kServer) : nullptr;
      if (!block) break;
      files.ReadServerBlock(entry, *block);
    }
  }
}

BlockTypeInfo* TBlockGroup::AddServerType(uint8_t server_code, GbkView name) {
  BlockTypeInfo* type = AddBlockType(BlockTypeKind::kServer, FormatGbk("%s板块", name));
  if (!type) return nullptr;
  type->server_code = server_code;
  if (BLOCK* header = AddBlock(*type, BlockKind::kSystem)) {
    header->name = "^" + type->name.view();
    header->identity = FormatGbk("BlockGroup_%u", unsigned{server_code});
  }
  return type;
}

void TBlockGroup::LoadIniBlocks(BlockTypeInfo& type, BlockKind kind) {
  const std::optional<Bytes> content = ReadWholeFile(type.file);
  // A file that is there but cannot be read must not pass for an empty one, and be saved as such.
  type.complete = HasInstruments() && (content || !PathExists(type.file));
  const Profile file(content.value_or(Bytes()));
  const bool legacy = IsLegacyBlockFile(file);

  std::vector<std::pair<BLOCK*, GbkView>> without_identity;
  for (const IniBlock& stored : ParseIniBlocks(file)) {
    BLOCK* block = AddBlock(type, kind);
    if (!block) {
      type.complete = false;
      break;
    }
    block->name = stored.name;
    block->identity = stored.identity;
    block->SetItems(stored.items);
    if (stored.identity.empty()) without_identity.emplace_back(block, stored.name);
  }
  // Only now is it known which identities the file has taken.
  for (const auto& [block, section] : without_identity) {
    GiveDefaultIdentity(*block);
    if (!legacy) RecordIdentity(type.file, section, block->identity);
  }
  // After a start on a full disk the user has no file. The next start makes it, with a first block.
  if (!content && kind == BlockKind::kUser) return;
  // A file that stays in the legacy format is converted by a later load.
  if (legacy) std::ignore = SaveIniBlocks(type);
}

bool TBlockGroup::SaveUserBlocks() {
  const BlockTypeInfo* type = GetUserBlockType();
  last_save_failed_ = !type || !SaveIniBlocks(*type);
  return !last_save_failed_;
}

bool TBlockGroup::SaveIniBlocks(const BlockTypeInfo& type) {
  if (!type.complete || !HasInstruments()) return false;
  std::vector<const BLOCK*> blocks;
  for (const BlockId id : type.blocks) {
    if (const BLOCK* block = FindBlockById(id)) blocks.push_back(block);
  }
  const Profile old_file(ReadWholeFile(type.file).value_or(Bytes()));
  return SaveFile(type.file, ByteView(FormatIniBlocks(blocks, old_file)));
}

}  // namespace vexa
