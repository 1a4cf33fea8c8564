// The user markets as a menu. It is plain data, of which the main frame makes its items.
#pragma once

#include <vector>

#include "platform/os/gbk.h"

namespace vexa {

struct BlockMenuEntry {
  enum class Kind { kSubmenu, kSeparator, kBlock };

  Kind kind = Kind::kSeparator;
  QString caption = {};
  // Of the block to show. Look it up at the click: it may name none.
  Gbk identity = {};
  std::vector<BlockMenuEntry> children = {};
};

class CBlockTreeMgr {
 public:
  // An entry for every node of the loaded tree but the hidden leaves.
  static std::vector<BlockMenuEntry> FillTree();
};

}  // namespace vexa
