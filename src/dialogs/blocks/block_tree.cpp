/*
 * The tree is built once, in the constructor: first the user markets' branches, then the block
 * groups in the order server, system, user. Only nodes that stand for a block carry an identity,
 * and the block is looked up from it when asked for. Searches walk the nodes in tree order, so the
 * order of building decides which node of a block that appears more than once is found.
 */
#include "dialogs/blocks/block_tree.h"

#include "core/settings/configure_mgr.h"
#include "marketdata/block/block_group.h"
#include "marketdata/user_market/user_market_mgr.h"

namespace vexa {
namespace {

// Nodes hold identities, which outlive a reload of the blocks.
constexpr int kIdentityRole = Qt::UserRole;

}  // namespace

bool IsHiddenBlockGroup(GbkView name) {
  return ConfigureMgr::GetInstance().StringListContains(
      ConfigFile::kSetting, "Parameter", "HideSpecialBlockGroup", "国债板块,主力板块"_gbk, name);
}

BlockTree::BlockTree(Purpose purpose) : purpose_(purpose) {
  setObjectName("XPTreeView1");
  AddUserMarketNodes(CUserMarketMgr::GetInstance().root_nodes(), nullptr);
  for (auto kind : {BlockTypeKind::kServer, BlockTypeKind::kSystem, BlockTypeKind::kUser}) {
    AddBlockTypeNodes(kind);
  }
  connect(this, &BlockTree::itemExpanded, [this](QTreeWidgetItem* node) {
    // A branch or group has no block of its own, so on opening the current one the editor goes on
    // to its first child.
    if (purpose_ == Purpose::kEditor && node == currentItem()) setCurrentItem(node->child(0));
  });
}

void BlockTree::SelectBlock(BlockId id) {
  const auto nodes = NodesWhere([id](const BLOCK& block) { return block.id == id; });
  // The block groups come after the user markets, so a block found in both is selected in its
  // group.
  if (!nodes.empty()) setCurrentItem(nodes.back());
}

void BlockTree::SelectContractNode(STKPTR stock) {
  // Does nothing when the selected node has no block.
  if (!SelectedBlock() || SelectedBlock()->Contains(stock)) return;
  const auto nodes = NodesWhere([stock](const BLOCK& block) { return block.Contains(stock); });
  if (nodes.empty()) return;
  collapseAll();
  setCurrentItem(nodes.front());
}

const BLOCK* BlockTree::BlockOf(const QTreeWidgetItem* node) {
  const QByteArray identity = node ? node->data(0, kIdentityRole).toByteArray() : QByteArray();
  // Null for a branch or group, and also for a block that a reload has removed.
  return identity.isEmpty() ? nullptr
                            : Blocks().FindBlockByIdentity(Gbk::FromBytes(identity.toStdString()));
}

std::vector<QTreeWidgetItem*> BlockTree::NodesWhere(
    const std::function<bool(const BLOCK&)>& matches) {
  std::vector<QTreeWidgetItem*> nodes;
  for (QTreeWidgetItemIterator node(this); *node; ++node) {
    if (const BLOCK* block = BlockOf(*node); block && matches(*block)) nodes.push_back(*node);
  }
  return nodes;
}

void BlockTree::AddUserMarketNodes(const UserMarketNodes& nodes, QTreeWidgetItem* parent) {
  for (const auto& node : nodes) {
    if (const auto* branch = dynamic_cast<const CUserMarketBranchNode*>(node.get())) {
      AddUserMarketNodes(branch->children, Add(branch->menu_name.ToQString(), parent));
    } else if (const auto* block = dynamic_cast<const CUserMarketBlockNode*>(node.get())) {
      // A reference also passes the cast to a block node, so it takes this second cast to tell it
      // apart.
      const bool is_reference = dynamic_cast<const CUserMarketBlockRefNode*>(block);
      if (is_reference && purpose_ == Purpose::kPicker) continue;
      AddBlockNode(block->menu_name.empty() ? block->name : block->menu_name, block->identity,
                   parent);
    }
  }
}

void BlockTree::AddBlockTypeNodes(BlockTypeKind kind) {
  for (const BlockTypeInfo& type : Blocks().BlockTypeTable()) {
    // The table is gone through once per kind, which keeps each kind together whatever the table's
    // order.
    if (type.kind != kind || (purpose_ == Purpose::kEditor && IsHiddenBlockGroup(type.name)))
      continue;
    QTreeWidgetItem* group = Add(type.name.ToQString());
    for (BlockId id : type.blocks) {
      const BLOCK* block = Blocks().FindBlockById(id);
      // Ids without a block are skipped, and so are blocks whose names begin with "^".
      if (block && !block->name.view().StartsWith("^"))
        AddBlockNode(block->name, block->identity, group);
    }
  }
}

void BlockTree::AddBlockNode(GbkView name, GbkView identity, QTreeWidgetItem* parent) {
  Add(name.ToQString(), parent)
      ->setData(0, kIdentityRole, QByteArray(identity.bytes().data(), identity.size()));
}

}  // namespace vexa
