// What the tabs of a quote table need to know about blocks: their groups and their captions.
#pragma once

#include <QString>

#include "views/records/view_attr.h"

namespace vexa {

// A block of the server's belongs to the header before it; any other block is a group of its own.
BlockId GroupHeadOf(BlockId id);
bool IsOfServerType(const BLOCK& block);
// The blocks among which the tab of this one lets the user choose; none for most.
std::vector<const BLOCK*> SubBlocksBeside(const BLOCK& block);

// Without a closing "市场".
QString TabCaption(const BLOCK& block);
// For a tab that has gone over to another block of its group.
QString SubBlockCaption(const BLOCK& block);

// The first tab, from the current one and then from the left, whose block holds the instrument.
std::optional<BlockId> FindTabOfStock(const VIEW_ATTR_15& attr, STKPTR stock);
// Makes a tab that holds the current instrument the current one, and adds one if need be.
void EnsureTabOfCurrentStock(VIEW_ATTR_15& attr);

}  // namespace vexa
