#include "views/panes/pane_names.h"

#include <algorithm>

#include "marketdata/block/block_group.h"
#include "views/panes/multi_view_child.h"
#include "views/records/stored_names.h"

namespace vexa {

void PaneNames::Note(const VIEW_ATTR_15& attr, const PaneState& pane) {
  stocks_.clear();
  blocks_.clear();
  NoteRecord(attr);
  for (const VIEW_ATTR_15& earlier : pane.history.records()) {
    NoteRecord(earlier);
    for (const BlockId id : earlier.blocks) NoteBlock(id);
  }
}

void PaneNames::NoteRecord(const VIEW_ATTR_15& attr) {
  NoteStock(attr.stock);
  if (attr.stock_list.items)
    std::ranges::for_each(*attr.stock_list.items, std::bind_front(&PaneNames::NoteStock, this));
  NoteBlock(attr.current_block);
}

void PaneNames::NoteStock(STKPTR stock) {
  if (!stocks_.contains(stock)) stocks_[stock] = StockTextOf(stock);
}

void PaneNames::NoteBlock(BlockId id) {
  if (const BLOCK* block = Blocks().FindBlockById(id)) blocks_[id] = block->identity;
}

void PaneNames::FindAgain(VIEW_ATTR_15& attr, PaneState& pane) const {
  FindInstruments(attr);
  std::vector<VIEW_ATTR_15>& history = pane.history.records();
  for (VIEW_ATTR_15& earlier : history) {
    FindInstruments(earlier);
    Renumber(earlier.current_block);
    std::vector<BlockId> blocks;
    for (const BlockId id : earlier.blocks) blocks.push_back(FindBlock(id));
    std::erase(blocks, BlockId::kNone);
    if (!blocks.empty()) earlier.blocks = std::move(blocks);
  }
  std::erase_if(history, [](const VIEW_ATTR_15& earlier) {
    return FollowsStockList(earlier.type) && earlier.stock == STKPTR();
  });

  // A quote table looks after its own tabs.
  if (attr.type == ViewType::kReport) return;
  Renumber(attr.current_block);
  if (const VIEW_ATTR_15* table = pane.history.NewestOfType(ViewType::kReport)) {
    pane.data.blocks.Assign(table->blocks, table->current_block);
  }
}

void PaneNames::FindInstruments(VIEW_ATTR_15& attr) const {
  attr.stock = FindStock(attr.stock);
  if (attr.stock_list.items) attr.stock_list = FindList(attr.stock_list);
}

// One whose market still lacks its names goes on waiting for them.
STKPTR PaneNames::FindStock(STKPTR stock) const {
  const auto noted = stocks_.find(stock);
  if (noted == stocks_.end()) return STKPTR();
  if (IsWaiting(noted->second)) return StandInFor(noted->second);
  return FindStockByText(noted->second).value_or(STKPTR());
}

StockList PaneNames::FindList(const StockList& list) const {
  auto items = std::make_shared<std::vector<STKPTR>>();
  int current = 0;
  for (int i = 0; i < std::ssize(*list.items); ++i) {
    const STKPTR stock = FindStock((*list.items)[i]);
    if (stock == STKPTR()) continue;
    if (i <= list.current) current = static_cast<int>(items->size());
    items->push_back(stock);
  }
  return {std::move(items), current};
}

BlockId PaneNames::FindBlock(BlockId id) const {
  if (IsStandIn(id)) return id;
  const auto noted = blocks_.find(id);
  return noted == blocks_.end() ? BlockId::kNone : Blocks().FindBlockIdByIdentity(noted->second);
}

void PaneNames::Renumber(BlockId& id) const {
  if (const BlockId found = FindBlock(id); found != BlockId::kNone) id = found;
}

}  // namespace vexa
