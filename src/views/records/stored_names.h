// Between the handles of blocks and instruments, and the names under which a page stores them.
#pragma once

#include <functional>
#include <optional>

#include "views/records/stored_fields.h"

namespace vexa {

// Empty for an unknown instrument.
StockText StockTextOf(STKPTR stock);
std::optional<STKPTR> FindStockByText(GbkView text);
// Whether the text names an instrument of a market that lacks its names.
bool IsWaiting(GbkView text);
// A handle without a record, by which a view keeps such a text.
STKPTR StandInFor(const StockText& text);
bool IsStandIn(STKPTR stock);

OverlayTexts OverlayTextsOf(const ChartData& chart);
// The first text that names no instrument ends the list. Those that wait go behind it.
void FindOverlaysAgain(ChartData& chart, OverlayTexts& texts);
// Those of `old_texts` that wait take the places that are free.
void KeepWaitingTexts(OverlayTexts& texts, const OverlayTexts& old_texts);

std::array<BlockIdentity, kMaxViewBlocks> IdentitiesOf(const StoredBlocks& blocks);
// An id of no block, by which a view keeps the place of one that this start lacks: the file that
// describes it may be missing or damaged.
bool IsStandIn(BlockId id);

// Give each stored block the id that it has now. Those that are gone are dropped; if all are, the
// first block of the table takes their place.
void FindBlocksAgain(StoredBlocks& blocks, std::span<const BlockIdentity> identities);
void FindBlocksAgain(StoredBlocks& blocks, std::span<const BlockName> names);

}  // namespace vexa
