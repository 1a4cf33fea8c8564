/*
 * Carries the two passes of a block reload down the tree. In the first, leaves gather the
 * instruments their rules take and set a block; in the second, reference nodes rename blocks,
 * which by then may also have come from files. A leaf's block type is either stated in the file or
 * derived from its rules.
 */
#include "marketdata/user_market/user_market_nodes.h"

#include <unordered_set>

#include "marketdata/block/block_group.h"

namespace vexa {
namespace {

using RuleKind = CUserMarketRule::Kind;

// Of a text that is longer than `limit`, the whole characters in its last `tail_bytes`.
GbkView ClipText(GbkView text, size_t limit, size_t tail_bytes) {
  // Whole characters are dropped from the front, so none is split and the result may fall short of
  // tail_bytes: twelve two-byte characters and a letter, 25 bytes, shrink to 11 when 12 are
  // allowed.
  if (text.size() <= limit) return text;
  while (text.size() > tail_bytes) text = text.Mid(text.CharSize(0));
  return text;
}

// Long names differ at their end, so that is what a block keeps.
GbkView FitBlockName(GbkView name) {
  constexpr size_t kTailBytes = 12;
  return ClipText(name, sizeof(BlockName) - 1, kTailBytes);
}

// Rules that take no instrument, kRegex and kUnset, have no type to give.
BlockKind TypeOfLoneRule(RuleKind kind) {
  if (kind == RuleKind::kMarket) return BlockKind::kMarket;
  if (kind == RuleKind::kGroup) return BlockKind::kGroup;
  return kind == RuleKind::kWildcards ? BlockKind::kMix : BlockKind::kUntyped;
}

}  // namespace

void CUserMarketBranchNode::BuildBlocks(TBlockGroup& blocks) const {
  for (const auto& child : children) child->BuildBlocks(blocks);
}

void CUserMarketBranchNode::ResolveBlockRefs(TBlockGroup& blocks) const {
  for (const auto& child : children) child->ResolveBlockRefs(blocks);
}

void CUserMarketBlockRefNode::ResolveBlockRefs(TBlockGroup& blocks) const {
  // Without a name of its own, the reference leaves the block's name as it is.
  if (!name.empty()) blocks.RenameBlock(identity, name);
}

void CUserMarketLeafNode::BuildBlocks(TBlockGroup& blocks) const {
  const std::vector<STKPTR> stocks = CollectStocks();
  // While a rule's market lacks its names, an empty list proves nothing, so the block is made all
  // the same.
  if (stocks.empty() && !std::ranges::any_of(rules, &CUserMarketRule::IsWaiting)) return;
  blocks.SetBlock({.identity = identity,
                   .name = FitBlockName(name),
                   .aliases = aliases,
                   .description = menu_name,
                   .layout = title,
                   .items = stocks,
                   .kind = type});
}

std::vector<STKPTR> CUserMarketLeafNode::CollectStocks() const {
  std::vector<STKPTR> stocks;
  std::unordered_set<STKPTR> taken;
  for (const CUserMarketRule& rule : rules) {
    for (STKPTR stock : rule.CollectStocks()) {
      // The set only detects repeats; the vector keeps the order in which the rules took them.
      if (taken.insert(stock).second) stocks.push_back(stock);
    }
  }
  return stocks;
}

// An unknown or empty text leaves the type unset, and DeriveTypeFromRules may then fill it in.
void CUserMarketLeafNode::SetTypeFromText(GbkView text) {
  type = BlockKind::kUntyped;
  if (text == "Market") type = BlockKind::kMarket;
  if (text == "Group") type = BlockKind::kGroup;
  if (text == "Mix") type = BlockKind::kMix;
}

void CUserMarketLeafNode::DeriveTypeFromRules() {
  if (type != BlockKind::kUntyped) return;
  for (const CUserMarketRule& rule : rules) {
    // The first rule with a type sets it, and one more makes the block mixed, even if both are of
    // the same kind. A rule without a type that comes first leaves the choice to the next.
    type = type == BlockKind::kUntyped ? TypeOfLoneRule(rule.kind) : BlockKind::kMix;
  }
}

}  // namespace vexa
