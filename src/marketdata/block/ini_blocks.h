// The text of a blocks.ini: one section for each block, named after it.
//
//   [FileInfo]        The legacy format has no version, and bare lines for items:
//   Version=1         "SHFE 010101", or "03  010101" with the market's index.
//   [我的板块]
//   Identity=CustomBlk_0
//   I1=SHFE 010101
#pragma once

#include <span>
#include <vector>

#include "marketdata/block/block.h"
#include "platform/os/files/profile.h"

namespace vexa {

// What the identity of a block that the user makes begins with.
inline constexpr GbkView kUserIdentityStart = "CustomBlk_";
inline constexpr GbkView kBlockIdentityKey = "Identity";

// An instrument whose market lacks its names in this sitting. Nobody sees it, but it is saved
// again.
struct WaitingItem {
  // How many of the block's items stand before it.
  size_t place = 0;
  // "FOLDER CODE".
  Gbk text;
};

// Its texts are views into the profile that it was read from.
struct IniBlock {
  GbkView name;
  // Empty when the file gives none.
  GbkView identity;
  // Those of its instruments that are loaded.
  std::vector<STKPTR> items;
  std::vector<WaitingItem> waiting;
};

bool IsLegacyBlockFile(const Profile& file);
std::vector<IniBlock> ParseIniBlocks(const Profile& file);
// Leaves out the instruments that have left their market, and takes those that wait for theirs from
// the file that is to be replaced.
Gbk FormatIniBlocks(std::span<const BLOCK* const> blocks, const Profile& old_file);

}  // namespace vexa
