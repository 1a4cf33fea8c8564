// What the grids of the two alarm windows have in common.
#pragma once

#include <vector>

#include "ui/grid/string_grid.h"

namespace vexa {

struct AlarmGridColumn {
  const char* title;
  // The column is as wide as this text, and a margin.
  const char* sample;
};

void SetUpAlarmGrid(TXPStringGrid& grid, const std::vector<AlarmGridColumn>& columns);
// Without rows it shows a blank one.
void FillAlarmGrid(TXPStringGrid& grid, std::vector<QStringList> rows);

}  // namespace vexa
