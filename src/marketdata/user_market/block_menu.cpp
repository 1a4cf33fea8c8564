/*
 * Turns the loaded user-market tree into menu entries, recursing into branches and keeping file
 * order. Captions and identities are copied into the entries, but the tree has to stay unchanged
 * while it is walked.
 */
#include "marketdata/user_market/block_menu.h"

#include "marketdata/user_market/user_market_mgr.h"

namespace vexa {
namespace {

std::vector<BlockMenuEntry> EntriesFor(const UserMarketNodes& nodes) {
  using Kind = BlockMenuEntry::Kind;
  std::vector<BlockMenuEntry> entries;
  for (const auto& node : nodes) {
    // This test must come first: a hidden node is also a block node, and would be listed as one
    // below.
    if (dynamic_cast<const CUserMarketHiddenNode*>(node.get())) continue;
    const QString caption = node->menu_name.ToQString();
    if (const auto* branch = dynamic_cast<const CUserMarketBranchNode*>(node.get())) {
      entries.push_back({Kind::kSubmenu, caption, {}, EntriesFor(branch->children)});
    } else if (const auto* block = dynamic_cast<const CUserMarketBlockNode*>(node.get())) {
      entries.push_back({Kind::kBlock, caption, block->identity.view()});
    } else {
      entries.push_back({Kind::kSeparator, "-"});
    }
  }
  return entries;
}

}  // namespace

std::vector<BlockMenuEntry> CBlockTreeMgr::FillTree() {
  return EntriesFor(CUserMarketMgr::GetInstance().root_nodes());
}

}  // namespace vexa
