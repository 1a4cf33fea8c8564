// The markets and the blocks as a tree, from which the pickers take their instruments.
#pragma once

#include <functional>

#include "marketdata/block/block.h"
#include "marketdata/user_market/user_market_nodes.h"
#include "ui/controls/lists/xp_tree_view.h"

namespace vexa {

// The names of block groups that the block editors leave out.
bool IsHiddenBlockGroup(GbkView name);

class BlockTree : public TXPTreeView {
 public:
  // The editor's also has the user markets' references to blocks, and lacks the hidden groups.
  enum class Purpose { kPicker, kEditor };

  explicit BlockTree(Purpose purpose);

  // Null when the selected node stands for none.
  const BLOCK* SelectedBlock() const { return BlockOf(currentItem()); }
  // The last node of that block.
  void SelectBlock(BlockId id);
  // The first node whose block holds the instrument, unless the selected one does.
  void SelectContractNode(STKPTR stock);

 private:
  static const BLOCK* BlockOf(const QTreeWidgetItem* node);
  std::vector<QTreeWidgetItem*> NodesWhere(const std::function<bool(const BLOCK&)>& matches);

  void AddUserMarketNodes(const UserMarketNodes& nodes, QTreeWidgetItem* parent);
  void AddBlockTypeNodes(BlockTypeKind kind);
  void AddBlockNode(GbkView name, GbkView identity, QTreeWidgetItem* parent);

  Purpose purpose_;
};

}  // namespace vexa
