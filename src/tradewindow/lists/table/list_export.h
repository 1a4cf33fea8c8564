// Writing what a trade list shows to a file of the user's choice.
#pragma once

#include "tradewindow/lists/table/list_view.h"

namespace vexa {

// The columns as they stand on the screen, without those that are shrunk to nothing.
Gbk ListAsCsv(const TradeListView& list);
void ExportListToCsv(TradeListView& list);

}  // namespace vexa
