// A chart's blocks, and those of the views that its pane goes back to, across a new name table: ids
// are positions, which it changes.
#pragma once

#include <map>

#include "marketdata/block/block.h"

namespace vexa {

struct PaneState;
struct VIEW_ATTR_15;

class BlockNames {
 public:
  void SaveBlockNames(const VIEW_ATTR_15& attr, const PaneState& pane);
  // A block that is gone leaves the lists; an id that stands alone then stays as it was.
  void ReloadBlocksByName(VIEW_ATTR_15& attr, PaneState& pane) const;

 private:
  void Note(BlockId id);
  // kNone for a block that is gone.
  BlockId Find(BlockId id) const;
  void Renumber(BlockId& id) const;

  std::map<BlockId, BlockIdentity> identities_;
};

}  // namespace vexa
