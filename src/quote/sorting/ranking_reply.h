// The server does not sort: a ranking is one record of figures for each instrument, which it
// names, and the column's value is computed from them here.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "marketdata/column_id.h"
#include "marketdata/market/stk_ptr.h"
#include "platform/os/bytes.h"

namespace vexa {

// They differ in what counts as no value, in a few columns.
enum class RankingReader { kQuoteTable, kOptionBoard, kNineRankings };

// The column that the server is asked about for a ranking by `column`.
ColumnId ServerColumnOf(ColumnId column);

// One value for each item, MissingSortValue where the reply gives none. Nothing for a column that
// no reply ranks. Figures of options are worked out from their quotes: call FillIdleQuotes first.
std::optional<std::vector<double>> ReadRankingValues(
    ByteView reply, ColumnId column, std::span<const BLKSTKPTR> items, bool descending,
    RankingReader reader = RankingReader::kQuoteTable);

}  // namespace vexa
