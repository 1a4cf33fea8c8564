// Between the handles of blocks and instruments, and the names under which a page stores them.
#pragma once

#include <functional>
#include <optional>

#include "views/records/stored_fields.h"

namespace vexa {

// Empty for an unknown instrument.
StockText StockTextOf(STKPTR stock);
std::optional<STKPTR> FindStockByText(GbkView text);

OverlayTexts OverlayTextsOf(const ChartData& chart);
// The first text that names no instrument ends the list.
void FindOverlaysAgain(ChartData& chart, const OverlayTexts& texts);

std::array<BlockIdentity, kMaxViewBlocks> IdentitiesOf(const StoredBlocks& blocks);

// Give each stored block the id that it has now. Those that are gone are dropped; if all are, the
// first block of the table stands in.
void FindBlocksAgain(StoredBlocks& blocks, std::span<const BlockIdentity> identities);
void FindBlocksAgain(StoredBlocks& blocks, std::span<const BlockName> names);

}  // namespace vexa
