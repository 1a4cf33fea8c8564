// User markets: lists of instruments that are described by rules and arranged in a tree. The block
// group loads the tree once, and has it make its blocks anew at every reload.
#pragma once

#include "marketdata/user_market/user_market_nodes.h"

namespace vexa {

class CUserMarketMgr {
 public:
  static CUserMarketMgr& GetInstance();
  static void DestroyInstance() { GetInstance().Clear(); }

  // A file that is missing or malformed leaves no tree.
  bool Load(const Path& file);
  // A malformed one is also renamed aside, and the user told.
  bool LoadDefault();
  void Clear() { root_.children.clear(); }

  // Both go depth first, in file order.
  void BuildAllBlocks(TBlockGroup& blocks) const { root_.BuildBlocks(blocks); }
  void ResolveAllBlockRefs(TBlockGroup& blocks) const { root_.ResolveBlockRefs(blocks); }

  const UserMarketNodes& root_nodes() const { return root_.children; }

 private:
  CUserMarketBranchNode root_;
};

}  // namespace vexa
