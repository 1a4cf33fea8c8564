// The orders in which the rows of a quote table can be put. Rows with equal keys keep their order,
// except in SortRowsByValues.
#pragma once

#include <optional>
#include <span>

#include "marketdata/column_id.h"
#include "marketdata/market/stk_ptr.h"

namespace vexa {

// The value that puts a row without one last.
constexpr double MissingSortValue(bool descending) { return descending ? -1e15 : 1e15; }

// A table starts out descending in its block's order, so this one runs against the flag.
void SortRowsByOrder(std::span<BLKSTKPTR> rows, bool descending);
// These two ignore case.
void SortRowsByCode(std::span<BLKSTKPTR> rows, bool descending);
void SortRowsByName(std::span<BLKSTKPTR> rows, bool descending);
// For the columns whose figures need no live quote; any other has no key, and moves no row.
std::optional<double> ComputedSortKey(STKPTR stock, ColumnId column);
void SortRowsByComputedColumn(std::span<BLKSTKPTR> rows, bool descending, ColumnId column);

// By whichever of the above is the column's. False if only the server can rank by it.
bool SortRowsLocally(std::span<BLKSTKPTR> rows, bool descending, ColumnId column);

// In these two each value belongs to the row at its index, and moves with it.
void SortRowsByValues(std::span<BLKSTKPTR> rows, std::span<double> values, bool descending);
// Only the first `count` end up in order.
void PartialSortTopN(std::span<STKPTR> stocks, std::span<double> values, size_t count,
                     bool descending);

// Whether it is a minute of the calendar; night hours are not.
bool IsValidPackedDateTime(uint32_t packed);

}  // namespace vexa
