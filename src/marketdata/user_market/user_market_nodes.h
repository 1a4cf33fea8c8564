// The nodes of the user-market tree. Readers of the tree tell them apart by class.
#pragma once

#include <memory>
#include <vector>

#include "marketdata/block/block.h"
#include "marketdata/user_market/user_market_rule.h"

namespace vexa {

class TBlockGroup;

struct CUserMarketBaseNode {
  virtual ~CUserMarketBaseNode() = default;

  // The two passes of a block reload: before the block files are read, and after.
  virtual void BuildBlocks(TBlockGroup&) const {}
  virtual void ResolveBlockRefs(TBlockGroup&) const {}

  Gbk menu_name;
};

using UserMarketNodes = std::vector<std::unique_ptr<CUserMarketBaseNode>>;

struct CUserMarketBranchNode : CUserMarketBaseNode {
  void BuildBlocks(TBlockGroup& blocks) const override;
  void ResolveBlockRefs(TBlockGroup& blocks) const override;

  UserMarketNodes children;
};

struct CUserMarketSplitterNode : CUserMarketBaseNode {};

// A node that stands for a block.
struct CUserMarketBlockNode : CUserMarketBaseNode {
  BlockIdentity identity;
  Gbk name;
};

// Gives a new name to a block that exists anyway.
struct CUserMarketBlockRefNode : CUserMarketBlockNode {
  void ResolveBlockRefs(TBlockGroup& blocks) const override;
};

// Makes a block of what its rules take, unless that is nothing.
struct CUserMarketLeafNode : CUserMarketBlockNode {
  void BuildBlocks(TBlockGroup& blocks) const override;
  // Each instrument once, at the place of the first rule that takes it.
  std::vector<STKPTR> CollectStocks() const;

  void SetTypeFromText(GbkView text);
  // Leaves a stated type alone.
  void DeriveTypeFromRules();

  BlockKind type = BlockKind::kUntyped;
  // The number of the quote-table layout, or 0 to leave the choice to the table.
  uint8_t title = 0;
  std::vector<Gbk> aliases;
  std::vector<CUserMarketRule> rules;
};

// A leaf that the block menu leaves out.
struct CUserMarketHiddenNode : CUserMarketLeafNode {};

}  // namespace vexa
